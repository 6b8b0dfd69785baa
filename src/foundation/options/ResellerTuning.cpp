#include "foundation/options/ResellerTuning.h"

#include "foundation/SharedTexts.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/files/IniFile.h"
#include "platform/messages/Prompts.h"

#include <QDir>

QString TAppTuning::GetTuningFolder()
{
    return withExtension(programFile(), '.' + GetAppVars().TuningExt);
}

QString TAppTuning::GetDefaultFileName() const
{
    return findIgnoringCase(JoinPath(TuningFolder, "custom.ini"));
}

QString TAppTuning::ResolveFile(const QString &name) const
{
    return FirstExistingFile({findIgnoringCase(JoinPath(TuningFolder, name))});
}

void TAppTuning::LoadFromFile(const QString &fileName)
{
    const QString name = fileName.isEmpty() ? GetDefaultFileName() : withForwardSlashes(fileName);
    if (!FileExistsQuiet(name))
        return;
    try {
        ReadFromIni(IniFile::load(name));
        Apply();
    } catch (const Error &error) {
        showError(error.message() + " : " + QDir::toNativeSeparators(name), LoadText(Text::ErrorTitle));
    }
}

void TAppTuning::ReadFromIni(const IniFile &ini)
{
    Title = ini.value("Application", "Title");
    Icon = ResolveFile(ini.value("Application", "Icon"));
    ImageSplash = ResolveFile(ini.value("Application", "ImageSplash"));
    ImageWelcome = ResolveFile(ini.value("Application", "ImageWelcome"));
    BackupHost = ini.value("Services", "BackupHost");
    WebShopHost = ini.value("Services", "WebShopHost");

    Menus.clear();
    const auto nextSection = [this] { return "Menu" + QString::number(Menus.size() + 1); };
    while (ini.hasSection(nextSection()))
        Menus << readMenu(ini, nextSection());

    readWallPaper(ini);
}

TTuningMenu TAppTuning::readMenu(const IniFile &ini, const QString &section) const
{
    TTuningMenu menu{.Caption = ini.value(section, "Caption"),
                     .Command = ini.value(section, "Command"),
                     .Icon = ResolveFile(ini.value(section, "Icon")),
                     .MenuItem = ini.value(section, "MenuItem"),
                     .Location = ini.integer(section, "Location", 1),
                     .Action = ini.integer(section, "Action", TTuningMenu::OpenCommand),
                     .Param = ini.value(section, "Param")};
    if (menu.Action == TTuningMenu::RunCommand) {
        for (QString *name : {&menu.Command, &menu.Param}) {
            if (const QString shipped = ResolveFile(*name); folderOf(*name).isEmpty() && !shipped.isEmpty())
                *name = shipped;
        }
    }
    return menu;
}

void TAppTuning::readWallPaper(const IniFile &ini)
{
    const QString section = "Wallpaper";
    const QString image = ResolveFile(ini.value(section, "Image"));
    if (image.isEmpty())
        return;
    WallPaper.SetFileName(image);
    WallPaper.SetActive(ini.boolean(section, "Active", true));
    WallPaper.SetAutoSize(ini.boolean(section, "AutoSize", true));
    WallPaper.SetFit(ini.boolean(section, "Fit", true));
    WallPaper.SetMapped(ini.boolean(section, "Mapped"));
    WallPaper.SetMode(ini.integer(section, "Mode", 1));
    WallPaper.SetTransparent(ini.boolean(section, "Transparent"));
}

void TAppTuning::Apply()
{
    if (!Title.isEmpty())
        GetAppVars().ProductTitle = Title;
    if (!BackupHost.isEmpty())
        GetAppVars().BackupHost = BackupHost;
    if (!WebShopHost.isEmpty())
        GetAppVars().WebShopHost = WebShopHost;
    TAppOptions &options = GetAppOptions();
    if (!FileExistsQuiet(options.FondEcranFileName()))
        options.WallPaper()->Assign(WallPaper);
}

TAppTuning &GetAppTuning(const QString &fileName)
{
    if (!ProcessWide<TAppTuning>::existing())
        ProcessWide<TAppTuning>::get().LoadFromFile(fileName);
    return ProcessWide<TAppTuning>::get();
}
