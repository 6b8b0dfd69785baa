#include "accounting/transfer/Transfer.h"

#include "accounting/SharedTexts.h"
#include "accounting/conversion/DocumentEntries.h"
#include "accounting/conversion/PaymentEntries.h"
#include "accounting/formats/PreviewTables.h"
#include "accounting/transfer/Delivery.h"
#include "accounting/transfer/LeftBehind.h"
#include "business/SharedTexts.h"
#include "business/company/Parameters.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "foundation/company/SoleUse.h"
#include "foundation/installation/Paths.h"
#include "foundation/rights/UserRights.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "settlements/TradeSide.h"

#include <QScopeGuard>

namespace accounting {

namespace {

constexpr TextId Transferred{3028};
constexpr TextId NothingToTransfer{3312};
constexpr TextId OthersAreConnected{10800};
constexpr TextId JournalMissing{10801};
constexpr TextId Converting{24510};
constexpr TextId Writing{24511};
constexpr TextId Marking{24512};
constexpr TextId RecordIsGone{24513};

constexpr int MarksPerAdvance = 250;

QString previewLock()
{
    return TAppDatabase::BuildLockID("CptaEcr", {});
}

bool markDocument(const TradeSide &side, int key)
{
    return StoredDocuments(side).mark(key, {{"veTransCpta", true}, {"veCptaAvant", false}});
}

/// As a save of the present user, like the mark of a document.
bool markPayment(const TradeSide &, int key)
{
    TAppDatabase &database = GetAppDatabase();
    return database.execute("UPDATE Reglement SET rgEditCntr=CASE WHEN rgEditCntr>=? THEN 0 ELSE "
                            "COALESCE(rgEditCntr,0)+1 END,rgModiDate=?,rgModiUser=?,rgTrans=? WHERE rgID=?",
                            {TAppObjData::LastEditCount, now(), database.GetAppUser().UserCode, true, key}) >
           0;
}

/// One of the four things that can be transferred.
struct Source {
    bool Selection::*chosen;
    const TradeSide &(*side)();
    const char *journal;
    const char *lookedFor; ///< the row beside the parameters that says since when transfers look for it
    TextId failure;
    decltype(&TransferDocumentsToCpta) convert;
    decltype(&markDocument) mark;
    decltype(&documentsLeftBehind) leftBehind;
    decltype(&describeDocuments) describe;
    decltype(&noticeOfChangedDocuments) notice; ///< what its user has to know of the records themselves
};

// clang-format off
constexpr Source Sources[] = {
    {&Selection::sales,            salesSide,    "cpJrlVte", "cpTransfDepuisVte",
     TextId{10802}, TransferDocumentsToCpta, markDocument,
     documentsLeftBehind, describeDocuments, noticeOfChangedDocuments},
    {&Selection::purchases,        purchaseSide, "cpJrlAch", "cpTransfDepuisAch",
     TextId{10805}, TransferDocumentsToCpta, markDocument,
     documentsLeftBehind, describeDocuments, noticeOfChangedDocuments},
    {&Selection::customerPayments, salesSide,    "cpJrlBqe", "cpTransfDepuisRglVte",
     TextId{10803}, TransferPaymentsToCpta,  markPayment,
     paymentsLeftBehind,  describePayments,  noticeOfPaymentsWithoutBank},
    {&Selection::supplierPayments, purchaseSide, "cpJrlBqe", "cpTransfDepuisRglAch",
     TextId{10807}, TransferPaymentsToCpta,  markPayment,
     paymentsLeftBehind,  describePayments,  noticeOfPaymentsWithoutBank},
};
// clang-format on

QDate lookedForSince(const Source &source)
{
    const QVariant noted =
        GetAppDatabase().value("SELECT soValue FROM Societe WHERE soField=?", {QString(source.lookedFor)});
    return QDate::fromString(valueAs<QString>(noted), Qt::ISODate);
}

/// `inVain` tells that the transfer has found nothing at all. Its period may be a slip then, which must not
/// bring up years that were never to be transferred.
void noteLookedFor(const Source &source, const Selection &selection, bool inVain)
{
    const QDate noted = lookedForSince(source),
                from = selection.from.isValid() ? selection.from : QDate(1900, 1, 1);
    if (noted.isValid() && (noted <= from || inVain))
        return;
    const QVariantList values{from.toString(Qt::ISODate), QString(source.lookedFor)};
    if (GetAppDatabase().execute("UPDATE Societe SET soValue=? WHERE soField=?", values) == 0)
        GetAppDatabase().execute("INSERT INTO Societe (soValue,soField,soUser,soWks) VALUES (?,?,'','')",
                                 values);
}

std::optional<Selection> earlierRecords(const Source &source, const Selection &selection)
{
    return source.leftBehind(source.side(), selection, lookedForSince(source));
}

void tell(TextId text, const QStringList &notices = {})
{
    showInformation((QStringList(LoadText(text)) + notices).join("\n\n"), LoadText(Text::InformationTitle));
}

void complain(const QString &text)
{
    showError(text, LoadText(Text::ErrorBoxTitle));
}

/// Tells why `work` failed, if it did.
Outcome reporting(const std::function<Outcome()> &work)
{
    try {
        return work();
    } catch (const EAbort &) {
        // Cancelled, or the user has been told.
    } catch (...) {
        complain(currentErrorText());
    }
    return Outcome::Failed;
}

/// Puts the source's own failure before the reason.
void workOn(const Source &source, const std::function<void()> &work)
{
    try {
        work();
    } catch (const EAbort &) {
        throw;
    } catch (const Error &error) {
        throw Error(LoadText(source.failure) + "\n\n" + error.message());
    }
}

bool hasJournals(const Selection &selection)
{
    const bool lacksOne = std::ranges::any_of(Sources, [&](const Source &source) {
        return selection.*source.chosen && GetAppParams().text(source.journal).isEmpty();
    });
    if (lacksOne)
        complain(LoadText(JournalMissing));
    return !lacksOne;
}

/// The entries of one run, and the records that they came from. While it lives nothing starts by itself, and
/// messages wait.
class Run {
public:
    /// Throws `EAbort`, with the list of errors shown, when the entries can't be written.
    Run(const Selection &selection, const FormatNeeds &needs) : ledger(needs)
    {
        const QString text = LoadText(Converting);
        const auto take = [&](const Source &source, const Selection &part) {
            booked_.append(
                {&source, source.convert(source.side(), part, ledger,
                                         [&](qint64 done, qint64 total) { advance(text, done, total); })});
        };
        const auto note = [&](const Source &source, const Selection &part) {
            if (const QString notice = source.notice(source.side(), part); !notice.isEmpty())
                notices << notice;
        };
        for (const Source &source : Sources) {
            if (selection.*source.chosen)
                workOn(source, [&] {
                    if (selection.alsoLeftBehind) {
                        const auto earlier = earlierRecords(source, selection);
                        if (earlier)
                            take(source, *earlier);
                        // Payments without a bank were told of when their month was transferred.
                        if (earlier && source.convert == TransferDocumentsToCpta)
                            note(source, *earlier);
                    }
                    take(source, selection);
                    note(source, selection);
                });
        }
        ledger.MergeAccounts();
        if (!ledger.Errors.isEmpty()) {
            showErrorList(ledger.Errors, {.title = LoadText(Text::ErrorBoxTitle), .okOnly = true});
            throw EAbort();
        }
    }

