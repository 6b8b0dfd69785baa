#pragma once

#include "screens/windows/DataNavigator.h"
#include "screens/windows/SelectedRecords.h"

class BarManager;
class TEPageControl;

/// What a page that is generated from the columns of a table holds.
struct ColumnsPage {
    QString notesColumn; ///< gets a page of its own
    QStringList excluded;
    /// Foreign keys, each with the column of the related table that is shown after it.
    QList<std::pair<QString, QString>> lookups;
    QString table;                ///< empty: that of the object
    bool userColumnsOnly = false; ///< the page of the user's own fields, which is left out when empty
};

/// The base of every record form: it shows one record, saves it or drops its changes, and never loses an
/// edit without asking. A subclass gives its facts and declares its pages:
///
///     class TfrmNDFUnite : public TfrmNDForm {
///     public:
///         static constexpr int FormId = RecordType::Unit;
///         static constexpr TextId CaptionText{…};
///     protected:
///         void CreateControls() override
///         {
///             TfrmNDForm::CreateControls();
///             AddColumnsPage({.notesColumn = "unNotes"});   // or addPage(Page{…})
///         }
///     };
class TfrmNDForm : public TfrmNData {
public:
    TfrmNDForm();

    QVariant GetKey() const override;
    /// Asks about changes first; false when the user stays or the save fails. `LoadData` follows.
    bool SetKey(const QVariant &key) override;
    bool showRecord(const QVariant &key) override;
    bool LoadData() override;

    bool IsModified() const override;
    /// Never for a record that hasn't been saved yet.
    bool IsPicking() const override;
    bool CanCancel() const override { return state() == osEdit; }
    bool CanRefresh() const override { return state() == osBrowse; }
    bool CanPrint() const override;
    /// What is stored, so changes are saved first if the user agrees.
    bool Print(bool force) override;
    void CancelEdit() override;
    void Refresh() override;
    bool ValidateData() override;
    void UpdateCaption() override;
    /// Ctrl+PgDn and Ctrl+PgUp turn its pages, since Ctrl+Tab goes to the next window.
    bool KeyDown(QKeyEvent &key) override;
    /// That of the object; `osNone` without one.
    TAppObjState state() const;

    /// Their controls are disabled, like those of the key, once the record exists.
    void AddLockedFields(const QStringList &names) { lockedFields_ << names; }
    /// For the tool bars of the form.
    BarManager &GetBarManager();

    /// Builds it above the pages, where it shows with each of them.
    QWidget *addAbovePages(const Form::Item &item);
    QWidget *addPage(const Form::Item &page);
    void AddColumnsPage(const ColumnsPage &page = {});
    /// The controls of such a page without its notes, to be placed elsewhere.
    Form::Items columnItems(const ColumnsPage &page) const;
    /// Throws when the object's table has no such column.
    QWidget *AddNotesPage(const QString &columnName, int helpContext = 0);

protected:
    /// What tells the shown record from others in the title. `UpdateCaption` asks for it.
    virtual QString titleOfRecord() const { return {}; }
    virtual void StateChanged() { UpdateCaption(); }
    void DataChanged() override;
    void LockKeyControls();
    /// For `InitNewRecord`: the code that a counter has given a new record can't be changed.
    void lockGivenKey();
    /// For a command that needs the record saved: true when it is unchanged, or the user says Yes to
    /// `question` and the save succeeds.
    bool saveFirst(const QString &question);

    void opening() override;
    void BuildActions() override;
    void InitData() override;
    void CreateControls() override;
    void CreateStandardPages() override;
    void SetFlat(bool flat) override;
    bool CloseQuery() override;
    bool DoAppend() override;
    bool DoDelete() override;
    bool DoPost() override;
    /// One value without a name: the print screen takes it as its key, and prints this record alone.
    QStringList GetPrintParamNames() const override { return {QString()}; }
    QVariantList GetPrintParamValues() const override { return {GetKey()}; }
    /// For the forms whose report has no range of keys.
    SelectedRecords shownRecord() const;

    TEPageControl *const pacForm;
    TEAction *actPrint = nullptr;
    TEAction *actPost = nullptr;
    TEAction *actValidate = nullptr;
    TEAction *actCancel = nullptr;

private:
    void turnPage(int step);
    bool saveRecord();
    bool showsStoredRecord(const QVariant &key) const;
    void focusFirstError();
    const TroDicoTable *tableOf(const ColumnsPage &page) const;

    QStringList lockedFields_;
    int partsAbovePages_ = 0;
    BarManager *barManager_ = nullptr;
};

/// Gives the new record of `window` that category, if its object has a field for one.
void SetNewRecordCategory(TfrmNavigator &window, const QString &categoryId);
