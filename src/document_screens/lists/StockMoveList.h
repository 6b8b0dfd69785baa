#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "screens/lists/ListWindow.h"
#include "screens/windows/RelatedScreens.h"

class TEButtonEdit;
class TECheckBox;
class TEDateEdit;
class TEPickDateList;

/// The stock moves in the order in which they are valued, narrowed by article, depot, period and origin. What
/// the header holds applies whenever the rows are read. Moves change only through their documents.
class TfrmNDLMvtStock : public TfrmNDList, public IStockMoveList {
public:
    static constexpr TextId CaptionText{3464};

    void SetArticleDu(const QString &code) override;
    void SetArticleAu(const QString &code) override;
    bool CanDuplicate() const override { return false; }
    bool KeyDown(QKeyEvent &key) override;

protected:
    struct Settings {
        bool byDepot = true;
        bool withPurchases = true;
        bool showsStockQuantity = true;
    };
    virtual Settings ConfigureMoves() const { return {}; }

    DefaultColumns defaultColumns() const override;
    void BuildActions() override;
    void CreateControls() override;
    void OpenList() override;
    void RowChanged() override;
    void WMDataChanged(const WM_DATACHANGED &message) override;
    QStringList GetPrintParamNames() const override;
    QVariantList GetPrintParamValues() const override;

private:
    void keepDatesInOrder();
    QStringList wantedOrigins() const;
    void openDocument();

    TEButtonEdit *articleFrom_ = nullptr;
    TEButtonEdit *articleTo_ = nullptr;
    TEButtonEdit *depotFrom_ = nullptr; ///< both null unless `byDepot`
    TEButtonEdit *depotTo_ = nullptr;
    TEPickDateList *period_ = nullptr;
    TEDateEdit *from_ = nullptr;
    TEDateEdit *to_ = nullptr;
    TECheckBox *sales_ = nullptr;
    TECheckBox *stock_ = nullptr;
    TECheckBox *purchases_ = nullptr; ///< null unless `withPurchases`
    bool hasMove_ = false;
};

/// The company has one depot.
class TfrmNDLMvtStockVy : public TfrmNDLMvtStock {
public:
    static constexpr int FormId = Screen::listOf(RecordType::StockMove);
    static constexpr int WindowImage = Picture::MouvementStock;
    static constexpr int HelpContext = 1013;

protected:
    Settings ConfigureMoves() const override { return {.byDepot = false, .showsStockQuantity = false}; }
};
