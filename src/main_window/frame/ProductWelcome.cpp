#include "main_window/frame/ProductWelcome.h"

#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/OwnCompanies.h"
#include "screens/startup/Banner.h"
#include "widgets/bars/Bars.h"

#include <QCommandLinkButton>
#include <QDir>

void TfrmDWelcomeVy::InitScreen()
{
    TfrmDWelcome::InitScreen();
    imgWelcome->setTitle(GetAppVars().ProductName);
    sbtNew->hide();
    sbtTutorial->setDescription(tr("Cette présentation vous permet une prise en main rapide."));
    sbtConvert->setIcon(GetImageList32().icon(LargePicture::WelcomeNew));
    sbtConvert->setText(tr("Ouvrir la société de démonstration"));
    sbtConvert->setDescription(tr("Ouvre la société de démonstration \"24 duzure\""));
    sbtOpen->setText(tr("Ouvrir ma société"));
    const QStringList companies = ownCompanies();
    sbtOpen->setDescription(companies.size() > 1
                                ? withLiteralAmpersands(QDir::toNativeSeparators(companies.first()))
                                : tr("Ouvre le dossier de travail de votre société"));
}
