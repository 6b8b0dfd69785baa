// A document's creation, its new record and its load. The rest of `TVyPce` is in documents/base.

#include "documents/base/Document.h"

#include "business/company/ProductParameters.h"
#include "documents/base/DocumentVat.h"
#include "documents/base/LineOrigin.h"
#include "documents/base/LineTable.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/tools/ValueTools.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"

#include <QScopeGuard>

namespace {

constexpr TextId OrderCounter{11801};
constexpr TextId ExchangeRateChanged{11863};

QString withPrefix(const char *prefix, const QString &name)
{
    return name.isEmpty() ? name : prefix + name.mid(2);
}

/// What the stored lines share with their copies, by id. The copies outlive a reload.
QHash<int, std::shared_ptr<LineOrigin>> originsOf(TVyTreeListPce &lines)
{
    QHash<int, std::shared_ptr<LineOrigin>> origins;
    for (const auto &removed : std::as_const(lines.DeletedNodes()))
        origins.insert(removed->Id, static_cast<const TDeletedNodePce &>(*removed).Origin);
    for (const TVyNodePce *line : lines.lines()) {
        if (!line->isNew())
            origins.insert(line->GetId(), line->Origin);
    }
    return origins;
}

} // namespace

TVyPce::TVyPce(QObject *owner) : TAppObjDB(owner)
{
    SetOptions(ooCounterKeys | ooLockRecord | ooCheckDictionary | ooAutoLookups | ooTrimText |
               ooCheckEditCount);
}

TVyPce::~TVyPce() = default;

void TVyPce::opening()
{
    kind_ = findDocumentKind(navigatorType());
    CHECK_INVARIANT(kind_);
    TAppObjDB::opening();
    pe_ = TpeFields::of(*this, lettersOf(GetFamily()).header);
    findTurnedFields();
    InitFlags();

    lines_.reset(static_cast<TVyTreeListPce *>(GetTreeListClass().create(nullptr).release()));
    lines_->DataObject = this;
    lines_->OnChangeNode = [this](RowList &, RowNode *left, RowNode *entered) {
        DoChangeNode(static_cast<TVyNodePce *>(left), static_cast<TVyNodePce *>(entered));
    };
    CreateColumns();
    pl_ = LineColumns::of(*lines_, lettersOf(GetFamily()).line);
    FillUnitColumn();

    lineTable_ = std::make_unique<LineTable>(*this);
    prix_ = createPrix();
    tva_ = std::make_unique<TTvaPce>(*this);
}

void TVyPce::closing()
{
    OnUpdatePceRE = nullptr;
    TAppObjDB::closing();
    lines_.reset();
}

void TVyPce::BindTable()
{
    TAppObjDB::BindTable();
    TableName = onSide(GetFamily(), "PceVenEnt");
    KeyFields = MapFieldEnt("peID");
    EditCounterField = MapFieldEnt("peEditCntr");
}

/// Every amount but the deposit.
void TVyPce::findTurnedFields()
{
    if (!kind_->flags.testFlag(kfCredit))
        return;
    for (const TroDicoColumn *column : table()->Columns()) {
        TAppObjField *amount = FieldByName(column->Name());
        if (sameText(column->ColumnCategoryName(), u"Montant") && !pe_.Acompte.is(amount))
            turnedFields_ << amount;
    }
}

void TVyPce::InitFlags()
{
    KindFlags = kind_->flags;
    DocFlags = dfBlankLines;
    DocFlags.setFlag(dfExactTotal, kind_->isDeposit());
    DocFlags.setFlag(dfPurchase, GetFamily() == DocFamily::Purchases);
}

std::unique_ptr<TVyPrixPce> TVyPce::createPrix()
{
    if (GetFamily() == DocFamily::Stock)
        return std::make_unique<TVyPrixPceStk>(*this);
    if (IsVente())
        return std::make_unique<TVyPrixPceVte>(*this);
    return std::make_unique<TVyPrixPceAch>(*this);
}

QString TVyPce::MapFieldEnt(const QString &name) const
{
    return withPrefix(lettersOf(GetFamily()).header, name);
}

QString TVyPce::MapFieldLig(const QString &name) const
{
    return withPrefix(lettersOf(GetFamily()).line, name);
}

void TVyPce::SetFieldValue(const QString &name, const QVariant &value)
{
    HeaderField(FieldByName(name)).set(value);
}

// A new document

/// Its place among the documents of its day comes with its key, and is taken again with it after a rollback.
QVariant TVyPce::GetNewKey()
{
    QVariant key;
    const bool taken = transactAndReport([&] {
        key = TAppObjDB::GetNewKey();
        if (isNothing(key))
            return false;
        const auto order = convertValue<int>(GetDatabase().GetNextCounter("PieceOrdre", "0"));
        if (order)
            pe_.Ordre.set(*order);
        else
            GetErrors() = {{LoadText(OrderCounter) + ": " + GetDatabase().LastErrorText()}};
        return order.has_value();
    });
    return taken ? key : nullValue();
}

