#include "widgets/Look.h"

#include <QAbstractButton>
#include <QApplication>
#include <QFontDatabase>
#include <QListView>
#include <QPainter>
#include <QProxyStyle>
#include <QStyleOption>
#include <QToolTip>
#include <QWidget>
#include <qdrawutil.h>

namespace {

/// Edits and buttons share one height, so that a row of them lines up.
int controlHeight(const QFontMetrics &metrics)
{
    return metrics.height() * 5 / 3;
}

/// Flat, where Fusion's is a gradient with a bevel. The border of the default button stands out.
void drawButtonFace(const QStyleOption &option, QPainter &painter)
{
    const auto *button = qstyleoption_cast<const QStyleOptionButton *>(&option);
    const bool isDefault = button && (button->features & QStyleOptionButton::DefaultButton);
    const bool sunken = option.state & (QStyle::State_Sunken | QStyle::State_On);
    const bool hot = (option.state & QStyle::State_MouseOver) && (option.state & QStyle::State_Enabled);
    const QPalette &colours = option.palette;
    const QColor face = colours.color(QPalette::Button);
    const bool filled = face != colours.color(QPalette::Window);

    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(filled      ? face.darker(115)
                   : isDefault ? colours.color(QPalette::Highlight)
                               : colours.color(QPalette::Mid));
    painter.setBrush(sunken ? face.darker(112) : hot ? face.lighter(filled ? 112 : 103) : face);
    painter.drawRoundedRect(QRectF(option.rect).adjusted(0.5, 0.5, -0.5, -0.5), 2, 2);
    painter.restore();
}

/// Fusion's thumb is lighter than its track, and looks like a hole in it.
void paintScrollBar(const QStyle &style, const QStyleOptionSlider &bar, QPainter &painter,
                    const QWidget *widget)
{
    const auto rectOf = [&](QStyle::SubControl part) {
        return style.subControlRect(QStyle::CC_ScrollBar, &bar, part, widget);
    };
    const bool upright = bar.orientation == Qt::Vertical;
    painter.fillRect(bar.rect, bar.palette.color(QPalette::Midlight));
    QStyleOption arrow = bar;
    arrow.rect = rectOf(QStyle::SC_ScrollBarSubLine);
    style.drawPrimitive(upright ? QStyle::PE_IndicatorArrowUp : QStyle::PE_IndicatorArrowLeft, &arrow,
                        &painter, widget);
    arrow.rect = rectOf(QStyle::SC_ScrollBarAddLine);
    style.drawPrimitive(upright ? QStyle::PE_IndicatorArrowDown : QStyle::PE_IndicatorArrowRight, &arrow,
                        &painter, widget);
    if (bar.minimum == bar.maximum)
        return;

    constexpr qreal Gap = 2.5, Radius = 3;
    const bool held = bar.activeSubControls.testFlag(QStyle::SC_ScrollBarSlider) &&
                      (bar.state & (QStyle::State_MouseOver | QStyle::State_Sunken));
    const QRectF thumb = rectOf(QStyle::SC_ScrollBarSlider);
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(bar.palette.color(held ? QPalette::Shadow : QPalette::Dark));
    painter.drawRoundedRect(upright ? thumb.adjusted(Gap, 0, -Gap, 0) : thumb.adjusted(0, Gap, 0, -Gap),
                            Radius, Radius);
    painter.restore();
}

class ProgramStyle : public QProxyStyle {
public:
    ProgramStyle() : QProxyStyle("Fusion") {}

    using QProxyStyle::polish;
    void polish(QWidget *widget) override
    {
        QProxyStyle::polish(widget);
        // Qt's own button at the end of a tool bar that is too short says nothing.
        if (widget->objectName() == "qt_toolbar_ext_button")
            widget->setToolTip(tr("Autres commandes"));
    }

    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
                  QStyleHintReturn *data) const override
    {
        switch (hint) {
        case SH_ComboBox_Popup: // a list under the edit, not a menu over it
        case SH_DialogButtonBox_ButtonsHaveIcons:
        case SH_EtchDisabledText:
        case SH_ItemView_ActivateItemOnSingleClick: return false;
        default: return QProxyStyle::styleHint(hint, option, widget, data);
        }
    }

