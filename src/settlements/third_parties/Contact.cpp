#include "settlements/third_parties/Contact.h"

#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "platform/messages/Prompts.h"
#include "settlements/SharedTexts.h"
#include "settlements/third_parties/KindFilter.h"
#include "settlements/third_parties/ThirdParty.h"

#include <QScopedValueRollback>

namespace {

constexpr TextId Prospect{3220};
constexpr TextId CustomerContacts{10931};
constexpr TextId ProspectContacts{10932};
constexpr TextId SupplierContacts{10933};
constexpr TextId NoSuchThirdParty{10937};

} // namespace

QString tiersCaptionOfType(const QString &typeCode)
{
    static const QHash<QString, TextId> captions{
        {"C", Text::Customer}, {"P", Prospect}, {"F", Text::Supplier}};
    return captions.contains(typeCode) ? LoadText(captions[typeCode]) : QString();
}

QString TVyContactClient::GetObjectCaption() const
{
    return LoadText(CustomerContacts);
}

QString TVyContactProspect::GetObjectCaption() const
{
    return LoadText(ProspectContacts);
}

QString TVyContactFournisseur::GetObjectCaption() const
{
    return LoadText(SupplierContacts);
}

QString TVyContactTiers::GetTiersCaption() const
{
    return tiersCaptionOfType(GetTiersType());
}

QString TVyContactTiers::GetTiersPrefix() const
{
    return GetDictionary().GetTablePrefix(GetTiersTable());
}

QString TVyContactTiers::GetTiersTable() const
{
    return GetTiersType().isEmpty() ? QString() : sideOfType(GetTiersType()).partyTable;
}

QString TVyContactTiers::tiersType() const
{
    return valueAs<QString>(field("coType").Value(), GetTiersType());
}

const TradeSide &TVyContactTiers::side() const
{
    return sideOfType(tiersType());
}

QString TVyContactTiers::tiersCode() const
{
    return field("coTiersID").GetAsString();
}

void TVyContactTiers::BindTable()
{
    TableName = "Contact";
    KeyFields = "coID";
    setOption(ooCounterKeys);
    setOption(ooExportable, !GetTiersType().isEmpty());
    setOption(ooImportable, !GetTiersType().isEmpty());
}

void TVyContactTiers::DeclareFields()
{
    TAppObjDB::DeclareFields();
    address_.emplace(*this, "co", "fld");
    GetFields().AddField("fldIsMain", varBoolean);
    if (!GetTiersType().isEmpty()) {
        const TradeSide &side = sideOfType(GetTiersType());
        GetFields().AddLookupField("fldTiersNom",
                                   {"coTiersID", side.partyTable, side.sql("clID"), side.sql("clNom")});
    }
}

void TVyContactTiers::PrepareListTemplate(TListTemplate &list)
{
    if (!GetTiersType().isEmpty())
        restrictListTo(list, "coType", GetTiersType());
}

bool TVyContactTiers::DoLoad()
{
    if (!TAppObjDB::DoLoad())
        return false;
    address_->loaded();
    return true;
}

bool TVyContactTiers::InitNewRecord()
{
    field("coType").SetAsString(GetTiersType());
    return TAppObjDB::InitNewRecord();
}

void TVyContactTiers::DoCalcFields()
{
    TAppObjDB::DoCalcFields();
    const QString select = side().sql("SELECT clID FROM Client WHERE clID=? AND clcoID=?");
    field("fldIsMain")
        .SetAsBoolean(!tiersCode().isEmpty() &&
                      !isNothing(GetDatabase().value(select, {tiersCode(), GetKeyValue()})));
}

int TVyContactTiers::CountTiers() const
{
    if (side().isPurchases)
        return valueAs<int>(
            GetDatabase().value("SELECT COUNT(*) FROM Fournisseur WHERE foID=?", {tiersCode()}));
    return valueAs<int>(GetDatabase().value("SELECT COUNT(*) FROM Client WHERE clID=? AND clType=?",
                                            {tiersCode(), tiersType()}));
}

bool TVyContactTiers::HasValidTiers() const
{
    return tiersCode().isEmpty() || !MaintainTiers || SavedFromTiers || CountTiers() > 0;
}

void TVyContactTiers::DoFieldChange(TAppObjField *changed)
{
    TAppObjDB::DoFieldChange(changed);
    address_->fieldChanged(changed);
    if (changed == &field("coTiersID") && !undoingTiers_)
        tiersChanged();
}

void TVyContactTiers::tiersChanged()
{
    if (!HasValidTiers() && !hasOption(ooSilent)) {
        const QScopedValueRollback guard(undoingTiers_, true);
        TAppObjField &code = field("coTiersID");
        code.SetValue(QVariant(code.PreviousValue()));
        showError(FormatText(NoSuchThirdParty, tiersCaptionOfType(tiersType())));
    }
    UpdateIsMain();
}

bool TVyContactTiers::DoValidate()
{
    TAppObjDB::DoValidate();
    if (!HasValidTiers())
        GetErrors().AddError(FormatText(NoSuchThirdParty, tiersCaptionOfType(tiersType())), ekError,
                             "coTiersID");
    return GetErrors().isEmpty();
}

bool TVyContactTiers::DoWrite()
{
    GetErrors().clear();
    return transactAndReport([this] { return TAppObjDB::DoWrite() && updateThirdParties(); });
}

bool TVyContactTiers::updateThirdParties()
{
    const auto stored = [this](const QString &name) {
        return State() == osInsert ? QString() : valueAs<QString>(field(name).LoadedValue());
    };
    const QString former = stored("coTiersID"), present = tiersCode();
    if (!MaintainTiers || sameCode(former, present))
        return true;

    const auto tell = [this](const QString &type, const QString &code, auto news) {
        const std::unique_ptr<TVyTiersCom> party = createTradingParty(type);
        party->SetKeyValue(code);
        if (std::invoke(news, *party, keyText()))
            return true;
        GetErrors().append(party->GetErrors());
        return false;
    };
    if (!former.isEmpty() && !tell(stored("coType"), former, &TVyTiersCom::contactHasLeft))
        return false;
    if (!present.isEmpty() && !SavedFromTiers && !tell(tiersType(), present, &TVyTiersCom::contactHasJoined))
        return false;
    UpdateIsMain();
    return true;
}

bool TVyContactTiers::DoDelete()
{
    GetErrors().clear();
    return transactAndReport([this] {
        enum { Owner, Type };
        const QVariantList row =
            GetDatabase()
                .rows("SELECT coTiersID, coType FROM Contact WHERE coID=?", {GetKeyValue()})
                .value(0);
        if (!isNothing(row.value(Owner))) {
            const TradeSide &owners = sideOfType(valueAs<QString>(row[Type]));
            for (const QString role : {"clcoID", "clLivrcoID"})
                GetDatabase().execute(
                    owners.sql("UPDATE Client SET " + role + "=NULL WHERE clID=? AND " + role + "=?"),
                    {row[Owner], GetKeyValue()});
        }
        return TAppObjDB::DoDelete();
    });
}
