#pragma once

#include "foundation/company/LockInfo.h"
#include "platform/Create.h"
#include "platform/database/Connection.h"

#include <QSet>

class LockTable;
class QIODevice;
class SessionClaim;
class TAppDictionary;
class TAppUser;
class TEADODataSet;
class TListTemplate;
class TroDicoConnector;
class TroDictionary;

enum DatabaseState : quint8 { dbIdle, dbCreating, dbOpening, dbClosing };

enum UpgradeKind {
    ukOpening = 0,   ///< an older company is brought up to date, a newer one refused
    ukNewFile = 1,   ///< an empty database gets its tables
    ukStructure = 2, ///< like `ukOpening`, but a current company also takes the dictionary's user columns
};

/// What a person gives to log in.
struct Credentials {
    QString userCode = {};
    QString password = {};
    int baseID = 0;
};

enum LoginOption {
    loTryGiven = 1, ///< check the given code and password before asking for any
    loNoDialog = 2, ///< never ask
    /// Only learn who it is and what he may do: nothing is written, and the sessions of others don't matter.
    loNoSession = 4,
};
using LoginOptions = QFlags<LoginOption>;
Q_DECLARE_OPERATORS_FOR_FLAGS(LoginOptions)

/// One company: its company file, its database and the two dictionaries (declared and live), and what lets
/// several people work on it at once: locks, counters and sessions. Made with `create<T>()`; the program's
/// own is `GetAppDatabase()`. Where the database lies is for TAppDatabaseADO to say.
///
/// Statements come in two families. `execute`, `query`, `value` and `rows` throw `DatabaseError`. The others
/// fail softly: they give false, Null or nothing, and `lastFailed` tells that from "no row". In both, each
/// `?` takes the next of `values`, and a dropped link is mended and the statement repeated, at most three
/// times and never inside a transaction. What the object has to tell the user waits until no transaction is
/// open.
class TAppDatabase : public QObject, public Creatable {
    Q_OBJECT

public:
    explicit TAppDatabase(QObject *owner = nullptr);
    ~TAppDatabase() override;

    // Opening and closing

    /// Reads the company file, connects, checks the application lock and the version, and fires `OnLogin`.
    /// When it returns false the user has been told why. A damaged company file throws. An empty name keeps
    /// the current one.
    bool Open(const QString &fileName = {});
    /// Rolls back what is open, gives back the record locks that are still held, and logs out.
    void Close() { SetActive(false); }
    virtual void SetActive(bool active);
    bool GetConnected() const { return connection_.isOpen(); }
    /// Makes the empty database that the properties name; it is opened apart.
    bool CreateDatabase();
    /// Frees the unused space of a database file, which needs it for itself alone. A failure is shown, and
    /// leaves the file as it was. Not inside a transaction.
    virtual bool CompactDatabase() { return true; }
    /// Whether the database is a file on a disk of this computer.
    virtual bool IsLocalDatabase() const { return false; }

    /// The company file. Both setters close the database when the value changes.
    const QString &FileName() const { return fileName_; }
    void SetFileName(const QString &fileName);
    bool Exclusive() const { return exclusive_; }
    void SetExclusive(bool exclusive);

    /// All four throw on failure; an empty name stands for `FileName`. A company file that holds a password
    /// is readable by its owner only.
    virtual void LoadFromFile(const QString &fileName = {});
    void LoadFromStream(QIODevice &stream);
    void SaveToFile(const QString &fileName = {}) const;
    void SaveToStream(QIODevice &stream) const;

    DatabaseState State = dbIdle;
    bool CheckVersion = true;            ///< `Open` runs `UpgradeDatabase(ukOpening)`
    bool IgnoreApplicationLock = false;  ///< `Open` lets a repair in
    bool UpgradeWithoutQuestion = false; ///< holds for an older version of the same level
    bool EditingLocalSettings = false;   ///< the options dialog shows a page of this workstation only

