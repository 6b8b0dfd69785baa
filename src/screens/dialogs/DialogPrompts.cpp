#include "screens/dialogs/DialogPrompts.h"

#include "business/SharedTexts.h"
#include "foundation/SharedTexts.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "screens/dialogs/ErrorListDialog.h"
#include "screens/dialogs/ProgressWindow.h"
#include "widgets/MainButton.h"
#include "widgets/WindowTools.h"
#include "widgets/editing/EditKeys.h"

#include <QApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QFileDialog>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QStyle>

namespace {

struct Button {
    Answer answer;
    QMessageBox::ButtonRole role;
    const char *caption;
};

constexpr Button Buttons[] = {
    {Answer::Ok, QMessageBox::AcceptRole, QT_TR_NOOP("Accepter")},
    {Answer::Yes, QMessageBox::YesRole, QT_TR_NOOP("&Oui")},
    {Answer::YesToAll, QMessageBox::YesRole, QT_TR_NOOP("Oui pour &tout")},
    {Answer::Retry, QMessageBox::AcceptRole, QT_TR_NOOP("&Réessayer")},
    {Answer::Ignore, QMessageBox::AcceptRole, QT_TR_NOOP("&Ignorer")},
    {Answer::No, QMessageBox::NoRole, QT_TR_NOOP("&Non")},
    {Answer::NoToAll, QMessageBox::NoRole, QT_TR_NOOP("Non pour to&ut")},
    {Answer::Cancel, QMessageBox::RejectRole, QT_TR_NOOP("Annuler")},
};

std::pair<QString, TextId> lookOf(MessageKind kind)
{
    switch (kind) {
    case MessageKind::Information: return {PictureName::BoxInformation, Text::WarningTitle};
    case MessageKind::Warning: return {PictureName::BoxWarning, Text::WarningTitle};
    case MessageKind::Error: return {PictureName::BoxError, Text::ErrorTitle};
    case MessageKind::Question: break;
    }
    return {PictureName::BoxQuestion, Text::QuestionTitle};
}

/// What Esc and the close button mean: the most cautious of the answers.
Answer escapeAnswer(const Message &message)
{
    for (const Answer answer : {Answer::Cancel, Answer::No}) {
        if (message.buttons.testFlag(answer))
            return answer;
    }
    return message.answerByDefault();
}

/// "txt" of "Texts (*.txt *.csv)"; empty when the filter names none.
QString firstSuffix(const QString &filter)
{
    static const QRegularExpression pattern(R"(\(\*\.(\w+))");
    return pattern.match(filter).captured(1).toLower();
}

/// Qt takes whatever follows a dot for an extension, also in "Cacaos, S.A." and "Facturas 26.12".
QString withSuffix(const QString &path, const QString &suffix)
{
    static const QRegularExpression extension(R"(\.[a-z][a-z0-9]+$)",
                                              QRegularExpression::CaseInsensitiveOption);
    if (suffix.isEmpty() || extension.match(path).hasMatch())
        return path;
    return path + (path.endsWith('.') ? "" : ".") + suffix;
}

class TfrmTextRequest : public TfrmDialog {
public:
    explicit TfrmTextRequest(const TextRequest &request) : request_(request) {}

    QString GetCaption() const override { return request_.title; }
    QString text() const { return edit_->text(); }

protected:
    void CreateControls() override
    {
        addContent(Form::Stack{Form::note(request_.label), Form::make({}, edit_)});
        edit_->setAccessibleName(request_.label);
        edit_->setEchoMode(request_.secret ? QLineEdit::Password : QLineEdit::Normal);
        edit_->setText(request_.text);
        edit_->selectAll();
        addOkCancel();
    }

private:
    const TextRequest &request_;
    QLineEdit *edit_ = nullptr;
};

/// A letter presses the button that begins with it. Where No is proposed, Yes must not come from somebody who
/// types on and hasn't seen the question.
class MessageBox : public QMessageBox {
public:
    using QMessageBox::QMessageBox;

protected:
    void showEvent(QShowEvent *event) override
    {
        sinceLetter_.start();
        QMessageBox::showEvent(event);
    }
    void keyPressEvent(QKeyEvent *event) override
    {
        constexpr int PauseOfTypist = 500;
        const bool proposesNo = buttonRole(defaultButton()) == NoRole;
        if (proposesNo && typesText(*event) && sinceLetter_.restart() < PauseOfTypist)
            event->accept();
        else
            QMessageBox::keyPressEvent(event);
    }

private:
    QElapsedTimer sinceLetter_;
};

/// A text of many lines would push the buttons off the screen: all after its first paragraph scrolls, unless
/// that is too long itself.
void scrollLongText(QMessageBox &box)
{
    constexpr int MostLines = 20, LineLength = 80, TextRow = 0;
    const QString text = box.text();
    auto *grid = qobject_cast<QGridLayout *>(box.layout());
    if (!grid || text.count('\n') + text.size() / LineLength < MostLines)
        return;
    QString first = text.section('\n', 0, 0);
    if (first.size() > MostLines / 2 * LineLength)
        first.clear();
    box.setText(first);
    auto *rest = new QPlainTextEdit(text.sliced(first.size()).trimmed());
    rest->setReadOnly(true);
    rest->setTabChangesFocus(true);
    rest->setMinimumHeight(rest->fontMetrics().lineSpacing() * MostLines);
    grid->addWidget(rest, TextRow + 1, grid->columnCount() - 1);
}

} // namespace

