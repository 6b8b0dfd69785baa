#pragma once

#include "printing/window/PrintScreen.h"
#include "tests/documents/TradeShop.h"

/// The shop with print screens, its letterhead filled in, a bank, the customer ANA, the supplier ACME and the
/// articles NAIL and BOOK.
class PrintShop : public TradeShop {
public:
    PrintShop();

    /// A print screen that isn't shown, with these criteria.
    static std::unique_ptr<TfrmNPrint> screen(int number, const FieldValues &criteria = {});
    /// The text of the PDF that the screen exports, each run of blanks as one.
    static QString printed(TfrmNPrint &screen);
    static QString printed(int number, const FieldValues &criteria = {})
    {
        return printed(*screen(number, criteria));
    }
    QString numberOf(Doc document) const { return headerOf(document, "veNumero"); }
};

/// Saves the pages of the screen's preview in the folder that TARVOS_PICTURES names, if any; gives their
/// number.
int picturePreview(TfrmNPrint &screen, const QString &name);
