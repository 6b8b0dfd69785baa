#pragma once

#include "business/objects/ObjectFields.h"
#include "platform/Create.h"
#include "platform/messages/ErrorList.h"

class Connection;
class TCtrlLinks;

enum TAppObjState { osNone, osBrowse, osEdit, osInsert };

/// What an object is doing. Each operation holds its flag while it runs, however it ends.
enum BusyFlag {
    bfModified = 0x0001, ///< no operation: the record has unsaved changes
    bfEditing = 0x0002,
    bfChanging = 0x0004,
    bfLoading = 0x0008,
    bfWriting = 0x0010,
    bfCalculating = 0x0020,
    bfCancelling = 0x0040,
    bfDeleting = 0x0080,
    bfClearing = 0x0100,
    bfAppending = 0x0200,
    bfPosting = 0x0400,
    bfShowingControls = 0x0800,
    bfReadingControls = 0x1000,
};
using BusyFlagSet = QFlags<BusyFlag>;
Q_DECLARE_OPERATORS_FOR_FLAGS(BusyFlagSet)

enum ObjOption {
    ooCounterKeys = 0x0001,     ///< `Append` takes the key from `GetNewKey`, `Cancel` gives it back
    ooLockRecord = 0x0002,      ///< the record is locked while it is edited or deleted
    ooSQLBatch = 0x0004,        ///< statements are collected for the caller instead of being run
    ooCheckDictionary = 0x0008, ///< validation checks each field against its column
    ooExportable = 0x0010,
    ooImportable = 0x0020,
    ooLightChecks = 0x0040, ///< an import: classes may skip some of their checks
    ooSilent = 0x0080,      ///< no dialogs: messages stay in the error list, and only errors stop a save
    ooAutoLookups = 0x0100,
    ooTrimText = 0x0200,
    ooZeroDefaults = 0x0400, ///< numeric and Boolean fields declared from now on default to 0 and false
    ooReadOnly = 0x0800,
    /// `Edit` reloads a record that somebody else has saved meanwhile, and a save never overwrites one.
    ooCheckEditCount = 0x1000,
    /// Only the purge sets it. The record is forgotten rather than undone: its delete gives no goods back and
    /// reopens nothing, and is refused where something would be owed again.
    ooPurge = 0x2000,
};
using ObjOptions = QFlags<ObjOption>;
Q_DECLARE_OPERATORS_FOR_FLAGS(ObjOptions)

struct ObjDataClass : ClassInfo {
    template <class T>
    explicit ObjDataClass(Type<T> type) : ClassInfo(type), NavigatorType(T::NavigatorType), create(type)
    {
    }
    int NavigatorType;
    Factory<TAppObjData, QObject *> create;
};

/// One record in memory: typed fields, a life cycle, validation messages and links to the controls that show
/// it. Made with `create<T>()`. Loading, writing, keys and locks are hooks for the subclasses.
///
///     none ── Refresh ──▶ Browse ── Edit, or any change ──▶ Edit ── Post, Cancel, Refresh ──▶ Browse
///     none, Browse ── Append ──▶ Insert ── Post, Cancel ──▶ Browse
///
/// - No change is accepted unless the record is locked and as fresh as the stored one. An edit *lapses* when
///   its lock has been given back while the state stays Edit, as after a `Post` without changes; the next
///   change then passes both checks again.
/// - A `Post` that fails keeps state, values and lock, and can be tried again.
/// - When a transaction around a successful `Post` or `Delete` is rolled back, the object returns to where it
///   was before, provided that it hasn't been loaded or appended to since.
/// - Validation problems are messages in `GetErrors`, never exceptions. A hook that answers false stops its
///   operation, and says why itself.
class TAppObjData : public QObject, public Creatable {
public:
    using Class = ObjDataClass;
    /// The number that screens, rights and kinds of document share; a subclass hides it.
    static constexpr int NavigatorType = -1;
    /// The edit counter starts again at 0 after this.
    static constexpr int LastEditCount = 2147482647;

    explicit TAppObjData(QObject *owner = nullptr);
    ~TAppObjData() override;

    int navigatorType() const { return classOf(*this).NavigatorType; }
    virtual QString GetObjectCaption() const { return ClassName(); }

    // Life cycle

    TAppObjState State() const { return state_; }
    void SetState(TAppObjState state);
    bool inEditOrInsert() const { return state_ == osEdit || state_ == osInsert; }

