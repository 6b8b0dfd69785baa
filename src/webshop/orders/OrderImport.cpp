#include "webshop/orders/OrderImport.h"

#include "business/records/WebShopLog.h"
#include "documents/base/DocumentVat.h"
#include "documents/kinds/Orders.h"
#include "documents/transfer/TargetLines.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/tools/TextTools.h"
#include "settlements/due_dates/Schedule.h"
#include "settlements/third_parties/ThirdParty.h"

namespace {

constexpr TextId OrderHeading{12561};
constexpr TextId NumberMissing{24904};
constexpr TextId NumberTooLong{24905};
constexpr TextId EmailMissing{24906};
constexpr TextId CustomerRefused{24907};
constexpr TextId TextWasCut{24911};

/// Setting a post code proposes a town and a country, so it comes before them.
constexpr std::pair<const char *, QStringView> AddressValues[] = {
    {"Adr1", u"address"}, {"CP", u"zipcode"}, {"Ville", u"city"}, {"paID", u"countrycode"}};

int sizeOf(const QString &table, const QString &column)
{
    return GetAppDatabase().GetDictionary().FindColumn(table, column)->Size();
}

Currency amountOf(const XmlElement &element, QStringView name)
{
    return Currency::fromDouble(ParseDotFloat(element.value(name)));
}

QString reasonOf(const TAppObjData &object)
{
    QStringList reasons;
    for (const TAppError &error : object.GetErrors()) {
        if (error.Kind == ekError)
            reasons << error.Description;
    }
    return reasons.isEmpty() ? GetAppDatabase().LastErrorText() : reasons.join('\n');
}

/// A form with an endless text would never open.
QString cut(const QString &text)
{
    constexpr qsizetype Longest = 30'000;
    if (text.size() <= Longest)
        return text;
    const bool splitsCharacter = text[Longest].isLowSurrogate();
    return text.left(Longest - splitsCharacter) + '\n' + LoadText(TextWasCut);
}

// The customer

/// The one that the shop has brought, or else the only one with that address.
QString customerWith(const QString &email)
{
    const QList<QVariantList> found =
        GetAppDatabase().rows("SELECT clID, clCreateOnWeb FROM Client WHERE clMail=? ORDER BY clID", {email});
    for (const QVariantList &customer : found) {
        if (valueAs<bool>(customer[1]) || found.size() == 1)
            return valueAs<QString>(customer[0]);
    }
    return {};
}

void fillCustomer(TVyClient &customer, const XmlElement &values)
{
    const auto set = [&](const QString &column, const QString &text) {
        if (!text.trimmed().isEmpty())
            customer.field(column).SetAsString(text);
    };
    const auto either = [&](QStringView name, const QString &fallback) {
        const QString text = values.value(name);
        return text.trimmed().isEmpty() ? fallback : text;
    };
    set("clNom", either(u"company", values.value(u"firstname") + ' ' + values.value(u"lastname")));
    for (const auto &[column, name] : AddressValues) {
        set(QString("cl") + column, either(QString("bill" + name.toString()), values.value(name)));
        set(QString("clLivr") + column, values.value(name));
    }
    set("clTel", values.value(u"phone"));
    set("clFax", values.value(u"fax"));
    customer.field("clCreateOnWeb").SetAsBoolean(true);
}

// The order

int VatCodeOfRate(const TVyPce &document, double rate)
{
    for (int code = 0; code < TTvaPce::CodeCount; ++code) {
        if (document.Tva().GetRate(code) == rate)
            return code;
    }
    return document.GetTVAIdDef();
}

void fillHeader(TVyPceAchVte &document, const XmlElement &values, const QString &customer)
{
    const TpeFields &pe = document.pe();
    pe.Date.set(ParseWebDateTime(values.value(u"orderdate")).date());
    pe.TiersID.set(customer);
    // That has read the due dates again, and a silent document keeps a failure to itself.
    if (const QString failure = document.GetEcheancier().lastError(); !failure.isEmpty())
        throw Error(failure);
    pe.IRPF.set(0);
    pe.DPP.set(0);
    pe.TiersRE.set(false);
    pe.mrID.set(GetAppDatabase().value("SELECT mrID FROM ModeReg WHERE mrLibelle=? ORDER BY mrID",
                                       {values.value(u"paymentname")}));
    document.header("veNotes").set(cut(values.value(u"specialinstructions")));
}

/// A code that is no article's gives a free line.
void addItem(TVyPce &document, const XmlElement &item)
{
    const LineColumns &pl = document.pl();
    TVyNodePce &line = *document.appendLine();
    line.SetValue(pl.arID, UpperNoAccents(item.value(u"sku").trimmed()).left(sizeOf("PceVenLig", "vlarID")));
    document.Lines().MakeArticleLine(line);
    line.store(pl.LibCom, TVyPce::designationOf(cut(item.value(u"name"))));
    const int vatCode = VatCodeOfRate(document, ParseDotFloat(item.value(u"taxratevalue")));
    line.SetValue(pl.TVA, document.Tva().GetLabel(vatCode, false));
    line.SetValue(pl.PV, amountOf(item, u"grossprice"));
    line.SetValue(pl.Qte, ParseDotFloat(item.value(u"quantity")));
    line.SetValue(pl.Remise, ParseDotFloat(item.value(u"discount")));
    if (!item.value(u"price").isEmpty())
        line.SetValue(pl.PVNet, amountOf(item, u"price"));
}

void BuildOrderLines(TVyPceAchVte &document, const WebOrder &order)
{
    addTextLine(document, FormatText(OrderHeading, order.id), document.Lines().Item(0));
    qint64 count = 0;
    for (const XmlElement &item : order.items.children) {
        order.atLine(++count);
        if (item.is(u"item"))
            addItem(document, item);
    }
}

void fillFooter(TVyPce &document, const WebOrder &order)
{
    const TpeFields &pe = document.pe();
    pe.PortTvID.set(VatCodeOfRate(document, ParseDotFloat(order.values.value(u"shippingtaxrate"))));
    pe.PortHT.set(amountOf(order.values, u"shippingprice"));
    pe.RemiseHT.set(amountOf(order.values, u"discountamount"));
    document.header("veWebNumero").set(order.id);
    // Without its total, the order comes to what its lines do; as a total of 0 it would be given away.
    if (!order.values.value(u"grandtotalprice").isEmpty())
        pe.MontTTC.set(amountOf(order.values, u"grandtotalprice"));
}

} // namespace

