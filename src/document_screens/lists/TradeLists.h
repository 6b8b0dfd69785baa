#pragma once

#include "document_screens/ThirdPartyFilter.h"
#include "document_screens/lists/DocumentList.h"

class TEButtonEdit;
class TEDateEdit;
class TELabel;
class TEPickDateList;
struct TradeSide;

/// Sales or purchase documents, narrowed to a period and a third party, with the commands that take a
/// document to its next step. What the header holds applies whenever the rows are read.
class TfrmNDLPceAchVte : public TfrmNDLPce, public IThirdPartyFilter {
public:
    bool IsSale() const { return DocumentFamily() == DocFamily::Sales; }
    /// Without a current row it tells of a document with which nothing more can be done.
    bool IsOrderDelivered() const;

    void SetThirdPartyFilter(const QString &code) override;
    void NotifyDataChanged() override;

    // The rest of the interface, which nothing in the program calls.

    int DeliveryNoteKind() const { return kindOf(DocRole::DeliveryNote); }
    // Without a current row these too tell of a document with which nothing more can be done.
    const QString &CurrentDeliveryState() const { return deliveryState_; }
    bool CurrentTransferred() const { return transferred_; }
    bool CurrentInAccounting() const { return inAccounting_; }

protected:
    using TfrmNDLPce::TfrmNDLPce;

    DefaultColumns defaultColumns() const override;
    void BuildActions() override;
    void CreateControls() override;
    void OpenList() override;
    void RowChanged() override;
    /// Names those that may have been declared, and what has been paid.
    QString GetDeleteConfirmText() const override;

private:
    const TradeSide &side() const;
    int kindOf(DocRole role) const { return findDocumentKind(DocumentFamily(), role)->type; }
    QString currentThirdParty() const;
    void ThirdPartyChanged();

    void addWorkflowActions();
    void addThirdPartyActions();
    bool canTransform() const;
    bool canDeliver() const;
    void mail();

    TEPickDateList *period_ = nullptr;
    TEDateEdit *from_ = nullptr;
    TEDateEdit *to_ = nullptr;
    TEButtonEdit *thirdParty_ = nullptr;
    TELabel *thirdPartyName_ = nullptr;

    QString deliveryState_;
    bool transferred_ = true;
    bool inAccounting_ = true;
};

class TfrmNDLPceVte : public TfrmNDLPceAchVte {
public:
    static constexpr int FormId = Screen::SalesDocuments;
    static constexpr int RightsType = Right::SalesLists;
    static constexpr TextId CaptionText{10560};
    static constexpr int WindowImage = Picture::PceVte;
    static constexpr int HelpContext = 1200;

    TfrmNDLPceVte() : TfrmNDLPceAchVte(DocFamily::Sales) {}
};

class TfrmNDLPceAch : public TfrmNDLPceAchVte {
public:
    static constexpr int FormId = Screen::PurchaseDocuments;
    static constexpr int RightsType = Right::PurchaseLists;
    static constexpr TextId CaptionText{11646};
    static constexpr int WindowImage = Picture::PceAch;
    static constexpr int HelpContext = 1241;

    TfrmNDLPceAch() : TfrmNDLPceAchVte(DocFamily::Purchases) {}
};
