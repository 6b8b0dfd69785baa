#include "printing/catalogue/ProductPrintScreen.h"

#include "business/company/Parameters.h"
#include "business/company/QuoteStates.h"
#include "business/objects/BusinessObject.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/panels/PlainControls.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "printing/catalogue/CriterionKinds.h"
#include "printing/window/CriteriaPanel.h"
#include "screens/windows/DataNavigator.h"

using namespace criterion_kinds;

namespace {

constexpr TextId QuoteStateCaption{10336};
constexpr TextId QuoteStateHeading{10337};
constexpr TextId OfCode{10340};
constexpr TextId CodeCaption{10341};
constexpr TextId DocumentsHeading{10342};
constexpr TextId DueStateHeading{10344};
constexpr TextId OfNumber{10351};
constexpr TextId LanguageCaption{10358};
constexpr TextId LanguageHeading{10360};
constexpr TextId Days{10374};
constexpr TextId DueLimitCaption{10375};
constexpr TextId ExpiredForCaption{10376};
constexpr TextId DueLimitHeading{10377};
constexpr TextId ValidityLimit{10378};
constexpr TextId OverdueForCaption{10379};
constexpr TextId WithDormantArticles{11948};
constexpr TextId FromCode{24001};
constexpr TextId UpToCode{24002};
constexpr TextId WithoutDormantArticles{24003};

constexpr int LongestDelay = 365;

const LookupKind *findLookupKind(int kind)
{
    const auto *found = std::ranges::find(LookupKinds, kind, &LookupKind::kind);
    return found == std::end(LookupKinds) ? nullptr : found;
}

std::span<const KindBox> boxesOf(int kind)
{
    return kind == Criterion::SalesKinds ? std::span<const KindBox>(SalesBoxes) : PurchaseBoxes;
}

QString describeRange(const QString &from, const QString &to)
{
    if (from == to)
        return from;
    return ((from.isEmpty() ? QString() : FormatText(FromCode, from)) + ' ' +
            (to.isEmpty() ? QString() : FormatText(UpToCode, to)))
        .trimmed();
}

QString printedDate(QDate date)
{
    return formatDate(date, {}, spanishRegional());
}

} // namespace

// What the row declares

QString TfrmNPVy::GetCaption() const
{
    const PrintScreenRow &row = definition();
    return row.captionDetail == TextId{} ? TfrmNPrint::GetCaption()
                                         : FormatText(row.caption, LoadText(row.captionDetail));
}

void TfrmNPVy::InitCategory()
{
    TfrmNPrint::InitCategory();
    setObjectName(definition().name);
    Category = definition().category();
    if (const QString range = definition().keyRange; !range.isEmpty()) {
        KeyFromProperty = range + "Du";
        KeyToProperty = range + "Au";
    }
}

void TfrmNPVy::FillSortOrders()
{
    for (const char *order : definition().sortOrders)
        SortOrders << order;
}

void TfrmNPVy::DefineCriteria()
{
    for (const PrintScreenRow::Selection &selection : definition().criteria)
        Criteria.AddCriterion({.Id = selection.kind,
                               .Table = selection.table,
                               .Field = selection.field,
                               .Extra = orOwnNumber(selection.extra),
                               .MasterOnly = selection.masterOnly});
}

void TfrmNPVy::BuildActions()
{
    TfrmNPrint::BuildActions();
    for (const PrintScreenRow::Action &action : definition().actions) {
        const bool needsCode = action.opens == PrintScreenRow::Action::ThirdParty;
        if (action.name)
            AddAction({action.name, LoadText(action.caption), action.picture,
                       [this, &action] { execute(action); },
                       enabledWhen([this, needsCode] { return !needsCode || !text("ClientDu").isEmpty(); })});
    }
}

