#pragma once

#include "maintenance/wizards/NewCompanyWizard.h"

class TEImageEdit;
class TEPictureView;

/// The product's new-company wizard. It also asks for the company's address, legal numbers, first bank and
/// logo; wrong check digits are pointed out, but the user may go on.
class TfrmWdFileNewADOVy : public TfrmWdFileNewADO {
public:
    using TfrmWdFileNewADO::TfrmWdFileNewADO;

protected:
    void CreateControls() override;
    void WriteNewFileData() override;
    WizardPage *SelectNextPage(WizardPage *proposed) override;
    void FinishClick() override;
    void closing() override;

private:
    /// An edit called "edt" + `name`, as long as the dictionary's `category` allows.
    Form::Item edit(const QString &name, const QString &caption, const QString &category) const;
    Form::Item link(const QString &name, const QString &caption, const QString &category, int picture) const;
    Form::Item amount(const QString &name, const QString &caption, const QString &category) const;
    QString text(const QString &name) const;
    QString storedAmount(const QString &name) const;

    void addAddressPage();
    void addLegalPage();
    void addBankPage();
    void addLogoPage();
    void addRatesAdvice();
    QStringList problemsOf(const WizardPage *page) const;

    void writeSettings();
    void writeCountry();
    void writeBank();
    void writeLogo();

    WizardPage *PageCoordonnees = nullptr;
    WizardPage *PageInfoSoc = nullptr;
    WizardPage *PageBankEspagne = nullptr;
    WizardPage *PageLogo = nullptr;
    TEImageEdit *imesoCodePays = nullptr;
    TECheckBox *chkContreValeur = nullptr;
    TEPictureView *logo_ = nullptr;
    QWidget *btnRates = nullptr;
    bool leadsToRates_ = false;
};