    using Event = std::function<void(TAppDatabase &)>;
    Event OnCreated;
    Event OnDestroying;
    Event OnClosed; ///< also after an opening that was refused
    Event OnReconnected;
    Event OnStep;                                ///< before each statement of `ExecSQLList`, on request
    std::function<bool(TAppDatabase &)> OnLogin; ///< calls `Login`; without a handler nobody is logged in

    // Structure and version

    /// What the program declares, with this company's user columns while it is open.
    TAppDictionary &GetDictionary();
    /// The image of the live database.
    TroDictionary &GetDatabaseDictionary();
    /// Ends when the database is closed.
    TroDicoConnector &GetConnector();
    void ResetConnectorProgress();

    /// The row of AppInfo, as read at the opening.
    QString Version;
    int Level = 0;
    QString FileType;
    QString UserDictionaryText;
    bool MultiBase = false;
    /// Both throw on failure.
    void ReadAppInfo();
    void WriteAppInfo();

    /// Brings the database to the dictionary. Questions come first; then structure, `upgradeData` and the new
    /// version are one transaction; compaction follows and may fail alone. When it returns false nothing has
    /// changed, and the user knows why.
    virtual bool UpgradeDatabase(UpgradeKind kind);
    /// Adds the rows that every company has, where they are missing; throws on failure.
    virtual void CheckDefaultData();
    /// Refreshes the value lists of the dictionary that follow the parameters.
    virtual void UpdateDictionaryValues() {}
    virtual QString GetAppName() const { return "AppName"; }

    /// Returning false cancels the copy.
    using CopyRowHandler = std::function<bool(const QString &table, int row, int total)>;
    using CopyProgressHandler = std::function<void(const QString &text, bool active, bool failed)>;
    /// Gives this database the user columns of `source`, then replaces all its rows in one transaction: after
    /// a failure or a cancel they are as they were. Lock rows are left out and session flags cleared.
    bool CopyDatabase(TAppDatabase &source, const CopyRowHandler &onRow = {},
                      const CopyProgressHandler &onProgress = {});
    /// All or none; the lock table is left alone.
    bool EmptyAllTables();

    // Statements that throw

    /// The same object for the whole life of the database, open or not. Take it for the guard `Transaction`,
    /// for `afterCommit` and for `onRollback`.
    Connection &GetConnection() { return connection_; }
    /// Gives the number of rows changed.
    qint64 execute(const QString &sql, const QVariantList &values = {});
    Rows query(const QString &sql, const QVariantList &values = {});
    /// The first column of the first row; Null when there is no row.
    QVariant value(const QString &sql, const QVariantList &values = {});
    QList<QVariantList> rows(const QString &sql, const QVariantList &values = {});
    /// Runs `work` in a transaction of its own, or in a savepoint; what it throws rolls that back.
    void transaction(const std::function<void()> &work);

    // Statements that fail softly

    static constexpr std::chrono::seconds StatementTimeOut{180};
    /// A time-out of 0 waits for ever.
    bool ExecSQL(const QString &sql, const QVariantList &values = {}, bool raiseOnError = false,
                 std::chrono::seconds timeOut = StatementTimeOut);
    /// Of the last statement that writes; 0 when it failed.
    int GetRowsAffected() const { return int(rowsAffected_); }

    QVariant SelectValue(const QString &sql, const QVariantList &values = {});
    /// 0, an empty text or false unless the value is of that type.
    int SelectInteger(const QString &sql, const QVariantList &values = {});
    QString SelectString(const QString &sql, const QVariantList &values = {});
    bool SelectBoolean(const QString &sql, const QVariantList &values = {});
    /// The data rows, `[row][column]` from 0; `query` also tells the names of the columns.
    QList<QVariantList> SelectRows(const QString &sql, const QVariantList &values = {});
    /// Hands each column of the first row to `setField`, once the read has ended; false without a row.
    using FieldSetter = std::function<void(const QString &name, const QVariant &value)>;
    bool LoadObjectFields(const FieldSetter &setField, const QString &sql, const QVariantList &values = {});

