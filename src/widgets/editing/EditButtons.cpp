#include "widgets/editing/EditButtons.h"

#include "platform/Error.h"
#include "widgets/Hints.h"

#include <QApplication>
#include <QHelpEvent>
#include <QKeyEvent>
#include <QLineEdit>
#include <QScreen>
#include <QStyleOptionToolButton>
#include <QStylePainter>
#include <QToolButton>
#include <QToolTip>
#include <QWindow>

namespace {

constexpr QKeyCombination OtherKey = Qt::SHIFT | Qt::Key_F4;

/// As Qt does for a click that comes from the system.
void focusClicked(QWidget *clicked)
{
    while (!clicked->isWindow() && (!clicked->isEnabled() || !(clicked->focusPolicy() & Qt::ClickFocus)))
        clicked = clicked->parentWidget();
    if (!clicked->isWindow())
        clicked->setFocus(Qt::MouseFocusReason);
}

class ClickBeside : public QObject {
public:
    ClickBeside(QWidget &popup, QWidget &edit) : QObject(&popup), popup_(popup), edit_(edit)
    {
        popup.installEventFilter(this);
    }

private:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() != QEvent::MouseButtonPress && event->type() != QEvent::MouseButtonDblClick)
            return false;
        const auto &click = static_cast<QMouseEvent &>(*event);
        const QPoint place = click.globalPosition().toPoint();
        if (popup_.rect().contains(popup_.mapFromGlobal(place)))
            return false;

        // Some systems would let Qt do the same, but after the release.
        popup_.setAttribute(Qt::WA_NoMouseReplay);
        popup_.close();
        QWidget &window = *edit_.window();
        QWidget *clicked = QApplication::widgetAt(place);
        if (edit_.rect().contains(edit_.mapFromGlobal(place)) || !clicked || clicked->window() != &window)
            return true;
        focusClicked(clicked);
        const QPointF inWindow = window.mapFromGlobal(click.globalPosition());
        QMouseEvent press(QEvent::MouseButtonPress, inWindow, inWindow, click.globalPosition(),
                          click.button(), click.buttons(), click.modifiers());
        QApplication::sendEvent(window.windowHandle(), &press);
        return true;
    }

    QWidget &popup_;
    QWidget &edit_;
};

} // namespace

class EditButtons::Button : public QToolButton {
public:
    Button(QWidget &edit, Kind initialKind) : QToolButton(&edit), kind(initialKind)
    {
        setAutoRaise(true);
        setFocusPolicy(Qt::NoFocus);
        setCursor(Qt::ArrowCursor);
        setHint(kind == DropDown ? tr("Ouvrir la liste") : tr("Choisir"));
    }

    void setHint(const QString &hint)
    {
        setToolTip(hint);
        setAccessibleName(hint);
    }

    Kind kind;
    bool leftAligned = false;
    std::function<QKeySequence()> key; ///< that clicks it

protected:
    bool event(QEvent *event) override
    {
        if (event->type() != QEvent::ToolTip)
            return QToolButton::event(event);
        QToolTip::showText(static_cast<QHelpEvent *>(event)->globalPos(), hintWithKey(toolTip(), key()),
                           this);
        return true;
    }

    void paintEvent(QPaintEvent *) override
    {
        QStylePainter painter(this);
        QStyleOptionToolButton option;
        initStyleOption(&option);
        // Neither the colour nor the underline of the edit's text is the button's.
        option.palette = QApplication::palette();
        option.palette.setCurrentColorGroup(isEnabled() ? QPalette::Active : QPalette::Disabled);
        option.font.setUnderline(false);
        option.font.setBold(true);
        option.text = kind == Ellipsis ? "…" : "";
        option.toolButtonStyle = kind == Glyph ? Qt::ToolButtonIconOnly : Qt::ToolButtonTextOnly;
        painter.drawComplexControl(QStyle::CC_ToolButton, option);
        if (kind == DropDown)
            painter.drawPrimitive(QStyle::PE_IndicatorArrowDown, option);
    }
};

EditButtons::EditButtons(QWidget &edit, std::function<void(int)> onClick)
    : QObject(&edit), edit_(edit), onClick_(std::move(onClick))
{
    edit.installEventFilter(this);
}

void EditButtons::insert(int index, Kind kind)
{
    auto *button = new Button(edit_, kind);
    connect(button, &QToolButton::clicked, this, [this, button] { click(int(buttons_.indexOf(button))); });
    button->key = [this, button]() -> QKeySequence {
        if (button == default_)
            return clickKey;
        return button == buttons_.value(default_ == buttons_[0] ? 1 : 0) ? OtherKey : QKeySequence();
    };
    if (buttons_.isEmpty())
        default_ = button;
    buttons_.insert(index, button);
    button->show();
    arrange();
}