    /// Those of Fusion for a maximised window's buttons have 11 pixels, and look coarse on a dense screen.
    QIcon standardIcon(StandardPixmap icon, const QStyleOption *option, const QWidget *widget) const override
    {
        const bool ofWindow =
            icon == SP_TitleBarMinButton || icon == SP_TitleBarNormalButton || icon == SP_TitleBarCloseButton;
        const auto *common = ofWindow ? qobject_cast<const QCommonStyle *>(baseStyle()) : nullptr;
        return common ? common->QCommonStyle::standardIcon(icon, option, widget)
                      : QProxyStyle::standardIcon(icon, option, widget);
    }

    int pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const override
    {
        // The window's own picture, which stands in the same menu bar, is no button.
        if (metric == PM_TitleBarButtonIconSize && qstyleoption_cast<const QStyleOptionButton *>(option))
            return 10;
        return QProxyStyle::pixelMetric(metric, option, widget);
    }

    /// Fusion shows a button's focus only once Tab has been pressed; but Enter moves it too, and Space acts
    /// on it from the start. Of a list or a memo it shows none: they get the outline of an edit.
    void drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                       const QWidget *widget) const override
    {
        if (element == PE_PanelButtonCommand)
            return drawButtonFace(*option, *painter);
        if (element == PE_Frame && (option->state & State_HasFocus))
            return qDrawPlainRect(painter, option->rect, option->palette.color(QPalette::Highlight));
        if (element != PE_FrameFocusRect || !qobject_cast<const QAbstractButton *>(widget))
            return QProxyStyle::drawPrimitive(element, option, painter, widget);
        QStyleOptionFocusRect focus;
        focus.QStyleOption::operator=(*option);
        focus.state |= State_KeyboardFocusChange;
        QProxyStyle::drawPrimitive(element, &focus, painter, widget);
    }

    /// Fusion's focused button looks like the default one, and a flat one shows nothing at all.
    void drawControl(ControlElement element, const QStyleOption *option, QPainter *painter,
                     const QWidget *widget) const override
    {
        if (const auto *tab = qstyleoption_cast<const QStyleOptionTab *>(option);
            tab && element == CE_TabBarTabLabel && !tab->icon.isNull())
            return drawCaptionBesidePicture(*tab, *painter, widget);
        if (const auto *tool = qstyleoption_cast<const QStyleOptionToolButton *>(option);
            tool && element == CE_ToolButtonLabel && tool->toolButtonStyle == Qt::ToolButtonTextBesideIcon) {
            // The button has room for two blanks more than its text, and Fusion leaves both behind it.
            QStyleOptionToolButton apart = *tool;
            apart.text.prepend(' ');
            return QProxyStyle::drawControl(element, &apart, painter, widget);
        }
        QProxyStyle::drawControl(element, option, painter, widget);
        if (element == CE_PushButton && (option->state & State_HasFocus))
            drawPrimitive(PE_FrameFocusRect, option, painter, widget);
    }

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex *option, QPainter *painter,
                            const QWidget *widget) const override
    {
        if (const auto *bar = qstyleoption_cast<const QStyleOptionSlider *>(option);
            bar && control == CC_ScrollBar)
            paintScrollBar(*this, *bar, *painter, widget);
        else
            QProxyStyle::drawComplexControl(control, option, painter, widget);
    }

    QSize sizeFromContents(ContentsType type, const QStyleOption *option, const QSize &contents,
                           const QWidget *widget) const override
    {
        QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
        const int height = option ? controlHeight(option->fontMetrics) : 0;
        if (option && (type == CT_LineEdit || type == CT_ComboBox || type == CT_SpinBox))
            size.setHeight(height);
        else if (type == CT_PushButton) // air on each side of a long caption too
            size = size.expandedTo(
                {contents.width() + height, std::max(height, contents.height() + height / 4)});
        else if (type == CT_ItemViewItem && qobject_cast<const QListView *>(widget))
            size.setHeight(std::max(size.height(), height * 4 / 5));
        return size;
    }

