// Making a company whose list of post codes covers the whole country.

#include "bench/Bench.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "maintenance/company/ReferenceData.h"
#include "maintenance/wizards/ProductNewCompanyWizard.h"
#include "platform/files/Files.h"
#include "tests/business/ProductCompany.h"

#include <QLineEdit>
#include <QPushButton>

namespace {

constexpr int PostCodes = 15'000;

void installReferenceFiles(const QString &folder)
{
    ForceFolders(folder + "/New");
    for (const QString name : {"/New/pays.txt", "/New/departement.txt"})
        QFile::copy(programFolder() + name, folder + name);
    QString list = "Código postal;Población\r\n";
    for (int line = 0; line < PostCodes; ++line)
        list += QString("%1;Población %2\r\n")
                    .arg(1000 + line * 3, 5, 10, QChar('0'))
                    .arg(line * 7919 % PostCodes);
    writeFile(folder + "/New/cp.txt", list.toUtf8());
}

void newCompany()
{
    const ProductCompany previous;
    GetAppOptions().SetPathData(previous.path("Nuevas"));
    TDatabaseAdds adds;
    declareReferenceData(adds);
    const auto dialog = create<TfrmWdFileNewADOVy>(adds);
    dialog->show();
    dialog->wizard().button(WizardButton::Next).click();
    dialog->wizard().button(WizardButton::Next).click();
    dialog->findChild<QLineEdit *>("edtSociete")->setText("Grande");
    installReferenceFiles(previous.path("Programa"));
    setProgramFile(previous.path("Programa/Tarvos"));

    const double time = millisecondsOf([&] { dialog->wizard().button(WizardButton::Finish).click(); });
    CHECK_INVARIANT(!dialog->createdFile().isEmpty() && scriptedPrompts().shown.isEmpty());
    report({.name = "new company with 15,000 post codes", .ours = time, .goal = 1000});
}

} // namespace

TARVOS_BENCH(newCompany)
