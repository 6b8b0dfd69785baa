#pragma once

#include "documents/DocumentKinds.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/lists/ListWindow.h"

class TfrmNDLPce;
class TfrmNDLPceAchVte;

/// The commands of the lists that have dialogs of their own. The list has tested the user's right and that
/// its current document still exists, and refreshes itself afterwards.
struct DocumentListCommands {
    /// Whether its dialog was confirmed.
    std::function<bool(TfrmNDLPce &list)> copy;
    std::function<void(TfrmNDLPceAchVte &list)> transform;
    std::function<void(TfrmNDLPceAchVte &list)> groupDeliveryNotes;
};
DocumentListCommands &documentListCommands();

/// The stored kind; -1 when there is no such document.
int storedKindOf(DocFamily family, const QVariant &key);
/// Tells the user when it doesn't.
bool DocumentExists(DocFamily family, const QVariant &key);
/// Whether the user has one of these `RightBit`s on the form of that kind; never when there is no such form.
bool userMayOnKind(int kind, int operations);

/// The documents of one family, with a tab for each kind. Forms, rights and printing follow the kind of the
/// row, which the list reads with its rows: moving through them asks the database nothing.
class TfrmNDLPce : public TfrmNDList {
public:
    DocFamily DocumentFamily() const { return family_; }
    /// -1 without a current row.
    int CurrentKind() const { return currentKind_; }

    int GetRecordFormId() const override;
    int GetPrintFormId() const override;
    bool CanAppend() const override;
    bool CanDelete() const override;
    bool CanDuplicate() const override;
    void NotifyDataChanged() override;

protected:
    explicit TfrmNDLPce(DocFamily family) : family_(family) {}

    /// "veType" gives "veType", "aeType" or "seType".
    QString column(const QString &name) const { return onSide(family_, name); }
    /// Of the current document, by such a name. It must be among the default columns, hidden or shown.
    QVariant headerValue(const QString &name) const;
    /// Of the documents that the user has selected, the one that commands for a single one take: the current
    /// one, unless he has taken just that out of his selection.
    int rowInHand() const;
    template <class... Roles>
    bool currentIs(Roles... roles) const
    {
        const DocumentKind *kind = findDocumentKind(currentKind_);
        return kind && kind->is(roles...);
    }
    /// When a colleague has deleted it the user is told, and the list reads again.
    bool currentDocumentExists();

    void BuildActions() override;
    void InitData() override;
    void RowChanged() override;
    void WMDataChanged(const WM_DATACHANGED &message) override;
    const ObjDataClass *DataObjectClassFor(const QVariant &key) override;
    bool DoAppend() override;
    bool DoEdit() override;
    bool DoDuplicate() override;
    bool DoDelete() override;
    bool DeleteRecord(const QVariant &key) override;
    bool deletesByDefault() const override;
    SelectedRecords recordsToPrint() const override;
    QStringList GetPrintParamNames() const override;
    QVariantList GetPrintParamValues() const override;

    QVariant headerValue(const QString &name, int row) const;

private:
    bool mayCopy() const;

    const DocFamily family_;
    int currentKind_ = -1;
};

class TfrmNDLPceStk : public TfrmNDLPce {
public:
    static constexpr int FormId = Screen::StockDocuments;
    static constexpr int RightsType = Right::StockLists;
    static constexpr TextId CaptionText{11644};
    static constexpr int WindowImage = Picture::PceStk;
    static constexpr int HelpContext = 1500;

    TfrmNDLPceStk() : TfrmNDLPce(DocFamily::Stock) {}

protected:
    DefaultColumns defaultColumns() const override;
    void BuildActions() override;
};
