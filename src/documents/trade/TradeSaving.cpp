// What a sales or purchase document adds to a save, in the order in which the base calls it, and the locks
// that it holds while it is edited.

#include "business/company/ProductParameters.h"
#include "documents/SharedTexts.h"
#include "documents/trade/BilledGoods.h"
#include "documents/trade/Chronology.h"
#include "documents/trade/CorrectedDelivery.h"
#include "documents/trade/CreditPayments.h"
#include "documents/trade/DeliveredGoods.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/RemittedDebits.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/company/Database.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "settlements/Discounts.h"
#include "settlements/payments/ProductPayments.h"

namespace {

constexpr TextId DueDatesDontAddUp{3447};
constexpr TextId DepositIsLater{11025};
constexpr TextId PartyInUse{11037};
constexpr TextId WillBeLogged{11016};
constexpr TextId DepositInUse{11059};
constexpr TextId NoSuchSupplier{11836};

bool hasChanged(const HeaderField &field)
{
    return field && field.get()->differsFromLoaded();
}

/// Whether a document that was closed when it was loaded has changed in what its stock moves, its successor
/// or the accounts were made from. How it is to be paid may still change.
bool changedThoughClosed(const TVyPceAchVte &document)
{
    const TpeFields &pe = document.pe();
    const auto wasOn = [](HeaderField mark) { return valueAs<bool>(mark.loaded()); };
    if (document.State() != osEdit || !document.isClosedToChanges() ||
        !(wasOn(pe.Trans) || wasOn(pe.TransCpta)))
        return false;
    const auto lineChanged = [](const TVyNodePce *line) {
        const LineState now = line->state();
        return now.quantity != line->Loaded.quantity || !sameText(now.article, line->Loaded.article);
    };
    return std::ranges::any_of(QList{pe.Date, pe.TiersID, pe.MontHTNet, pe.MontTTC}, hasChanged) ||
           std::ranges::any_of(document.Lines().articleLines(), lineChanged);
}

} // namespace

// The save

void TVyPceAchVte::BeforePost()
{
    schedule_->commitEditor();
    // Code may have set the third party inside an update, where nothing follows from it.
    if (!sameText(schedule_->TiersID(), pe().TiersID.text()))
        updateSchedule();
    TVyPceWithStock::BeforePost();
}

bool TVyPceAchVte::DoValidate()
{
    return succeeds([this] {
        Recalc();
        if (changedThoughClosed(*this))
            return refuse(::tr("Cette pièce est déjà transformée ou transférée en comptabilité : sa date, "
                               "son tiers, ses lignes et ses montants ne peuvent plus changer."));
        TVyPceWithStock::DoValidate();
        checkPartyExists();
        checkDueDatesAddUp();
        checkDepositDates();
        checkDiscounts();
        if (const auto correction = correctionOf(*this); correction && correction->orderIsInvoiced)
            refuse(refusalOf(*correction));
        if (const GoodsByArticle billed = billedGoodsWithoutLine(*this); !billed.isEmpty())
            refuse(refusalToTakeOff(billed));
        return GetErrors().isEmpty();
    });
}

bool TVyPceAchVte::DoWrite()
{
    if (!inEditOrInsert())
        return true;
    UpdateDocPaye();
    const QVariant source = pe().IDPrec.value();
    if (!TVyPceWithStock::DoWrite()) {
        pe().IDPrec.set(source);
        return false;
    }
    keepDeliveredGoods(*this);
    releaseLinkedRecords();
    if (OnAfterWrite)
        OnAfterWrite(*this);
    return true;
}

void TVyPceAchVte::addDoubts()
{
    TVyPceWithStock::addDoubts();
    doubtParty();
    doubtAccounts();
    doubtLeavingRemittances();
    doubtChronology();
    if (const QString goods = goodsDeliveredAgain(*this); !goods.isEmpty())
        doubts().add(Format(::tr("Des lignes viennent d'une facture, et un autre bon a déjà déplacé leurs "
                                 "marchandises, qui changeraient le stock une seconde fois : %s. Pour les "
                                 "facturer plus tard, collez-les dans une autre facture."),
                            goods));
}

