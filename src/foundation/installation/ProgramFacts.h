#pragma once

#include "foundation/ProcessWide.h"

#include <QColor>
#include <QList>

/// What a product may offer beyond the framework's minimum.
enum class Feature : quint16 {
    ListCategories = 1,
    FixedColumns = 2,
    ColumnSummaries = 4,
    ColumnGroups = 8,
    PreviewColumn = 16,
    ColumnOrder = 32,
    ListDisplayOptions = 64,
    Duplication = 128,
    Archiving = 256,
    WebShop = 512,
};
using AppFeatures = QFlags<Feature>;
Q_DECLARE_OPERATORS_FOR_FLAGS(AppFeatures)

/// The kinds of change that are logged for one kind of web shop; site 0 is the product's own.
struct TAutorisedSiteWeblog {
    int Site = 0;
    QList<int> Codes;
};

class TAutorisedSiteWeblogs {
public:
    /// The reference holds until the next site is added.
    TAutorisedSiteWeblog &AddSite(int site);
    const TAutorisedSiteWeblog *FindSite(int site) const;
    bool IsAuthorised(int site, int code) const;

    auto begin() const { return sites_.begin(); }
    auto end() const { return sites_.end(); }

private:
    QList<TAutorisedSiteWeblog> sites_;
};

/// What the framework needs to know about the product: its names, extensions, colours and links.
/// The product's subclass fills it once; afterwards only the tuning changes the title and the hosts, and the
/// web shop its site.
class TAppVars : public Creatable {
public:
    QString Credits;
    QString ProductTitle; ///< Of the application and its windows.
    QString ProductName;  ///< The long name.
    QString AboutText1;   ///< The maker's web site.
    QString AboutText2;   ///< What the product does.
    QString AboutText3;   ///< The maker's e-mail address.
    QString SplashText;

    // Extensions, all without their dot.
    QString DataFileExt;
    QString ReportExtUser;
    QString ReportExtSys;
    QString ListSetUserExt;
    QString ListSetStdExt;
    QString DocumentSetExt;
    QString ArchiveExt;
    QString ToolBarExt;
    QString TuningExt;

    // Templates of web links, for TAppOptions::ExpandURL, and what their macros stand for.
    QString LinkDownload;
    QString LinkSupport;
    QString LinkProductPage;
    QString LinkUpdate;
    QString LinkCreateSite;
    QString LinkAdminSite;
    QString LinkHome;
    QString LinkAdminSave;
    QString LinkQuid;
    QString ShortName;
    QString SiteName;
    QString SitePassword;
    QString VersionText;

    // The title band of screens.
    QColor BandColorFrom;
    QColor BandColorTo;
    QColor BandTextColor;

    AppFeatures Features;
    QString BackupProductCode;
    QString BackupHost;         ///< Of the service for online backups, with ":port" unless that is 80.
    QString WebShopHost;        ///< Of the shops' platform, likewise.
    QList<int> NoLookupFormIds; ///< Screens for which no look-up buttons are offered.
    QString DocumentFileFilter;
    bool SpellCheck = false;
    TAutorisedSiteWeblogs WeblogSites;

    virtual bool HasSpellLanguages() const { return false; }
    virtual bool HasArchiving() const { return false; }

    // Facts of the class, which a subclass hides; ask them of GetAppVarsClass().
    static QString GetProductFolder() { return {}; }
    static QString GetCompanyFolder() { return "Vel/"; }
    static QString GetOldCompanyFolder() { return "Qor/"; }

    /// The folder of the registered product's data.
    static QString GetAppDataFolder();

protected:
    void opening() override;
    virtual void Initialize();
};

/// The folders of the registered variables class, known before there is an object of it.
struct AppVarsClass {
    QString (*GetProductFolder)() = &TAppVars::GetProductFolder;
    QString (*GetCompanyFolder)() = &TAppVars::GetCompanyFolder;
};

TAppVars &GetAppVars();
AppVarsClass &GetAppVarsClass();
template <class T>
void SetAppVarsClass()
{
    ProcessWide<TAppVars>::setClass<T>();
    GetAppVarsClass() = {&T::GetProductFolder, &T::GetCompanyFolder};
}

bool offersOnlineBackup();

/// Identifies the product to the maker's updater and finds that program.
class TAppWebClientHelper {
public:
    virtual ~TAppWebClientHelper() = default;

    virtual bool IsUpdaterAvailable() const { return false; }
    /// A GUID without braces, agreed with the installer.
    virtual QString GetProductID() const = 0;
    static QString GetClientID();
    /// Empty when the updater is not installed.
    static QString GetClientPath();
};

/// Null until the product has registered its class.
std::unique_ptr<const TAppWebClientHelper> &GetAppWebClientHelperClass();
template <class T>
void SetAppWebClientHelperClass()
{
    GetAppWebClientHelperClass() = std::make_unique<T>();
}
