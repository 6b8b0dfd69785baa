#include "reports/components/TextComponents.h"

#include "platform/values/Format.h"
#include "reports/ReportEnvironment.h"

void TextComponent::drawBackground(LayoutContext &context, const PaperArea &area) const
{
    if (!Transparent)
        context.draw(area, DrawShape{ReportPen::none(), Color});
}

int TextComponent::drawValue(LayoutContext &context, const PaperArea &area, const QVariant &value,
                             const QString &format) const
{
    drawBackground(context, area);
    QString text = printedText(value, format);
    if (std::ranges::any_of(std::as_const(text),
                            [](QChar c) { return c < u' ' || c == QChar::LineSeparator; }))
        text = text.simplified();
    if (!QStringView(text).trimmed().isEmpty())
        context.draw(area, DrawText{text, Font, Alignment,
                                    isNumber(value) ? convertValue<double>(value) : std::nullopt});
    return area.height;
}

int TEpLabel::layOut(LayoutContext &context, const PaperArea &area)
{
    return drawValue(context, area, Caption);
}

void TRotatedLabel::SetAngle(int degrees)
{
    angle_ = degrees;
    fitToText();
}

void TRotatedLabel::fitToText()
{
    if (!AutoSize)
        return;
    const QSizeF size = rotatedTextSize(Caption, Font, angle_);
    Width = Printed::unitsOfDots(size.width());
    Height = Printed::unitsOfDots(size.height());
}

int TRotatedLabel::layOut(LayoutContext &context, const PaperArea &area)
{
    drawBackground(context, area);
    if (!Caption.isEmpty())
        context.draw(area, DrawRotatedText{Caption, Font, angle_});
    return area.height;
}

int TEpSystemVariable::layOut(LayoutContext &context, const PaperArea &area)
{
    const QDateTime &moment = context.environment().moment;
    const QString number = DrawText::PageNumberMark;
    const QString count = DrawText::PageCountMark;
    const auto momentAs = [&](const char *usual) {
        return formatDateTime(moment, DisplayFormat.isEmpty() ? usual : DisplayFormat, spanishRegional());
    };
    QString text;
    switch (Shows) {
    case Date: text = momentAs("ddddd"); break;
    case Time: text = momentAs("hh:nn"); break;
    case DateTime: text = momentAs("ddddd hh:nn"); break;
    case DocumentName: text = context.environment().documentName; break;
    case PageNo: text = number; break;
    case PageCount: text = count; break;
    case PageSet: text = number + '/' + count; break;
    case PageNoDesc: text = Format(tr("Page %s"), number); break;
    case PageSetDesc: text = Format(tr("Page %s sur %s"), number, count); break;
    }
    return drawValue(context, area, text);
}

int ValueComponent::show(LayoutContext &context, const PaperArea &area, const QVariant &value,
                         const QString &usualFormat)
{
    Value = value;
    const bool blank = BlankWhenZero && isNumber(value) && valueAs<double>(value) == 0;
    return drawValue(context, area, blank ? QVariant() : value,
                     DisplayFormat.isEmpty() ? usualFormat : DisplayFormat);
}

int TEpVariable::layOut(LayoutContext &context, const PaperArea &area)
{
    const QVariant returned = context.run("OnCalc", OnCalc);
    return show(context, area, isEmpty(returned) ? Value : returned);
}

int TEpDBText::layOut(LayoutContext &context, const PaperArea &area)
{
    const BoundField field = context.field(*this);
    return show(context, area, field.value(), field.info().DisplayFormat);
}

int TEpDBCalc::layOut(LayoutContext &context, const PaperArea &area)
{
    const QString format =
        Calculation == Printed::Calculation::Count ? "#,##0" : context.field(*this).info().DisplayFormat;
    return show(context, area, context.total(*this, Calculation, ResetGroup), format);
}
