#include "controls/commands/SpeedButtons.h"

#include "controls/DataControl.h"
#include "controls/commands/Actions.h"
#include "foundation/installation/PictureLibrary.h"
#include "widgets/Gradient.h"
#include "widgets/Hints.h"
#include "widgets/Look.h"
#include "widgets/MainButton.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/editing/Refusals.h"

#include <QPainter>
#include <QStyleOptionButton>
#include <qdrawutil.h>

namespace {

bool isUpright(TEButtonLayout layout)
{
    return layout == blGlyphTop || layout == blGlyphBottom;
}

/// Where the picture and the caption start along the button, counted from the picture's side.
std::pair<int, int> placeAlong(int length, int picture, int caption, int margin, int spacing)
{
    if (picture == 0 || caption == 0)
        spacing = 0;
    const int free = std::max(0, length - picture - caption);
    if (margin < 0)
        margin = spacing < 0 ? free / 3 : std::max(0, free - spacing + 1) / 2;
    if (spacing < 0)
        spacing = std::max(0, free - margin) / 2;
    return {margin, margin + picture + spacing};
}

} // namespace

TESpeedButton::TESpeedButton(QWidget *parent) : QAbstractButton(parent)
{
    setFocusPolicy(Qt::TabFocus);
    setAttribute(Qt::WA_Hover);
    setSizePolicy(QSizePolicy(QSizePolicy::Minimum, QSizePolicy::Fixed, QSizePolicy::ToolButton));
    connect(this, &QAbstractButton::clicked, this, &TESpeedButton::act);
}

TESpeedButton::TESpeedButton(QAction &action, QWidget *parent) : TESpeedButton(parent)
{
    SetAction(&action);
}

void TESpeedButton::act()
{
    const QPointer action = action_;
    SetDown(!down_);
    fireEvent(OnClick, this);
    if (action)
        action->trigger();
}

void TESpeedButton::SetAction(QAction *action)
{
    if (action_)
        action_->disconnect(this);
    action_ = action;
    if (!action)
        return;
    if (passesEntries(*action))
        letPassEntries(*this);
    connect(action, &QAction::changed, this, [this] { followAction(false); });
    followAction(true);
}

void TESpeedButton::followAction(bool everything)
{
    const Followed before = std::exchange(followed_, {hintWithKey(action_->toolTip(), action_->shortcut()),
                                                      action_->isVisible(), action_->isChecked()});
    setText(action_->text());
    setAccessibleName(action_->text().isEmpty() ? action_->toolTip() : withoutAccelerator(action_->text()));
    setEnabled(action_->isEnabled());
    if (everything || toolTip() == before.hint)
        setToolTip(followed_.hint);
    // Showing a button that has no parent yet would make it a window.
    if (followed_.visible != before.visible && (!followed_.visible || parentWidget()))
        setVisible(followed_.visible);
    if (everything || followed_.checked != before.checked)
        SetDown(followed_.checked);
    updateGeometry();
    update();
}

void TESpeedButton::SetGroupIndex(int index)
{
    groupIndex_ = index;
    down_ = down_ && index != -1;
    updateGroup();
}

void TESpeedButton::SetDown(bool down)
{
    if (groupIndex_ == -1 || down == down_ || (down_ && !allowAllUp_))
        return;
    down_ = down;
    updateGroup();
}

void TESpeedButton::SetAllowAllUp(bool allow)
{
    allowAllUp_ = allow;
    updateGroup();
}

void TESpeedButton::updateGroup()
{
    update();
    if (groupIndex_ == -1 || !parent())
        return;
    for (TESpeedButton *other : parent()->findChildren<TESpeedButton *>(Qt::FindDirectChildrenOnly)) {
        if (other != this && other->groupIndex_ == groupIndex_) {
            other->down_ = other->down_ && !down_;
            other->allowAllUp_ = allowAllUp_;
            other->update();
        }
    }
}

void TESpeedButton::SetFlat(bool flat)
{
    if (flat != (style_ == bstFlat))
        SetStyle(flat ? bstFlat : bstNormal);
}

void TESpeedButton::SetMain(bool main)
{
    setPalette(main ? mainButtonPalette() : QPalette());
    change(main_, main);
}

void TESpeedButton::SetMargin(int margin)
{
    if (margin >= -1)
        change(margin_, margin);
}

