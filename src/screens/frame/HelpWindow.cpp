#include "screens/frame/HelpWindow.h"

#include "platform/Translation.h"
#include "screens/windows/ScreenWindow.h"

#include <QBoxLayout>
#include <QPushButton>
#include <QScreen>
#include <QTextBrowser>

namespace {

/// What Qt's rich text needs beside the pages' own style.
constexpr char PageStyle[] = "h1 { margin-top: 12px; } td, th { padding: 3px 16px 3px 0; }"
                             "kbd { font-family: sans-serif; background-color: #e2e5e9; }";

class HelpWindow : public QDialog {
public:
    explicit HelpWindow(QWidget *parent) : QDialog(parent)
    {
        setObjectName("HelpWindow");
        setAttribute(Qt::WA_DeleteOnClose);
        pages_->document()->setDefaultStyleSheet(PageStyle);
        pages_->document()->setDocumentMargin(2 * Form::margin(*this));
        pages_->setOpenExternalLinks(true);

        auto *buttons = new QHBoxLayout;
        const auto addButton = [&](const QString &caption, auto click) {
            auto *button = new QPushButton(caption);
            button->setAutoDefault(false);
            connect(button, &QPushButton::clicked, this, click);
            buttons->addWidget(button);
            return button;
        };
        QPushButton *back = addButton(::tr("Page &précédente"), [this] { pages_->backward(); });
        back->setEnabled(false);
        addButton(::tr("&Sommaire"),
                  [this] { pages_->setSource(pages_->source().resolved(QUrl("index.html"))); });
        buttons->addStretch();
        addButton(::tr("Fermer"), [this] { close(); });
        connect(pages_, &QTextBrowser::backwardAvailable, back, &QWidget::setEnabled);
        connect(pages_, &QTextBrowser::sourceChanged, this, [this] {
            setWindowTitle(pages_->documentTitle());
            pages_->setFocus();
        });

        auto *rows = new QVBoxLayout(this);
        rows->addWidget(pages_);
        rows->addLayout(buttons);
        const QSize wanted(fontMetrics().horizontalAdvance('0') * 100, fontMetrics().lineSpacing() * 40);
        resize(wanted.boundedTo(screen()->availableSize() * 0.85));
    }

    void showPage(const QString &file)
    {
        pages_->setSource(QUrl::fromLocalFile(file));
        show();
        raise();
        activateWindow();
    }

private:
    QTextBrowser *pages_ = new QTextBrowser(this);
};

} // namespace

void showInHelpWindow(const QString &pageFile)
{
    static QPointer<HelpWindow> window;
    // A modal dialog blocks every window but its own children.
    if (window && window->parentWidget() != dialogParent())
        std::exchange(window, nullptr)->close();
    if (!window)
        window = new HelpWindow(dialogParent());
    window->showPage(pageFile);
}
