// The rule as it is edited. Its invoices are made in InvoiceGeneration.cpp.

#include "documents/periodic/PeriodicInvoice.h"

#include "documents/periodic/Periodicity.h"
#include "documents/trade/DocumentSteps.h"
#include "foundation/company/Database.h"
#include "platform/messages/Prompts.h"

namespace {

constexpr TextId ModelIsNoInvoice{12128};
constexpr TextId ModelRequired{12130};
constexpr TextId StartAfterEnd{12131};
constexpr TextId NextDateOutsideRule{12132};
constexpr TextId NextDateTooEarly{12133};
constexpr TextId DayRequired{24300};
constexpr TextId NoSuchNumber{24320};

bool canBeModel(int type)
{
    return type == DocType::SalesInvoice || type == DocType::SalesCorrective;
}

} // namespace

void TVyFactPerio::BindTable()
{
    TableName = "FactPerio";
    KeyFields = "fpID";
    setOption(ooCounterKeys);
    setOption(ooExportable, false);
    setOption(ooImportable, false);
}

void TVyFactPerio::DeclareFields()
{
    TAppObjDB::DeclareFields();
    const auto ofModel = [](const QString &column) { return Lookup{"fpveID", "PceVenEnt", "veID", column}; };
    GetFields().AddField("fldveNumero", varString);
    GetFields().AddLookupField("fldveNom", ofModel("veNom"));
    GetFields().AddLookupField("fldveTiersID", ofModel("veTiersID"));
    GetFields().AddLookupField("fldveDate", ofModel("veDate"), varDate);
}

// The model

/// Unlike the base's, it throws on failure: invoices are made from what it gives.
QVariant TVyFactPerio::LookupValue(const QVariant &key, const Lookup &lookup)
{
    return GetDatabase().value(
        QString("SELECT %1 FROM %2 WHERE %3=?").arg(lookup.resultColumn, lookup.table, lookup.keyColumn),
        {key});
}

int TVyFactPerio::modelType() const
{
    return valueAs<int>(
        GetDatabase().value("SELECT veType FROM PceVenEnt WHERE veID=?", {field("fpveID").Value()}), -1);
}

void TVyFactPerio::DoCalcFields()
{
    TAppObjDB::DoCalcFields();
    field("fldveNumero")
        .SetValue(
            GetDatabase().value("SELECT veNumero FROM PceVenEnt WHERE veID=?", {field("fpveID").Value()}));
}

void TVyFactPerio::modelNumberTyped()
{
    const QString number = field("fldveNumero").GetAsString();
    // Each kind has a series of its own, so a quote may bear the number of an invoice.
    const QVariant key =
        number.isEmpty() ? QVariant(NoDocument)
                         : GetDatabase().value("SELECT veID FROM PceVenEnt WHERE veNumero=? "
                                               "ORDER BY CASE veType WHEN ? THEN 0 WHEN ? THEN 1 ELSE 2 END",
                                               {number, DocType::SalesInvoice, DocType::SalesCorrective});
    if (!isNothing(key))
        field("fpveID").SetValue(key);
    Recalc();
    if (isNothing(key))
        showError(FormatText(NoSuchNumber, number));
}

void TVyFactPerio::modelChanged()
{
    TAppObjField &model = field("fpveID");
    if (!model.IsNull() && model.GetAsInteger() != NoDocument && !canBeModel(modelType())) {
        updating([&] { model.SetValue(model.PreviousValue()); });
        return showError(LoadText(ModelIsNoInvoice));
    }
    Recalc();
    RefreshLookups("fpveID");
    ComputeNextDate();
}

// The dates

TAppObjPeriodicite TVyFactPerio::periodicity() const
{
    const auto number = [this](const QString &name) { return valueAs<int>(field(name).Value(), -1); };
    TAppObjPeriodicite rule;
    rule.startDate = std::max(dateOf("fpDateDebut"), dateOf("fldveDate"));
    rule.endDate = dateOf("fpDateFin");
    rule.SetLastDate(dateOf("fpDatePrec"));
    rule.setFrequency(number("fpFrequence"));
    rule.setMonthInPeriod(number("fpMois"));
    rule.setWeekday(number("fpJourSem"));
    rule.setWeekdayRank(number("fpTypeJour"));
    rule.setMonthlyMode(number("fpTypeFreq"));
    rule.dayNumber = number("fpNumJour");
    return rule;
}

void TVyFactPerio::ComputeNextDate()
{
    if (field("fldveDate").IsNull() || field("fpJourSem").IsNull())
        return;
    TAppObjPeriodicite rule = periodicity();
    field("fpDateSuiv").SetAsDate(rule.isComplete() ? rule.NextDate().date() : QDate());
}

void TVyFactPerio::DoFieldChange(TAppObjField *changed)
{
    static const QStringList decideNextDate{"fpDateDebut", "fpDateFin",  "fpFrequence",
                                            "fpTypeFreq",  "fpTypeJour", "fpJourSem",
                                            "fpMois",      "fpNumJour",  "fpDatePrec"};
    TAppObjDB::DoFieldChange(changed);
    const QString name = changed ? changed->GetFieldName() : QString();
    if (name == u"fldveNumero")
        modelNumberTyped();
    if (name == u"fpveID")
        modelChanged();
    if (OnPeriodicityChanged && (!changed || name == u"fpFrequence" || name == u"fpTypeFreq"))
        OnPeriodicityChanged(*this);
    if (decideNextDate.contains(name))
        ComputeNextDate();
}

// Saving and copying

bool TVyFactPerio::DoValidate()
{
    if (const int type = modelType(); !canBeModel(type))
        GetErrors().AddError(LoadText(type < 0 ? ModelRequired : ModelIsNoInvoice), ekError, "fldveNumero");
    if (!periodicity().isComplete())
        GetErrors().AddError(LoadText(DayRequired), ekError, "fpFrequence");
    if (!nextDate().isValid())
        ComputeNextDate();
    checkDates();
    return TAppObjDB::DoValidate();
}

void TVyFactPerio::checkDates()
{
    const QDate start = dateOf("fpDateDebut"), end = dateOf("fpDateFin"), next = nextDate();
    if (end.isValid() && start > end)
        GetErrors().AddError(LoadText(StartAfterEnd), ekError, "fpDateFin");
    if (!next.isValid()) {
        const bool neverBills = State() == osInsert && !dateOf("fpDatePrec").isValid();
        if (neverBills && GetErrors().isEmpty())
            GetErrors().AddError(LoadText(NextDateOutsideRule), ekError, "fpDateFin");
        return;
    }
    if (next < start || (end.isValid() && next > end))
        GetErrors().AddError(LoadText(NextDateOutsideRule), ekError, "fpDateSuiv");
    if (next < dateOf("fldveDate") || next < dateOf("fpDatePrec"))
        GetErrors().AddError(LoadText(NextDateTooEarly), ekError, "fpDateSuiv");
}

void TVyFactPerio::DoAssignTo(TAppObjData &destination)
{
    TAppObjDB::DoAssignTo(destination);
    destination.field("fpveID").SetValue(NoDocument);
    destination.field("fpDatePrec").SetValue(nullValue());
}
