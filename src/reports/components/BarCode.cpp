#include "reports/components/BarCode.h"

#include "platform/values/Regional.h"

#include <QFontMetricsF>

#include <zint.h>

namespace {

struct Symbology {
    int number;
    int digits = 0; ///< where the length is fixed; the check digit, which may be left out, included
};

constexpr Symbology Symbologies[] = {{BARCODE_EANX, 13}, {BARCODE_EANX, 8}, {BARCODE_UPCA, 12},
                                     {BARCODE_CODE39},   {BARCODE_CODE128}, {BARCODE_C25INTER},
                                     {BARCODE_CODABAR},  {BARCODE_QRCODE}};

struct Encoded {
    DrawFigure bars;
    QString text;
};

std::optional<Encoded> encode(const QString &data, Symbology symbology)
{
    const bool withCheckDigit = data.size() == symbology.digits;
    if (symbology.digits > 0 && !withCheckDigit && data.size() != symbology.digits - 1)
        return {};
    const std::unique_ptr<zint_symbol, decltype(&ZBarcode_Delete)> symbol(ZBarcode_Create(), ZBarcode_Delete);
    symbol->symbology =
        symbology.number == BARCODE_EANX && withCheckDigit ? BARCODE_EANX_CHK : symbology.number;
    symbol->input_mode = UNICODE_MODE;
    symbol->output_options = BARCODE_QUIET_ZONES;
    symbol->show_hrt = 0;
    symbol->guard_descent = 0;
    const QByteArray bytes = data.toUtf8();
    if (ZBarcode_Encode_and_Buffer_Vector(symbol.get(),
                                          reinterpret_cast<const unsigned char *>(bytes.constData()),
                                          int(bytes.size()), 0) >= ZINT_ERROR)
        return {};

    Encoded encoded{
        {}, symbology.digits > 0 ? QString::fromUtf8(reinterpret_cast<const char *>(symbol->text)) : data};
    const zint_vector &whole = *symbol->vector;
    for (const zint_vector_rect *bar = whole.rectangles; bar; bar = bar->next) {
        const QRectF part(bar->x / whole.width, bar->y / whole.height, bar->width / whole.width,
                          bar->height / whole.height);
        encoded.bars.polygons.append(
            {part.topLeft(), part.topRight(), part.bottomRight(), part.bottomLeft()});
    }
    return encoded;
}

} // namespace

int TEpBarCode::layOut(LayoutContext &context, const PaperArea &area)
{
    const QString data = Data.trimmed();
    if (data.isEmpty())
        return area.height;
    const std::optional<Encoded> encoded = encode(data, Symbologies[Symbology]);
    PaperArea bars = area;
    if (PrintHumanReadable || !encoded) {
        const int line = std::min(Printed::unitsOfDots(QFontMetricsF(Font.toFont()).height()), area.height);
        bars.height -= line;
        context.draw({area.left, bars.bottom(), area.width, line},
                     DrawText{encoded ? encoded->text : data, Font, Printed::Alignment::Centre});
    }
    if (Symbology == QRCode) {
        bars.width = bars.height = std::min(bars.width, bars.height);
        bars.left += (area.width - bars.width) / 2;
    }
    if (encoded)
        context.draw(bars, encoded->bars);
    return area.height;
}

int TEpDBBarCode::layOut(LayoutContext &context, const PaperArea &area)
{
    Data = valueText(context.field(*this).value(), spanishRegional());
    return TEpBarCode::layOut(context, area);
}