    /// Loads the record of the present key; a running edit is dropped and its lock given back.
    bool Refresh();
    bool Reload();
    /// Starts a new record, after cancelling a running edit. The record shown until then isn't touched.
    bool Append();
    bool Edit();
    /// What lists call before they change something: enters Edit and marks the object. With
    /// `failIfReloaded`, false also when the record had to be reloaded first.
    bool EnsureEditing(bool failIfReloaded);
    /// Whether the last `Edit` had to reload the record.
    bool Reloaded() const { return reloaded_; }
    /// Whether a change would first have to pass `Edit`.
    bool awaitsEdit() const;

    bool Validate();
    bool Post();
    /// Stores the record without the checks and the change of state of `Post`.
    bool Write();
    bool Cancel();
    /// The state stays; the fields take their defaults.
    bool Delete();
    void ClearFields();
    /// Copies the fields into those of the same names of `destination`, which enters Edit or Insert and keeps
    /// its own key and edit counter.
    void AssignTo(TAppObjData &destination);

    virtual bool LockRecord() { return true; }
    /// May be called when no lock is held.
    virtual bool UnlockRecord() { return true; }

    // Flags and options

    BusyFlagSet BusyFlags() const { return busyFlags_; }
    /// Whether any of `flags` is set.
    bool isBusy(BusyFlagSet flags) const { return busyFlags_.testAnyFlags(flags); }
    /// Setting `bfModified` holds only when `Edit` agrees; clearing it clears the marks of the fields.
    void SetBusyFlags(BusyFlagSet flags);
    /// Whether the last change of the flags ended all of `operations`.
    bool OperationEnded(BusyFlagSet operations) const;
    bool IsModified() const { return isBusy(bfModified); }
    void SetModified(bool modified);

    ObjOptions Options() const { return options_; }
    void SetOptions(ObjOptions options) { options_ = options; }
    bool hasOption(ObjOption option) const { return options_.testFlag(option); }
    void setOption(ObjOption option, bool on = true) { options_.setFlag(option, on); }
    bool IsReadOnly() const { return hasOption(ooReadOnly); }
    void SetReadOnly(bool readOnly) { setOption(ooReadOnly, readOnly); }

    // Fields

    TAppObjFields &GetFields() { return fields_; }
    const TAppObjFields &GetFields() const { return fields_; }
    /// Whatever the case; null when there is none.
    TAppObjField *FieldByName(const QString &name) const { return fields_.FindField(name); }
    /// For a field that must exist; throws otherwise.
    TAppObjField &field(const QString &name) const;

    QString KeyFields;        ///< one name, or several separated by ";"
    QString EditCounterField; ///< empty when the record has none
    QString CategoryField;    ///< holds the record's list category, if any

    /// A `QVariantList` for a key of several fields; Null for a missing field.
    virtual QVariant GetKeyValue() const;
    /// In Browse it only chooses the record for the next `Refresh`: it starts no edit.
    virtual void SetKeyValue(const QVariant &key);
    /// The key as messages name it.
    QString keyText() const;

    /// Changes between the outermost pair are told once, at its end, as a change of all fields. Prefer
    /// `updating`, which also ends when `work` throws.
    void BeginUpdate() { ++updateCount_; }
    void EndUpdate();
    void updating(const std::function<void()> &work);
    int GetUpdateCount() const { return updateCount_; }
    /// Null stands for all fields.
    void FieldChanged(TAppObjField *field);
    void Recalc();
    /// Reads again the look-up fields that depend on that field, or all of them. Without this call they are
    /// read only after a load and when their source has changed.
    void RefreshLookups(const QString &fieldName = {});

    // Controls

    TCtrlLinks &GetCtrlLinks();
    void DisableControls() { ++controlsDisabled_; }
    void EnableControls(bool reset = false);
    int GetControlsDisabled() const { return controlsDisabled_; }
    void RefreshControls() { showInControls(nullptr); }
    void ReadControls();

    // Messages

    TAppErrors &GetErrors() { return errors_; }
    const TAppErrors &GetErrors() const { return errors_; }
    int GetErrorCount() const { return int(errors_.size()); }
    /// Shows the messages, also with `ooSilent`. True when they hold no error and the user goes on; inside a
    /// transaction they are shown afterwards, and he isn't asked.
    virtual bool ShowErrors(const QString &caption = {}, bool displayOnly = false);
    /// Whether `ShowErrors` has shown just these messages since the present record was loaded.
    bool errorsWereShown() const { return shownErrors_ == std::pair(recordNumber_, errors_.text()); }

    std::function<void(TAppObjData &)> OnStateChange;
    std::function<void(TAppObjData &)> OnFlagsChange;
    std::function<void(TAppObjData &, TAppObjField *)> OnChange;
    /// A save or a delete has become final, after the outermost commit: the moment to tell others.
    std::function<void(TAppObjData &)> OnCommitted;