bool TVyPceAchVte::PrepareSave()
{
    return succeeds([this] { return settleDeliveredGoods(*this); }) && TVyPceWithStock::PrepareSave();
}

bool TVyPceAchVte::BeforeSaveHeader()
{
    pe().HasAcompte.set(deposits_->IsModified(false));
    if (!kind().is(DocRole::Quote)) {
        pe().Etat.set(0);
        pe().Validite.set(pe().Date.date());
    }
    return TVyPceWithStock::BeforeSaveHeader();
}

bool TVyPceAchVte::LockForWrite()
{
    if (!TVyPceWithStock::LockForWrite() || !LockTiersRecord())
        return false;
    // Its due dates follow those of this one.
    if (const auto partner = creditPartnerOf(*this);
        partner && !lockForSave(TableName, {partner->key}, FormatText(Text::DocumentInUse, partner->number)))
        return false;
    const std::optional<DeliveryCorrection> correction = correctionOf(*this);
    return !correction || lockForSave(TableName, {correction->order},
                                      FormatText(Text::DocumentInUse, correction->orderNumber));
}

/// The one transaction: a step that fails takes all of them back.
bool TVyPceAchVte::RunSaveBatch()
{
    return succeeds([this] {
        const std::optional<DeliveryCorrection> correction = correctionOf(*this);
        const OpenedBesideReceipt opened(*this);
        if (!TVyPceWithStock::RunSaveBatch()) // header, lines and stock
            return false;
        followBilledGoods(*this);
        closeBilledNotes(*this);
        if (!OnTiersNotice)
            CheckEncours(); // on the balance from before this save; it is shown afterwards
        if (!saveDepositLinks())
            return false;
        saveSchedule();
        if (!promoteProspect())
            return false;
        if (correction) {
            // The order's save takes the locks of the same articles. Until the commit nobody else can.
            GetDatabase().UnlockGroup(lockGroup());
            followInOrder(*this, *correction);
        }
        settleWithPartner();
        opened.tell();
        return true;
    });
}

/// A new amount, date or customer has cost it what it had been settled with.
void TVyPceAchVte::settleWithPartner()
{
    const auto partner = creditPartnerOf(*this);
    if (!partner || !sameText(partner->thirdParty, pe().TiersID.text()) ||
        !netDocuments(side(), partner->thirdParty, key(), partner->key))
        return;
    // Its due dates and its paid state have changed behind this object, which goes on in a form.
    GetDatabase().GetConnection().afterCommit([self = QPointer(this)] {
        if (self)
            QMetaObject::invokeMethod(
                self,
                [self] {
                    if (self->State() == osBrowse)
                        guarded([&] { self->whileBusy(bfPosting, [&] { return self->Reload(); }); });
                },
                Qt::QueuedConnection);
    });
}

// Its checks

void TVyPceAchVte::checkPartyExists()
{
    if (!pe().TiersID.text().isEmpty() && isNothing(partyValue("clID")))
        GetErrors().AddError(LoadText(IsVente() ? Text::NoSuchThirdParty : NoSuchSupplier), ekError,
                             pe().TiersID.name());
}

void TVyPceAchVte::checkDueDatesAddUp()
{
    const Currency wanted = IsPceAcompte() ? depositDue() : amountForDueDates();
    if (IsFactAvo() && schedule_->GetTotalMontant(true) != wanted)
        refuse(FormatText(DueDatesDontAddUp, wanted, GetAppParamsVy().GetCurrencySymbol()));
}

void TVyPceAchVte::checkDepositDates()
{
    const QDate date = pe().Date.date();
    const auto isLater = [date](const Deposit &deposit) { return deposit.date > date; };
    if (date.isValid() && std::ranges::any_of(deposits_->deposits(), isLater))
        GetErrors().AddError(LoadText(DepositIsLater), ekWarning);
}