    /// Values are stored as `SQLVarToStr` would write them: an empty text is Null unless `KeepEmptyTexts`
    /// lives.
    bool InsertRecord(const QString &table, const QStringList &fields, const QVariantList &values,
                      bool raiseOnError = false);
    bool UpdateRecords(const QString &table, const QStringList &fields, const QVariantList &values,
                       const QString &where, bool raiseOnError = false);
    bool DeleteRecords(const QString &table, const QString &where, bool raiseOnError = false);
    /// Inserts the row, or updates it when its key exists; a field flagged in `increments` is then added to.
    bool DoSQLUpdateInsert(const QString &table, const QStringList &fields, const QVariantList &values,
                           const QStringList &keyFields, const QVariantList &keyValues,
                           const QList<bool> &increments = {});
    virtual QString GetLikeWildcard() const { return "%"; }

    /// Inner levels are savepoints. A commit that fails has rolled its level back.
    bool StartTransaction();
    bool Commit();
    bool Rollback();

    /// Whether the last statement, lock or counter operation failed, as opposed to finding or granting
    /// nothing.
    bool lastFailed() const { return lastFailed_; }
    /// The latest failure; it stays through the rollback and the clean-up that follow it.
    const std::optional<DatabaseError> &lastError() const { return lastError_; }
    int LastErrorNumber() const { return lastError_ ? lastError_->nativeNumber() : 0; }
    QString LastErrorText() const;
    QString LastSQLState() const { return lastError_ ? lastError_->sqlState() : QString(); }
    const QString &LastSQL() const { return lastSQL_; }
    /// Shows the latest failure with its statement, from which the texts are left out.
    virtual void ShowLastError();

    // Data sets (foundation/data_sets/DataSet.h)

    /// A data set that reads this database, opened on `sql` when there is one; null when that failed.
    std::unique_ptr<TEADODataSet> CreateDataSet(const QString &sql = {});
    /// When the read fails, both tell the user, leave the data set closed and give false. A template that
    /// can't write its statement throws.
    bool ReopenDataSet(TEADODataSet &dataSet, const QString &sql);
    bool OpenListDataSet(TEADODataSet &dataSet, const TListTemplate &list);

    // Locks. They belong to this object, which alone can give them back, and outlast transactions: a rollback
    // neither takes one away nor brings one back. A lock that somebody else holds is tried three times, a
    // second apart; inside a transaction once, since its holder couldn't give it back meanwhile. In a file, a
    // lock ends with the program that holds it: what a crash has left keeps nobody out.

    /// "Name¤key¤key¤", without the Null keys. An id of more than 30 characters is never granted.
    static QString BuildLockID(const QString &name, const QVariantList &keyValues);
    static QString newLockGroup();
    /// The application lock's id is this one and the name of the application.
    static QString systemLockID();
    /// Silent; `ShowLockConflict` tells why it was refused.
    bool Lock(const QString &lockID, const LockRequest &request = {});
    bool Unlock(const QString &lockID);
    bool holdsLock(const QString &lockID) const;
    /// A refusal is shown.
    bool LockRecord(const QString &name, const QVariantList &keyValues, const QString &group = {});
    bool UnlockRecord(const QString &name, const QVariantList &keyValues);
    /// Locks the rows that match in `group`, which gets a new id when it is empty and there are rows. A
    /// refusal is shown.
    bool LockRecords(const QString &table, const QString &where, QString &group, bool releaseOnFailure);
    bool UnlockGroup(const QString &group);
    /// Nobody opens the company while it is held; it stays when the database is closed. Silent, one attempt.
    bool LockApplication();
    bool UnlockApplication();

    /// The holder of the lock that was refused last.
    TLockInfo LockInfo;
    /// False, with an empty `LockInfo`, when nobody holds the lock or the table can't be read.
    bool ReadLockInfo(const QString &lockID);
    /// Names the holder, or tells the failure that kept the last lock from being taken.
    void ShowLockConflict();
    QString lockConflictText();
    void setLockRetryPause(std::chrono::milliseconds pause) { lockRetryPause_ = pause; }