Answer DialogPrompts::show(const Message &message)
{
    const auto [picture, title] = lookOf(message.kind);
    MessageBox box(QMessageBox::NoIcon, message.title.isEmpty() ? LoadText(title) : message.title,
                   message.text, {}, dialogParent());
    const int side = box.style()->pixelMetric(QStyle::PM_MessageBoxIconSize);
    box.setIconPixmap(loadResIcon(picture).pixmap(side));
    // The text often quotes what somebody has typed.
    box.setTextFormat(Qt::PlainText);
    scrollLongText(box);

    QHash<const QAbstractButton *, Answer> answers;
    for (const auto &[answer, role, caption] : Buttons) {
        if (!message.buttons.testFlag(answer))
            continue;
        QPushButton *button = box.addButton(tr(caption), role);
        answers[button] = answer;
        if (answer == message.answerByDefault()) {
            box.setDefaultButton(button);
            button->setPalette(mainButtonPalette());
        }
        if (answer == escapeAnswer(message))
            box.setEscapeButton(button);
    }
    const PlainCursor cursor;
    box.exec();
    return answers.value(box.clickedButton(), escapeAnswer(message));
}

ErrorListAnswer DialogPrompts::showErrors(const TAppErrors &errors, const ErrorListOptions &options)
{
    const auto dialog = create<TfrmDErrorDialog>();
    if (!options.title.isEmpty())
        dialog->setWindowTitle(options.title);
    dialog->OkOnly = options.okOnly;
    dialog->SetErrors(errors);
    return {.accepted = dialog->ShowModal() == mrOk};
}

QString DialogPrompts::chooseFile(const FileChoice &choice)
{
    QFileDialog dialog(dialogParent(), choice.title, choice.path, choice.filter);
    dialog.setDefaultSuffix(choice.defaultSuffix);
    widenFileDialog(dialog);
    switch (choice.purpose) {
    case FileChoice::Open: dialog.setFileMode(QFileDialog::ExistingFile); break;
    case FileChoice::Folder:
        dialog.setFileMode(QFileDialog::Directory);
        dialog.setOption(QFileDialog::ShowDirsOnly);
        break;
    case FileChoice::Save:
        dialog.setAcceptMode(QFileDialog::AcceptSave);
        QObject::connect(&dialog, &QFileDialog::filterSelected, [&dialog](const QString &filter) {
            if (const QString suffix = firstSuffix(filter); !suffix.isEmpty())
                dialog.setDefaultSuffix(suffix);
        });
        break;
    }
    const PlainCursor cursor;
    while (dialog.exec() == QDialog::Accepted) {
        const QString typed = dialog.selectedFiles().value(0);
        const QString chosen =
            choice.purpose == FileChoice::Save ? withSuffix(typed, dialog.defaultSuffix()) : typed;
        // The dialog has only asked about the name as it was typed.
        if (chosen == typed || !QFile::exists(chosen) ||
            confirm(Format(tr("Le fichier « %s » existe déjà. Voulez-vous le remplacer ?"),
                           QDir::toNativeSeparators(chosen)),
                    Answer::No))
            return chosen;
    }
    return {};
}

std::optional<QString> DialogPrompts::askText(const TextRequest &request)
{
    const auto dialog = create<TfrmTextRequest>(request);
    return dialog->ShowModal() == mrOk ? std::optional(dialog->text()) : std::nullopt;
}

bool DialogPrompts::showProgress(const Progress &progress)
{
    return ShowProgress(progress);
}

void DialogPrompts::hideProgress()
{
    HideProgress();
}

void DialogPrompts::setBusy(bool busy)
{
    if (busy)
        QApplication::setOverrideCursor(Qt::WaitCursor);
    else
        QApplication::restoreOverrideCursor();
}
