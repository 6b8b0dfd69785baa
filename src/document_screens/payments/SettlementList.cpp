#include "document_screens/payments/SettlementList.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/panels/PlainControls.h"
#include "settlements/third_parties/StoredParties.h"

QString TfrmNDLSettlement::thirdPartyNamePath() const
{
    return GetThirdPartyPath() + side().sql("\\Client.clNom");
}

Form::Item TfrmNDLSettlement::thirdPartyRow(const QString &caption)
{
    constexpr int CodeLength = 10;
    LookupSpec thirdParties = screens_.thirdPartyLookup();
    thirdParties.listOnly = true;
    const auto prepare = [this](TEButtonEdit &edit) {
        edit.SetEditFormat(ecUpperCase, CodeLength);
        edit.OnExit = [this](QObject *) { takeTypedCode(); };
    };
    return Form::Row{Form::lookup({}, thirdParties)
                         .caption(caption)
                         .named("thirdParty")
                         .into(codeEdit_)
                         .with<TEButtonEdit>(prepare),
                     Form::make({}, name_).named("thirdPartyName").stretch()};
}

void TfrmNDLSettlement::SetThirdPartyFilter(const QString &code)
{
    filter_ = code.trimmed().toUpper();
    codeEdit_->SetText(filter_);
    name_->SetValue(storedPartyName(side(), filter_));
    ApplyTiersFilter();
}

void TfrmNDLSettlement::takeTypedCode()
{
    if (isOpen() && codeEdit_->text() != filter_)
        SetThirdPartyFilter(codeEdit_->text());
}

void TfrmNDLSettlement::ReceiveSelection(WindowId picker, const TFormSelect &selection)
{
    TfrmNDList::ReceiveSelection(picker, selection);
    takeTypedCode();
}

TFilterPredicates &TfrmNDLSettlement::addGroupTab(int tag, const QString &caption)
{
    TFilterPredicate &group = *TabPredicates.addGroup();
    group.SetTag(tag);
    group.SetCaption(caption);
    return group.GroupPredicates();
}

void TfrmNDLSettlement::WMDataChanged(const WM_DATACHANGED &message)
{
    if (screens_.isOfBalances(message))
        refreshWhenSeen();
}

void TfrmNDLSettlement::restrictRows(const QString &column, TFilterOperator comparison, const QString &value)
{
    ListTemplate()->Filter().Predicates().AddPredicate(column, value, comparison)->SetSystem(true);
}

void TfrmNDLSettlement::ApplyFilterTab()
{
    TfrmNDList::ApplyFilterTab();
    if (filter_.isEmpty())
        restrictRows(thirdPartyProof(), foIsNotNull);
    else
        restrictRows(GetThirdPartyPath(), foEqual, filter_);
}

void TfrmNDLSettlement::RowChanged()
{
    TfrmNDList::RowChanged();
    current_ = valueAs<QString>(currentValue(GetThirdPartyPath()));
}

QStringList TfrmNDLSettlement::GetPrintParamNames() const
{
    return TfrmNDList::GetPrintParamNames() + QStringList{"ClientDu", "ClientAu"};
}

QVariantList TfrmNDLSettlement::GetPrintParamValues() const
{
    return TfrmNDList::GetPrintParamValues() + QVariantList{filter_, filter_};
}
