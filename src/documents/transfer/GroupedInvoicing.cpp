// Grouped invoicing of delivery notes. All notes stay locked from the first invoice to the last.

#include "business/company/ProductParameters.h"
#include "documents/base/DocumentVat.h"
#include "documents/trade/CancelledDeposits.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/transfer/Repetitions.h"
#include "foundation/company/Database.h"
#include "foundation/tools/ValueTools.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "settlements/TradeSide.h"

namespace {

constexpr TextId NoteInUse{11611};
constexpr TextId NoNotes{11616};

struct Note {
    int key;
    QString number;
    QString party;
    QString conditions; ///< equal for the notes that can share an invoice
};
using TListTiersBL = QList<Note>;

const TradeSide &sideOf(const GroupingRequest &request)
{
    return request.sale ? salesSide() : purchaseSide();
}

int typeOf(const GroupingRequest &request, DocRole role)
{
    return findDocumentKind(request.sale ? DocFamily::Sales : DocFamily::Purchases, role)->type;
}

std::unique_ptr<TVyPceAchVte> createSilent(const GroupingRequest &request, DocRole role)
{
    std::unique_ptr<TVyPceAchVte> document(
        static_cast<TVyPceAchVte *>(TVyPce::CreatePceByType(typeOf(request, role)).release()));
    document->setOption(ooSilent);
    document->DocFlags.setFlag(dfBlankLines, false);
    return document;
}

// Which notes

QString conditionOf(const GroupingRequest &request, QVariantList &values)
{
    // A note whose lines have all been moved into a bill has nothing left to invoice.
    QString condition =
        "veType=? AND veTrans=? AND (veMontTTC<>0 OR veNetPayer<>0 OR EXISTS (SELECT 1 FROM PceVenLig WHERE "
        "vlveID=veID))";
    values << typeOf(request, DocRole::DeliveryNote) << false;
    if (request.selection)
        return condition + " AND " + SQLKeyIn("veID", *request.selection);

    const auto bound = [&](bool given, const char *test, const QVariant &value) {
        if (given) {
            condition += QString(" AND ") + test;
            values << value;
        }
    };
    QString from = request.partyFrom.toUpper(), to = request.partyTo.toUpper();
    if (!to.isEmpty() && from.compare(to, Qt::CaseInsensitive) > 0)
        std::swap(from, to);
    bound(!from.isEmpty(), "veTiersID>=?", from);
    bound(!to.isEmpty(), "veTiersID<=?", to);
    bound(request.dateFrom.isValid(), "veDate>=?", toValue(request.dateFrom));
    bound(request.dateTo.isValid(), "veDate<?", toValue(request.dateTo.addDays(1)));
    return condition;
}

/// The VAT rates of a note, from code, rate and reverse-charge flag of each slot. That of the carriage counts
/// also when there is no carriage to pay, since notes with and without it share an invoice.
QString vatSignatureOf(const QVariantList &slotColumns, int carriageCode)
{
    const auto describe = [](double rate, bool domestic) {
        return FloatToStorageText(rate) + (domestic ? "D" : "");
    };
    QMap<int, QString> byCode{{carriageCode, describe(GetAppParamsVy().vatRate(carriageCode), false)}};
    for (qsizetype first = 0; first < slotColumns.size(); first += 3)
        byCode[valueAs<int>(slotColumns[first], NoVatCode)] =
            describe(valueAs<double>(slotColumns[first + 1]), valueAs<bool>(slotColumns[first + 2]));
    byCode.remove(NoVatCode);

    QStringList rates;
    for (const auto &[code, rate] : byCode.asKeyValueRange())
        rates << QString::number(code) + '=' + rate;
    return rates.join(' ');
}

/// By third party, date and number.
QList<Note> listNotes(const GroupingRequest &request)
{
    if (request.selection && request.selection->isEmpty())
        return {};
    enum { Key, Number, Party, CarriageCode, Discount, EarlyPayment, Withholding, Surcharge, FirstSlot };
    QString columns = "veID,veNumero,veTiersID,CASE WHEN vePortHT<>0 THEN COALESCE(vePortTvID,0) END,"
                      "veRemise,veDPP,veIRPF,";
    columns += request.sale ? "veTiersRE" : "0";
    for (int slot = 0; slot < TRecapTVA::Slots; ++slot)
        columns += QString(",vetvID%1,veTxTVA%1,veTVADom%1").arg(slot);

    const auto conditionsOf = [](const QVariantList &row, int carriageCode) {
        QStringList conditions{valueAs<QString>(row[Party]).toUpper(),
                               vatSignatureOf(row.sliced(FirstSlot), carriageCode),
                               QString::number(valueAs<bool>(row[Surcharge])), QString::number(carriageCode)};
        for (const int column : {Discount, EarlyPayment, Withholding})
            conditions << FloatToStorageText(valueAs<double>(row[column]));
        return conditions.join(';');
    };
    QVariantList values;
    const QString condition = conditionOf(request, values) + " ORDER BY veTiersID,veDate,veNumero";
    const QList<QVariantList> rows = StoredDocuments(sideOf(request)).rows(columns, condition, values);
    QMap<int, QSet<QString>> withCarriage; // by its code
    for (const QVariantList &row : rows) {
        if (!isNothing(row[CarriageCode])) {
            const int code = valueAs<int>(row[CarriageCode]);
            withCarriage[code] << conditionsOf(row, code);
        }
    }
    QList<Note> notes;
    for (const QVariantList &row : rows) {
        int carriageCode = valueAs<int>(row[CarriageCode], ExemptVatCode);
        // A note without carriage goes with one that has some, whatever VAT that bears.
        for (const auto &[code, conditions] : std::as_const(withCarriage).asKeyValueRange()) {
            if (isNothing(row[CarriageCode]) && conditions.contains(conditionsOf(row, code)))
                carriageCode = code;
        }
        notes << Note{valueAs<int>(row[Key]), valueAs<QString>(row[Number]),
                      valueAs<QString>(row[Party]).toUpper(), conditionsOf(row, carriageCode)};
    }
    return notes;
}

/// In the order of their first notes.
QList<TListTiersBL> groupsOf(const QList<Note> &notes)
{
    QList<TListTiersBL> groups;
    QHash<QString, qsizetype> positions;
    for (const Note &note : notes) {
        if (!positions.contains(note.conditions)) {
            positions.insert(note.conditions, groups.size());
            groups.emplaceBack();
        }
        groups[positions[note.conditions]] << note;
    }
    return groups;
}

/// Locks the notes, and gives those of them that are still to be invoiced, as they are now. None when one is
/// in use, which goes into `messages`.
QList<Note> lockNotes(const GroupingRequest &request, const QString &lockGroup, TAppErrors &messages)
{
    TAppDatabase &database = GetAppDatabase();
    const QList<Note> listed = listNotes(request);
    if (listed.isEmpty())
        return {};

    QSet<int> locked;
    database.transaction([&] {
        for (const Note &note : listed) {
            if (database.Lock(TAppDatabase::BuildLockID(sideOf(request).documentTable, {note.key}),
                              {.group = lockGroup}))
                locked << note.key;
            else
                messages.AddError(database.lastFailed() ? database.LastErrorText()
                                                        : FormatText(NoteInUse, note.number));
        }
    });
    QList<Note> notes = messages.isEmpty() ? listNotes(request) : QList<Note>();
    notes.removeIf([&](const Note &note) { return !locked.contains(note.key); });
    return notes;
}

// One invoice

class GroupInvoice {
public:
    /// `leavesOut`: what other bills hold of the notes.
    GroupInvoice(const GroupingRequest &request, bool leavesOut, TAppErrors &messages)
        : request_(request), leavesOut_(leavesOut), messages_(messages),
          note_(createSilent(request, DocRole::DeliveryNote))
    {
    }

