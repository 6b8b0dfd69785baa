#include "documents/articles/CodeChange.h"

#include "business/records/WebShopLog.h"
#include "documents/stock/ProductStock.h"
#include "foundation/company/Database.h"
#include "foundation/company/SoleUse.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/options/Options.h"
#include "foundation/rights/ProductRights.h"
#include "foundation/rights/UserRights.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/TextTools.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId CodeTaken{12624};
constexpr TextId CodeChanged{12625};
constexpr TextId OthersConnected{12626};

bool holdsArticleCode(const TroDicoColumn &column)
{
    return sameText(column.ColumnCategoryName(), u"ArticleID") &&
           !TextInArray(column.Name(), {"arRefFrn", "atRefFrn", "alRefFrn"});
}

bool isUsed(const QString &table, const QString &column, const QString &code)
{
    return valueAs<int>(GetAppDatabase().value("SELECT COUNT(*) FROM " + table + " WHERE " + column + "=?",
                                               {code})) > 0;
}

/// The web shop knows an article by its code, so it loses one and gains another.
void logForWebShop(const QString &code, const QString &newCode)
{
    if (!GetAppOptions().IsWebLogActive())
        return;
    const QVariantList article =
        GetAppDatabase().rows("SELECT arDispoWeb, arLib FROM Article WHERE arID=?", {newCode}).first();
    const auto log = [&](const QString &id, const QString &action) {
        return TWebLog{wlArticle, id, action, valueAs<QString>(article[1])}.Register();
    };
    if (valueAs<bool>(article[0]) && !(log(code, WebLogDelete) && log(newCode, WebLogUpdate)))
        throw Error(GetAppDatabase().LastErrorText());
}

void rewrite(const QString &code, const QString &newCode)
{
    if (isUsed("Article", "arID", newCode))
        throw Error(LoadText(CodeTaken));
    if (!isUsed("Article", "arID", code))
        throw Error(Format(tr("L'article %s n'existe plus."), code));
    const bool inheritsMoves = isUsed("StockMvmts", "smarID", newCode);

    TAppDatabase &database = GetAppDatabase();
    for (const TroDicoTable *table : database.GetDictionary().Tables()) {
        for (const TroDicoColumn *column : table->Columns()) {
            if (holdsArticleCode(*column))
                database.execute(QString("UPDATE %1 SET %2=? WHERE %2=?")
                                     .arg(SQLQuotedName(table->Name()), SQLQuotedName(column->Name())),
                                 {newCode, code});
        }
    }
    logForWebShop(code, newCode);

    // A deleted article has left moves under the new code: the two ledgers have become one.
    if (inheritsMoves) {
        TVyStock stock;
        stock.AddArticleToUpdate(newCode, {});
        if (!stock.Revalue())
            throw EAbort();
    }
}

} // namespace

QString changeArticleCode(const QString &code, const AskNewCode &askNewCode)
{
    TAppDatabase &database = GetAppDatabase();
    if (code.isEmpty() || !CheckUserRight(Right::Articles, RightBit::Modify, false))
        return {};

    const QString newCode = UpperNoAccents(askNewCode(code).value_or(QString()).trimmed());
    if (newCode.isEmpty())
        return {};

    // Nobody is kept waiting while a message is read: it comes once the company is free again.
    const Uninterrupted quiet;
    const bool changed = guarded([&] {
        const SoleUse alone(database);
        if (!alone)
            throw Error(alone.refusal(OthersConnected));
        database.transaction([&] { rewrite(code, newCode); });
        showInformation(LoadText(CodeChanged));
    });
    return changed ? newCode : QString();
}