bool TWebServerGetCommandeVy::OrderExists(const QString &id, const XmlElement &values)
{
    if (id.isEmpty())
        return false;
    const QString number = UpperNoAccents(id);
    // The clock of a shop on the mainland is an hour ahead of the Canary Islands.
    const QDateTime placed = ParseWebDateTime(values.value(u"orderdate")).addSecs(-3600);
    return !isNothing(GetAppDatabase().value("SELECT veID FROM PceVenEnt WHERE veWebNumero=?", {number})) ||
           (!BringsDeleted && wasWebOrderDeleted(number, placed));
}

void TWebServerGetCommandeVy::CreateOrder(const WebOrder &order)
{
    if (order.id.isEmpty())
        throw Error(LoadText(NumberMissing));
    // Cut short, it would never be known again.
    if (const int size = sizeOf("PceVenEnt", "veWebNumero"); order.id.size() > size)
        throw Error(FormatText(NumberTooLong, size));

    TAppDatabase &database = GetAppDatabase();
    database.transaction([&] {
        // The download's lock may have been cleared by a repair, and taken by somebody else.
        if (OrderExists(order.id, order.values))
            return;
        const QString customer = FindOrCreateCustomer(order.customer);
        const auto document = create<TVyPceVteComm>();
        document->setOption(ooSilent);
        if (!document->Append())
            throw Error(reasonOf(*document));
        fillHeader(*document, order.values, customer);
        BuildOrderLines(*document, order);
        fillFooter(*document, order);
        if (!document->Post())
            throw Error(reasonOf(*document));
        database.GetConnection().afterCommit([this, key = document->key()] { CreatedOrders << key; });
    });
}

QString TWebServerGetCommandeVy::FindOrCreateCustomer(const XmlElement *values)
{
    const QString email =
        values ? values->value(u"email").trimmed().left(sizeOf("Client", "clMail")).trimmed() : QString();
    if (email.isEmpty())
        throw Error(LoadText(EmailMissing));
    if (QString known = customerWith(email); !known.isEmpty())
        return known;

    const auto customer = create<TVyClient>();
    customer->setOption(ooSilent);
    const bool started = customer->Append();
    if (started) {
        fillCustomer(*customer, *values);
        customer->field("clMail").SetAsString(email);
    }
    if (!started || !customer->Post())
        throw Error(FormatText(CustomerRefused, email, reasonOf(*customer)));
    GetAppDatabase().GetConnection().afterCommit(
        [this, code = customer->code()] { CreatedCustomers << code; });
    return customer->code();
}