    void mark() const
    {
        const QString text = LoadText(Marking);
        for (const Booked &booked : booked_) {
            workOn(*booked.source, [&] {
                for (qsizetype done = 0; done < booked.keys.size(); ++done) {
                    if (done % MarksPerAdvance == 0)
                        advance(text, done, booked.keys.size());
                    if (!booked.source->mark(booked.source->side(), booked.keys[done]))
                        throw Error(LoadText(RecordIsGone));
                }
            });
        }
    }

    /// Throws `EAbort` once the user has cancelled.
    void advance(const QString &text, qint64 done = 0, qint64 total = 0) const
    {
        if (!progress_.show({.text = text, .position = done, .maximum = total, .canCancel = true}))
            throw EAbort();
    }

    TComptaInfo ledger;
    QStringList notices;

private:
    struct Booked {
        const Source *source;
        QList<int> keys;
    };

    // The progress window goes before the messages come.
    const Uninterrupted quiet_;
    const ProgressScope progress_;
    QList<Booked> booked_;
};

/// False when there was no line to write. Documents whose lines all cancel are marked even so.
bool writeAndMark(const Selection &selection, const TComptaFileFormat &format, Delivery &delivery,
                  QStringList &notices)
{
    const Run run(selection, format.needs());
    notices = run.notices;
    const bool hasLines = run.ledger.CountLines() > 0;
    if (hasLines)
        delivery.write(run.ledger,
                       [&](const QString &place) { run.advance(FormatText(Writing, fileNameOf(place))); });
    GetAppDatabase().transaction([&] {
        run.mark();
        for (const Source &source : Sources) {
            if (selection.*source.chosen)
                noteLookedFor(source, selection, !hasLines);
        }
        if (hasLines)
            delivery.note();
    });
    return hasLines;
}

/// The same up to the names of the files.
bool deliver(const Selection &selection, const TComptaFileFormat &format, Delivery &delivery,
             QStringList &notices)
{
    finishPendingDelivery();
    const bool hasLines = writeAndMark(selection, format, delivery, notices);
    if (hasLines)
        delivery.finish();
    return hasLines;
}

} // namespace

QStringList leftBehind(const Selection &selection)
{
    QStringList records;
    for (const Source &source : Sources) {
        const auto earlier = selection.*source.chosen ? earlierRecords(source, selection) : std::nullopt;
        if (earlier)
            records << source.describe(source.side(), *earlier);
    }
    return records;
}

Outcome runTransfer(const Selection &selection, int formatId, const QString &fileName)
{
    return reporting([&] {
        // Nobody is kept waiting while a message is read: it comes once the company is free again.
        const Uninterrupted quiet;
        const SoleUse alone(GetAppDatabase());
        if (!alone)
            throw Error(alone.refusal(OthersAreConnected));
        if (!hasJournals(selection))
            return Outcome::JournalMissing;
        const TComptaFileFormat *format = FindComptaFileFormat(formatId);
        CHECK_INVARIANT(format);
        Delivery delivery(*format, fileName);
        QStringList notices;
        const bool hasLines = deliver(selection, *format, delivery, notices);
        tell(hasLines ? Transferred : NothingToTransfer, notices);
        return Outcome::Done;
    });
}

Outcome TransferPreview::fill(const Selection &selection)
{
    release();
    return reporting([&] {
        if (!hasJournals(selection))
            return Outcome::JournalMissing;
        const Run run(selection, TComptaFileFormatDB::Needs);
        holdsTables_ = GetAppDatabase().Lock(previewLock());
        if (!holdsTables_) {
            GetAppDatabase().ShowLockConflict();
            return Outcome::Failed;
        }
        QScopeGuard giveBack([this] { release(); });
        TComptaFileFormatDB::WriteTables(run.ledger);
        if (run.ledger.CountLines() == 0)
            return tell(NothingToTransfer), Outcome::Failed;
        giveBack.dismiss();
        return Outcome::Done;
    });
}

void TransferPreview::release()
{
    // A lock row that can't be removed now goes with the next lock or with the session.
    if (std::exchange(holdsTables_, false))
        GetAppDatabase().Unlock(previewLock());
}

} // namespace accounting
