#include "widgets/panels/Wizard.h"

#include "platform/Error.h"
#include "widgets/HelpContext.h"
#include "widgets/MainButton.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/editing/Refusals.h"

#include <QApplication>
#include <QBoxLayout>
#include <QDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QStackedWidget>

#include <bit>

namespace {

using enum WizardButton;

constexpr WizardButton FromLeftToRight[] = {Start, Back, Next, Last, Finish, Cancel, Help};
/// Enter in a page's last edit moves to the first of these, so a second Enter goes on and not back.
constexpr WizardButton InTabOrder[] = {Next, Last, Finish, Cancel, Help, Start, Back};
constexpr int Margin = 12;
constexpr QSize PictureSize(48, 48);

QFrame *rule()
{
    auto *line = new QFrame;
    line->setFrameStyle(QFrame::HLine | QFrame::Plain);
    line->setForegroundRole(QPalette::Mid);
    line->setFixedHeight(1);
    return line;
}

/// While it lives, keys and clicks don't reach the controls of `area`; they can still be scrolled.
class InputBarrier : public QObject {
public:
    explicit InputBarrier(const QWidget &area) : area_(area) { qApp->installEventFilter(this); }

private:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::KeyPress:
            if (static_cast<QKeyEvent *>(event)->key() == Qt::Key_Escape)
                return false;
            [[fallthrough]];
        case QEvent::Shortcut:
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            return area_.isAncestorOf(qobject_cast<QWidget *>(watched)) && !watched->inherits("QScrollBar");
        default: return false;
        }
    }

    const QWidget &area_;
};

} // namespace

Wizard::Wizard(QWidget *parent)
    : QWidget(parent), title_(new QLabel), subtitle_(new QLabel), picture_(new QLabel),
      stack_(new QStackedWidget)
{
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(makeHeader());
    column->addWidget(rule());
    auto *body = new QHBoxLayout;
    body->addWidget(stack_);
    body->addStrut(fontMetrics().height() * 17);
    column->addLayout(body, 1);
    column->addWidget(rule());
    column->addLayout(makeButtons());
    stack_->setContentsMargins(Margin / 2, Margin / 2, Margin / 2, Margin / 2);
    column->addStrut(fontMetrics().averageCharWidth() * 80);
}

QWidget *Wizard::makeHeader()
{
    auto *header = new QWidget;
    header->setBackgroundRole(QPalette::Base);
    header->setAutoFillBackground(true);

    QFont bold = font();
    bold.setBold(true);
    bold.setPointSizeF(bold.pointSizeF() + 1);
    title_->setFont(bold);
    subtitle_->setIndent(Margin);
    subtitle_->setAlignment(Qt::AlignTop);
    // Room for two lines, so that the pages don't jump.
    subtitle_->setMinimumHeight(2 * fontMetrics().lineSpacing());
    for (QLabel *label : {title_, subtitle_}) {
        label->setTextFormat(Qt::PlainText);
        label->setWordWrap(true);
    }

    auto *grid = new QGridLayout(header);
    grid->setContentsMargins(Margin, Margin - 2, Margin, Margin / 2);
    grid->setVerticalSpacing(3);
    grid->addWidget(title_, 0, 0);
    grid->addWidget(subtitle_, 1, 0);
    grid->addWidget(picture_, 0, 1, 2, 1, Qt::AlignTop);
    grid->setColumnStretch(0, 1);
    return header;
}

QLayout *Wizard::makeButtons()
{
    buttonRow_ = new QHBoxLayout;
    buttonRow_->setContentsMargins(Margin, Margin - 2, Margin, Margin - 2);
    buttonRow_->setSpacing(Margin / 2);
    buttonRow_->addStretch();
    for (const WizardButton kind : FromLeftToRight) {
        auto *push = new QPushButton(this);
        buttons_[std::countr_zero(unsigned(kind))] = push;
        buttonRow_->addWidget(push);
        if (kind == Cancel)
            letPassEntries(*push);
        connect(push, &QPushButton::clicked, this, [this, kind, push] {
            if (!isStoppedByEntry(*push))
                clicked(kind);
        });
    }
    return buttonRow_;
}

