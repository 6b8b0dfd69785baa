// The copy that a document keeps of its customer or supplier, with its contacts and addresses.

#include "business/company/ProductParameters.h"
#include "documents/SharedTexts.h"
#include "documents/arithmetic/PricesAndRates.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/company/Database.h"
#include "foundation/options/ProductOptions.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "settlements/third_parties/ThirdParty.h"

#include <QScopeGuard>

namespace {

constexpr TextId CopyContactAddress{11021};
constexpr TextId ProspectBecomesCustomer{11022};
constexpr TextId ContactNeedsParty{11026};
constexpr TextId CreditLimitReached{11031};
constexpr TextId DocumentReachesCreditLimit{11032};
constexpr TextId CustomerBlocked{11051};
constexpr TextId DepositsOfOtherCustomer{11063};
constexpr TextId ContactOfOtherKind{11067};
constexpr TextId ContactOfOtherParty{11068};
constexpr TextId NoSuchContact{11069};

constexpr QLatin1String Prospect{"P"};

// Columns without their prefix, which bear the same names in documents, third parties and contacts.
constexpr std::array AddressColumns{"Adr1", "Adr2", "CP", "Ville", "paID", "Pays", "Tel", "Fax", "Mail"};

QStringList columnsCopied(const TradeSide &side)
{
    QStringList columns{"Nom", "Civilite", "LangueID", "coID", "LivrcoID"};
    for (const QString name : AddressColumns)
        columns << name << "Livr" + name;
    if (!side.isPurchases)
        columns << "rpID"
                << "Jour";
    return columns;
}

/// The statement that reads a third party, and the names of its results.
struct PartyQuery {
    explicit PartyQuery(const TradeSide &side) : copied(columnsCopied(side))
    {
        names = copied + QStringList{"ID", "TypeCompta", "Remise", "DPP", "mrID"};
        if (!side.isPurchases)
            names << "Type"
                  << "RE"
                  << "Bloque";
        sql = side.sql("SELECT cl" + names.join(",cl") +
                       ",C1.coNom,C2.coNom FROM (Client LEFT JOIN Contact C1 ON clcoID=C1.coID) LEFT JOIN "
                       "Contact C2 ON clLivrcoID=C2.coID WHERE clID=?");
        for (QStringList *list : {&names, &copied})
            *list << "Contact"
                  << "LivrContact";
    }

    static const PartyQuery &of(const TradeSide &side)
    {
        static const PartyQuery customer(salesSide()), supplier(purchaseSide());
        return side.isPurchases ? supplier : customer;
    }

    QStringList copied; ///< those that the document takes as they are
    QStringList names;
    QString sql;
};

QString amountText(Currency amount)
{
    return formatNumber(amount, "#,##0.00");
}

enum ContactColumn { Kind, Party, Name, FirstOfAddress };

/// Empty when there is no such contact.
QVariantList readContact(TAppDatabase &database, const QVariant &code)
{
    QString sql = "SELECT coType,coTiersID,coNom";
    for (const QString column : AddressColumns)
        sql += ",co" + column;
    return database.rows(sql + " FROM Contact WHERE coID=?", {code}).value(0);
}

void copyAddress(const QVariantList &contact, TVyPce &document, const QString &stem)
{
    document.updating([&] {
        int index = FirstOfAddress;
        for (const QString column : AddressColumns)
            document.header(stem + column).set(contact[index++]);
    });
}

/// Whether an order of which something has been delivered is about to leave its stored third party.
bool takesDeliveredGoodsAlong(const TVyPceAchVte &document)
{
    const HeaderField party = document.pe().TiersID;
    return document.kind().isOrder() && document.State() == osEdit &&
           !sameText(party.text(), valueAs<QString>(party.loaded())) &&
           std::ranges::any_of(document.Lines().lines(),
                               [](const TVyNodePce *line) { return line->Loaded.delivered != 0; });
}

} // namespace

QVariant TVyPceAchVte::partyValue(const QString &column) const
{
    const QString sql = side().sql("SELECT " + column + " FROM Client WHERE clID=?");
    return pe().TiersID.text().isEmpty() ? nullValue() : GetDatabase().value(sql, {pe().TiersID.value()});
}

QString TVyPceAchVte::TypeCompta() const
{
    return accountingType_.get(pe().TiersID.text(),
                               [this] { return valueAs<QString>(partyValue("clTypeCompta")); });
}

bool TVyPceAchVte::tradesAbroad() const
{
    const QString type = TypeCompta();
    return type == u"C" || type == u"E" || type == u"X";
}

bool TVyPceAchVte::UseTVADocArt() const
{
    return GetAppParamsVy().isOn("soTVADocArt") && !tradesAbroad();
}

// The copy

