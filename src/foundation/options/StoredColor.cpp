#include "foundation/options/StoredColor.h"

#include "platform/files/ObjectText.h"
#include "platform/values/Collation.h"

namespace {

/// Of several names for one colour, the first is written.
const std::pair<QStringView, AppColor> NamedColors[] = {
    {u"clNone", {}},
    {u"clWindow", QPalette::Base},
    {u"clWindowText", QPalette::Text},
    {u"clBtnFace", QPalette::Button},
    {u"clBtnText", QPalette::ButtonText},
    {u"clBtnShadow", QPalette::Dark},
    {u"clHighlight", QPalette::Highlight},
    {u"clHighlightText", QPalette::HighlightedText},
    {u"clGrayText", QPalette::PlaceholderText},
    {u"clInfoBk", QPalette::ToolTipBase},
    {u"clInfoText", QPalette::ToolTipText},
    {u"clMenu", QPalette::Window},
    {u"clMenuText", QPalette::WindowText},
    {u"clBackground", QPalette::Dark},
    {u"clAppWorkSpace", QPalette::Dark},
    {u"clWindowFrame", QPalette::Shadow},
    {u"clActiveCaption", QPalette::Highlight},
    {u"clCaptionText", QPalette::HighlightedText},
    {u"clInactiveCaption", QPalette::Mid},
    {u"clInactiveCaptionText", QPalette::WindowText},
    {u"clActiveBorder", QPalette::Mid},
    {u"clInactiveBorder", QPalette::Window},
    {u"clBtnHighlight", QPalette::Light},
    {u"cl3DLight", QPalette::Midlight},
    {u"cl3DDkShadow", QPalette::Shadow},
    {u"clBlack", QColor(0, 0, 0)},
    {u"clMaroon", QColor(128, 0, 0)},
    {u"clGreen", QColor(0, 128, 0)},
    {u"clOlive", QColor(128, 128, 0)},
    {u"clNavy", QColor(0, 0, 128)},
    {u"clPurple", QColor(128, 0, 128)},
    {u"clTeal", QColor(0, 128, 128)},
    {u"clGray", QColor(128, 128, 128)},
    {u"clSilver", QColor(192, 192, 192)},
    {u"clRed", QColor(255, 0, 0)},
    {u"clLime", QColor(0, 255, 0)},
    {u"clYellow", QColor(255, 255, 0)},
    {u"clBlue", QColor(0, 0, 255)},
    {u"clFuchsia", QColor(255, 0, 255)},
    {u"clAqua", QColor(0, 255, 255)},
    {u"clWhite", QColor(255, 255, 255)},
};

QString writeColor(const AppColor &color)
{
    for (const auto &[name, named] : NamedColors) {
        if (color == named)
            return name.toString();
    }
    const QColor rgb = color.toColor();
    return QString::number(rgb.blue() << 16 | rgb.green() << 8 | rgb.red());
}

std::optional<AppColor> readColor(const QString &word)
{
    if (const std::optional<AppColor> color = AppColor::named(word))
        return color;
    bool isNumber = false;
    const int bits = word.toInt(&isNumber);
    if (!isNumber)
        return std::nullopt;
    return QColor(bits & 255, bits >> 8 & 255, bits >> 16 & 255);
}

} // namespace

std::optional<AppColor> AppColor::named(QStringView name)
{
    for (const auto &[known, color] : NamedColors) {
        if (sameText(name, known))
            return color;
    }
    return std::nullopt;
}

void AppColor::registerType()
{
    registerTextForm<AppColor>(writeColor, readColor);
}
