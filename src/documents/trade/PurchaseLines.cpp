// The lines of a purchase and their supplier: his references, tariffs and lead times.

#include "business/company/ProductParameters.h"
#include "documents/articles/SupplierTariffs.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/company/Database.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"

namespace {

constexpr TextId NoSuchReference{11027};
constexpr TextId ApplyQuantityRule{11838};

/// The parts of a line that a tariff fills. Each is typed as a whole, a price with its discount.
enum LinePart { Reference = 1, Price = 2, LeadTime = 4, UnitCharge = 8, LineCharge = 16, AllParts = 31 };

/// What a supplier asks for an article.
struct Tariff {
    struct Charge {
        QString origin;
        double rate;
        Currency amount;

        bool givenAsRate() const { return sameText(origin, QString(CostOrigin::Percentage)); }
    };

    QString reference;
    Currency price;
    double discountRate;
    OrderingRule rule;
    int leadTime;
    Charge unitCharge;
    Charge lineCharge;

    static std::optional<Tariff> read(const QString &supplier, const QString &article)
    {
        Rows row = GetAppDatabase().query(
            "SELECT atRefFrn,atPaPublic,atRemise,atMultipReap,atQteMini,"
            "CASE WHEN atDelaislivr>-1 THEN atDelaislivr ELSE foDelais END,"
            "atFraisUnOr,atFraisUnPo,atFraisUn,atFraisOr,atFraisPo,atFrais "
            "FROM ArticleTarifFr LEFT JOIN Fournisseur ON foID=atfoID WHERE atarID=? AND atfoID=?",
            {article, supplier});
        if (!row.next())
            return std::nullopt;
        const auto chargeAt = [&](int first) {
            return Charge{row.text(first), row.real(first + 1), row.money(first + 2)};
        };
        return Tariff{.reference = row.text(0),
                      .price = row.money(1),
                      .discountRate = row.real(2),
                      .rule = {.multiple = row.real(3), .minimum = row.real(4)},
                      .leadTime = int(row.integer(5)),
                      .unitCharge = chargeAt(6),
                      .lineCharge = chargeAt(9)};
    }

    /// What a new line gets at that supplier. Without a tariff, or where it is silent, the article decides.
    static Tariff ofNewLine(const QString &supplier, const QString &article)
    {
        Tariff tariff = read(supplier, article).value_or(Tariff());
        if (tariff.reference.isEmpty())
            tariff.reference = article;
        if (tariff.price.isZero())
            tariff.price =
                valueAs<Currency>(GetAppDatabase().value("SELECT arPR FROM Article WHERE arID=?", {article}))
                    .rounded(GetAppParamsVy().GetUnitPriceDecimals());
        return tariff;
    }

    /// The parts that the line has exactly as they are here.
    int partsIn(const TVyNodePce &line, const LineColumns &columns) const
    {
        const auto isIn = [&](const Charge &charge, const TreeColumn *rate, const TreeColumn *amount) {
            return charge.givenAsRate() ? line.GetAsFloat(rate) == charge.rate
                                        : line.GetAsCurrency(amount) == charge.amount;
        };
        const bool samePrice =
            line.GetAsCurrency(columns.PA) == price && line.GetAsFloat(columns.Remise) == discountRate;
        return (sameText(line.GetAsString(columns.RefFrn), reference) ? Reference : 0) |
               (samePrice ? Price : 0) | (line.GetAsInteger(columns.Delaislivr) == leadTime ? LeadTime : 0) |
               (isIn(unitCharge, columns.FraisUnPo, columns.FraisUn) ? UnitCharge : 0) |
               (isIn(lineCharge, columns.FraisPo, columns.Frais) ? LineCharge : 0);
    }

    void putInto(TVyNodePce &line, const LineColumns &columns, int parts) const
    {
        if ((parts & Reference) && !reference.isEmpty())
            line.store(columns.RefFrn, reference);
        if (parts & Price) {
            if (!price.isZero())
                line.store(columns.PA, price);
            line.store(columns.Remise, discountRate);
        }
        if (parts & LeadTime)
            line.store(columns.Delaislivr, leadTime);
        line.store(columns.QteMini, rule.minimum);
        line.store(columns.MultipReap, rule.multiple);

        const auto putCharge = [&](const Charge &charge, const TreeColumn *rate, const TreeColumn *amount) {
            if (charge.givenAsRate())
                line.store(rate, charge.rate);
            else
                line.store(amount, charge.amount);
            return QString(charge.givenAsRate() ? CostOrigin::Percentage : CostOrigin::Amount);
        };
        if (parts & UnitCharge)
            line.SetFraisUnOr(putCharge(unitCharge, columns.FraisUnPo, columns.FraisUn));
        if (parts & LineCharge)
            line.SetFraisOr(putCharge(lineCharge, columns.FraisPo, columns.Frais));
    }
};

/// What nobody has typed since: it is as one of these suppliers gave it.
int partsGivenBy(const QStringList &suppliers, const TVyNodePce &line, const LineColumns &columns)
{
    int given = 0;
    for (const QString &supplier : suppliers)
        given |= Tariff::ofNewLine(supplier, line.GetAsString(columns.arID)).partsIn(line, columns);
    return given;
}

bool awaitsGoods(const TVyPce &document)
{
    return !document.IsVente() && !document.kind().isReturn();
}

} // namespace