int TESpeedButton::ImageIndex() const
{
    const auto *action = qobject_cast<const TEAction *>(action_);
    return action && action->ImageIndex() >= 0 ? action->ImageIndex() : normal_.index;
}

QIcon TESpeedButton::currentPicture() const
{
    const Picture none;
    const Picture &special = isDown() || down_ ? pressed_ : underMouse() && isEnabled() ? hot_ : none;
    if (!special.list && special.index < 0 && action_ && !action_->icon().isNull())
        return action_->icon();

    const auto *action = qobject_cast<const TEAction *>(action_);
    const ImageSource base = action && action->ActionList() ? action->ActionList()->Images() : normal_.list;
    const ImageSource list = special.list ? special.list : base ? base : pictureIcon;
    const int index = special.index >= 0 ? special.index : ImageIndex();
    return index >= 0 ? list(index) : icon();
}

QSize TESpeedButton::pictureSize() const
{
    return currentPicture().isNull() ? QSize(0, 0) : iconSize();
}

QSize TESpeedButton::captionSize() const
{
    return showCaption_ && !text().isEmpty() ? fontMetrics().size(Qt::TextShowMnemonic, text()) : QSize(0, 0);
}

QSize TESpeedButton::sizeHint() const
{
    const QSize picture = pictureSize(), caption = captionSize();
    const int padding = fontMetrics().height() / 4;
    const int spacing = picture.isEmpty() || caption.isEmpty() ? 0 : spacing_ < 0 ? padding : spacing_;
    const int margin = margin_ >= 0                              ? margin_
                       : caption.isEmpty() || isUpright(layout_) ? padding
                                                                 : 3 * padding;
    const QSize size = isUpright(layout_) ? QSize(std::max(picture.width(), caption.width()) + 4 * padding,
                                                  picture.height() + spacing + caption.height() + 2 * margin)
                                          : QSize(picture.width() + spacing + caption.width() + 2 * margin,
                                                  std::max(picture.height(), caption.height()) + 2 * padding);
    const int side = style_ == bstNone ? 0 : editSize(*this, 0).height();
    return size.expandedTo({side, side});
}

void TESpeedButton::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    if (!transparent_)
        paintBackground(painter);
    paintFace(painter);
    paintContent(painter);
    if (hasFocus()) {
        QStyleOptionFocusRect focus;
        focus.initFrom(this);
        style()->drawPrimitive(QStyle::PE_FrameFocusRect, &focus, &painter, this);
    }
}

void TESpeedButton::paintBackground(QPainter &painter)
{
    painter.fillRect(rect(), palette().button());
}

void TESpeedButton::paintFace(QPainter &painter)
{
    const bool sunken = isDown() || down_, hot = underMouse() && isEnabled();
    if (style_ == bstNone || (style_ == bstUltraFlat && !sunken && !hot))
        return;
    if (coversFace() && !transparent_)
        return qDrawShadePanel(&painter, rect(), palette(), sunken);

    QStyleOptionButton option;
    option.initFrom(this);
    option.state |= sunken ? QStyle::State_Sunken : QStyle::State_Raised;
    const bool outlineOnly = style_ == bstFlat && !sunken && !hot && !main_;
    if (outlineOnly) {
        QStyleOptionFrame frame;
        frame.initFrom(this);
        frame.lineWidth = 1;
        style()->drawPrimitive(QStyle::PE_FrameLineEdit, &frame, &painter, this);
    } else {
        style()->drawPrimitive(QStyle::PE_PanelButtonCommand, &option, &painter, this);
    }
}