private:
    /// Fusion centres the caption in the room that the picture leaves: in a wide tab, far from it.
    void drawCaptionBesidePicture(QStyleOptionTab tab, QPainter &painter, const QWidget *widget) const
    {
        const int wanted = pixelMetric(PM_TabBarTabHSpace, &tab, widget) + tab.iconSize.width() +
                           tab.fontMetrics.size(Qt::TextShowMnemonic, tab.text + ' ').width();
        tab.rect.setWidth(std::min(tab.rect.width(), wanted));
        QProxyStyle::drawControl(CE_TabBarTabLabel, &tab, &painter, widget);
    }
};

QPalette programPalette()
{
    const QColor window(0xf3f4f6), text(0x1f2328);
    // Fields that are only shown are disabled, so disabled text must be easy to read.
    const QColor disabledText(0x646a73);

    QPalette palette(window, window);
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        palette.setColor(role, text);
        palette.setColor(QPalette::Disabled, role, disabledText);
    }
    palette.setColor(QPalette::Disabled, QPalette::ButtonText, QColor(0x8c929b));
    palette.setColor(QPalette::Base, Qt::white);
    palette.setColor(QPalette::Disabled, QPalette::Base, window);
    palette.setColor(QPalette::AlternateBase, QColor(0xf6f8fb));
    palette.setColor(QPalette::Light, Qt::white);
    palette.setColor(QPalette::Midlight, QColor(0xe2e5e9));
    palette.setColor(QPalette::Mid, QColor(0xbfc4cb));
    palette.setColor(QPalette::Dark, QColor(0x979da6));
    palette.setColor(QPalette::Shadow, QColor(0x6e747d));
    palette.setColor(QPalette::Highlight, QColor(0x2b6cb8));
    palette.setColor(QPalette::Disabled, QPalette::Highlight, QColor(0x979da6));
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::PlaceholderText, QColor(0x8c929b));
    palette.setColor(QPalette::Link, QColor(0x0b57d0));
    palette.setColor(QPalette::LinkVisited, QColor(0x6f42a8));
    palette.setColor(QPalette::ToolTipBase, QColor(0xfffde7));
    palette.setColor(QPalette::ToolTipText, text);
    return palette;
}

QPalette menuPalette()
{
    QPalette palette = programPalette();
    // A disabled entry is no field to be read: it fades like a button.
    palette.setColor(QPalette::Disabled, QPalette::Text, palette.color(QPalette::Dark));
    // Many pictures are blue, and would vanish on the usual highlight.
    palette.setColor(QPalette::Highlight, QColor(0xd3e3f6));
    palette.setColor(QPalette::HighlightedText, palette.color(QPalette::Active, QPalette::Text));
    return palette;
}

/// The desktop's font; where it names none in particular, one narrow enough for dense forms.
QFont programFont()
{
    constexpr int SmallestSize = 10;
    const QString narrowFamily = "Liberation Sans";

    QFont font = QFontDatabase::systemFont(QFontDatabase::GeneralFont);
    if (QFontInfo(font).family() == "DejaVu Sans" && QFontDatabase::hasFamily(narrowFamily)) {
        font.setFamily(narrowFamily);
        font.setPointSize(std::max(font.pointSize(), SmallestSize));
    }
    return font;
}

} // namespace

void applyLook()
{
    QApplication::setStyle(new ProgramStyle);
    QApplication::setPalette(programPalette());
    QApplication::setPalette(menuPalette(), "QMenu");
    QApplication::setFont(programFont());
    QToolTip::setPalette(QApplication::palette());
}

int textInset(const QWidget &widget)
{
    return widget.fontMetrics().height() / 7;
}

QSize editSize(const QWidget &widget, int characters)
{
    QStyleOptionFrame option;
    option.initFrom(&widget);
    option.lineWidth = widget.style()->pixelMetric(QStyle::PM_DefaultFrameWidth, &option, &widget);
    // One more character makes room for the margins and the caret.
    const QSize text(option.fontMetrics.horizontalAdvance(QString(characters + 1, '0')),
                     option.fontMetrics.height());
    return widget.style()->sizeFromContents(QStyle::CT_LineEdit, &option, text, &widget);
}
