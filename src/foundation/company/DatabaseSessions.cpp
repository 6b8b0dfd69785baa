// Log-in, log-out and the session flags of the users.

#include "foundation/company/Database.h"
#include "foundation/company/LockTable.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/options/Options.h"
#include "foundation/rights/UserRights.h"
#include "foundation/tools/Passwords.h"
#include "platform/database/SessionClaim.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"

namespace {

constexpr TextId UserBlocked{617};
constexpr TextId UserAlreadyConnected{618};
constexpr TextId WrongPassword{619};
constexpr TextId UnknownUser{620};
constexpr TextId SessionNotRecorded{621};
constexpr TextId AdministratorName{671};

constexpr int DialogAttempts = 3;
constexpr int SystemUserLength = 30;
constexpr const char *Administrator = TAppUser::AdministratorCode;

LoginDialogHandler loginDialog;

bool isAdministrator(const QString &userCode)
{
    return userCode.compare(Administrator, Qt::CaseInsensitive) == 0;
}

bool passwordMatches(const QString &typed, const QString &stored, const QString &userCode)
{
    if (stored.isEmpty())
        return typed.isEmpty();
    return stored == EncodeLongPassword(typed, userCode) || stored == EncodeShortPassword(typed, userCode);
}

void addAdministrator(TAppDatabase &database, const QString &name)
{
    database.execute("INSERT INTO Utilisat (utID, utNom, utBloque, utMotDePas) VALUES (?, ?, ?, ?)",
                     {Administrator, name, false, EncodeShortPassword({}, Administrator)});
}

bool hasAdministrator(TAppDatabase &database)
{
    return !database.rows("SELECT utID FROM Utilisat WHERE utID=?", {Administrator}).isEmpty();
}

} // namespace

struct TAppDatabase::Account {
    QString code; ///< as it is stored
    QString name;
    QString group;
    QString rights;
    bool isMissing = false; ///< the administrator's, which every company has
};

void setLoginDialog(LoginDialogHandler dialog)
{
    loginDialog = std::move(dialog);
}

TAppUser &TAppDatabase::GetAppUser()
{
    if (!user_)
        user_ = createAppUser();
    return *user_;
}

bool TAppDatabase::CheckRight(int id, int mask, bool silent)
{
    return GetAppUser().CheckRight(id, mask, silent);
}

bool TAppDatabase::Login(Credentials credentials, LoginOptions options)
{
    const TAppUser &user = GetAppUser();
    if (credentials.userCode.isEmpty())
        credentials.userCode = user.UserCode;
    if (credentials.password.isEmpty() &&
        credentials.userCode.compare(user.UserCode, Qt::CaseInsensitive) == 0)
        credentials.password = user.Password;
    credentials.baseID = MultiBase ? std::max(credentials.baseID, 1) : 0;
    if (!Logout()) {
        ShowLastError();
        return false;
    }

    const bool mayAsk = !options.testFlag(loNoDialog);
    if (MultiBase ? !mayAsk : options.testFlag(loTryGiven)) {
        if (CheckLogin(credentials, options))
            return true;
    } else if (!MultiBase) {
        bool alone = false;
        if (!guarded([&] { alone = CanLoginSilently(); }))
            return false;
        // The given code is that of the last log-in, which may have been to another company.
        if (alone && CheckLogin({.userCode = Administrator}, options))
            return true;
    }

    for (int n = 0; mayAsk && n < DialogAttempts && loginDialog && loginDialog(*this, credentials); ++n) {
        if (CheckLogin(credentials, options))
            return true;
        credentials.password.clear();
    }
    return false;
}

bool TAppDatabase::CanLoginSilently()
{
    const auto users = rows("SELECT utID, utMotDePas FROM Utilisat");
    return users.isEmpty() || (users.size() == 1 && isAdministrator(valueAs<QString>(users[0][0])) &&
                               passwordMatches({}, valueAs<QString>(users[0][1]), Administrator));
}

bool TAppDatabase::CheckLogin(const Credentials &credentials, LoginOptions options)
{
    if (credentials.userCode.isEmpty())
        return false;

    const bool hasSession = !options.testFlag(loNoSession);
    TAppUser &user = GetAppUser();
    Account account;
    const auto admit = [&] {
        account = accountOf(credentials);
        user.SetRightsText(account.rights);
        if (hasSession)
            startSession(account);
    };
    try {
        hasSession ? transaction(admit) : admit();
    } catch (const DatabaseError &error) {
        forgetUser();
        showError(FormatText(SessionNotRecorded, credentials.userCode) + '\n' + error.message());
        return false;
    } catch (const Error &refusal) {
        forgetUser();
        showWarning(refusal.message());
        return false;
    }

    user.LoggedIn = hasSession;
    user.UserCode = account.code;
    user.UserName = account.name;
    user.GroupCode = account.group;
    user.Password = credentials.password;
    CurrentBaseID = MultiBase ? std::max(credentials.baseID, 1) : 0;
    if (hasSession) {
        GetAppOptions().SetLastUser(account.code);
        GetAppOptions().SetLastBaseID(CurrentBaseID);
    }
    return true;
}