WizardPage &Wizard::addPage(const QString &name, const WizardPage *after)
{
    auto *page = new WizardPage;
    page->setObjectName(name);
    stack_->insertWidget(after ? stack_->indexOf(after) + 1 : stack_->count(), page);
    UpdateButtons();
    return *page;
}

QList<WizardPage *> Wizard::pages() const
{
    QList<WizardPage *> pages;
    for (int index = 0; index < stack_->count(); ++index)
        pages << static_cast<WizardPage *>(stack_->widget(index));
    return pages;
}

WizardPage *Wizard::ActivePage() const
{
    return static_cast<WizardPage *>(stack_->currentWidget());
}

void Wizard::SetActivePage(WizardPage *page)
{
    if (!page || page == ActivePage())
        return;
    stack_->setCurrentWidget(page);
    if (!running_)
        disabled_ = {};
    UpdateButtons();
    focusPage();
    if (page->OnEnter)
        guarded(page->OnEnter);
}

QPushButton &Wizard::button(WizardButton kind) const
{
    return *buttons_[std::countr_zero(unsigned(kind))];
}

void Wizard::disableButtons(WizardButtons kinds)
{
    disabled_ |= kinds;
    UpdateButtons();
}

void Wizard::ShowButtonFrom(WizardButton kind, const WizardPage *page)
{
    for (WizardPage *later : pages().mid(page ? stack_->indexOf(page) : 0))
        later->visibleButtons |= kind;
    UpdateButtons();
}

WizardButtons Wizard::allowedByPosition() const
{
    const int index = stack_->currentIndex();
    const int lastStep = stack_->count() - (FinishAnywhere ? 1 : 2);
    WizardButtons allowed = Cancel | Help;
    if (index > lastStep)
        return allowed;
    if (index > 0)
        allowed |= Start | Back;
    if (index < lastStep)
        allowed |= Next | Last;
    if (index == lastStep || (FinishPage && index >= stack_->indexOf(FinishPage)))
        allowed |= Finish;
    return allowed;
}

void Wizard::UpdateButtons()
{
    const WizardPage *page = ActivePage();
    if (!page)
        return;
    showHeader(*page);

    WizardButtons enabled =
        closing_ ? Finish | Help : allowedByPosition() & page->enabledButtons & ~disabled_;
    if (running_)
        enabled &= cancelRequested_ ? WizardButtons() : Cancel;
    WizardButtons visible = page->visibleButtons;
    if (closing_)
        visible |= Finish;
    if (helpContextOf(page) > 0)
        visible |= Help;
    for (const WizardButton kind : FromLeftToRight) {
        button(kind).setEnabled(enabled.testFlag(kind));
        button(kind).setVisible(visible.testFlag(kind));
    }

    if (AutoPlaceHelp == (buttonRow_->indexOf(&button(Help)) == 0)) {
        buttonRow_->removeWidget(&button(Help));
        buttonRow_->insertWidget(AutoPlaceHelp ? -1 : 0, &button(Help));
    }
    button(enabled.testFlag(Finish) ? Finish : Next).setDefault(true);
    // Whoever may finish early is still led on.
    const WizardButton main = !closing_ && allowedByPosition().testFlag(Next) ? Next : Finish;
    for (const WizardButton kind : {Next, Finish})
        button(kind).setPalette(kind == main ? mainButtonPalette() : QPalette());
}

void Wizard::showHeader(const WizardPage &page)
{
    title_->setText(page.title);
    subtitle_->setText(page.subtitle);
    picture_->setPixmap(page.picture.pixmap(PictureSize, devicePixelRatio()));
}

void Wizard::focusPage()
{
    if (!focusFirstControl(*ActivePage()))
        button(button(Finish).isEnabled() ? Finish : Next).setFocus();
}

void Wizard::ShowFinishOnly()
{
    closing_ = true;
    UpdateButtons();
    button(Finish).setFocus();
}