void TfrmNPVy::execute(const PrintScreenRow::Action &action)
{
    using Action = PrintScreenRow::Action;
    const QString party = text("ClientDu");
    OpenRequest request{.key = action.opens == Action::ThirdParty ? party : nullValue(),
                        .filterId = action.filterId,
                        .append = action.opens == Action::NewRecord || action.opens == Action::NewPayment};
    if (action.opens == Action::NewPayment && !party.isEmpty())
        request.prepare = [party](TfrmNavigator &form) {
            if (TAppObjDB *payment = GetNavigatorTableObject(&form))
                payment->field("rgTiersID").SetAsString(party);
        };
    openScreen(orOwnNumber(action.screen), request);
}

// Controls

void TfrmNPVy::AddCriterion(const TOptionsParam &criterion)
{
    if (const LookupKind *kind = findLookupKind(criterion.Id))
        return addLookups(criterion, *kind);
    switch (criterion.Id) {
    case Criterion::QuoteState: return addQuoteState(criterion.Tab);
    case Criterion::CustomerLanguage:
    case Criterion::SupplierLanguage: return addLanguage(criterion.Tab);
    case Criterion::SalesKinds:
    case Criterion::PurchaseKinds:
        AddSeparator(LoadText(DocumentsHeading), criterion.Tab);
        for (const KindBox &box : boxesOf(criterion.Id))
            publish(box.property, AddCheckBox(LoadText(box.caption), true, criterion.Tab));
        return;
    case Criterion::DueState: return addDueState(criterion.Tab);
    case Criterion::DueLimit:
        return addLimit(criterion.Tab, DueLimitHeading, DueLimitCaption, OverdueForCaption, true);
    case Criterion::ValidityLimit:
        return addLimit(criterion.Tab, ValidityLimit, ValidityLimit, ExpiredForCaption, false);
    case Criterion::DormantArticles:
        return publish("CheckArSommeil", AddCheckBox(LoadText(WithDormantArticles),
                                                     !GetAppParams().isOn("soNAffSommeil"), criterion.Tab));
    }
}

void TfrmNPVy::addLookups(const TOptionsParam &criterion, const LookupKind &kind)
{
    const Records &records = kind.records;
    // One list holds all kinds of a family, but each kind has a form of its own.
    const bool isDocument = findDocumentKind(records.listId);
    const CriterionLookup lookup{records.listId,
                                 records.table,
                                 records.keyField,
                                 records.codeField,
                                 records.captionField,
                                 kind.option == Declared ? criterion.Extra : kind.option,
                                 isDocument ? criterion.Extra : Screen::None};
    CriterionRange edits;
    if (kind.shape == Single) {
        AddSeparator(LoadText(kind.caption), criterion.Tab);
        edits.from = AddLookupEdit(1, LoadText(CodeCaption), lookup, criterion.Tab);
    } else {
        edits = AddLookupRange(kind.shape != Range, LoadText(kind.caption), lookup,
                               kind.shape == RangeOfNumbers ? LoadText(OfNumber).toLower() : LoadText(OfCode),
                               criterion.Tab);
    }
    QStringList names{kind.property};
    if (names.first() == "Client")
        names << "Fourn";
    for (const QString &name : names) {
        publish(name + "Du", edits.from);
        if (edits.to)
            publish(name + "Au", edits.to);
    }
}

void TfrmNPVy::addQuoteState(const QString &tab)
{
    AddSeparator(LoadText(QuoteStateHeading), tab);
    quoteState_ = AddImageEdit(LoadText(QuoteStateCaption), tab);
    quoteState_->AddItem(" ", " ");
    for (const auto &[state, name] : quoteStates())
        quoteState_->AddIntItem(state, name);
    quoteState_->SetValueInt(PendingQuote); // the others have had their answer
    publish("EtatDevis", quoteState_);
}

void TfrmNPVy::addLanguage(const QString &tab)
{
    AddSeparator(LoadText(LanguageHeading), tab);
    language_ = AddImageEdit(LoadText(LanguageCaption), tab);
    language_->AddItem({}, {});
    const QStringList names = GetAppParams().GetLanguageCodes().split(';');
    for (int i = 0;
         const QString &number : GetAppParams().GetLanguageIndexes().split(';', Qt::SkipEmptyParts))
        language_->AddItem(number, names.value(i++));
    publish("LangueTiers", language_);
}

