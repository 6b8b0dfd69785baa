#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/RecordForm.h"

class AfterPicture;
class TDBGContacts;
class TEEdit;
class TELabel;
class TVyTiersCom;
enum class DueAge;

/// The form of a customer, a prospect or a supplier: his addresses, terms and bank, what he owes or is owed,
/// and his contacts. The figures are those that the object read when it loaded; the form computes none.
class TfrmNDFTiers : public TfrmNDForm {
public:
    TVyTiersCom &party() const;
    bool IsSupplier() const { return GetFormId() == RecordType::Supplier; }
    bool IsProspect() const { return GetFormId() == RecordType::Prospect; }
    void Refresh() override;

protected:
    struct PageHelp {
        int details, management, contacts, notes, other;
    };
    virtual PageHelp pageHelp() const = 0;

    QString titleOfRecord() const override;
    void BuildActions() override;
    void InitData() override;
    void CreateControls() override;
    void focusFirst() override;
    void ApplyOptions() override;
    void InitNewRecord() override { lockGivenKey(); }
    bool AfterCopyRecord(const QVariant &key) override;
    void DataChanged() override;
    void WMDataChanged(const WM_DATACHANGED &message) override;
    void ReceiveSelection(WindowId picker, const TFormSelect &selection) override;
    void Released() override;

    /// Asks whether unsaved changes are to be saved.
    static QString saveQuestion();

private:
    // ThirdPartyPages.cpp
    Form::Item column(const QString &name) const;
    Form::Item header();
    Form::Item detailsPage();
    Form::Item billingGroup() const;
    Form::Item deliveryGroup();
    Form::Item companyGroup() const;
    Form::Item termsGroup() const;
    Form::Item accountingGroup();
    Form::Item balanceGroup();
    Form::Item ageingGroup();
    Form::Item managementPage();
    Form::Item contactsPage();
    Form::Item otherPage() const;

    void fieldChanged(const TAppObjField *changed);
    void UpdateSummary();
    void showFigures();
    void showBalance();
    void followVatRegime();
    void followOptions();

    TDBGContacts *contacts_ = nullptr;
    TEEdit *account_ = nullptr;
    QWidget *deliveryContact_ = nullptr;
    // These are null on the forms that don't show them.
    QWidget *surcharge_ = nullptr;
    TELabel *balance_ = nullptr;
    TELabel *overrun_ = nullptr;
    QList<std::pair<DueAge, TELabel *>> ageing_;
    AfterPicture *figuresWhenSeen_ = nullptr;
};

class TfrmNDFClientProspect : public TfrmNDFTiers {
public:
    static constexpr int RightsType = Right::Customers;
};

class TfrmNDFClient : public TfrmNDFClientProspect {
public:
    static constexpr int FormId = RecordType::Customer;
    static constexpr TextId CaptionText{10386};
    static constexpr int WindowImage = Picture::Client;
    static constexpr int HelpContext = 1304;

protected:
    PageHelp pageHelp() const override { return {1305, 1318, 1306, 1307, 1328}; }
};

/// Once its record has become a customer, here or elsewhere, it gives way to the customer's form.
class TfrmNDFProspect : public TfrmNDFClientProspect {
public:
    static constexpr int FormId = RecordType::Prospect;
    static constexpr TextId CaptionText{10388};
    static constexpr int WindowImage = Picture::Prospect;
    static constexpr int HelpContext = 1308;

protected:
    PageHelp pageHelp() const override { return {1309, 1318, 1310, 1311, 1329}; }
    void BuildActions() override;
    void CreateControls() override;
    void WMDataChanged(const WM_DATACHANGED &message) override;
    void NotifyDataChanged() override;

private:
    void ConvertToCustomer();
    void giveWayToCustomer();

    TEAction *actToggleProspect = nullptr;
    QWidget *conversionButton_ = nullptr;
    bool hasGivenWay_ = false;
};

class TfrmNDFFournisseur : public TfrmNDFTiers {
public:
    static constexpr int FormId = RecordType::Supplier;
    static constexpr int RightsType = Right::Suppliers;
    static constexpr TextId CaptionText{10387};
    static constexpr int WindowImage = Picture::Fournisseur;
    static constexpr int HelpContext = 1314;

protected:
    PageHelp pageHelp() const override { return {1315, 0, 1316, 1317, 1330}; }
};

/// The forms and lists of third parties, contacts and representatives.
void registerThirdPartyScreens();
