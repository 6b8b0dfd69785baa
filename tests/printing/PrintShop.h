#pragma once

#include "printing/window/PrintScreen.h"
#include "tests/documents/TradeShop.h"

#define VERIFY_HOLDS(text, part)                                                                             \
    do {                                                                                                     \
        const QString whole = (text);                                                                        \
        QVERIFY2(whole.contains(part), qPrintable(QString(part) + " is not in: " + whole));                  \
    } while (false)
#define VERIFY_LACKS(text, part)                                                                             \
    QVERIFY2(!(text).contains(part), qPrintable(QString(part) + " is in: " + (text)))

/// The shop with print screens, its letterhead filled in, a bank, the customer ANA, the supplier ACME and the
/// articles NAIL and BOOK.
class PrintShop : public TradeShop {
public:
    PrintShop();
    /// For printing from another company.
    static void registerScreens();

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