void EditButtons::remove(int index)
{
    Button *button = buttons_.takeAt(index);
    if (default_ == button)
        default_ = nullptr;
    button->hide();
    button->deleteLater();
    arrange();
}

EditButtons::Kind EditButtons::kind(int index) const
{
    return buttons_[index]->kind;
}

void EditButtons::setGlyph(int index, const QIcon &glyph, const QString &hint)
{
    Button &button = *buttons_[index];
    button.kind = Glyph;
    button.setIcon(glyph);
    if (!hint.isEmpty())
        button.setHint(hint);
}

bool EditButtons::isVisible(int index) const
{
    return index >= 0 && index < count() && !buttons_[index]->isHidden();
}

void EditButtons::setVisible(int index, bool visible)
{
    buttons_[index]->setVisible(visible);
    arrange();
}

void EditButtons::setLeftAligned(int index, bool leftAligned)
{
    buttons_[index]->leftAligned = leftAligned;
    arrange();
}

QWidget &EditButtons::widget(int index) const
{
    return *buttons_[index];
}

int EditButtons::defaultIndex() const
{
    return int(buttons_.indexOf(default_));
}

void EditButtons::setDefault(int index)
{
    default_ = buttons_.value(index);
}

void EditButtons::click(int index)
{
    if (isVisible(index))
        guarded([handler = onClick_, index] { handler(index); });
}

bool EditButtons::handleKey(const QKeyEvent &event)
{
    const QKeyCombination key(event.modifiers() & ~Qt::KeypadModifier, Qt::Key(event.key()));
    if (key == clickKey || key == (Qt::ALT | Qt::Key_Down)) {
        click(defaultIndex());
        return true;
    }
    if (key == OtherKey) {
        click(defaultIndex() == 0 ? 1 : 0);
        return true;
    }
    return false;
}

int EditButtons::buttonWidth() const
{
    return edit_.fontMetrics().height() * 3 / 2;
}

int EditButtons::width() const
{
    const auto shown =
        std::ranges::count_if(buttons_, [](const Button *button) { return !button->isHidden(); });
    return int(shown) * buttonWidth();
}

int EditButtons::leftWidth() const
{
    const auto shown = std::ranges::count_if(
        buttons_, [](const Button *button) { return button->leftAligned && !button->isHidden(); });
    return int(shown) * buttonWidth();
}

bool EditButtons::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Resize || event->type() == QEvent::FontChange)
        arrange();
    return false;
}

void EditButtons::arrange()
{
    const int frame = edit_.style()->pixelMetric(QStyle::PM_DefaultFrameWidth, nullptr, &edit_);
    const int rightWidth = width() - leftWidth();
    QRect onLeft(frame, frame, buttonWidth(), edit_.height() - 2 * frame);
    QRect onRight(QPoint(edit_.width() - frame - rightWidth, frame), onLeft.size());
    for (Button *button : std::as_const(buttons_)) {
        if (!button->isHidden()) {
            QRect &place = button->leftAligned ? onLeft : onRight;
            button->setGeometry(place);
            place.translate(place.width(), 0);
        }
    }
    if (auto *lineEdit = qobject_cast<QLineEdit *>(&edit_)) {
        const int inset = lineEdit->textMargins().left() - addedLeftMargin_;
        addedLeftMargin_ = leftWidth();
        lineEdit->setTextMargins(inset + addedLeftMargin_, 0, std::max(inset, rightWidth), 0);
    }
    edit_.update();
}

void passOnClickBeside(QWidget &popup, QWidget &edit)
{
    new ClickBeside(popup, edit);
}

void dropDown(QWidget *popup, QWidget &edit)
{
    popup->setParent(&edit, Qt::Popup);
    popup->setAttribute(Qt::WA_DeleteOnClose);
    passOnClickBeside(*popup, edit);
    if (!popup->testAttribute(Qt::WA_Resized))
        popup->adjustSize();

    const QRect screen = edit.screen()->availableGeometry();
    const QRect anchor(edit.mapToGlobal(QPoint()), edit.size());
    QRect place(anchor.bottomLeft() + QPoint(0, 1), popup->size());
    if (place.bottom() > screen.bottom())
        place.moveTop(std::max(screen.top(), anchor.top() - place.height()));
    place.moveLeft(std::max(screen.left(), std::min(place.left(), screen.right() + 1 - place.width())));
    popup->move(place.topLeft());
    popup->show();
}
