// What the product's options do. Its pages are declared in ProductOptionsPages.cpp.

#include "main_window/options/ProductOptionsDialog.h"

#include "business/company/ProductParameters.h"
#include "business/company/QuoteStates.h"
#include "business/records/BankAndTaxNumbers.h"
#include "business/records/StoredReferences.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "documents/articles/VatChange.h"
#include "foundation/company/Database.h"
#include "foundation/tools/ValueTools.h"
#include "maintenance/SharedTexts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QTreeWidget>

namespace {

constexpr TextId AccountsGetShorter{11108};
constexpr TextId AccountsTooLong{11109};
constexpr TextId CountryMissing{12368};
constexpr TextId PricesWillFollow{12376};
constexpr TextId UpdatingPrices{17847};

QString problemOfCountry(const QString &code)
{
    if (code.isEmpty())
        return LoadText(CountryMissing);
    const bool isKnown = countryExists(GetAppDatabase(), code);
    return isKnown ? QString() : Format(tr("Le pays %s ne figure pas dans la liste des pays."), code);
}

} // namespace

TAppParamsVy &TfrmDOptionsVy::company() const
{
    return GetAppParamsVy();
}

void TfrmDOptionsVy::LoadParams()
{
    savedAccountLength_ = company().integer("cpLenCpTiers");
    if (!company().Validate())
        company().ShowErrors({}, true);
}

void TfrmDOptionsVy::PageShown()
{
    if (!params())
        return;
    showVatCodes();
    quoteStates_->ClearItems();
    for (const auto &[state, name] : quoteStates())
        quoteStates_->AddIntItem(state, QString::number(state) + " - " + name);
}

void TfrmDOptionsVy::showVatCodes()
{
    for (int code = 0; code < vatNodes_.size(); ++code) {
        const double rate = company().number("tvTaux" + QString::number(code));
        const QString caption = FormatText(VatCodeCaption, code);
        vatNodes_[code]->setText(0,
                                 rate == 0 ? caption : caption + " (" + FormatVariant(rate, "0.##") + " %)");
        chkDefaultTx[code]->setChecked(code == company().GetDefaultVatCode());
    }
}

void TfrmDOptionsVy::accountLengthChanged(int length)
{
    constexpr int LongestInAccounting = 10;
    const bool tooLong = length > LongestInAccounting && !company().GetAccountingFolder().isEmpty();
    if (!std::exchange(longAccountsWereTold_, tooLong) && tooLong)
        showInformation(FormatText(AccountsTooLong, LongestInAccounting));
}

bool TfrmDOptionsVy::identifiersAreAccepted() const
{
    const QString country = company().countryCode();
    const auto problemOf = [&](const char *name, TTVAHelper::NumberKind kind) {
        const bool addPrefix = kind == TTVAHelper::TaxNumber;
        return TTVAHelper::GetErrorText(TTVAHelper::CheckNumTVA(country, company().text(name), addPrefix),
                                        CheckSubject::Company, kind);
    };
    QString problems;
    for (const QString &problem :
         {problemOfCountry(country), problemOf("soNII", TTVAHelper::IntraCommunityNumber),
          problemOf("soSIRET", TTVAHelper::TaxNumber)}) {
        if (!problem.isEmpty())
            problems += "\n- " + problem;
    }
    return problems.isEmpty() || ask({.text = FormatText(Text::AskToCorrectProblems, problems),
                                      .buttons = Answer::Yes | Answer::No}) == Answer::No;
}

bool TfrmDOptionsVy::SaveOptions()
{
    if (params()) {
        if (!identifiersAreAccepted())
            return false;
        if (const int length = company().integer("cpLenCpTiers"); length < savedAccountLength_)
            showInformation(FormatText(AccountsGetShorter, savedAccountLength_, length));
        if (company().VatRatesChanged) {
            showInformation(LoadText(PricesWillFollow));
            if (!SendMessageToMainForm(WM_CLOSEWINDOWS{}).noneLeft)
                return false;
        }
    }
    return TfrmDOptions::SaveOptions();
}

bool TfrmDOptionsVy::PostParams()
{
    if (!params())
        return true;
    const auto post = [this] { return TfrmDOptions::PostParams(); };
    if (company().VatRatesChanged) {
        const ProgressScope progress;
        progress.show({LoadText(UpdatingPrices)});
        if (!UpdateArticlePricesAfterVATChange(GetAppDatabase(), company().ChangedVatCodes, post))
            return false;
        SendMessageToAllForms(WM_DATACHANGED{Handle(), RecordType::Article});
    } else if (!post()) {
        return false;
    }
    savedAccountLength_ = company().integer("cpLenCpTiers");
    return true;
}