    // The rest of the interface, which nothing in the program calls.

    int GetFieldCount() const { return fields_.Count(); }
    int GetStoredFieldCount() const { return int(fields_.stored().size()); }

protected:
    void opening() override;
    void closing() override;
    bool isClosing() const { return closing_; }

    // At creation, in this order
    virtual void BindTable() {}
    virtual void DeclareFields() {}

    /// Fills the fields for the present key.
    virtual bool DoLoad() { return true; }
    virtual bool SetDefaultValues();
    /// Null when none could be had, which stops the `Append`.
    virtual QVariant GetNewKey() { return nullValue(); }
    virtual void ReleaseNewKey() {}
    virtual bool InitNewRecord() { return true; }

    /// As loaded; below 0 when there is no counter, so that each `Edit` reloads.
    virtual int GetEditCount() const { return -1; }
    /// As stored now.
    virtual int GetStoredEditCount() { return 0; }
    virtual bool BeforeEdit() { return true; }

    // Of `Post`, in this order
    virtual void BeforePost() {}
    virtual bool DoValidate() { return true; }
    virtual bool BeforeWrite() { return true; }
    virtual bool DoWrite() { return true; }

    virtual bool RestoreValues();
    virtual bool RestoreLoadedValues();
    virtual bool DoDelete() { return true; }
    virtual void DoAssignTo(TAppObjData &) {}

    virtual void DoFieldChange(TAppObjField *) {}
    virtual void DoCalcFields() {}
    virtual QVariant LookupValue(const QVariant & /*key*/, const Lookup &) { return nullValue(); }
    virtual void DoChange(TAppObjField *field);
    virtual void DoStateChange();
    virtual void DoFlagsChange();

    /// Where the record is stored, for those that store one.
    virtual Connection *connection() const { return nullptr; }
    /// Runs `work` in a transaction, which is committed when it answers true. A failure of the database
    /// becomes a message in the error list.
    bool transact(const std::function<bool()> &work);
    /// The same for work that calls a base's `DoWrite` or `DoDelete`: a failure is reported once, at the end.
    bool transactAndReport(const std::function<bool()> &work);
    /// Whether `work` answers true. The message of an `Error` that it throws goes into the error list; it is
    /// empty when the user has been told already.
    bool succeeds(const std::function<bool()> &work);
    /// Runs `undo` when the present transaction is rolled back, if this object lives and still shows the
    /// same record. Dropped outside a transaction.
    void onRollback(std::function<void()> undo);
    /// Shows the messages, if there are any, unless `ooSilent`.
    void reportErrors();

    /// Gives the lock back, with `ooLockRecord`; a running edit lapses.
    void releaseLock();
    /// Runs `work` with `flag` set.
    bool whileBusy(BusyFlag flag, const std::function<bool()> &work);
    /// Null for a name without a field.
    QList<TAppObjField *> keyFields() const;
    /// Whether the key names another record than the one whose values were loaded.
    bool keyDiffersFromLoaded() const;

private:
    friend class TAppObjField;

    /// Whether setting a field is a change of a record, not part of filling or emptying the object.
    bool holdsRecord() const;
    bool withoutControls(const std::function<bool()> &work);
    void showInControls(const TAppObjField *field);
    void updateLookups(const QString &fieldName);
    void UpdatePlainTextTwins();

    bool startNewRecord();
    bool takeNewKey();
    bool beginEdit();
    bool passesEditChecks(QString &refusal);
    bool passesValidation();
    bool resumeAfterRollback();
    bool save();
    void restoreOnRollback(TAppObjState state);
    void announceOnCommit();

    TAppObjState state_ = osNone;
    BusyFlagSet busyFlags_;
    BusyFlagSet previousBusyFlags_;
    ObjOptions options_ = ooLockRecord | ooCheckDictionary | ooExportable | ooImportable | ooSilent |
                          ooAutoLookups | ooTrimText | ooCheckEditCount;
    int updateCount_ = 0;
    int controlsDisabled_ = 0;
    bool reloaded_ = false;
    bool editLapsed_ = false;
    bool keyTakenBack_ = false; ///< a rollback has returned the new record's key to the counter
    bool closing_ = false;
    quint64 recordNumber_ = 0; ///< counts loads and appends

    TAppObjFields fields_{*this};
    TAppErrors errors_;
    std::pair<quint64, QString> shownErrors_;
    std::unique_ptr<TCtrlLinks> ctrlLinks_;
};