/// A voucher may be worth more than the goods, and pay the carriage too. The rate that follows from its
/// amount is then above 100 %, and the documents made from this one take it over.
void TVyPceAchVte::checkDiscounts()
{
    if (typedDiscount_ == pe().Remise.number())
        checkDiscount(*pe().Remise.get(), GetErrors());
    checkDiscount(*pe().DPP.get(), GetErrors());
    for (const TVyNodePce *line : Lines().articleLines()) {
        if (!line->Modified() || line->GetAsFloat(pl().Remise) <= 100)
            continue;
        QString name = line->GetAsString(pl().arID);
        if (name.isEmpty())
            name = RtfToPlainText(line->GetAsString(pl().LibCom));
        GetErrors().AddError(refusalOfDiscount(name.isEmpty() ? pl().Remise->Caption : name));
    }
}

bool TVyPceAchVte::confirmSave()
{
    CheckStockShortage(false);
    return confirmDoubts();
}

void TVyPceAchVte::doubtChronology()
{
    if (!IsFactAvo() || KindFlags.testFlag(kfNoChronologyCheck) || !GetAppVars().HasArchiving())
        return;
    // A reference that is added to last week's invoice changes nothing that may have been declared.
    const QList declared{pe().Date, pe().Numero,    pe().TiersID, pe().Nom,
                         pe().TVA,  pe().MontHTNet, pe().MontTTC, pe().NetPayer};
    if (State() == osEdit && std::ranges::none_of(declared, hasChanged))
        return;

    PlaceInSeries place{.type = GetStoredType(),
                        .key = key(),
                        .date = pe().Date.date(),
                        .number = numberToCome(),
                        .isNew = State() == osInsert};
    QString warning = chronologyWarning(side(), place);
    // Colleagues may have taken that number and further ones since the counter was read.
    while (!warning.isEmpty() && std::exchange(place.number, numberToCome()) != place.number)
        warning = chronologyWarning(side(), place);
    if (warning.isEmpty() && State() == osEdit)
        warning = warningOfLeftQuarter(valueAs<QDate>(pe().Date.loaded()), place);

    if (warning.isEmpty() || warning == loggedWarning_)
        return;
    const auto log = [this, warning] {
        logChronologyWarning(side(), warning);
        loggedWarning_ = warning;
        onRollback([this] { loggedWarning_.clear(); });
    };
    // Suppliers' papers come in any order, and nobody reads a question that comes with each of them.
    if (!IsVente())
        return log();
    if (Uninterrupted::isActive()) {
        showChronologyWarningLater(warning);
        log();
    } else {
        doubts().add(warning + ' ' + LoadText(WillBeLogged), log);
    }
}

/// New terms, another customer or a total that passes through 0 replace the due dates by new ones, which know
/// nothing of what the bank has been asked for. Nor does the bank know of a new amount.
void TVyPceAchVte::doubtLeavingRemittances()
{
    const auto stateOf = [](const EcheanceRecord &due) {
        return valueAs<QString>(GetDatabase().value("SELECT ehEtat FROM Echeance WHERE ehID=?", {due.ehID}));
    };
    TAppErrors notices;
    QList<EcheanceRecord> leaving = schedule_->Echeances().Deleted;
    for (const TEcheance *due : schedule_->Echeances()) {
        if (!due->stored)
            continue;
        if (due->ehMontant.isZero())
            leaving << *due->stored;
        else if (due->ehMontant != due->stored->ehMontant && stateOf(*due) == DueState::Transmitted)
            notices.AddError(Format(::tr("L'échéance du %s a déjà été transmise à la banque dans une remise. "
                                         "Son nouveau montant ne change pas ce prélèvement : la différence "
                                         "est à régler à part."),
                                    formatDate(due->stored->ehDate)),
                             ekWarning);
    }

    QStringList transmitted;
    for (const EcheanceRecord &due : std::as_const(leaving)) {
        const QString state = stateOf(due);
        if (state == DueState::Transmitted)
            transmitted << secondDebitWarning(due.ehDate, due.ehMontant);
        else if (state == DueState::InRemittance)
            notices.AddError(Format(::tr("Avec ces modifications, l'échéance du %s, de %n %s, sort de sa "
                                         "remise. Celle qui la remplace n'est dans aucune."),
                                    formatDate(due.ehDate), due.ehMontant,
                                    GetAppParamsVy().GetCurrencySymbol()),
                             ekWarning);
    }

    if (!transmitted.isEmpty() && (hasOption(ooSilent) || Uninterrupted::isActive()))
        throw Error(transmitted.join('\n'));
    for (const QString &warning : std::as_const(transmitted))
        doubts().add(warning);
    GetErrors() << notices;
}

