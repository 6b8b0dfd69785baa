#include "controls/panels/PlainControls.h"

#include "controls/DataControl.h"
#include "foundation/installation/DesktopServices.h"
#include "widgets/editing/EditKeys.h"

#include <QStylePainter>

QString NormalizeLink(const QString &text)
{
    const QString link = text.trimmed();
    const auto starts = [&](const char *scheme) { return link.startsWith(scheme, Qt::CaseInsensitive); };
    if (link.isEmpty() || starts("http://") || starts("https://"))
        return link;
    // What follows a mail address could attach a file of this computer.
    const QString address = link.section('?', 0, 0);
    if (starts("mailto:"))
        return address;
    return address.contains('@') ? "mailto:" + address : "http://" + link;
}

bool openLink(const QString &text)
{
    const QString link = NormalizeLink(text);
    return isWebLink(link) && ShellOpenFile(link);
}

TELabel::TELabel(const QString &caption, QWidget *parent) : QLabel(parent)
{
    setTextFormat(Qt::PlainText);
    setText(caption);
}

void TELabel::SetValue(const QVariant &value)
{
    setText(shownText(value));
}

void TELabel::SetLinkMode(bool linkMode)
{
    linkMode_ = linkMode;
    QFont look = font();
    look.setUnderline(linkMode);
    setFont(look);
    setForegroundRole(linkMode ? QPalette::Link : QPalette::WindowText);
    setCursor(linkMode ? Qt::PointingHandCursor : Qt::ArrowCursor);
    setFocusPolicy(linkMode ? Qt::TabFocus : Qt::NoFocus);
}

void TELabel::Click()
{
    const QPointer self(this);
    fireEvent(OnClick, this);
    if (!self)
        return;
    if (QWidget *control = FocusControl()) {
        if (control->isEnabled() && control->isVisible())
            control->setFocus(Qt::ShortcutFocusReason);
    } else if (linkMode_) {
        openLink(text());
    }
}

void TELabel::mousePressEvent(QMouseEvent *event)
{
    QLabel::mousePressEvent(event);
    if (OnClick || linkMode_ || FocusControl())
        event->accept();
}

void TELabel::mouseReleaseEvent(QMouseEvent *event)
{
    QLabel::mouseReleaseEvent(event);
    if (event->button() == Qt::LeftButton && rect().contains(event->pos()))
        Click();
}

void TELabel::keyPressEvent(QKeyEvent *event)
{
    if (IsPlainEnter(*event) || event->key() == Qt::Key_Space)
        Click();
    else
        QLabel::keyPressEvent(event);
}

void TELabel::paintEvent(QPaintEvent *event)
{
    QLabel::paintEvent(event);
    if (hasFocus()) {
        QStyleOptionFocusRect focus;
        focus.initFrom(this);
        QStylePainter(this).drawPrimitive(QStyle::PE_FrameFocusRect, focus);
    }
}

TEButton::TEButton(const QString &caption, QWidget *parent) : QPushButton(caption, parent)
{
    connect(this, &QPushButton::clicked, this, [this] { fireEvent(OnClick, this); });
}

void TEPanel::SetCaption(const QString &caption, Qt::Alignment alignment)
{
    caption_ = caption;
    alignment_ = alignment;
    update();
}

void TEPanel::paintEvent(QPaintEvent *event)
{
    QFrame::paintEvent(event);
    QStylePainter(this).drawItemText(contentsRect(), int(alignment_ | Qt::AlignVCenter) | Qt::TextExpandTabs,
                                     palette(), isEnabled(), caption_, QPalette::WindowText);
}

void TENotebook::focusInEvent(QFocusEvent *)
{
    if (currentWidget())
        focusFirstControl(*currentWidget());
}

TEScrollBox::TEScrollBox(QWidget *parent) : QScrollArea(parent)
{
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setWidgetResizable(true);
    setWidget(new QWidget);
    viewport()->setAutoFillBackground(false);
    content()->setAutoFillBackground(false);
}

void TEScrollBox::SelectFirstControl()
{
    focusFirstControl(*this);
}
