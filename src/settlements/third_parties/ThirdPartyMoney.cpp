// The account and the calculated figures of a third party.

#include "business/company/ProductParameters.h"
#include "foundation/tools/ValueTools.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "settlements/third_parties/ThirdParty.h"

#include <QScopedValueRollback>

namespace {

constexpr TextId GoodPayer{10929};
constexpr TextId BadPayer{10930};
constexpr TextId AccountNotInChart{10941};

struct FigureFields {
    DocumentFigures PartyFigures::*figures;
    const char *count;
    const char *margin;
    const char *amount;
};
constexpr FigureFields DocumentFields[] = {
    {&PartyFigures::invoices, "fldNbFactures", "fldMargeFac", "fldCAFac"},
    {&PartyFigures::quotes, "fldNbDevis", "fldMargeDev", "fldCADev"},
    {&PartyFigures::creditNotes, "fldNbAvoirs", "fldMargeAv", "fldCAAv"},
};

QString moneyFormat()
{
    return PlainNumberFormat(TVyTiersCom::GetMoneyDecimals());
}

bool userKeeps(const QString &account)
{
    return ask({.text = FormatText(AccountNotInChart, account),
                .kind = MessageKind::Error,
                .buttons = Answer::Yes | Answer::No}) == Answer::Yes;
}

} // namespace

int TVyTiersCom::GetMoneyDecimals()
{
    return GetAppParamsVy().GetMoneyDecimals();
}

AccountMode TVyTiersCom::GetAccountMode()
{
    const int mode = GetAppParamsVy().integer("cpTypeNoCpteTiers");
    return mode == amFromCode ? amFromCode : mode == amFromName ? amFromName : amTyped;
}

AccountPlan TVyTiersCom::accountPlan() const
{
    const TAppParamsVy &parameters = GetAppParamsVy();
    return {.root = parameters.text("cp" + TableName),
            .length = parameters.integer("cpLenCpTiers"),
            .fillWithZeros = parameters.isOn("cpFillTiersWithZeros")};
}

void TVyTiersCom::BuildCompte()
{
    if (!isNew() || !IsTradingParty())
        return;
    const AccountPlan plan = accountPlan();
    if (plan.root.size() > plan.length)
        return;

    TAppObjField &account = column("Compte");
    switch (GetAccountMode()) {
    case amFromCode: return account.SetAsString(plan.fromCode(code(), kind().side->isPurchases));
    case amFromName: return account.SetAsString(plan.fromName(column("Nom").GetAsString()));
    case amTyped: return account.SetAsString(account.GetAsString().left(plan.length));
    }
}

void TVyTiersCom::CheckAccount()
{
    TAppObjField &account = column("Compte");
    if (checkingAccount_ || account.IsNull())
        return;
    const QScopedValueRollback guard(checkingAccount_, true);

    const QVariant previous = account.PreviousValue();
    const AccountPlan plan = accountPlan();
    const QString typed = account.GetAsString();
    account.SetAsString(plan.fillWithZeros ? plan.filled(typed) : typed.left(plan.length));

    const bool looksUp = AccountCheckEnabled && GetAccountMode() == amTyped && !Uninterrupted::isActive();
    if (looksUp && findInChartOfAccounts(account.GetAsString()) == ChartAnswer::Missing &&
        !userKeeps(account.GetAsString()))
        account.SetValue(previous);
}

void TVyTiersCom::declareFigures()
{
    const QString format = moneyFormat();
    GetFields().AddField("fldBonPayeur", varString);
    for (const FigureFields &fields : DocumentFields) {
        GetFields().AddField(fields.count, varString);
        GetFields().AddField(fields.margin, varString).DisplayFormat = format;
        GetFields().AddField(fields.amount, varString).DisplayFormat = format;
    }
    GetFields().AddField("fldDepass", varString).DisplayFormat = format;
}

void TVyTiersCom::LoadFigures()
{
    if (isNew() || !IsTradingParty())
        return;
    figures_ = figuresOf(*kind().side, code());
    // `Recalc` would refresh every control, and so wipe out what the user is just typing.
    whileBusy(bfCalculating, [this] { return DoCalcFields(), true; });
    field("fldBonPayeur").RefreshControls();
    for (const FigureFields &fields : DocumentFields) {
        for (const char *name : {fields.count, fields.margin, fields.amount})
            field(name).RefreshControls();
    }
}

void TVyTiersCom::DoCalcFields()
{
    TAppObjDBMD::DoCalcFields();
    const PartyFigures shown = isNew() ? PartyFigures() : figures_.value_or(PartyFigures());
    const auto show = [this](const char *name, const QString &text) {
        field(name).SetAsString(hasFigures() ? text : QString());
    };
    field("fldDepass").SetAsString(formatNumber(overrun(), "0.00"));
    if (IsTradingParty())
        show("fldBonPayeur", LoadText(shown.goodPayer ? GoodPayer : BadPayer));
    for (const FigureFields &fields : DocumentFields) {
        const DocumentFigures &documents = shown.*fields.figures;
        show(fields.count, QString::number(documents.count));
        show(fields.margin, formatNumber(documents.margin, "0.00"));
        show(fields.amount, formatNumber(documents.amount, "0.00"));
    }
}

bool TVyTiersCom::IsGoodPayer() const
{
    return isNew() || (figures_ ? *figures_ : figuresOf(*kind().side, code())).goodPayer;
}

QString TVyTiersCom::GetOpenBalance(DueAge age) const
{
    if (isNew() || !figures_)
        return {};
    return formatNumber(figures_->openByAge[size_t(age)],
                        GroupedNumberFormat({}, TVyTiersCom::GetMoneyDecimals()));
}
