#pragma once

#include "documents/DocumentKinds.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/RecordForm.h"

class TECheckBox;
class TEDateEdit;
class TEImageEdit;
class TELabel;
class TVyPceAchVteCommLivr;
class TVyTreeListLivr;

/// Delivers a sales order, or receives a purchase order, line by line. Each save makes one delivery note or
/// invoice of the quantities that have been typed. It opens only on an order that exists.
class TfrmNDFPceAchVteCommLivr : public TfrmNDForm {
public:
    TfrmNDFPceAchVteCommLivr();
    ~TfrmNDFPceAchVteCommLivr() override;

    int GetPrintFormId() const override { return Screen::None; }
    void NotifyDataChanged() override;
    QSize sizeHint() const override;

protected:
    QString titleOfRecord() const override;
    void BuildActions() override;
    void ApplyOptions() override;
    void CreateControls() override;
    void focusFirst() override;
    void DestroyControls() override;
    bool PostData() override;
    void DataChanged() override;

private:
    bool isSale() const { return GetFormId() == DocType::SalesOrderDelivery; }
    TVyPceAchVteCommLivr &order() const;
    bool isDeliverable() const;
    void UpdateHeader();
    void deliverAll(bool all);
    void closeOrder();

    std::unique_ptr<TVyTreeListLivr> rows_;
    QWidget *grid_ = nullptr;
    QWidget *commandButtons_ = nullptr;
    TELabel *lblComm = nullptr;
    TEDateEdit *date_ = nullptr;
    TEImageEdit *kind_ = nullptr;
    TECheckBox *merge_ = nullptr;
    TEAction *actSelectNone = nullptr;
    TEAction *actSelectAll = nullptr;
    TEAction *actSolder = nullptr;
    bool closingOrder_ = false;
};

class TfrmNDFPceVteComLivr : public TfrmNDFPceAchVteCommLivr {
public:
    static constexpr int FormId = DocType::SalesOrderDelivery;
    static constexpr int RightsType = Right::DeliveryNotes;
    static constexpr TextId CaptionText{11527};
    static constexpr int HelpContext = 1238;
    static constexpr int WindowImage = Picture::Livraison;
};

class TfrmNDFPceAchComLivr : public TfrmNDFPceAchVteCommLivr {
public:
    static constexpr int FormId = DocType::PurchaseOrderDelivery;
    static constexpr int RightsType = Right::ReceiptNotes;
    static constexpr TextId CaptionText{12148};
    static constexpr int HelpContext = 1268;
    static constexpr int WindowImage = Picture::Reception;
};