bool TVyPce::InitNewRecord()
{
    if (!TAppObjDB::InitNewRecord())
        return false;
    dropLines();
    linesMissing_ = KeepCopiedAmounts = false;
    pe_.Type.set(GetStoredType());
    pe_.Date.set(today());
    pe_.CurrRate.set(GetAppParamsVy().GetExchangeRate());
    pe_.PortTvID.set(0);
    SetTVAIdDef(GetAppParamsVy().GetDefaultVatCode());
    FillTVAPickList();
    PadBlankLines();
    return true;
}

/// Forgets everything of the document that was shown until now.
void TVyPce::dropLines()
{
    lines_->Clear();
    lines_->DeletedNodes().clear();
    lines_->ReadOnly = false;
    recap_.clear();
    tva_->takeCompanyRates();
    unitDecimals_.clear();
}

// Loading

bool TVyPce::DoLoad()
{
    if (!TAppObjDB::DoLoad())
        return false;
    for (TAppObjField *field : std::as_const(turnedFields_))
        field->SetValue(turned(field->Value()));

    // A header without its lines must never be edited or saved.
    linesMissing_ = true;
    const auto giveUp = qScopeGuard([this] {
        if (!linesMissing_)
            return;
        guarded([this] {
            dropLines();
            if (State() == osEdit)
                releaseLock();
            SetModified(false);
            SetState(osNone);
        });
    });
    // The kinds of a family share their table: loaded as a quote, an invoice would be saved as one.
    if (pe_.Type.integer() != GetStoredType())
        return false;
    lines_->updating([this] {
        const auto origins = originsOf(*lines_);
        dropLines();
        try {
            AfterLoadHeader();
            linesMissing_ = !LoadLines();
            for (const TVyNodePce *line : lines_->lines())
                line->Origin = origins.value(line->GetId());
        } catch (const Error &error) {
            GetErrors() = {{error.message()}};
            reportErrors();
        }
        if (!linesMissing_)
            ResetLineTracking();
    });
    return !linesMissing_;
}

void TVyPce::AfterLoadHeader()
{
    BuildRecapTVA();
    FillTVAPickList();
}

QString TVyPce::GetLinesSQL(QVariantList &values) const
{
    values << key();
    return onSide(GetFamily(), "SELECT PceVenLig.*, Unite.unDecimal FROM PceVenLig LEFT JOIN Unite"
                               " ON Unite.unID=PceVenLig.vlUnite WHERE vlveID=? ORDER BY vlOrdre");
}

bool TVyPce::LoadLines()
{
    const auto filling = enter(CalcState::Filling);
    QVariantList values;
    const QString sql = GetLinesSQL(values);
    lineTable_->load(sql, values);
    return true;
}

void TVyPce::ResetLineTracking()
{
    StoreLoadedValues();
    lines_->ClearModified();
    PadBlankLines();
    UpdateArticleButton(lines_->FocusedNode());
}

QString TVyPce::recordName() const
{
    return (kind_->name() + ' ' + pe_.Numero.text()).trimmed();
}

int TVyPce::GetEditCount() const
{
    return linesMissing_ ? -1 : TAppObjDB::GetEditCount();
}

bool TVyPce::RestoreLoadedValues()
{
    TAppObjData::RestoreLoadedValues();
    KeepCopiedAmounts = false;
    if (!isNothing(GetKeyValue()) && Refresh())
        return true;
    linesMissing_ = true;
    dropLines();
    return false;
}

// The exchange rate

void TVyPce::DoFlagsChange()
{
    const bool loaded = OperationEnded(bfLoading);
    TAppObjDB::DoFlagsChange();
    if (loaded && State() == osBrowse && !isBusy(bfEditing | bfCancelling | bfDeleting))
        compareExchangeRate();
}

void TVyPce::compareExchangeRate()
{
    if (!pe_.CurrRate || DocFlags.testFlag(dfOpenedByCode) || hasOption(ooSilent) ||
        FloatToStorageText(pe_.CurrRate.number()) == FloatToStorageText(GetAppParamsVy().GetExchangeRate()))
        return;
    showInformation(LoadText(ExchangeRateChanged));
    ApplyCurrentRate();
}

void TVyPce::ApplyCurrentRate()
{
    if (DocFlags.testFlag(dfOpenedByCode) || !EnsureEditing(false))
        return;
    updating([this] {
        pe_.CurrRate.set(GetAppParamsVy().GetExchangeRate());
        writeCounterValues();
    });
}

void TVyPce::writeCounterValues()
{
    const TAppParamsVy &company = GetAppParamsVy();
    pe_.MontHTNetF.set(company.ToExchangeCurrency(pe_.MontHTNet.money()));
    pe_.TVAF.set(company.ToExchangeCurrency(pe_.TVA.money()));
    pe_.REF.set(company.ToExchangeCurrency(pe_.RE.money()));
    pe_.MontTTCF.set(company.ToExchangeCurrency(pe_.MontTTC.money()));
}
