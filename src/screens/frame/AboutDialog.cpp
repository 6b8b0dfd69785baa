#include "screens/frame/AboutDialog.h"

#include "controls/panels/PlainControls.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/installation/VersionInfo.h"
#include "screens/frame/MainFrame.h"
#include "screens/frame/OutsidePrograms.h"
#include "screens/startup/Banner.h"
#include "screens/windows/Dialog.h"

#include <QBoxLayout>

namespace {

constexpr TextId VersionLine{784};
constexpr TextId AboutCaption{785};

QString systemInformationProgram()
{
    for (const char *name : {"kinfocenter", "hardinfo", "gnome-system-monitor", "msinfo32.exe"}) {
        if (const QString file = GetAppPathsEntry(name); !file.isEmpty())
            return file;
    }
    return {};
}

TELabel *linkLabel(const QString &address)
{
    auto *label = new TELabel(address);
    label->SetLinkMode(true);
    return label;
}

class TfrmDAbout : public TfrmDialog {
public:
    QString GetCaption() const override { return FormatText(AboutCaption, applicationTitle()); }

protected:
    void CreateControls() override
    {
        using namespace Form;
        const TAppVars &vars = GetAppVars();
        const TVersionInfo info;
        const FileVersion version = info.GetFileVersion();
        const QString versionLine = FormatText(VersionLine, version.major, version.minor, version.release) +
                                    QString(" (build %1)").arg(version.build);

        auto *imgAbout = new Banner(PictureName::About256);
        imgAbout->setTitle(applicationTitle());
        headerLayout().addWidget(imgAbout);
        addContent(Stack{control(new TELabel(versionLine)).wide().bold(), note(vars.AboutText2),
                         note(info.GetLegalCopyright()), control(tr("Auteurs :"), new TELabel(vars.Credits)),
                         control(tr("Site web :"), linkLabel(vars.AboutText1)),
                         control(tr("E-Mail :"), linkLabel(vars.AboutText3))});

        const QString program = systemInformationProgram();
        addButton(tr("&Informations système"), [program] {
            startProgram(program);
        })->setEnabled(!program.isEmpty());
        TEButton *btnClose = addButton(tr("Fermer"), [this] { accept(); });
        btnClose->setDefault(true);
        ActiveControl = btnClose;
    }
};

} // namespace

void ShowAbout()
{
    create<TfrmDAbout>()->ShowModal();
}