void TESpeedButton::paintContent(QPainter &painter)
{
    const bool upright = isUpright(layout_);
    const bool reversed =
        layout_ == blGlyphBottom || layout_ == (isRightToLeft() ? blGlyphLeft : blGlyphRight);
    // Everything is reckoned for a button that lies, and turned upright at the end.
    const auto lying = [upright](QSize size) { return upright ? size.transposed() : size; };
    const QSize whole = lying(size()), picture = lying(pictureSize());
    QSize caption = lying(captionSize());
    const auto [pictureStart, captionStart] =
        placeAlong(whole.width(), picture.width(), caption.width(), margin_, spacing_);
    // The caption of a title bar ends before the close button that lies on it.
    const QRect covered = childrenRect();
    const int end = covered.isEmpty() ? whole.width() : covered.left();
    caption.setWidth(std::min(caption.width(), end - captionStart));

    const auto place = [&](int start, QSize size) {
        const QPoint corner(reversed ? whole.width() - start - size.width() : start,
                            (whole.height() - size.height() + 1) / 2);
        return QRect(upright ? corner.transposed() : corner, lying(size));
    };
    paintPicture(painter, place(pictureStart, picture));
    if (caption.isEmpty())
        return;
    const QRect room = place(captionStart, caption);
    const QString shown =
        room.width() < captionSize().width()
            ? fontMetrics().elidedText(text(), Qt::ElideRight, room.width(), Qt::TextShowMnemonic)
            : text();
    style()->drawItemText(&painter, room, Qt::AlignCenter | Qt::TextShowMnemonic | Qt::TextDontClip,
                          palette(), isEnabled(), shown, QPalette::ButtonText);
}

void TESpeedButton::paintPicture(QPainter &painter, const QRect &place) const
{
    const QIcon picture = currentPicture();
    if (!main_)
        return picture.paint(&painter, place, Qt::AlignCenter, isEnabled() ? QIcon::Normal : QIcon::Disabled);
    // Its own strokes would vanish on the filled face.
    QPixmap strokes = picture.pixmap(place.size(), devicePixelRatio());
    if (strokes.isNull())
        return;
    QPainter tint(&strokes);
    tint.setCompositionMode(QPainter::CompositionMode_SourceIn);
    tint.fillRect(strokes.rect(), palette().buttonText());
    tint.end();
    painter.drawPixmap(place.topLeft(), strokes);
}

void TESpeedButton::keyPressEvent(QKeyEvent *event)
{
    if (!IsPlainEnter(*event))
        QAbstractButton::keyPressEvent(event);
    // An Enter that is held down to run through a form stops here.
    else if (!event->isAutoRepeat())
        click();
}

void TESpeedButton::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (OnDblClick && event->button() == Qt::LeftButton)
        fireEvent(OnDblClick, this);
    else
        QAbstractButton::mouseDoubleClickEvent(event);
}

TECustomGrdSpeedButton::TECustomGrdSpeedButton(QWidget *parent) : TESpeedButton(parent)
{
    SetTransparent(false);
}

void TECustomGrdSpeedButton::SetBackGroundStyle(const TBackGroundStyle &style)
{
    background_ = style;
    update();
}

void TECustomGrdSpeedButton::paintBackground(QPainter &painter)
{
    if (background_.Style == bgsNormal)
        return painter.fillRect(rect(), Down() ? palette().midlight() : palette().button());
    const auto orRole = [this](const QColor &color, QPalette::ColorRole role) {
        return color.isValid() ? color : palette().color(role);
    };
    DrawGradient(painter, orRole(background_.FromColor, QPalette::Window),
                 orRole(background_.ToColor, QPalette::Dark), background_.Steps, rect(),
                 background_.Direction == bgdHorizontal);
}

TEOfficeHeaderBar::TEOfficeHeaderBar(QWidget *parent) : TECustomGrdSpeedButton(parent)
{
    setFocusPolicy(Qt::NoFocus);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    SetStyle(bstNone);
    SetMargin(fontMetrics().height() / 2);
    SetSpacing(fontMetrics().height() / 2);

    QFont title;
    title.setBold(true);
    title.setPointSizeF(title.pointSizeF() * 1.2);
    setFont(title);
    // Light, since the pictures are drawn in dark strokes.
    const QColor accent = palette().color(QPalette::Active, QPalette::Highlight);
    const auto tint = [&](int lightness) {
        return QColor::fromHsl(accent.hslHue(), accent.hslSaturation(), lightness);
    };
    SetBackGroundStyle({.FromColor = tint(215), .ToColor = tint(240)});
    setTextColor(accent.darker(160));
}

void TEOfficeHeaderBar::setTitle(const QString &title)
{
    setText(QString(title).replace('&', "&&"));
}

void TEOfficeHeaderBar::setTextColor(const QColor &color)
{
    QPalette colors = palette();
    colors.setColor(QPalette::ButtonText, color);
    setPalette(colors);
}

QSize TEOfficeHeaderBar::minimumSizeHint() const
{
    return {0, sizeHint().height()};
}