bool TVyPceAchVte::SetTiers()
{
    const TpeFields &fields = pe();
    const auto former =
        copiedParty_.isEmpty() ? valueAs<QString>(fields.TiersID.get()->PreviousValue()) : copiedParty_;
    auto bringFormerBack =
        qScopeGuard([&] { guarded([&] { updating([&] { fields.TiersID.set(former); }); }); });
    if (sameText(fields.TiersID.text(), copiedParty_))
        return false;
    PartyRow party = readParty(fields.TiersID.text());
    if (!acceptsParty(party))
        return false;
    bringFormerBack.dismiss();
    if (!IsVente()) {
        formerSuppliers_ << former;
        if (!former.isEmpty())
            keepTypedTerms(party, readParty(former));
    }

    const auto discounts = [&] { return std::pair(fields.Remise.number(), fields.DPP.number()); };
    const auto formerDiscounts = discounts();
    const int formerLanguage = fields.LangueID.integer(), formerVatCode = GetTVAIdDef();
    const bool hadSurcharge = HasRE();
    updating([&] { copyParty(party); });

    if (fields.LangueID.integer() != formerLanguage)
        languageChanged();
    if (GetTVAIdDef() != formerVatCode)
        defaultVatCodeChanged();
    if (UseRemiseTiers() && discounts() != formerDiscounts)
        Prix().ImposeTotal(TotalChange::DiscountRate);
    if (HasRE() != hadSurcharge)
        UpdateLinesTVA();
    if (!IsCredit() && !IsPceAcompte())
        fields.mrID.set(party["mrID"]);
    updateSchedule();

    noticesTold_ = noticesOfParty();
    if (OnTiersNotice)
        OnTiersNotice(noticesTold_.join(' '));
    else
        std::ranges::for_each(noticesTold_, [](const QString &notice) { showInformation(notice); });
    if (OnTiersChange)
        OnTiersChange(*this);
    return true;
}

/// Empty when there is none.
TVyPceAchVte::PartyRow TVyPceAchVte::readParty(const QString &code) const
{
    const PartyQuery &query = PartyQuery::of(side());
    const QVariantList row = GetDatabase().rows(query.sql, {code}).value(0);
    PartyRow party;
    for (qsizetype index = 0; index < row.size(); ++index)
        party.insert(query.names[index], row[index]);
    return party;
}

/// The supplier's usual terms replace those of the former one, not what was typed from his paper.
void TVyPceAchVte::keepTypedTerms(PartyRow &party, const PartyRow &former) const
{
    for (const auto &[rate, column] : {std::pair(pe().Remise, "Remise"), std::pair(pe().DPP, "DPP")}) {
        if (rate.number() != valueAs<double>(former[column]))
            party[column] = rate.value();
    }
    // Due dates that were typed have no terms, and belong to the former supplier.
    const QString terms = pe().mrID.text();
    if (!terms.isEmpty() && !sameText(terms, valueAs<QString>(former["mrID"])))
        party["mrID"] = terms;
}

bool TVyPceAchVte::acceptsParty(const PartyRow &party) const
{
    const QString code = pe().TiersID.text(), depositor = deposits_->GetFirstTiers();
    if (!depositor.isEmpty() && !sameText(depositor, code))
        return showError(FormatText(DepositsOfOtherCustomer, depositor)), false;
    if (party.isEmpty())
        return showError(LoadText(Text::NoSuchThirdParty)), false;
    const bool agreed = userAcceptsParty(party);
    if (!agreed && OnTiersDeclined)
        OnTiersDeclined(code);
    return agreed;
}

bool TVyPceAchVte::userAcceptsParty(const PartyRow &party) const
{
    if (valueAs<QString>(party["Type"]) == Prospect && !kind().is(DocRole::Quote) &&
        !userAgrees(LoadText(ProspectBecomesCustomer), true))
        return false;
    return !takesDeliveredGoodsAlong(*this) ||
           (!Uninterrupted::isActive() &&
            confirm(Format(::tr("La commande %s a déjà des livraisons. Si elle change de client ou de "
                                "fournisseur, la facture du nouveau les comprendra aussi. Voulez-vous la "
                                "changer malgré tout ?"),
                           pe().Numero.text()),
                    Answer::No));
}

void TVyPceAchVte::copyParty(const PartyRow &party)
{
    const TpeFields &fields = pe();
    copiedParty_ = valueAs<QString>(party["ID"]);
    fields.TiersID.set(copiedParty_);
    for (const QString &column : PartyQuery::of(side()).copied)
        field(MapFieldEnt("ve" + column)).SetValue(party[column]);

    if (UseRemiseTiers())
        fields.Remise.set(valueAs<double>(party["Remise"]));
    fields.DPP.set(IsPceAcompte() ? 0.0 : valueAs<double>(party["DPP"]));
    fields.TiersRE.set(valueAs<bool>(party["RE"]));

    accountingType_.set(copiedParty_, valueAs<QString>(party["TypeCompta"]));
    if (!tradesAtHome())
        SetTVAIdDef(0);
    else if (GetTVAIdDef() == 0)
        SetTVAIdDef(GetAppParamsVy().GetDefaultVatCode());
}

void TVyPceAchVte::CheckEncours()
{
    if (const QString warning = creditWarning(); !warning.isEmpty() && !noticesTold_.contains(warning))
        showInformation(warning);
}

