#include "business/objects/CounterCodes.h"

#include "business/objects/TableObject.h"
#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"

namespace {

constexpr TextId CodeTooLong{26102};

int scopesWithout = 0;

} // namespace

WithoutAutomaticCodes::WithoutAutomaticCodes()
{
    ++scopesWithout;
}

WithoutAutomaticCodes::~WithoutAutomaticCodes()
{
    --scopesWithout;
}

std::optional<QString> reasonAgainstCode(const TAppObjField &field, const QString &code)
{
    if (field.Size == 0 || code.size() <= field.Size)
        return std::nullopt;
    return FormatText(CodeTooLong, code, field.Size);
}

QString takeFreeCode(const TAppObjDB &object, const QString &counter, const QString &firstCode,
                     const std::function<bool(const QString &)> &hasHistory)
{
    if (scopesWithout > 0)
        return {};
    TAppDatabase &database = TAppObjDB::GetDatabase();
    const QString inUse = "SELECT COUNT(*) FROM " + object.TableName + " WHERE " + object.KeyFields + "=?";
    const auto isTaken = [&](const QString &code) {
        return valueAs<int>(database.value(inUse, {code})) > 0 || (hasHistory && hasHistory(code));
    };
    QString code;
    // Imported records may hold the next thousands of codes, each of which would be a commit of its own.
    database.transaction([&] {
        do {
            code = database.GetNextCounter(counter, firstCode);
            if (code.isEmpty())
                throw Error(database.LastErrorText());
            if (const auto reason = reasonAgainstCode(object.field(object.KeyFields), code))
                throw Error(*reason);
        } while (isTaken(code));
    });
    return code;
}
