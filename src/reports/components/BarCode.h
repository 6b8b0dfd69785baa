#pragma once

#include "reports/model/ReportComponent.h"

/// A bar code that fills its area, the margins that a scanner needs included.
///
/// Data that the symbology can't hold, such as an EAN with a wrong check digit, is printed as text without
/// bars: it is seen, is never scanned as something else, and doesn't stop a run of labels.
class TEpBarCode : public ReportComponent {
    Q_OBJECT
    Q_PROPERTY(QString Data MEMBER Data)
    Q_PROPERTY(Kind Symbology MEMBER Symbology)
    Q_PROPERTY(bool PrintHumanReadable MEMBER PrintHumanReadable)
    Q_PROPERTY(ReportFont Font MEMBER Font)

public:
    enum Kind { EAN13, EAN8, UPCA, Code39, Code128, Interleaved2of5, Codabar, QRCode };
    Q_ENUM(Kind)

    TEpBarCode() { setArea({0, 0, 38'000, 18'000}); }

    QString Data;
    Kind Symbology = EAN13;
    bool PrintHumanReadable = true;
    ReportFont Font{.Size = 8};

    int layOut(LayoutContext &context, const PaperArea &area) override;
};

class TEpDBBarCode : public TEpBarCode, public FieldBinding {
    Q_OBJECT
    Q_PROPERTY(QString DataPipeline MEMBER DataPipeline)
    Q_PROPERTY(QString DataField MEMBER DataField)

public:
    int layOut(LayoutContext &context, const PaperArea &area) override;
};