    // Counters. "Client" and "acClient" name the same one. Both give an empty text on failure.

    /// Hands out the next code, the first of `step`, and never the same twice. A missing counter starts at
    /// `defaultCode`. A rollback takes the codes back.
    QString GetNextCounter(const QString &name, const QString &defaultCode, int step = 1);
    /// Takes `code` back, and returns it, if it is still the last one handed out.
    QString ReleaseCounter(const QString &name, const QString &code, int step = 1);

    // Users and sessions

    TAppUser &GetAppUser();
    bool CheckRight(int id, int mask, bool silent);
    int CurrentBaseID = 0; ///< chosen at log-in; 0 unless `MultiBase`

    /// Ends the current session and opens one, asking up to three times where that is needed and allowed.
    /// Empty credentials stand for those of the current user. Refusals are shown.
    bool Login(Credentials credentials, LoginOptions options = {});
    /// False, and the user stays logged in, when his session flag couldn't be cleared.
    bool Logout();
    /// Nothing when the number can't be read.
    virtual std::optional<int> CountConnectedUsers();

    // After a crash. They act on the rows of one user or, given `everybody`, of all; an empty code is
    // nobody's.

    static constexpr std::nullopt_t everybody = std::nullopt;
    /// `GetRowsAffected` then tells how many.
    bool removeLockRows(const std::optional<QString> &userCode);
    bool clearSessionFlags(const std::optional<QString> &userCode);

    /// Shows a text in the status bar; an empty one stands for the idle text.
    static void ShowDatabaseStatus(const QString &text);
    /// "3 m 25 s"; hours count as minutes, whole days are dropped.
    static QString FormatElapsed(std::chrono::seconds duration);

    // The rest of the interface, which nothing in the program calls.

    /// One transaction; empty statements are skipped.
    bool ExecSQLList(const QStringList &statements, bool raiseOnError = false, bool doSteps = false);
    /// The statement that `ExecSQLList` is at, from 1, of so many; -1 and 0 when idle.
    int StepIndex() const { return stepIndex_; }
    int StepCount() const { return stepCount_; }
    /// The pair is a transaction, in which the lock row lives and ends.
    bool LockSystem();
    bool UnlockSystem();
    bool ChangePassword(const QString &newPassword);

protected:
    /// An upgrade that is about to run, and what the company was before it.
    struct Upgrade {
        UpgradeKind kind;
        QString fromVersion;
        int fromLevel;
    };
    /// Where the product asks its own questions, before the transaction; false gives the upgrade up.
    virtual bool confirmUpgrade(const Upgrade &) { return true; }
    /// Where the product converts the data: inside the transaction, after the structure and before the
    /// version is written. It throws to undo the whole upgrade.
    virtual void upgradeData(const Upgrade &) {}
    /// After the commit.
    virtual void AfterStructureUpdate() {}

    void opening() override;
    void closing() override;

    /// Opens `GetConnection()`, or tells the user why not.
    virtual void Connect() = 0;
    virtual void Disconnect();
    virtual bool CreateDatabaseFile() = 0;
    virtual std::unique_ptr<TroDicoConnector> CreateConnector() = 0;
    virtual bool holdsPassword() const = 0;
    virtual void DoStep();
    /// Makes `error` the latest failure; `sql` is the statement that met it.
    void recordFailure(const DatabaseError &error, const QString &sql = {});
    /// Whether `work` ran without a `DatabaseError`, which is recorded.
    bool attempt(const std::function<void()> &work, bool raiseOnError = false);

private:
    struct Account;

    void connectAndAdmit();
    bool admit();
    void readStructure();
    void shutDown();
    void DoClosed();
    static QString progressBar(int position, int count);