/// Throws the refusal.
TAppDatabase::Account TAppDatabase::accountOf(const Credentials &credentials)
{
    const auto found =
        rows("SELECT utID, utNom, utugID, utInfos, utMotDePas, utBloque FROM Utilisat WHERE utID=?",
             {credentials.userCode});
    if (found.isEmpty()) {
        if (!isAdministrator(credentials.userCode))
            throw Error(FormatText(UnknownUser, credentials.userCode));
        return {.code = Administrator, .name = "Administrateur", .isMissing = true};
    }

    const auto text = [&found](int column) { return valueAs<QString>(found[0][column]); };
    Account account{.code = text(0), .name = text(1), .group = text(2), .rights = text(3)};
    const QString storedPassword = text(4);
    if (valueAs<bool>(found[0][5]) && !isAdministrator(account.code))
        throw Error(FormatText(UserBlocked, account.code, account.name));
    if (!passwordMatches(credentials.password, storedPassword, account.code))
        throw Error(LoadText(WrongPassword));

    if (!account.group.isEmpty())
        account.rights =
            valueAs<QString>(value("SELECT ugInfos FROM UtilGrou WHERE ugID=?", {account.group}));
    return account;
}

void TAppDatabase::startSession(const Account &account)
{
    if (account.isMissing)
        addAdministrator(*this, account.name);
    takeSessionFlag(account);
    // A crash has left those of this number. If they can't be removed, they only look like our own.
    if (*sessionClaim_ && !holdsLock(applicationLockID()))
        attempt([&] { locks_->removeRowsOf(account.code, sessionName()); });
    writeSessionLog(account.code, "I");
}

void TAppDatabase::takeSessionFlag(const Account &account)
{
    const QString systemUser = GetUserNameText().left(SystemUserLength);
    QString isFree = "utConnecte IS NULL OR utConnecte=?";
    QVariantList values{true, GetComputerNameText(), systemUser, false, account.code, false};
    // A lock may have been taken before the log-in, in the name of the same user.
    sessionClaim_.reset();
    sessionClaim_ = std::make_unique<SessionClaim>(connection_.fileName(), account.code);
    // Nobody is kept out by what a crash has left behind at his own place.
    if (*sessionClaim_ && sessionClaim_->number() == 0) {
        isFree += " OR (utMachine=? AND utWinUser=?)";
        values << GetComputerNameText() << systemUser;
    }
    // The administrator may be in twice.
    if (isAdministrator(account.code) && IsLocalDatabase()) {
        isFree += " OR utWinUser IS NULL OR utWinUser='' OR utWinUser=?";
        values << systemUser;
    }
    if (execute("UPDATE Utilisat SET utConnecte=?, utMachine=?, utWinUser=?, utBloque=? WHERE utID=? AND (" +
                    isFree + ")",
                values) != 1)
        throw Error(FormatText(UserAlreadyConnected, account.code, account.name));
}

void TAppDatabase::writeSessionLog(const QString &userCode, const QString &type)
{
    // The log keeps nobody in or out; its key, for one, refuses a second log-in within the same second.
    ExecSQL("INSERT INTO UtilLog (lgutID, lgDateLog, lgMachine, lgUserName, lgType) VALUES (?, ?, ?, ?, ?)",
            {userCode, now(), GetComputerNameText(), GetUserNameText(), type});
}

bool TAppDatabase::Logout()
{
    if (!user_ || !user_->LoggedIn)
        return true;
    const auto endSession = [this] {
        if (!sessionClaim_->hasTwin())
            execute("UPDATE Utilisat SET utConnecte=? WHERE utID=?", {false, user_->UserCode});
        writeSessionLog(user_->UserCode, "O");
    };
    if (!attempt([&] { transaction(endSession); }))
        return false;
    forgetUser();
    return true;
}

void TAppDatabase::forgetUser()
{
    CurrentBaseID = 0;
    // The application lock outlasts a closing, and so does the proof that its holder lives.
    if (!holdsLock(applicationLockID()))
        sessionClaim_.reset();
    if (!user_)
        return;
    user_->LoggedIn = false;
    user_->UserCode.clear();
    user_->UserName.clear();
    user_->Password.clear();
    user_->GroupCode.clear();
    user_->ResetRights();
}

bool TAppDatabase::ChangePassword(const QString &newPassword)
{
    TAppUser &user = GetAppUser();
    if (user.UserCode.isEmpty() ||
        !ExecSQL("UPDATE Utilisat SET utMotDePas=? WHERE utID=?",
                 {EncodeLongPassword(newPassword, user.UserCode), user.UserCode}) ||
        rowsAffected_ != 1)
        return false;
    user.Password = newPassword;
    return true;
}

std::optional<int> TAppDatabase::CountConnectedUsers()
{
    return convertValue<int>(SelectValue("SELECT COUNT(*) FROM Utilisat WHERE utConnecte<>?", {false}));
}

void TAppDatabase::CheckDefaultData()
{
    if (!hasAdministrator(*this))
        addAdministrator(*this, LoadText(AdministratorName));
}

bool TAppDatabase::clearSessionFlags(const std::optional<QString> &userCode)
{
    return userCode ? ExecSQL("UPDATE Utilisat SET utConnecte=? WHERE utID=?", {false, *userCode})
                    : ExecSQL("UPDATE Utilisat SET utConnecte=?", {false});
}
