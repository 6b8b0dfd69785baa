#include "tests/printing/PrintShop.h"

#include "controls/Registration.h"
#include "printing/Registration.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/window/PagePreview.h"
#include "reports/Registration.h"
#include "tests/support/Test.h"

#include <QProcess>

void PrintShop::registerScreens()
{
    registerReports();
    registerControls();
    registerPrinting();
}

PrintShop::PrintShop()
{
    registerScreens();
    const std::pair<const char *, const char *> letterhead[] = {
        {"soAdresse1", "Calle de Toledo, 42"},
        {"soCP", "28005"},
        {"soVille", "Madrid"},
        {"soSIRET", "B12345674"},
        {"soTel", "915 550 142"},
        {"soMail", "ventas@sol.example"},
        {"soRC", "Registro Mercantil de Madrid, tomo 1234, folio 56"}};
    for (const auto &[name, value] : letterhead)
        setParameter(name, QVariant(QString(value)));
    insert("Banque", {{"bqID", "A"}, {"bqNom", "Caja Vieja"}, {"bqIBAN", "ES7921000813610123456789"}});
    insert("Banque", {{"bqID", "B"},
                      {"bqNom", "Banco del Centro"},
                      {"bqIBAN", "ES9121000418450200051332"},
                      {"bqPrincipale", true}});
    customer("ANA", {{"clNom", "Reformas Ana Muñoz, S. L."},
                     {"clAdr1", "Avinguda del Vallès, 118, bajos"},
                     {"clCP", "08221"},
                     {"clVille", "Terrassa"},
                     {"clCIF", "12345678Z"},
                     {"clmrID", terms("30-60", {30, 60})}});
    supplier("ACME", {{"foNom", "Aceros del Norte, S. A."},
                      {"foAdr1", "Polígono Sur, nave 7"},
                      {"foCP", "28906"},
                      {"foVille", "Getafe"}});
    article("NAIL", {{"arSuiviStk", false}, {"arLibCom", "Clavo de acero 3 × 60 mm, caja de 500"}});
    article("BOOK", {{"arSuiviStk", false},
                     {"arLibCom", "Manual del instalador, con las tablas de cargas y los esquemas de montaje "
                                  "de todos los anclajes"}});
    scriptedPrompts().reset();
}

std::unique_ptr<TfrmNPrint> PrintShop::screen(int number, const FieldValues &criteria)
{
    QStringList names;
    QVariantList values;
    for (const auto &[name, value] : criteria) {
        names << name;
        values << value;
    }
    auto *opened =
        dynamic_cast<TfrmNPrint *>(OpenPrintScreen(number, pmNone, names, values, -1, false, true));
    if (!opened)
        throw Error("The print screen didn't open: " + scriptedPrompts().shown.join('\n'));
    return std::unique_ptr<TfrmNPrint>(opened);
}

QString PrintShop::printed(TfrmNPrint &screen)
{
    const QStringList files = screen.ExportTo("printed.pdf", "PDF", "printed.pdf");
    if (files.isEmpty())
        throw Error("Nothing was printed: " + scriptedPrompts().shown.join('\n'));
    QProcess reader;
    reader.start("pdftotext", {"-layout", files.first(), "-"});
    CHECK_INVARIANT(reader.waitForFinished(-1) && reader.exitCode() == 0);
    return QString::fromUtf8(reader.readAllStandardOutput()).simplified();
}

int picturePreview(TfrmNPrint &screen, const QString &name)
{
    screen.Preview();
    const QString folder = qEnvironmentVariable("TARVOS_PICTURES");
    for (int i = 0; i < screen.Viewer().PageCount() && !folder.isEmpty(); ++i)
        pageImage(screen.Viewer().pages().page(i), 100)
            .save(QString("%1/%2-%3.png").arg(folder, name).arg(i + 1));
    return screen.Viewer().PageCount();
}
