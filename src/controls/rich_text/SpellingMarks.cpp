#include "controls/rich_text/SpellingMarks.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"

#include <QBoxLayout>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QTextBlock>
#include <QTextEdit>

namespace {

/// The first wrong word from `position` on, selected; null when there is none.
QTextCursor nextMistake(QTextDocument &document, Speller &speller, int position)
{
    for (QTextBlock block = document.findBlock(position); block.isValid(); block = block.next()) {
        for (const WordSpan &word : speller.mistakesIn(block.text())) {
            if (block.position() + word.start < position)
                continue;
            QTextCursor cursor(&document);
            cursor.setPosition(block.position() + word.start);
            cursor.setPosition(cursor.position() + word.length, QTextCursor::KeepAnchor);
            return cursor;
        }
    }
    return {};
}

/// The word in red amid what stands around it.
QString inContext(const QTextCursor &word)
{
    constexpr int Around = 30;

    const QString text = word.block().text();
    const int start = word.selectionStart() - word.block().position();
    return text.left(start).right(Around).toHtmlEscaped() + "<b style='color:#c00000'>" +
           word.selectedText().toHtmlEscaped() + "</b>" +
           text.mid(start + word.selectedText().size(), Around).toHtmlEscaped();
}

class SpellingDialog : public QDialog {
public:
    SpellingDialog(QTextEdit &edit, Speller &speller);

    /// Shows the next wrong word. False when there is none.
    bool advance();

private:
    QPushButton *addButton(QBoxLayout &column, const QString &caption, std::function<void()> work);
    void replace();

    QTextEdit &edit_;
    Speller &speller_;
    QTextCursor word_;
    QHash<QString, QString> replacedEverywhere_;
    QLabel *context_ = new QLabel;
    QLineEdit *correction_ = new QLineEdit;
    QListWidget *suggestions_ = new QListWidget;
};

SpellingDialog::SpellingDialog(QTextEdit &edit, Speller &speller)
    : QDialog(&edit), edit_(edit), speller_(speller), word_(edit.document())
{
    setWindowTitle(tr("Orthographe"));
    context_->setTextFormat(Qt::RichText);
    context_->setWordWrap(true);
    context_->setFrameShape(QFrame::StyledPanel);
    context_->setMargin(4);
    context_->setMinimumSize(fontMetrics().averageCharWidth() * 45, fontMetrics().height() * 3);

    auto *left = new QVBoxLayout;
    const std::pair<QString, QWidget *> fields[] = {{tr("Absent du dictionnaire :"), context_},
                                                    {tr("Remplacer &par :"), correction_},
                                                    {tr("Su&ggestions :"), suggestions_}};
    auto *row = new QHBoxLayout(this);
    row->addLayout(left, 1);
    for (const auto &[caption, control] : fields) {
        auto *label = new QLabel(caption);
        label->setBuddy(control);
        left->addWidget(label);
        left->addWidget(control);
    }

    auto *buttons = new QVBoxLayout;
    row->addLayout(buttons);
    addButton(*buttons, tr("&Remplacer"), [this] { replace(); })->setDefault(true);
    addButton(*buttons, tr("Remplacer &tout"), [this] {
        replacedEverywhere_.insert(word_.selectedText(), correction_->text());
        replace();
    });
    addButton(*buttons, tr("&Ignorer"), [] {});
    addButton(*buttons, tr("Ignorer to&ujours"), [this] { speller_.ignore(word_.selectedText()); });
    addButton(*buttons, tr("&Ajouter au dictionnaire"), [this] { speller_.addWord(word_.selectedText()); });
    buttons->addStretch();
    auto *close = new QPushButton(tr("&Fermer"));
    buttons->addWidget(close);

    connect(close, &QPushButton::clicked, this, &QDialog::reject);
    connect(suggestions_, &QListWidget::currentTextChanged, correction_, &QLineEdit::setText);
}

QPushButton *SpellingDialog::addButton(QBoxLayout &column, const QString &caption, std::function<void()> work)
{
    auto *button = new QPushButton(caption);
    column.addWidget(button);
    connect(button, &QPushButton::clicked, this, guardedSlot([this, work] {
                work();
                if (!advance())
                    accept();
            }));
    return button;
}

void SpellingDialog::replace()
{
    const QString wrong = word_.selectedText();
    const QString right = correction_->text();
    if (right == wrong)
        return;
    word_.insertText(right);
    if (!right.isEmpty())
        guarded([&] { speller_.learn(wrong, right); });
}

bool SpellingDialog::advance()
{
    for (;;) {
        word_ = nextMistake(*edit_.document(), speller_, word_.selectionEnd());
        if (word_.isNull())
            return false;
        if (!replacedEverywhere_.contains(word_.selectedText()))
            break;
        word_.insertText(replacedEverywhere_[word_.selectedText()]);
    }
    edit_.setTextCursor(word_);
    context_->setText(inContext(word_));
    suggestions_->clear();
    correction_->setText(word_.selectedText());
    suggestions_->addItems(speller_.suggestions(word_.selectedText()));
    suggestions_->setCurrentRow(0);
    correction_->selectAll();
    correction_->setFocus();
    return true;
}

} // namespace

SpellingMarks::SpellingMarks(QTextDocument &document, Speller &speller)
    : QSyntaxHighlighter(&document), speller_(&speller)
{
    connect(&speller, &Speller::changed, this, &QSyntaxHighlighter::rehighlight);
}

void SpellingMarks::highlightBlock(const QString &text)
{
    if (!speller_)
        return;
    QTextCharFormat wrong;
    wrong.setUnderlineStyle(QTextCharFormat::WaveUnderline);
    wrong.setUnderlineColor(Qt::red);
    for (const WordSpan &word : speller_->mistakesIn(text))
        setFormat(word.start, word.length, wrong);
}

void checkSpelling(QTextEdit &edit, Speller &speller)
{
    if (!speller.hasDictionary())
        return showWarning(tr("Aucun dictionnaire n'est installé pour cette langue."));
    SpellingDialog dialog(edit, speller);
    if (!dialog.advance() || dialog.exec() == QDialog::Accepted)
        showInformation(tr("La vérification de l'orthographe est terminée."));
}