QString TVyPceAchVte::GetLinesSQL(QVariantList &values) const
{
    if (IsVente())
        return TVyPceWithStock::GetLinesSQL(values);

    // Not a join, by which an imported second tariff of the same supplier would double the line.
    const auto ofTariff = [&](const QString &column) {
        values << pe().TiersID.value();
        return QString("(SELECT MAX(%1) FROM ArticleTarifFr WHERE atarID=alarID AND atfoID=?) AS %1")
            .arg(column);
    };
    const QStringList columns{"PceAchLig.*", "unDecimal", ofTariff("atQteMini"), ofTariff("atMultipReap")};
    values << key();
    return "SELECT " + columns.join(',') +
           " FROM PceAchLig LEFT JOIN Unite ON unID=alUnite WHERE alaeID=? ORDER BY alOrdre";
}

bool TVyPceAchVte::FindArticleByRefFrn(TVyNodePce &line)
{
    const QString reference = line.GetAsString(pl().RefFrn);
    if (findingByReference_ || reference.isEmpty())
        return true;
    const QVariant article =
        GetDatabase().value("SELECT atarID FROM ArticleTarifFr,Article WHERE arID=atarID AND atRefFrn=? "
                            "ORDER BY CASE WHEN atfoID=? THEN 0 ELSE 1 END,atarID",
                            {reference, pe().TiersID.text()});
    if (isNothing(article))
        return tellBeside(line, LoadText(NoSuchReference)), false;

    const QScopedValueRollback finding(findingByReference_, true);
    line.SetValue(pl().arID, article);
    return true;
}

// Tariffs

void TVyPceAchVte::ApplySupplierTariff(TVyNodePce &line, bool applyQuantityRule)
{
    applyTariff(line, AllParts, applyQuantityRule);
}

void TVyPceAchVte::applyTariff(TVyNodePce &line, int parts, bool applyQuantityRule)
{
    const QString supplier = pe().TiersID.text(), article = line.GetAsString(pl().arID);
    if (supplier.isEmpty() || article.isEmpty())
        return;
    const auto figures = [&] {
        return std::tuple(line.GetAsCurrency(pl().PA), line.GetAsFloat(pl().Remise),
                          line.GetAsFloat(pl().Qte));
    };
    const auto before = figures();
    if (const std::optional<Tariff> tariff = Tariff::read(supplier, article)) {
        tariff->putInto(line, pl(), parts);
        if (applyQuantityRule)
            line.store(pl().Qte, QuantityRule(tariff->rule, line.GetAsFloat(pl().Qte)));
    } else {
        line.store(pl().QteMini, nullValue());
        line.store(pl().MultipReap, nullValue());
    }
    UpdateLineDeliveryDate(line, false);
    // An amount that was typed stays to the cent for as long as these do.
    const LineChange change = figures() == before ? LineChange::VatCode : LineChange::Tariff;
    Prix().LineChanged(change, line, {.quantityRule = false});
}

void TVyPceAchVte::ApplySupplierTariffs()
{
    const QList<TVyNodePce *> lines = Lines().articleLines();
    const auto isAgainstRule = [this](const TVyNodePce *line) {
        const auto tariff = Tariff::read(pe().TiersID.text(), line->GetAsString(pl().arID));
        const double quantity = line->GetAsFloat(pl().Qte);
        return tariff && QuantityRule(tariff->rule, quantity) != quantity;
    };
    const bool applyQuantityRule =
        std::ranges::any_of(lines, isAgainstRule) &&
        (hasOption(ooSilent) ||
         (!Uninterrupted::isActive() && confirm(LoadText(ApplyQuantityRule), Answer::No)));
    Prix().inOneCalculation([&] {
        for (TVyNodePce *line : lines)
            applyTariff(*line, partsGivenBy(formerSuppliers_, *line, pl()), applyQuantityRule);
    });
    UpdateDocDeliveryDate();
}

// Delivery dates

void TVyPceAchVte::UpdateLineDeliveryDate(TVyNodePce &line, bool thenDocument)
{
    if (!awaitsGoods(*this) || !line.isArticle())
        return;
    const int leadTime = std::max(line.GetAsInteger(pl().Delaislivr), 0);
    line.store(pl().Delaislivr, leadTime);
    line.store(pl().DateLivr, pe().Date.date().addDays(leadTime));
    if (thenDocument)
        UpdateDocDeliveryDate();
}

void TVyPceAchVte::UpdateDeliveryDates()
{
    if (!awaitsGoods(*this))
        return;
    Lines().updating([this] {
        for (TVyNodePce *line : Lines().lines())
            UpdateLineDeliveryDate(*line, false);
    });
    UpdateDocDeliveryDate();
}

void TVyPceAchVte::UpdateDocDeliveryDate()
{
    if (!awaitsGoods(*this) || header("aeDateLivrF").isOn())
        return;
    QDate latest = pe().Date.date();
    for (const TVyNodePce *line : Lines().lines())
        latest = std::max(latest, line->GetAsDate(pl().DateLivr));
    updating([&] { pe().DateLivr.set(latest); });
}