    /// Nothing when the user gives up, or when all the notes have gone. Throws on failure.
    std::optional<TListPce> make(const TListTiersBL &group)
    {
        const std::unique_ptr<TVyPceAchVte> invoice = createSilent(request_, DocRole::Invoice);
        invoice->BilledNotes = fill(*invoice, group);
        warnOfCancelledDeposits(*invoice);
        if (invoice->BilledNotes.isEmpty() || (leavesOut_ && !leaveOutWhatIsBilled(*invoice)) ||
            !invoice->confirmSave())
            return std::nullopt;

        // When it fails, its number is free again.
        GetAppDatabase().transaction([&] { require(invoice->Post(), *invoice); });
        return TListPce{invoice->key(), invoice->pe().Numero.text(), invoice->GetStoredType()};
    }

private:
    struct Sums {
        Currency carriage;
        Currency deposits;
        QSet<QString> terms;
    };

    StoredDocuments documents() const { return StoredDocuments(sideOf(request_)); }

    /// Gives the keys of the notes that it has copied.
    QList<int> fill(TVyPceAchVte &invoice, const TListTiersBL &group)
    {
        const Uninterrupted nobodyIsAsked;
        QList<int> copied;
        require(invoice.Append(), invoice);
        {
            const auto held = invoice.holdSchedule();
            invoice.pe().TiersID.set(group.first().party);
            require(!invoice.pe().TiersID.text().isEmpty(), invoice);
            if (request_.invoiceDate.isValid())
                invoice.pe().Date.set(request_.invoiceDate);

            Sums sums;
            for (const Note &note : group) {
                if (!load(note))
                    continue;
                takeConditions(invoice);
                takeNote(invoice, sums);
                if (group.size() == 1)
                    takeReductions(invoice);
                copied << note.key;
            }
            takeSums(invoice, sums);
        }
        invoice.updateSchedule();
        return copied;
    }

