#pragma once

#include "foundation/ProcessWide.h"
#include "foundation/options/TextStyles.h"
#include "foundation/tools/Passwords.h"

class QIODevice;

/// The picture behind the main window's children.
class TAppOptionsWallPaper : public QObject, public ObjectTextHooks {
    Q_OBJECT
    SETTING_ON(Active)
    SETTING_ON(AutoSize)
    SETTING(QString, FileName, defaultFileName())
    SETTING_ON(Fit)
    SETTING_OFF(Mapped)
    NUMBER_SETTING(Mode, 1)
    SETTING_OFF(Transparent)

public:
    std::function<void()> OnChange;

    void Assign(const TAppOptionsWallPaper &source) { assignProperties(*this, source); }
    bool isStored(QByteArrayView property) const override;

private:
    static QString defaultFileName();
    void changed();
};

namespace AppOptions {
Q_NAMESPACE

enum TShowSideBar { ssbNone, ssbLeft, ssbRight };
Q_ENUM_NS(TShowSideBar)

enum ToptBackupDay {
    abdSunday = 1,
    abdMonday = 2,
    abdTuesday = 4,
    abdWednesday = 8,
    abdThursday = 16,
    abdFriday = 32,
    abdSaturday = 64,
};
Q_DECLARE_FLAGS(ToptBackupDays, ToptBackupDay)
Q_FLAG_NS(ToptBackupDays)
Q_DECLARE_OPERATORS_FOR_FLAGS(ToptBackupDays)
} // namespace AppOptions
using namespace AppOptions;