    /// Runs one statement or the like, with the reconnections that it needs.
    void run(const QString &sql, const std::function<void()> &work);
    void reconnect();
    /// The company is open, but its connection could not be opened again; each statement tries anew.
    bool linkIsDown() const { return companyIsOpen_ && !GetConnected(); }

    bool isOlderThanDictionary();
    bool userAcceptsUpgrade();
    bool runUpgrade(UpgradeKind kind);
    bool upgradeIfStillNeeded(UpgradeKind kind);
    void UpdateStructure(const Upgrade &upgrade, bool applyUserColumns);
    void addMainBase();
    void saveUpdateScript();
    bool takeUserObjectsOf(TAppDatabase &source);

    bool takeLocks(const QStringList &lockIDs, const LockRequest &request, int attempts);
    bool settleLocks();
    void underSystemLock(const std::function<void()> &work);
    TLockInfo lockRow(const QString &lockID, const LockRequest &request);
    QString lockingUser();
    QString applicationLockID() const;

    /// Is given what a counter holds, empty when there is none, and says what it shall hold instead.
    using CounterMove = std::function<std::optional<QString>(const QString &current)>;
    bool moveCounter(const QString &row, const CounterMove &move);

    bool CanLoginSilently();
    bool CheckLogin(const Credentials &credentials, LoginOptions options);
    Account accountOf(const Credentials &credentials);
    void startSession(const Account &account);
    QString sessionName() const;
    void takeSessionFlag(const Account &account);
    void writeSessionLog(const QString &userCode, const QString &type);
    void forgetUser();

    QString fileName_;
    bool exclusive_ = false;

    QString lastSQL_;
    QString failedSQL_;
    bool lastFailed_ = false;
    std::optional<DatabaseError> lastError_;
    qint64 rowsAffected_ = 0;
    int stepIndex_ = -1;
    int stepCount_ = 0;
    bool companyIsOpen_ = false;
    bool announcingReconnection_ = false;

    std::chrono::milliseconds lockRetryPause_{1000};
    QString lockFailure_;
    QSet<QString> codesRolledBack_;

    std::function<std::unique_ptr<TAppDictionary>()> dictionaryClass_;
    std::unique_ptr<TAppDictionary> dictionary_;
    std::unique_ptr<TroDictionary> databaseDictionary_;
    std::unique_ptr<TAppUser> user_;
    Connection connection_;
    std::unique_ptr<LockTable> locks_;
    std::unique_ptr<SessionClaim> sessionClaim_;
    std::unique_ptr<TroDicoConnector> connector_;
};

/// The database of the running program, made from the registered class on first use.
TAppDatabase &GetAppDatabase();
bool AppDatabaseExists();
/// Closes and ends it; the next `GetAppDatabase` makes a new one.
void FreeAppDatabase();

/// `GetAppDatabaseClass()()` makes a further database, which belongs to the caller and has no handlers.
using AppDatabaseClass = std::function<std::unique_ptr<TAppDatabase>()>;
AppDatabaseClass &GetAppDatabaseClass();
template <class T>
void SetAppDatabaseClass()
{
    GetAppDatabaseClass() = [] { return create<T>(); };
}

using AppDictionaryClass = std::function<std::unique_ptr<TAppDictionary>()>;
AppDictionaryClass &GetAppDictionaryClass();
template <class T>
void SetAppDictionaryClass()
{
    GetAppDictionaryClass() = [] { return create<T>(); };
}

/// They become `OnCreated` and `OnDestroying` of the program's next database.
void SetAppDatabaseCreatedHandler(TAppDatabase::Event handler);
void SetAppDatabaseDestroyingHandler(TAppDatabase::Event handler);

/// Lets the user change the credentials; false when he cancels, as he does while no dialog is registered.
using LoginDialogHandler = std::function<bool(TAppDatabase &, Credentials &)>;
void setLoginDialog(LoginDialogHandler dialog);

/// A number with "." as its decimal point; 0 for any other text.
double DotStrToFloat(const QString &text);