    /// A note that has gone is left out. One that is there and can't be read stops its invoice, which would
    /// otherwise go to the customer incomplete.
    bool load(const Note &note)
    {
        note_->SetKeyValue(note.key);
        if (note_->Refresh())
            return true;
        const QString failure = Format(tr("Le bon %s n'a pas pu être lu."), note.number);
        require(isNothing(documents().value("veID", note.key)), *note_, failure);
        messages_.AddError(failure, ekWarning);
        return false;
    }

    /// The note's own rates stand, also where the company's or the third party's have changed since.
    void takeConditions(TVyPceAchVte &invoice) const
    {
        invoice.updating([&] {
            for (const auto field :
                 {&TpeFields::Remise, &TpeFields::DPP, &TpeFields::IRPF, &TpeFields::TiersRE})
                (invoice.pe().*field).set((note_->pe().*field).value());
            if (!note_->pe().PortHT.money().isZero())
                invoice.pe().PortTvID.set(note_->pe().PortTvID.value());
        });
        for (const TRecapTVAItem &item : note_->Recap()) {
            if (!invoice.Recap().FindItem(item.code))
                invoice.Recap() << item;
        }
        invoice.Tva().RefreshFromRecap();
    }

    void takeNote(TVyPceAchVte &invoice, Sums &sums) const
    {
        invoice.Prix().inOneCalculation([&] {
            note_->AddSourceRefLine(invoice, true);
            for (const TVyNodePce *line : note_->Lines().lines())
                invoice.Lines().CopyLineFrom(*line, *invoice.Lines().Add(),
                                             {.keepAmounts = true, .recompute = false});
        });
        note_->TransferAcomptes(invoice);

        const TpeFields &header = note_->pe();
        sums.carriage += header.PortHT.money();
        sums.deposits += header.Acompte.money() + header.AcomptePr.money();
        sums.terms << header.mrID.text();
    }

