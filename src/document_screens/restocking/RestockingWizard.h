#pragma once

#include "documents/restocking/Restocking.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/WizardDialog.h"

#include <QDeadlineTimer>

class TEButtonEdit;
class TEDateEdit;
class TEImageEdit;
class TERadioManager;

/// Asks what is to be ordered, and from whom, and shows the account of the run.
class TfrmWrReapproAuto : public TfrmWizard {
public:
    static constexpr int RightsType = Right::Restocking;
    static constexpr int HelpContext = 1601;
    static constexpr TextId CaptionText{12322};

    /// With the number of a sales quote or order, it proposes to order what that asks for.
    explicit TfrmWrReapproAuto(QString documentNumber) : documentNumber_(std::move(documentNumber)) {}

    const TListPces &createdOrders() const { return engine_.createdOrders(); }

protected:
    void CreateControls() override;
    void ReceiveSelection(WindowId picker, const TFormSelect &selection) override;

private:
    struct RangeEdits {
        TEButtonEdit *first = nullptr;
        TEButtonEdit *last = nullptr;

        Form::Item row(TextId caption, const QString &name, LookupSpec records);
        CodeRange range() const;
    };

    Form::Item filterItems();
    bool ordersForDocuments() const;
    void followMode();
    WizardPage *WizardSelectNextPage(WizardPage *proposed);
    void finish();
    void showStep(const TWrUpdaterReapproAuto::Step &step);

    const QString documentNumber_;
    TWrUpdaterReapproAuto engine_;
    QDeadlineTimer nextPaint_;

    WizardPage *PageFiltre = nullptr;
    TERadioManager *mode_ = nullptr;
    RangeEdits documents_, articles_, families_;
    TEImageEdit *basis_ = nullptr;
    TEImageEdit *supplier_ = nullptr;
    TEDateEdit *date_ = nullptr;
    QWidget *lblTerminer = nullptr;
    WorkList *lvwWorking = nullptr;
};

/// Runs the wizard, provided that nobody else is in the company and all windows close; nobody can come in
/// meanwhile. Afterwards it offers to open the orders.
void StartRestockingWizard(const QString &documentNumber = {});
