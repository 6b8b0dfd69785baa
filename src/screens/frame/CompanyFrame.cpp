#include "screens/frame/CompanyFrame.h"

#include "business/company/Parameters.h"
#include "foundation/company/Bases.h"
#include "foundation/options/Options.h"
#include "foundation/options/OwnCompanies.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/ScreenRegistry.h"

void TfrmMDIDB::opening()
{
    TfrmMDI::opening();
    SetAppDatabaseCreatedHandler([this](TAppDatabase &database) { AttachDatabase(database); });
    SetAppDatabaseDestroyingHandler([this](TAppDatabase &database) { DetachDatabase(database); });
    // One that was made earlier would open without a log-in.
    FreeAppDatabase();
}

void TfrmMDIDB::DestroyFrame()
{
    TfrmMDI::DestroyFrame();
    FreeAppDatabase();
    SetAppDatabaseCreatedHandler({});
    SetAppDatabaseDestroyingHandler({});
}

void TfrmMDIDB::AttachDatabase(TAppDatabase &database)
{
    database.OnLogin = [this](TAppDatabase &opened) { return Login(opened); };
    database.OnClosed = [this](TAppDatabase &) { DatabaseClosed(); };
    database.OnReconnected = [this](TAppDatabase &) {
        // The statement that met the dropped link is still to run.
        QMetaObject::invokeMethod(
            this, [this] { whenFree(this, [this] { RefreshNavigators(); }); }, Qt::QueuedConnection);
    };
}

void TfrmMDIDB::DetachDatabase(TAppDatabase &database)
{
    database.OnLogin = {};
    database.OnClosed = {};
    database.OnReconnected = {};
}

bool TfrmMDIDB::IsExclusive() const
{
    return connected_ && GetAppDatabase().Exclusive();
}

QString TfrmMDIDB::GetFileName() const
{
    return connected_ ? GetAppDatabase().FileName() : TfrmMDI::GetFileName();
}

void TfrmMDIDB::SetFileName(const QString &name)
{
    TfrmMDI::SetFileName(name);
    GetAppDatabase().SetFileName(name);
}

QString TfrmMDIDB::fileTitle() const
{
    const QString company = GetAppParams().GetCompanyName(), file = TfrmMDI::fileTitle();
    if (company.isEmpty())
        return file;
    return hasCompaniesBeside(GetFileName()) ? company + " (" + file + ')' : company;
}

void TfrmMDIDB::BeforeOpenFile()
{
    if (OnPresetLogin)
        OnPresetLogin(preset_);
}

bool TfrmMDIDB::DoOpenFile(const QString &name)
{
    // A tool may have left a closed database behind, with its checks turned off.
    FreeAppDatabase();
    bool opened = false;
    guarded([&] {
        BeforeOpenFile();
        opened = GetAppDatabase().Open(name);
    });
    preset_ = {};
    closedFileName.clear();
    if (!opened)
        FreeAppDatabase();
    return opened;
}

void TfrmMDIDB::DoCloseFile()
{
    closedFileName = GetAppDatabase().FileName();
    FreeAppDatabase();
    TfrmMDI::DoCloseFile();
}

bool TfrmMDIDB::Login(TAppDatabase &database)
{
    TAppOptions &options = GetAppOptions();
    if (options.LastUser().isEmpty())
        options.SetLastUser("ADM");
    const bool isPreset = !preset_.userCode.isEmpty() || !preset_.password.isEmpty();
    Credentials credentials = isPreset ? preset_ : Credentials{.userCode = options.LastUser()};
    credentials.baseID = options.LastBaseID();

    connected_ = database.Login(credentials, isPreset ? LoginOptions(loTryGiven) : LoginOptions());
    if (connected_)
        SetUserText(database.GetAppUser().UserCode);
    if (connected_ && database.MultiBase)
        SetBaseText(currentBaseName(database));
    UpdateState(false);
    return connected_;
}

void TfrmMDIDB::DatabaseClosed()
{
    connected_ = false;
    SetUserText({});
    SetBaseText({});
    FreeAppParams();
    UpdateState(false);
}

void TfrmMDIDB::RefreshNavigators()
{
    for (TfrmNavigator *navigator : childNavigators()) {
        if (navigator->CanRefresh())
            navigator->Refresh();
    }
}
