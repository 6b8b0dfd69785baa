#pragma once

#include "business/RecordTypes.h"
#include "business/objects/MasterDetailObject.h"
#include "documents/arithmetic/PricesAndRates.h"
#include "documents/articles/SupplierTariffs.h"
#include "foundation/installation/NumberedTexts.h"

class TVyArticle;

/// An article on its way between the catalogue and a document line, named after its columns.
struct TVyTreeArticleItem {
    int ObjectType = -1; ///< `TVyArticle::NavigatorType` for an article
    QString arID = {};
    bool arSuiviStk = false;
    QString arUniteVe = {};
    QString arLibCom = {};
    QString arLib = {};
    QString arLibCom2 = {};
    QString arLibCom3 = {};
    QString arLib2 = {};
    QString arLib3 = {};
    Currency arPR = {};
    Currency arPV = {};
    double arMarge = 0;
    Currency arMargeHT = {};
    int artvID = 0;
    double arTVA = 0;
    Currency arPVTTC = {};
};
using TVyTreeArticle = QList<TVyTreeArticleItem>;

/// The price object on the fields of an article.
class TVyPrixArticle : public TVyPrix {
public:
    explicit TVyPrixArticle(TVyArticle &article);

    /// Brings the article's prices in line with the one that was edited; nothing when it can't be edited.
    void Recalculate(LineChange change);
    /// After its VAT code or that code's rate has changed; the company says which price stays.
    void followVatRate();
    /// After the company's decimals have changed.
    void Refresh();

    void LoadValues() override;
    void StoreValues() override;
    void ValueChanged(LineChange change) override;

protected:
    void AfterRecalc(LineChange change) override;

private:
    TVyArticle &article_;
};

/// An article with its supplier tariffs, and its minimum stock and location in the main depot (the fields
/// `sdStkMini` and `sdloID`). All of it is saved in one transaction, with the entry for the web shop.
///
/// Prices, margins and their counter-values (`arPRF`, `arPVF`, `arPVTTCF`) follow each other as they are
/// edited, and so does a long label that only repeats the short one. The stock figures belong to the stock
/// engine: a save never writes older ones over them, and a copy starts without any. An article on a sales or
/// stock document can't be deleted; one that was only purchased can, and its moves stay as history. The next
/// automatic codes pass over its.
class TVyArticle : public TAppObjDBMD {
public:
    static constexpr int NavigatorType = RecordType::Article;

    using TAppObjDBMD::TAppObjDBMD;

    QString code() const { return field("arID").GetAsString(); }
    TVyPrixArticle &Prix() const { return *prices_; }
    TVyTreeListFrn &Tariffs() const;
    /// Null when the article has no such tariff.
    TVyNodeFrn *GetSupplierRow(SupplierChoice choice) const { return Tariffs().choose(choice); }

    // `key` is a code or else a bar code. Both throw when the table can't be read.
    static bool ArticleExists(const QString &key);
    /// Adds the article to `list`; false when there is none.
    static bool LoadTreeItem(TVyTreeArticle &list, const QString &key);

    /// Creates an article from each item whose code doesn't exist yet, and shows a report. All or none: only
    /// after true do the items bear the code and the stock tracking of their new articles.
    static bool CreateFromTree(TVyTreeArticle &list);

protected:
    void BindTable() override;
    void DeclareFields() override;
    void DeclareDetails() override;
    void DeclareLineColumns(TTreeListCom &) override;

    bool DoLoad() override;
    bool AfterLoadDetails() override;
    bool SetDefaultValues() override;
    bool InitNewRecord() override;
    void DoAssignTo(TAppObjData &destination) override;

    void DoStateChange() override;
    void DoFieldChange(TAppObjField *changed) override;
    void DoCalcFields() override;
    void DoChangeNode(TTreeListCom &, TNodeCom *, TNodeCom *) override;

    bool DoValidate() override;
    bool DoWrite() override;
    bool CanWrite() override;
    void CollectLineValues(TTreeListCom &, TNodeCom &node) override;

    bool DoDelete() override;
    bool CanDeleteDetails() override;
    void BeforeDeleteDetails() override;

private:
    friend class TVyPrixArticle;

    bool tracksStock() const { return field("arSuiviStk").GetAsBoolean(); }
    bool takeNewCode();
    bool createFrom(TVyTreeArticleItem &item);
    void protectFields();

    bool followPrices(const TAppObjField &changed);
    bool followLabels(const TAppObjField &changed);
    void followFamily(TAppObjField &family);

    void checkPicture();
    void checkBarCode();
    bool writeStock();
    bool logSaveForWebShop();
    bool logForWebShop(int kind, const QString &id, const QString &action, const QString &label = {});

    std::unique_ptr<TVyPrixArticle> prices_;
    QSet<const TAppObjField *> typedLabels_; ///< the long ones that were typed in this edit
    bool cascades_ = true;                   ///< false while the object changes its own fields
};
