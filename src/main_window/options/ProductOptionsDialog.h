#pragma once

#include "screens/options/OptionsDialog.h"

class TAppParamsVy;
class TECheckBox;
class TEImageEdit;

/// The options with the pages of the company. Doubtful tax numbers are saved only after a question, and new
/// VAT rates only together with the prices that follow from them, once every other window has closed.
class TfrmDOptionsVy : public TfrmDOptions {
protected:
    void BuildPages() override;
    void LoadParams() override;
    void PageShown() override;
    bool SaveOptions() override;
    bool PostParams() override;

private:
    static constexpr TextId VatCodeCaption{11105};

    TAppParamsVy &company() const;
    bool identifiersAreAccepted() const;
    void showVatCodes();
    void accountLengthChanged(int length);

    // ProductOptionsPages.cpp
    void addCompanyPages();
    void addInternetPages();
    void addNumberingPages();
    void addTradePages();
    void addAccountingPages();
    void addVatPages();
    void addHomePage();
    Form::Item addressPage(const QString &suffix) const;
    Form::Item logoPage();
    Form::Item currenciesPage();
    Form::Item documentOptionsPage();
    Form::Item transferPage();
    Form::Item transferLabelsPage();
    Form::Item vatPage(int code);

    QList<QTreeWidgetItem *> vatNodes_; ///< by VAT code
    QList<TECheckBox *> chkDefaultTx;   ///< the same
    TEImageEdit *quoteStates_ = nullptr;
    int savedAccountLength_ = 0;
    bool accountLengthWasExplained_ = false;
    bool longAccountsWereTold_ = false;
};