QStringList TVyPceAchVte::noticesOfParty() const
{
    QStringList notices;
    if (IsVente() && !hasOption(ooSilent) && valueAs<bool>(partyValue("clBloque")))
        notices << LoadText(CustomerBlocked);
    if (const QString warning = creditWarning(); !warning.isEmpty())
        notices << warning;
    return notices;
}

/// Whoever chose him has seen it beside his work at most. Now he would get goods, or owe more.
void TVyPceAchVte::doubtParty()
{
    const bool raised = pe().NetPayer.money() > valueAs<Currency>(pe().NetPayer.loaded());
    const bool chosen = !sameText(pe().TiersID.text(), valueAs<QString>(pe().TiersID.loaded()));
    const bool givesCredit =
        !kind().isQuote() && !kind().isReturn() && !KindFlags.testFlag(kfNoCreditWarning);
    if (!OnTiersNotice || Uninterrupted::isActive() || !givesCredit || !(raised || chosen))
        return;
    const QString notice = noticesOfParty().join(' ');
    OnTiersNotice(notice);
    if (!notice.isEmpty())
        doubts().add(notice);
}

QString TVyPceAchVte::creditWarning() const
{
    const bool wanted = IsVente() && !KindFlags.testFlag(kfNoCreditWarning) && !hasOption(ooSilent) &&
                        GetAppOptionsVy().ShowMessEncoursClt();
    const Currency limit = wanted ? valueAs<Currency>(partyValue("clEncoursM")) : 0;
    if (limit.isZero())
        return {};

    const Currency balance = valueAs<Currency>(partyValue("clSolde")), toPay = pe().NetPayer.money();
    const Currency added = toPay - valueAs<Currency>(pe().NetPayer.loaded());
    const bool reached = balance >= limit;
    if (!reached && (IsCredit() || balance + added < limit))
        return {};
    const QString name = pe().Nom.text();
    return reached ? FormatText(CreditLimitReached, name, amountText(balance), amountText(limit))
                   : FormatText(DocumentReachesCreditLimit, name, amountText(balance), amountText(toPay),
                                amountText(limit));
}

bool TVyPceAchVte::promoteProspect()
{
    if (!IsVente() || kind().is(DocRole::Quote) || valueAs<QString>(partyValue("clType")) != Prospect)
        return true;
    const auto prospect = create<TVyProspect>();
    prospect->loadsFigures = false;
    prospect->setOption(ooSilent);
    prospect->setOption(ooLockRecord, false);
    prospect->setOption(ooCheckEditCount, false); // it is read inside the transaction
    prospect->SetKeyValue(pe().TiersID.value());
    if (prospect->Refresh() && prospect->Edit()) {
        prospect->column("Type").SetAsString("C");
        if (prospect->Post())
            return true;
    }
    GetErrors() << prospect->GetErrors();
    return refuse(Format(::tr("Le prospect %s n'a pas pu devenir client."), pe().TiersID.text()));
}

// Contacts and addresses

bool TVyPceAchVte::followAddress(const Address &address, const TAppObjField *changed)
{
    const auto block = [&] {
        const QString stem = MapFieldEnt(address.stem);
        return AddressFields{stem + "CP", stem + "Ville", stem + "paID", stem + "Pays"};
    };
    if (address.postCode.is(changed)) {
        FillCityFromPostCode(*this, address.postCode.text(), block());
    } else if (address.countryId.is(changed)) {
        FillCountry(*this, address.countryId.text(), block());
    } else if (address.postCodeId.is(changed)) {
        FillAddressFromPostCodeId(*this, address.postCodeId.integer(-1), block());
        updating([&] { address.postCodeId.set(nullValue()); });
    } else if (address.contactId.is(changed)) {
        ApplyContact(address);
    } else {
        return false;
    }
    return true;
}

bool TVyPceAchVte::copyContactDetails()
{
    const QVariantList contact = readContact(GetDatabase(), header("vecoID").value());
    if (contact.isEmpty())
        return false;
    header("veContact").set(contact[Name]);
    copyAddress(contact, *this, "ve");
    return true;
}

void TVyPceAchVte::ApplyContact(const Address &address)
{
    if (address.contactId.text().isEmpty())
        return;
    const QVariantList contact = readContact(GetDatabase(), address.contactId.value());

    const auto objection = [&]() -> std::optional<TextId> {
        const QString party = pe().TiersID.text();
        if (party.isEmpty())
            return ContactNeedsParty;
        if (contact.isEmpty())
            return NoSuchContact;
        if (valueAs<QString>(contact[Kind]) != (IsVente() ? valueAs<QString>(partyValue("clType")) : "F"))
            return ContactOfOtherKind;
        if (const auto owner = valueAs<QString>(contact[Party]); !owner.isEmpty() && !sameText(owner, party))
            return ContactOfOtherParty;
        return std::nullopt;
    }();

    header(address.stem + "Contact").set(objection ? nullValue() : contact[Name]);
    if (objection) {
        address.contactId.set(nullValue());
        showError(LoadText(*objection));
    } else if (userAgrees(LoadText(CopyContactAddress))) {
        copyAddress(contact, *this, address.stem);
    }
}