void TfrmNPVy::addDueState(const QString &tab)
{
    AddSeparator(LoadText(DueStateHeading), tab);
    auto *group = new TERadioManager(this);
    for (const DueState &state : DueStates) {
        const QString name = state.property;
        GetTabPanel(tab).addWide(group->addChoice(name, LoadText(state.caption)));
        publish(name, {[=] { return group->Value() == name; },
                       [=](const QVariant &checked) {
                           if (valueAs<bool>(checked))
                               group->SetValue(name);
                       }});
    }
    group->SetValue("CheckEchToutes");
    connect(group, &TERadioManager::valueChanged, this,
            guardedSlot([this, group] { criterionEdited(group); }));
}

void TfrmNPVy::addLimit(const QString &tab, TextId heading, TextId dateCaption, TextId daysCaption,
                        bool proposeYesterday)
{
    auto *date = new TEDateEdit;
    date->Completion.sense = DateSense::Past;
    auto *days = new TESpinEdit;
    days->setObjectName("NbJoursDepassement");
    days->setRange(0, LongestDelay);
    AddSeparator(LoadText(heading), tab);
    GetTabPanel(tab).addLeft(LoadText(dateCaption), date);
    GetTabPanel(tab).addLeft(LoadText(daysCaption), days, new TELabel(LoadText(Days)));
    if (proposeYesterday)
        date->SetDate(today().addDays(-1));
    publish("DateEchu", date);
    publish("NbJoursDepassement",
            {.read = [days] { return days->value(); }, .reset = [days] { days->SetValue(0); }});
    publish("DateEcheance", {[this] { return toValue(DateEcheance()); }});
    connect(date, &TEDateEdit::dateChanged, this, guardedSlot([this, date] { criterionEdited(date); }));
    connect(days, &QSpinBox::valueChanged, this, guardedSlot([this, days] { criterionEdited(days); }));
}

QDate TfrmNPVy::DateEcheance() const
{
    const bool periodIsOpen = Criteria.FindCriterion(Criterion::Period) && !DateAu().isValid();
    return valueAs<QDate>(GetProperty("DateEchu"))
        .addDays(periodIsOpen ? 0 : -valueAs<int>(GetProperty("NbJoursDepassement")));
}

// Selecting

void TfrmNPVy::ApplyCriteria(ReportDataView *view)
{
    TfrmNPrint::ApplyCriteria(view);
    for (const TOptionsParam &criterion : std::as_const(Criteria))
        apply(criterion, view);
    const PrintScreenRow::Filter &filter = definition().filter;
    AddCriterionValue(filter.table, filter.field,
                      filter.value ? filter.value : QString::number(definition().number), filter.test, view,
                      filter.masterOnly);
    if (const auto &[family, areOfKind] = definition().documents; areOfKind)
        AddCriterionValue(onSide(family, "PceVenEnt"), onSide(family, "veType"), typeList(family, areOfKind),
                          ViewCriterion::InList, view);
    if (const TOptionsParam *period = Criteria.FindCriterion(Criterion::Period)) {
        TOptionsParam second = *period;
        second.Table = definition().periodAlsoOn.table;
        second.Field = definition().periodAlsoOn.field;
        AddRangeValues(second, toValue(DateDu()), toValue(DateAu()), view);
    }
}

