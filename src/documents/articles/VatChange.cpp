#include "documents/articles/VatChange.h"

#include "business/company/ProductParameters.h"
#include "documents/articles/Article.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QScopeGuard>

namespace {

constexpr TextId Recomputing{11182};
constexpr TextId Locking{11183};
constexpr TextId ArticleIsLocked{13037};
constexpr TextId Unlocking{13038};

/// Only its prices change, so what else is wrong with it (a lost picture, a bar code that another article has
/// too) must not keep the company at its old rates.
class RepricedArticle : public TVyArticle {
public:
    using TVyArticle::TVyArticle;

protected:
    bool DoValidate() override { return true; }
};

QStringList articlesWith(TAppDatabase &database, const QString &vatCodes)
{
    QStringList numbers;
    for (const QString &code :
         (vatCodes.isEmpty() ? TAppParamsVy::GetVatCodeList() : vatCodes).split(';', Qt::SkipEmptyParts))
        numbers << QString::number(code.toInt());
    QStringList articles;
    for (const QVariantList &row :
         database.rows("SELECT arID FROM Article WHERE artvID IN (" + numbers.join(',') + ") ORDER BY arID"))
        articles << valueAs<QString>(row[0]);
    return articles;
}

bool lockAll(TAppDatabase &database, const QStringList &articles, const QString &group)
{
    auto refused = articles.end();
    // One transaction, or each lock would wait for the disk.
    database.transaction([&] {
        refused = std::ranges::find_if_not(articles, [&](const QString &code) {
            return database.Lock(TAppDatabase::BuildLockID("Article", {code}), {.group = group});
        });
    });
    if (refused != articles.end())
        showError(FormatText(ArticleIsLocked, *refused));
    return refused == articles.end();
}

bool reprice(TVyArticle &article, const QString &code)
{
    article.SetKeyValue(code);
    if (article.Refresh() && article.Edit()) {
        article.Prix().followVatRate();
        if (article.Post())
            return true;
    }
    article.GetErrors().AddError(
        Format(tr("Les prix de l'article %s n'ont pas pu être recalculés ; rien n'a été modifié."), code));
    article.ShowErrors({}, true);
    return false;
}

} // namespace

bool UpdateArticlePricesAfterVATChange(TAppDatabase &database, const QString &vatCodes,
                                       const std::function<bool()> &saveRates)
{
    if (!database.GetConnected())
        return false;
    const ProgressScope progress;
    progress.show({LoadText(Locking)});
    const QStringList articles = articlesWith(database, vatCodes);
    const QString group = TAppDatabase::newLockGroup();
    const auto unlock = qScopeGuard([&] {
        progress.show({LoadText(Unlocking)});
        if (!database.UnlockGroup(group))
            database.ShowLastError();
    });
    if (!lockAll(database, articles, group))
        return false;

    Transaction transaction(database.GetConnection());
    if (saveRates && !saveRates())
        return false;
    const QString working = LoadText(Recomputing);
    const auto article = create<RepricedArticle>();
    // Each is locked already, and read afresh.
    article->SetOptions(article->Options() & ~(ooLockRecord | ooCheckEditCount));
    for (qsizetype done = 0; done < articles.size(); ++done) {
        if (!reprice(*article, articles[done]))
            return false;
        progress.show({working, done + 1, articles.size()});
    }
    transaction.commit();
    return true;
}