void Wizard::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    if (event->spontaneous() || !ActivePage())
        return;
    window()->installEventFilter(this);
    // The buttons were made before the pages' controls, but come after them.
    QWidget *previous = button(Start).previousInFocusChain();
    for (QWidget *widget = window()->nextInFocusChain(); widget != window();
         widget = widget->nextInFocusChain()) {
        if (stack_->isAncestorOf(widget) && widget->focusPolicy() != Qt::NoFocus && !widget->focusProxy())
            previous = widget;
    }
    for (const WizardButton kind : InTabOrder)
        setTabOrder(std::exchange(previous, &button(kind)), &button(kind));
    UpdateButtons();
    focusPage();
}

void Wizard::clicked(WizardButton kind)
{
    if (kind == Cancel) {
        if (requestCancel() && !busy_)
            closeWindow(false);
        return;
    }
    if (busy_ || !ActivePage())
        return;
    bool stays = false;
    if (MayGoOn && !closing_ && (kind == Next || kind == Last || kind == Finish))
        guarded([&] { stays = !MayGoOn(); });
    if (stays)
        return;
    const int index = stack_->currentIndex();
    switch (kind) {
    case Start: return step(0, OnSelectPriorPage, OnAfterBack);
    case Back: return step(index - 1, OnSelectPriorPage, OnAfterBack);
    case Next: return step(index + 1, OnSelectNextPage, OnAfterNext);
    case Last: return step(stack_->count() - (FinishAnywhere ? 1 : 2), OnSelectNextPage, OnAfterNext);
    case Finish: return closing_ ? closeWindow(true) : finish();
    default: return showHelp(helpContextOf(ActivePage()));
    }
}

void Wizard::step(int proposed, const SelectPage &select, const std::function<void()> &after)
{
    whileBusy([&] {
        WizardPage *target = pages().value(proposed);
        if (select)
            target = select(target);
        if (!target || target == ActivePage())
            return;
        SetActivePage(target);
        if (after)
            after();
    });
}

void Wizard::finish()
{
    whileBusy([this] {
        if (const auto check = ActivePage()->OnFinish; check && !check())
            return;
        if (!FinishAnywhere)
            SetActivePage(pages().last());
        if (OnFinish)
            run(OnFinish);
    });
}

void Wizard::run(const std::function<void()> &work)
{
    if (running_)
        return;
    whileBusy([&] {
        running_ = true;
        UpdateButtons();
        {
            const InputBarrier barrier(*stack_);
            guarded(work);
        }
        running_ = false;
        disabled_ = {};
        UpdateButtons();
        if (closing_)
            button(Finish).setFocus();
        else if (window()->focusWidget() == &button(Cancel))
            focusPage(); // it came there while no other button lived
    });
}

void Wizard::whileBusy(const std::function<void()> &work)
{
    {
        const QScopedValueRollback busy(busy_, true);
        guarded(work);
    }
    if (cancelRequested_ && !busy_)
        closeWindow(false);
}

bool Wizard::keepGoing()
{
    QCoreApplication::processEvents();
    return !cancelRequested_;
}

bool Wizard::requestCancel()
{
    bool agreed = !OnCancel;
    if (!agreed)
        guarded([&] { agreed = OnCancel(); });
    if (agreed) {
        cancelRequested_ = true;
        UpdateButtons();
    }
    return agreed;
}

void Wizard::closeWindow(bool accepted)
{
    const QScopedValueRollback leaving(leaving_, true);
    cancelRequested_ = false;
    if (auto *dialog = qobject_cast<QDialog *>(window()))
        dialog->done(accepted ? QDialog::Accepted : QDialog::Rejected);
    else
        window()->close();
}

bool Wizard::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != window() || leaving_)
        return false;
    const bool escape =
        event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->matches(QKeySequence::Cancel);
    if (!escape && event->type() != QEvent::Close)
        return false;

    // Queued, since a window can't be closed from within its own close event.
    event->setAccepted(escape);
    QMetaObject::invokeMethod(
        this,
        [this] {
            if (button(Cancel).isEnabled())
                clicked(Cancel);
            else if (!busy_)
                closeWindow(closing_);
        },
        Qt::QueuedConnection);
    return true;
}