void TfrmNPVy::apply(const TOptionsParam &criterion, ReportDataView *view)
{
    using enum ViewCriterion::Test;
    const auto require = [&](const QString &field, ViewCriterion::Test test, const QVariant &value) {
        AddCriterionValue(criterion.Table, field, value, test, view);
    };
    if (const LookupKind *kind = findLookupKind(criterion.Id)) {
        const QString name = kind->property;
        return AddRangeValues(criterion, text(name + "Du"),
                              text(name + (kind->shape == Single ? "Du" : "Au")), view);
    }
    switch (criterion.Id) {
    case Criterion::QuoteState: return require(criterion.Field, Equal, text("EtatDevis"));
    case Criterion::CustomerLanguage:
    case Criterion::SupplierLanguage: return require(criterion.Field, Equal, text("LangueTiers"));
    case Criterion::SalesKinds:
    case Criterion::PurchaseKinds: {
        QStringList types;
        for (const KindBox &box : boxesOf(criterion.Id))
            if (isOn(box.property))
                types << QString::number(box.type);
        return require(criterion.Field, InList, types.join(','));
    }
    case Criterion::DueState:
        for (const DueState &state : DueStates) {
            if (isOn(state.property) && state.owesSomething)
                require("ehSoldeDu", *state.owesSomething ? NotEqual : Equal, 0);
            if (isOn(state.property) && state.settled)
                require("ehSoldee", *state.settled ? NotEqual : Equal, 0);
        }
        return;
    case Criterion::DueLimit:
    case Criterion::ValidityLimit: return require(criterion.Field, LessOrEqual, toValue(DateEcheance()));
    case Criterion::DormantArticles:
        if (!isOn("CheckArSommeil"))
            require(criterion.Field, Equal, 0);
    }
}

// What the models are told

QString TfrmNPVy::describe(const TOptionsParam &criterion) const
{
    const auto under = [](TextId heading, const QString &value) {
        return value.isEmpty() ? QString() : LoadText(heading) + ": " + value;
    };
    if (const LookupKind *kind = findLookupKind(criterion.Id)) {
        const QString name = kind->property;
        return under(kind->caption,
                     describeRange(text(name + "Du"), text(name + (kind->shape == Single ? "Du" : "Au"))));
    }
    switch (criterion.Id) {
    case Criterion::QuoteState: return under(QuoteStateCaption, quoteState_->Description().trimmed());
    case Criterion::CustomerLanguage:
    case Criterion::SupplierLanguage: return under(LanguageCaption, language_->Description());
    case Criterion::SalesKinds:
    case Criterion::PurchaseKinds: {
        QStringList ticked;
        for (const KindBox &box : boxesOf(criterion.Id))
            if (isOn(box.property))
                ticked << LoadText(box.caption);
        return std::cmp_equal(ticked.size(), boxesOf(criterion.Id).size())
                   ? QString()
                   : under(DocumentsHeading, ticked.join(", "));
    }
    case Criterion::DueState:
        for (const DueState &state : DueStates)
            if (isOn(state.property) && state.settled)
                return under(DueLimitHeading, LoadText(state.caption));
        return {};
    case Criterion::DueLimit: return under(DueLimitHeading, describeRange({}, printedDate(DateEcheance())));
    case Criterion::ValidityLimit: return under(ValidityLimit, printedDate(DateEcheance()));
    case Criterion::DormantArticles:
        return isOn("CheckArSommeil") ? QString() : LoadText(WithoutDormantArticles);
    default: return {};
    }
}

QString TfrmNPVy::describeSelection() const
{
    QStringList parts{selectionInWords()};
    for (const TOptionsParam &criterion : Criteria)
        parts << describe(criterion);
    parts.removeAll(QString());
    return parts.join(" · ");
}

QVariant TfrmNPVy::GetPeriodParamValue(const QString &name) const
{
    const auto startsWith = [&](const char *prefix) { return name.startsWith(prefix, Qt::CaseInsensitive); };
    if (sameText(name, u"Selection"))
        return describeSelection();
    if (sameText(name, u"EtatDevis"))
        return quoteState_ ? quoteState_->Description().trimmed() : QString();
    if (sameText(name, u"DateEcheance"))
        return dayNumberOf(name);
    if (startsWith("Date"))
        return TfrmNPrint::GetPeriodParamValue(name);
    if (startsWith("DocType"))
        return isOn(name);
    // A field without a value: that all are printed shows in the three other states.
    if (sameText(name, u"EchToutes"))
        return QString();
    if (startsWith("Ech"))
        return isOn("Check" + name);
    return text(name);
}