/// Where the company lets transferred documents be changed, a changed one goes to accounting again. The next
/// transfer says that its former entry must go.
void TVyPceAchVte::doubtAccounts()
{
    const auto isOn = [](HeaderField mark) { return mark.isOn() || valueAs<bool>(mark.loaded()); };
    if (!pe().TransCpta.isOn() || !valueAs<bool>(pe().TransCpta.loaded()) || isOn(pe().Trans) ||
        !GetAppParamsVy().isOn("cpUnLockDocTransfCpta") || !changesMoreThanPaidState())
        return;
    const auto reopen = [this] {
        pe().TransCpta.set(false);
        pe().CptaAvant.set(true);
    };
    if (!OnDoubts || Uninterrupted::isActive())
        reopen();
    else
        doubts().add(LoadText(Text::AlreadyInAccounts), reopen);
}

bool TVyPceAchVte::changesMoreThanPaidState() const
{
    QList<TAppObjField *> fields = GetFields().stored();
    for (const char *name : {"veDocPaye", "veHasAcompte", "veEditCntr", "veModiDate", "veModiUser"})
        fields.removeOne(header(name).get());
    const auto isRescheduled = [](const TEcheance *due) {
        return !due->stored || due->stored->ehMontant != due->ehMontant ||
               due->stored->ehDate != due->ehDate || due->stored->ehTypePaie != due->ehTypePaie;
    };
    return std::ranges::any_of(fields, &TAppObjField::differsFromLoaded) ||
           std::ranges::any_of(Lines().lines(), &TVyNodePce::Modified) || !Lines().DeletedNodes().isEmpty() ||
           std::ranges::any_of(schedule_->Echeances(), isRescheduled);
}

// Locks

/// The third party, and the former one, whose balances are about to change.
bool TVyPceAchVte::LockTiersRecord()
{
    const auto lock = [this](const QString &code) {
        return code.isEmpty() || lockForSave(side().partyTable, {code}, FormatText(PartyInUse, code));
    };
    const QString party = pe().TiersID.text(), former = valueAs<QString>(pe().TiersID.loaded());
    return !IsFactAvo() || (lock(party) && (sameText(former, party) || lock(former)));
}

bool TVyPceAchVte::LockRecord()
{
    if (!TVyPceWithStock::LockRecord())
        return false;
    bool locked = false;
    guarded([&] { locked = lockLinkedRecords(); });
    if (!locked)
        UnlockRecord();
    return locked;
}

bool TVyPceAchVte::UnlockRecord()
{
    releaseLinkedRecords();
    return TVyPceWithStock::UnlockRecord();
}

/// Goes by the key alone, since the document may not have been loaded yet.
bool TVyPceAchVte::lockLinkedRecords()
{
    const auto refused = [this](const QString &reason) {
        if (!hasOption(ooSilent))
            showError(reason);
        return false;
    };
    schedule_->Silent = hasOption(ooSilent);
    const bool loaded = schedule_->DocumentID() == key() || schedule_->LoadDocument(key(), QString());
    if (!loaded || !remittanceLocks_.lock(remittancesOfDueDates()) || !schedule_->Lock())
        return refused(dueDatesFailure());
    return !UseAcomptes() || depositLocks_.lock(deposits_->storedKeysOf(key())) ||
           refused(LoadText(DepositInUse));
}

void TVyPceAchVte::releaseLinkedRecords()
{
    remittanceLocks_.release();
    depositLocks_.release();
    if (schedule_)
        schedule_->Unlock();
}

QList<int> TVyPceAchVte::remittancesOfDueDates() const
{
    // Only customers are debited, and a purchase may have the same key as a sale.
    QList<int> keys;
    if (!IsVente())
        return keys;
    for (const QVariantList &row : GetDatabase().rows(
             "SELECT DISTINCT eccsID FROM Echeance,EchCSB WHERE ecehID=ehID AND ehIDDoc=? AND ehType=?",
             {key(), false}))
        keys << valueAs<int>(row.first());
    return keys;
}
