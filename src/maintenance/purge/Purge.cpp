#include "maintenance/purge/Purge.h"

#include "business/objects/ObjectRegistry.h"
#include "foundation/company/Database.h"
#include "foundation/company/SoleUse.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"
#include "maintenance/company/CompanyFile.h"
#include "pictures/Pictures.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QDir>

namespace {

constexpr TextId Purging{3819};
constexpr TextId OpeningCompany{3822};
constexpr TextId ClosingCompany{3825};
constexpr TextId CompanyOpened{3826};
constexpr TextId CompanyNotOpened{3827};
constexpr TextId OthersConnected{3830};
constexpr TextId PurgingUpTo{3839};
constexpr TextId OneDeleted{3843};
constexpr TextId SeveralDeleted{3844};

constexpr int RecordsPerCommit = 500;
constexpr int RecordsBetweenReports = 10;

} // namespace

// A plug-in

QString TEpurationPlugin::GetSummaryText() const
{
    return GroupCaption.isEmpty() ? Caption : GroupCaption + " - " + Caption;
}

QString TEpurationPlugin::upToLimit(const QString &column) const
{
    return '(' + column + " < " + SQLDateToStr(engine_.DateLimit().addDays(1)) + ')';
}

bool TEpurationPlugin::DeleteByQuery(int objectType, const QString &sql)
{
    const ObjDataClass *type = FindObjDataClass(objectType);
    CHECK_INVARIANT(type);
    TAppDatabase &database = GetAppDatabase();
    Steps &steps = engine_.steps();
    QVariantList keys;
    int tried = 0, deleted = 0;
    const auto showProgress = [&] { steps.reword(FormatText(Purging, Caption, tried, int(keys.size()))); };
    const auto goesOn = [&] { return tried < keys.size() && !engine_.Cancelled(); };

    const auto deleteSome = [&] {
        Transaction transaction(database.GetConnection());
        int count = 0;
        for (const int end = tried + RecordsPerCommit; tried < end && goesOn();) {
            count += deleteRecord(*type, keys[tried++]);
            if (tried % RecordsBetweenReports == 0)
                showProgress(), engine_.keepGoing();
        }
        transaction.commit();
        deleted += count;
    };

    steps.begin(FormatText(Purging, Caption, 0, 0));
    const bool ran = guarded([&] {
        for (Rows row = database.query(sql); row.next();)
            keys << row.value(0);
        showProgress();
        while (goesOn())
            deleteSome();
    });
    if (!keys.isEmpty())
        steps.reword(
            FormatText(deleted == 1 ? OneDeleted : SeveralDeleted, Caption, deleted, int(keys.size())));
    const bool complete = ran && deleted == keys.size();
    steps.end(complete);
    if (!firstRefusal_.isEmpty())
        steps.add(Picture::MsgInformation, std::exchange(firstRefusal_, {}));
    return complete;
}

/// Throws only when the transaction around it can't go on.
bool TEpurationPlugin::deleteRecord(const ObjDataClass &type, const QVariant &key)
{
    Transaction savepoint(GetAppDatabase().GetConnection());
    try {
        const std::unique_ptr<TAppObjData> record = type.create(nullptr);
        record->SetOptions(record->Options() | ooSilent | ooPurge);
        record->setOption(ooAutoLookups, false);
        record->SetKeyValue(key);
        BeforeDeleteObject(*record);
        if (!record->Delete()) {
            if (firstRefusal_.isEmpty())
                firstRefusal_ = record->GetErrors().text().simplified();
            return false;
        }
        AfterDeleteObject(*record);
    } catch (const DatabaseError &) {
        // Like a refusal, it shows in the count of the plug-in's line.
        return false;
    }
    savepoint.commit();
    return true;
}

// The engine

QList<TEpurationPlugin *> TEpuration::selectedPlugins() const
{
    QList<TEpurationPlugin *> selected;
    for (const auto &plugin : plugins_) {
        if (plugin->Selected)
            selected << plugin.get();
    }
    std::ranges::sort(selected, {}, &TEpurationPlugin::Number);
    return selected;
}

bool TEpuration::keepGoing()
{
    if (!steps_.keepGoing())
        SetCancelled(true);
    return !cancelled_;
}

bool TEpuration::openCompany()
{
    if (const QString open = openCompanyFile(); !open.isEmpty()) {
        if (isSameFile(open, FileName))
            return true;
        steps_.begin(LoadText(ClosingCompany));
    }
    const bool closed = ReleaseAppDatabase();
    steps_.end(closed);
    if (!closed)
        return false;

    steps_.begin(LoadText(OpeningCompany));
    // The reason for a failure may quote a line of the file, so that one is read first.
    if (GetCompanyFileDatabase(FileName))
        guarded([this] { GetAppDatabase().Open(FileName); });
    const bool opened = GetAppDatabase().GetConnected();
    steps_.reword(FormatText(opened ? CompanyOpened : CompanyNotOpened, QDir::toNativeSeparators(FileName)));
    steps_.end(opened);
    return opened;
}

bool TEpuration::Execute(QDate limit)
{
    CHECK_INVARIANT(limit.isValid());
    limit_ = limit;
    return openCompany() && guarded([this] {
               const SoleUse alone(GetAppDatabase());
               if (!alone)
                   throw Error(alone.refusal(OthersConnected));
               steps_.add(Picture::MsgInformation, FormatText(PurgingUpTo, formatDate(limit_)));
               RunPlugins();
           });
}

void TEpuration::RunPlugins()
{
    for (TEpurationPlugin *plugin : selectedPlugins()) {
        if (keepGoing())
            plugin->Execute();
    }
}
