#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "main_window/statistics/EnquiryWindow.h"
#include "screens/windows/RelatedScreens.h"

class TEADODataSet;
class TEButtonEdit;
class TECheckBox;
class TEdxDBGrid;

/// The documents, or their lines, of the customers or suppliers that its filters name, with their totals. It
/// reads again on request and after any change of data, and then stays on its row.
class TfrmNHistoT : public EnquiryWindow, public IHistoryScreen {
public:
    static constexpr int RightsType = Right::ThirdPartyHistory;
    static constexpr int HelpContext = 1312;

    struct Side;

    explicit TfrmNHistoT(const Side &side);
    ~TfrmNHistoT() override;

    void setHistoryFilter(const HistoryFilter &filter) override;
    bool CanRefresh() const override { return true; }
    void Refresh() override;
    int GetPrintFormId() const override;
    bool KeyDown(QKeyEvent &key) override;

protected:
    void BuildActions() override;
    void ApplyOptions() override;
    void CreateControls() override;
    void focusFirst() override;
    void followData() override { Refresh(); }
    QStringList GetPrintParamNames() const override;
    QVariantList GetPrintParamValues() const override;

private:
    Form::Item filterRow(const QString &caption, const QString &name, QString HistoryFilter::*member,
                         const LookupSpec &records);
    Form::Item kindBoxes();
    void createButtons();
    HistoryFilter typedFilter() const;
    void showColumns();
    void keepCurrentRow();
    void openRecord(int formId, const QString &keyField);
    void openDocument();

    const Side &side_;
    std::unique_ptr<TEADODataSet> rows_;
    QHash<QString, QVariant> currentRow_; ///< by field, so that update handlers fetch no page
    bool showsLines_ = false;
    bool wasRead_ = false;
    bool reading_ = false;

    QList<std::pair<QString HistoryFilter::*, TEButtonEdit *>> filters_;
    QMap<int, TECheckBox *> kinds_; ///< by type of document
    TECheckBox *chkDetail = nullptr;
    TEdxDBGrid *dbgHisto = nullptr;
    QList<QWidget *> rowButtons_;
};

class TfrmNHistoC : public TfrmNHistoT {
public:
    static constexpr int FormId = Screen::CustomerHistory;
    static constexpr TextId CaptionText{11230};
    static constexpr int WindowImage = Picture::HistoriqueClients;
    TfrmNHistoC();
};

class TfrmNHistoF : public TfrmNHistoT {
public:
    static constexpr int FormId = Screen::SupplierHistory;
    static constexpr TextId CaptionText{11229};
    static constexpr int WindowImage = Picture::HistoriqueFournisseur;
    TfrmNHistoF();
};

/// For the main window; a screen calls `showHistory`.
void ShowThirdPartyHistory(int formId, const HistoryFilter &filter);
inline void ShowCustomerHistory(const HistoryFilter &filter = {})
{
    ShowThirdPartyHistory(Screen::CustomerHistory, filter);
}
inline void ShowSupplierHistory(const HistoryFilter &filter = {})
{
    ShowThirdPartyHistory(Screen::SupplierHistory, filter);
}
