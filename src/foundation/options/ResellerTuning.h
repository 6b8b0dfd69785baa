#pragma once

#include "foundation/options/Options.h"

class IniFile;

/// An entry that a reseller adds to the main window's menus.
struct TTuningMenu {
    enum { OpenCommand = 1, RunCommand = 2 };

    QString Caption;
    QString Command;
    QString Icon;
    QString MenuItem; ///< The web button that it takes over, if any.
    int Location = 1; ///< The first or the second extra menu.
    int Action = OpenCommand;
    QString Param;
};
using TTuningMenus = QList<TTuningMenu>;

/// A reseller's title, pictures, menus and services, from "custom.ini" in the tuning folder beside the
/// program. A file name in it is the full name of a file that exists, or empty.
class TAppTuning : public Creatable {
public:
    QString Title;
    QString Icon;
    QString ImageSplash;
    QString ImageWelcome;
    QString BackupHost;
    QString WebShopHost;
    TTuningMenus Menus;
    TAppOptionsWallPaper WallPaper;
    QString TuningFolder = GetTuningFolder();

    static QString GetTuningFolder();
    QString GetDefaultFileName() const;
    QString ResolveFile(const QString &name) const;

    /// Reads and applies the file, if it exists; a failure is shown.
    void LoadFromFile(const QString &fileName = {});
    /// Gives the product its title and hosts, and the options their wallpaper unless the user has a
    /// background of his own.
    virtual void Apply();

protected:
    virtual void ReadFromIni(const IniFile &ini);

private:
    TTuningMenu readMenu(const IniFile &ini, const QString &section) const;
    void readWallPaper(const IniFile &ini);
};

/// The first call reads `fileName`, or else the default file.
TAppTuning &GetAppTuning(const QString &fileName = {});

// The rest of the interface, which nothing in the program calls.

template <class T>
void SetAppTuningClass()
{
    ProcessWide<TAppTuning>::setClass<T>();
}
