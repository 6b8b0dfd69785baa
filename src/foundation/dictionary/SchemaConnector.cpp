#include "foundation/dictionary/SchemaConnector.h"

#include "platform/values/Collation.h"

namespace {

QString JoinWithBlank(const QString &a, const QString &b)
{
    const bool needsBlank = !a.isEmpty() && !b.isEmpty() && !a.endsWith(' ') && !b.startsWith(' ');
    return needsBlank ? a + ' ' + b : a + b;
}

} // namespace

void TroDicoConnector::CheckDictionary() const
{
    if (!dictionary_)
        throw Error("You must assign a Dictionary");
}

TroCustomDictionary &TroDicoConnector::declared() const
{
    CheckDictionary();
    return *dictionary_;
}

TroDictionary &TroDicoConnector::live() const
{
    CHECK_INVARIANT(databaseDictionary_);
    return *databaseDictionary_;
}

void TroDicoConnector::setProgress(int position, int count)
{
    stepPosition_ = position;
    stepCount_ = count;
}

void TroDicoConnector::ResetProgress()
{
    setProgress(-1, 0);
}

void TroDicoConnector::DoStep()
{
    if (OnStep)
        OnStep(*this);
}

void TroDicoConnector::ReadStructure(TroCustomDictionary &dictionary)
{
    dictionary.Clear();
}

void TroDicoConnector::RefreshDatabaseDictionary()
{
    ReadStructure(live());
}

void TroDicoConnector::SyncDatabaseDictionary()
{
    const TroCustomDictionary &from = declared();
    TroDictionary &to = live();
    to.SetKeyPrefix(from.KeyPrefix());
    to.SetUserTablePrefix(from.UserTablePrefix());
    to.SetUserColumnPrefix(from.UserColumnPrefix());
    to.SetUserIndexPrefix(from.UserIndexPrefix());
    to.SetUserTableSuffix(from.UserTableSuffix());
    to.SetUserColumnSuffix(from.UserColumnSuffix());
    to.SetUserIndexSuffix(from.UserIndexSuffix());
    ReadStructure(to);
}

void TroDicoConnector::UpdateDatabase(UpdateMode)
{
    if (!declared().IsValid())
        throw Error(tr("Dictionnaire non valide"));
}

QString TroDicoConnector::DataTypeToProviderTypeName(TroDicoDataType type) const
{
    return ProviderTypeName(DataTypeToProviderType(type));
}

bool TroDicoConnectorSQL::isMarker(const QString &line) const
{
    return sameText(line, execMarker_);
}

int TroDicoConnectorSQL::CountMarkers() const
{
    return int(std::ranges::count_if(script_, [this](const QString &line) { return isMarker(line); }));
}

void TroDicoConnectorSQL::ExecuteScript()
{
    if (script_.isEmpty())
        return;
    setProgress(1, CountMarkers());
    const auto finish = qScopeGuard([this] {
        setProgress(-1, 0);
        AfterExecuteScript();
    });
    BeforeExecuteScript();
    runStatements();
}

void TroDicoConnectorSQL::runStatements()
{
    QString pending;
    // A copy, since the handler of a step may reach the script.
    for (const QString &line : QStringList(script_)) {
        if (!isMarker(line) && !line.startsWith(u"--")) {
            pending = JoinWithBlank(pending, line);
        } else if (!pending.isEmpty()) {
            DoStep();
            ExecuteStatement(std::exchange(pending, {}));
            setProgress(StepPosition() + 1, StepCount());
        }
    }
}

void TroDicoConnectorSQL::ResetProgress()
{
    TroDicoConnector::ResetProgress();
    script_.clear();
}

void TroDicoConnectorSQL::UpdateDatabase(UpdateMode mode)
{
    TroDicoConnector::UpdateDatabase(mode);
    script_.clear();
}