/// One of the six folders: read with either separator, and stored only while the user has chosen them
/// himself.
#define FOLDER_SETTING(Name)                                                                                 \
    Q_PROPERTY(QString Name READ Name WRITE Set##Name)                                                       \
private:                                                                                                     \
    QString Name##_;                                                                                         \
                                                                                                             \
public:                                                                                                      \
    QString Name() const                                                                                     \
    {                                                                                                        \
        return Name##_;                                                                                      \
    }                                                                                                        \
    void Set##Name(const QString &folder)                                                                    \
    {                                                                                                        \
        setFolder(Name##_, folder);                                                                          \
    }

/// A password or key. Its accessors speak in clear; the property, and so the file, holds it scrambled.
#define SECRET_SETTING(Name)                                                                                 \
    Q_PROPERTY(QString Name MEMBER scrambled##Name##_)                                                       \
private:                                                                                                     \
    QString scrambled##Name##_;                                                                              \
                                                                                                             \
public:                                                                                                      \
    QString Name() const                                                                                     \
    {                                                                                                        \
        return UnscrambleText(scrambled##Name##_);                                                           \
    }                                                                                                        \
    void Set##Name(const QString &secret)                                                                    \
    {                                                                                                        \
        setPassword(scrambled##Name##_, secret);                                                             \
    }

/// The settings of one installation, in the order of their file; each `X` has `X()` and `SetX()`.
///
/// The file is replaced only by a complete one and keeps its previous version as ".bak". A damaged file is
/// set aside under a number and the ".bak" is read instead, which the next save then leaves alone.
/// Changed options save themselves when they end. Failures of reading and saving are shown here.
class TAppOptions : public QObject, public Creatable, public ObjectTextHooks {
    Q_OBJECT
    SETTING_ON(AlwaysMaximized)
    SETTING_ON(AutoSaveDesktop)
    DEFAULT_SETTING(AppOptions::ToptBackupDays, BackupDays, ToptBackupDays::fromInt(127),
                    "[abdSunday, abdMonday, abdTuesday, abdWednesday, abdThursday, abdFriday, abdSaturday]")
    SETTING_ON(Flat)
    NUMBER_SETTING(FormTop, -1)
    NUMBER_SETTING(FormLeft, -1)
    NUMBER_SETTING(FormHeight, -1)
    NUMBER_SETTING(FormWidth, -1)
    NUMBER_SETTING(FormState, -1)
    TEXT_SETTING(SaveEmail)
    NUMBER_SETTING(SaveAccountNumber, -1) ///< At the service for online backups.
    SECRET_SETTING(SaveAccountPassword)
    SECRET_SETTING(SaveAccountKey1)
    SECRET_SETTING(SaveAccountKey2)
    SETTING_ON(FTPPassiveMode)
    TEXT_SETTING(FTPProxyAddress)
    SECRET_SETTING(FTPProxyPassword)
    NUMBER_SETTING(FTPProxyPort, 21)
    NUMBER_SETTING(FTPProxyType, 0)
    TEXT_SETTING(FTPProxyUsername)
    SETTING_OFF(FTPUseProxyID)
    SETTING_OFF(FTPUseProxy)
    TEXT_SETTING(HTTPProxyAddress)
    SECRET_SETTING(HTTPProxyPassword)
    NUMBER_SETTING(HTTPProxyPort, 80)
    TEXT_SETTING(HTTPProxyUsername)
    SETTING_OFF(HTTPUseProxyID)
    SETTING_OFF(HTTPUseProxy)
    TEXT_SETTING(FondEcranFileName)
    SETTING(int, LastBaseID, 0)
    NUMBER_SETTING(LastTip, -1)
    TEXT_SETTING(LastUser)
    TEXT_SETTING(LastZipNameSaved)
    NUMBER_SETTING(IntrnlLocale, -1)
    SETTING(QStringList, MRUList, QStringList()) ///< Recent company files, the last one first.
    SETTING(QStringList, MRUAside,
            QStringList()) ///< Copies that the user has put aside: none opens at the start.
    NUMBER_SETTING(MRUMax, 5)
    SETTING_ON(MultiSelect)
    SETTING_ON(OpenLastFile)
    Q_PROPERTY(bool PathUseDefault READ PathUseDefault WRITE SetPathUseDefault)
    Q_CLASSINFO("default:PathUseDefault", "True")
    FOLDER_SETTING(PathBackup)
    FOLDER_SETTING(PathData)
    FOLDER_SETTING(PathHelp)
    FOLDER_SETTING(PathReport)
    FOLDER_SETTING(PathTemplate)
    FOLDER_SETTING(PathLinkedFile)
    SETTING_ON(RealMDI)
    SETTING(QString, RTFFontName, "Arial")
    NUMBER_SETTING(RTFFontSize, 10)
    SETTING_ON(ShowHint)
    SETTING_ON(ShowMDIBar)
    DEFAULT_SETTING(AppOptions::TShowSideBar, ShowSideBar, ssbRight, "ssbRight")
    SETTING_OFF(ShowSplashScreen)
    SETTING_ON(ShowStatusBar)
    SETTING_ON(ShowTips)
    SETTING_ON(ShowTitle)
    SETTING_ON(ShowToolBarText)
    SETTING_ON(ShowWelcome)
    SETTING_OFF(FetchNonBlocking)
    Q_PROPERTY(TAppStyles *Styles READ Styles)
    SETTING_OFF(UpdateCopyQorToVelOk)
    Q_PROPERTY(TAppOptionsWallPaper *WallPaper READ WallPaper)

public:
    /// Fires when `Modified` changes, which neither reading nor saving clears.
    std::function<void(TAppOptions &)> OnChange;
    bool SaveOnDestroy = true;

    bool Modified() const { return modified_; }
    void SetModified(bool modified);
    /// Whether a file IsDebug, IsDebug.txt or IsDebug.ini lay in the current folder at creation.
    bool IsDebug() const { return isDebug_; }
    void SetIsDebug(bool debug) { isDebug_ = debug; }

    TAppStyles *Styles() { return &styles_; }
    TAppOptionsWallPaper *WallPaper() { return &wallPaper_; }
    bool SideBarIsVisible() const { return ShowSideBar() != ssbNone; }
    /// The recent company to open at the start. Empty when there is none.
    QString GetLastFile() const;

    const QString &OptionsFile() const { return optionsFile_; }
    /// What "$(AppData)" stands for.
    const QString &AppDataPath() const { return appDataPath_; }
    /// The folder of the options file: the program's own in a portable installation.
    const QString &SettingsPath() const { return settingsPath_; }

    bool PathUseDefault() const { return pathUseDefault_; }
    /// Turning it on resets the six folders.
    void SetPathUseDefault(bool useDefault);
    void SetDefaultPaths();
    QString GetPathFilter() const;
    QString GetPathColumn() const;
    QString GetPathFormat() const;
    QString GetPathForm() const;
    QString GetPathGrid() const;
    QString GetPathOrder() const;
    QString GetPathExport() const;

    /// An empty name is `OptionsFile`. Throws when only the ".bak" is there and can't be read, or neither is.
    void LoadFromFile(const QString &fileName = {});
    /// False when the file could not be written; the old one is then untouched.
    bool SaveToFile(const QString &fileName = {});
    void LoadFromStream(QIODevice &stream);
    void SaveToStream(QIODevice &stream) const;
    /// Copies the file to the first free of …00.pbl to …99.pbl, or ".pbs" after a failed write.
    bool SaveFaultyCopy(const QString &fileName, bool afterRead) const;

    virtual bool IsWebLogActive() const { return false; }
    /// Fills the macros of one of the variables' link templates.
    virtual QString ExpandURL(const QString &urlTemplate) const;

    bool isStored(QByteArrayView property) const override;

    // The rest of the interface, which nothing in the program calls.

    /// True from a failed read to the next successful save.
    bool FailedRead() const { return failedRead_; }
    const QString &InstallMarkerFile() const { return installMarkerFile_; }
    /// Expands the first "$(App)" and the first "$(AppData)", the latter to `dataFolder` when it is given.
    QString PathWithOutJoker(const QString &path, const QString &dataFolder = {}) const;
    QString PathWithJoker(const QString &path) const;

protected:
    void opening() override;
    void closing() override;
    void changed() { SetModified(true); }

    virtual void DoChange();
    virtual void StylesLoaded() {}
    virtual void AfterCreate() {}
    virtual void AfterLoad() {}

private:
    void locateFile();
    void load(const QByteArray &content);
    void recoverFromDamage(const QString &fileName);
    void followInstallMarker();
    void placeFolders(const QString &dataFolder);
    void setFolder(QString &member, const QString &folder);
    void setPassword(QString &scrambled, const QString &password);

    QString optionsFile_;
    QString appDataPath_;
    QString settingsPath_;
    QString installMarkerFile_;
    TAppStyles styles_{this};
    TAppOptionsWallPaper wallPaper_;
    bool pathUseDefault_ = true;
    bool isDebug_ = false;
    bool modified_ = false;
    bool failedRead_ = false;
    bool loading_ = false;
};

/// The first call reads `fileName`, or else the installation's own file, if there is one.
TAppOptions &GetAppOptions(const QString &fileName = {});
template <class T>
void SetAppOptionsClass()
{
    ProcessWide<TAppOptions>::setClass<T>();
}
