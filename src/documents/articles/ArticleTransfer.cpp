// How articles pass to and from the lines of documents.

#include "documents/articles/Article.h"

#include "business/company/ProductParameters.h"
#include "foundation/company/Database.h"
#include "platform/messages/Prompts.h"

namespace {

constexpr TextId ArticleCreated{11283};
constexpr TextId ArticleExistsAlready{11284};
constexpr TextId CreationReport{11285};

} // namespace

bool TVyArticle::ArticleExists(const QString &key)
{
    TVyTreeArticle found;
    return LoadTreeItem(found, key);
}

bool TVyArticle::LoadTreeItem(TVyTreeArticle &list, const QString &key)
{
    if (key.isEmpty())
        return false;
    const QString select =
        "SELECT arID, arSuiviStk, arUniteVe, arLibCom, arLib, arLibCom2, arLibCom3, arLib2,"
        " arLib3, arPR, arPV, arMarge, arMargeHT, artvID, arTVA, arPVTTC FROM Article WHERE ";
    for (const char *condition : {"arID=?", "arCodeBarre=?"}) {
        Rows row = GetDatabase().query(select + condition, {key});
        if (!row.next())
            continue;
        list << TVyTreeArticleItem{.ObjectType = NavigatorType,
                                   .arID = row.text(0),
                                   .arSuiviStk = row.boolean(1),
                                   .arUniteVe = row.text(2),
                                   .arLibCom = row.text(3),
                                   .arLib = row.text(4),
                                   .arLibCom2 = row.text(5),
                                   .arLibCom3 = row.text(6),
                                   .arLib2 = row.text(7),
                                   .arLib3 = row.text(8),
                                   .arPR = row.money(9),
                                   .arPV = row.money(10),
                                   .arMarge = row.real(11),
                                   .arMargeHT = row.money(12),
                                   .artvID = int(row.integer(13)),
                                   .arTVA = row.real(14),
                                   .arPVTTC = row.money(15)};
        return true;
    }
    return false;
}

bool TVyArticle::CreateFromTree(TVyTreeArticle &list)
{
    TVyTreeArticle items = list;
    TAppErrors report;
    try {
        GetDatabase().transaction([&] {
            for (TVyTreeArticleItem &item : items) {
                if (ArticleExists(item.arID)) {
                    report.AddError(FormatText(ArticleExistsAlready, item.arID), ekWarning);
                    continue;
                }
                const auto article = create<TVyArticle>();
                article->setOption(ooSilent);
                if (!article->createFrom(item))
                    throw Error(article->GetErrors().text());
                report.AddError(FormatText(ArticleCreated, item.arID, article->field("arLib").GetAsString()),
                                ekInformation);
            }
        });
        list = items;
    } catch (const Error &error) {
        report = {{error.message()}};
    }
    if (!report.isEmpty())
        showErrorList(report, {.title = LoadText(CreationReport), .okOnly = true});
    return !report.HasErrors();
}

bool TVyArticle::createFrom(TVyTreeArticleItem &item)
{
    if (!Append())
        return false;
    if (code().isEmpty())
        SetKeyValue(item.arID);
    if (code().isEmpty() && !takeNewCode())
        return false;

    field("arUniteVe").SetAsString(item.arUniteVe);
    field("arLibCom").SetAsString(item.arLibCom);
    field("arLibCom2").SetAsString(item.arLibCom2);
    field("arLibCom3").SetAsString(item.arLibCom3);
    updating([&] {
        field("arPR").SetAsCurrency(item.arPR);
        field("arMarge").SetAsFloat(item.arMarge);
        field("arMargeHT").SetAsCurrency(item.arMargeHT);
        field("arPV").SetAsCurrency(item.arPV);
        if (GetAppParams().isOn("soTVADocArt"))
            field("artvID").SetAsInteger(item.artvID);
    });
    prices_->Recalculate(LineChange::Refresh);

    item.arID = code();
    item.arSuiviStk = tracksStock();
    return Post();
}
