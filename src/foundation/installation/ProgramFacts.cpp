#include "foundation/installation/ProgramFacts.h"

#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/VersionInfo.h"

#include <QPalette>

namespace {

constexpr TextId MakersEmail{553};
constexpr TextId LinkedDocumentFilter{1959};

QString redirectLink(int type)
{
    return "https://www.vel.example/redirect?type=" + QString::number(type) +
           "&shortname=%ShortName%&version=%Version%&sitename=%SiteName%&password=%PwdSite%"
           "&country=%Country%&langueid=%LangueID%";
}

} // namespace

TAutorisedSiteWeblog &TAutorisedSiteWeblogs::AddSite(int site)
{
    return sites_.emplaceBack(TAutorisedSiteWeblog{site, {}});
}

const TAutorisedSiteWeblog *TAutorisedSiteWeblogs::FindSite(int site) const
{
    const auto found = std::ranges::find(sites_, site, &TAutorisedSiteWeblog::Site);
    return found == sites_.end() ? nullptr : &*found;
}

bool TAutorisedSiteWeblogs::IsAuthorised(int site, int code) const
{
    const TAutorisedSiteWeblog *entry = FindSite(site);
    return entry && entry->Codes.contains(code);
}

void TAppVars::opening()
{
    Creatable::opening();
    Initialize();
}

void TAppVars::Initialize()
{
    TuningExt = "cus";
    VersionText = VersionToStr(TVersionInfo().GetFileVersion());
    AboutText3 = LoadText(MakersEmail);
    DocumentFileFilter = LoadText(LinkedDocumentFilter);

    LinkSupport = redirectLink(100001);
    LinkHome = redirectLink(100002);
    LinkProductPage = redirectLink(100101);
    LinkDownload = redirectLink(100102);
    LinkUpdate = redirectLink(100103);
    LinkCreateSite = redirectLink(130102);
    LinkAdminSite = redirectLink(130103);
    LinkAdminSave = redirectLink(130104);
    LinkQuid = redirectLink(140001);
    BackupHost = "backup.vel.example";
    WebShopHost = "shop.vel.example";

    const QPalette palette;
    BandColorFrom = BandColorTo = palette.color(QPalette::Dark);
    BandTextColor = palette.color(QPalette::HighlightedText);
}

QString TAppVars::GetAppDataFolder()
{
    const AppVarsClass &registered = GetAppVarsClass();
    return JoinPath(GetCommonAppDataFolder(),
                    JoinPath(registered.GetCompanyFolder(), registered.GetProductFolder()));
}

TAppVars &GetAppVars()
{
    return ProcessWide<TAppVars>::get();
}

AppVarsClass &GetAppVarsClass()
{
    static AppVarsClass registered;
    return registered;
}

bool offersOnlineBackup()
{
    return !GetAppVars().LinkAdminSave.isEmpty() && !GetAppVars().BackupProductCode.isEmpty();
}

QString TAppWebClientHelper::GetClientID()
{
    return "5C1E7A42-93D6-4B0F-8A57-2F64D1C9E380";
}

QString TAppWebClientHelper::GetClientPath()
{
    return GetLatestApplicationPath(GetClientID());
}

std::unique_ptr<const TAppWebClientHelper> &GetAppWebClientHelperClass()
{
    static std::unique_ptr<const TAppWebClientHelper> helper;
    return helper;
}