    /// A rate is rounded, and wouldn't give back an amount that was typed. The amounts stand while their base
    /// does.
    void takeReductions(TVyPceAchVte &invoice) const
    {
        invoice.updating([&] {
            for (const auto field : {&TpeFields::MontHT, &TpeFields::Remise, &TpeFields::RemiseHT,
                                     &TpeFields::DPP, &TpeFields::DPPHT})
                (invoice.pe().*field).set((note_->pe().*field).value());
        });
    }

    static void takeSums(TVyPceAchVte &invoice, const Sums &sums)
    {
        invoice.updating([&] {
            invoice.pe().PortHT.set(sums.carriage);
            if (sums.terms.size() == 1 && !sums.terms.contains(QString()))
                invoice.pe().mrID.set(*sums.terms.begin());
        });
        invoice.setDepositAmounts(0, sums.deposits);
        invoice.Prix().RecalcAll(true);
    }

    const GroupingRequest &request_;
    const bool leavesOut_;
    TAppErrors &messages_;
    std::unique_ptr<TVyPceAchVte> note_;
};

/// Whether a note has a deposit that no invoice deducts.
bool hasOpenDeposit(const TradeSide &side, int note)
{
    return !side.isPurchases && !isNothing(StoredDocuments(side).first(
                                    "veID", "veLinkAcBL=? AND COALESCE(veLinkAcFact,-1)=-1", {note}));
}

/// Asks once about what other bills hold of the notes. Unless all of it is to be billed again, those that
/// have nothing else are closed and go from `notes`, and the invoices leave out the rest: true.
bool leavesOutWhatIsBilled(const GroupingRequest &request, QList<Note> &notes)
{
    const TradeSide &side = sideOf(request);
    QList<int> keys;
    for (const Note &note : std::as_const(notes))
        keys << note.key;
    const QList<NoteGoods> billed = billedGoods(side, SQLKeyIn("veID", keys));
    if (billed.isEmpty() || agreesToBillAgain(billed))
        return false;
    GetAppDatabase().transaction([&] {
        for (const NoteGoods &goods : billed) {
            if (!sumOf(unbilledGoods(side, "veID=?", {goods.note})).isEmpty() ||
                hasOpenDeposit(side, goods.note))
                continue;
            closeNote(side, goods.note, goods.bill);
            notes.removeIf([&](const Note &note) { return note.key == goods.note; });
        }
    });
    return true;
}

TListPces invoiceNotes(const GroupingRequest &request, QList<Note> notes, TAppErrors &messages)
{
    TListPces made;
    GroupInvoice builder(request, leavesOutWhatIsBilled(request, notes), messages);
    const QList<TListTiersBL> groups = groupsOf(notes);
    const ProgressScope progress;
    qint64 done = 0;
    for (const TListTiersBL &group : groups) {
        const QString party = group.first().party;
        if (!progress.show({Format(tr("Facturation des bons de %s…"), party), done++, groups.size(), true}))
            break;
        try {
            if (const std::optional<TListPce> invoice = builder.make(group))
                made << *invoice;
        } catch (const Error &error) {
            messages.AddError(
                Format(tr("Les bons de %s n'ont pas été facturés. %s"), party, error.message()));
        }
    }
    return made;
}

} // namespace

TListPces TVyPceAchVte::RegrouperBL(const GroupingRequest &request)
{
    TListPces made;
    TAppErrors messages;
    QList<Note> notes;
    try {
        const QString lockGroup = TAppDatabase::newLockGroup();
        const auto unlock = qScopeGuard([&] { GetDatabase().UnlockGroup(lockGroup); });
        notes = lockNotes(request, lockGroup, messages);
        if (!notes.isEmpty())
            made = invoiceNotes(request, notes, messages);
    } catch (const Error &error) {
        messages.AddError(error.message());
    }

    if (!messages.isEmpty())
        showErrorList(messages, {.title = {}, .okOnly = true});
    else if (notes.isEmpty())
        showInformation(LoadText(NoNotes));
    return made;
}
