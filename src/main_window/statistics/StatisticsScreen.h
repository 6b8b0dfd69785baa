#pragma once

#include "documents/statistics/Statistics.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "main_window/statistics/EnquiryWindow.h"
#include "screens/windows/RelatedScreens.h"

class ChartPage;
class FiguresPage;
class RowList;
class RowNode;
class TEButtonEdit;
class TEdxTreeList;
class TELabel;
class TEPageControl;
class TESpinEdit;

/// The user chooses a statistic and its criteria on the first page, and sees its figures and its chart on the
/// others. Those never show another statistic, or other criteria, than the first page does. Each category
/// remembers its own ranges.
class TfrmNStats : public EnquiryWindow, public IStatisticsScreen {
public:
    static constexpr int FormId = Screen::Statistics;
    static constexpr int RightsType = Right::Statistics;
    static constexpr TextId CaptionText{3066};
    static constexpr int WindowImage = Picture::Stat;
    static constexpr int HelpContext = 1313;

    TfrmNStats();
    ~TfrmNStats() override;

    /// Goes to its first statistic, on the first page.
    void SelectCategory(const QString &caption) override;
    void SetCodeFrom(const QString &code) override;
    void SetCodeTo(const QString &code) override;
    void SetFamilyFrom(const QString &family) override;
    void SetFamilyTo(const QString &family) override;

    bool KeyDown(QKeyEvent &key) override;

    /// It prints the chart, and no list.
    int GetPrintFormId() const override { return Screen::None; }
    bool CanPrint() const override { return userMay(RightBit::Print); }
    bool Print(bool force) override;

protected:
    void BuildActions() override;
    void CreateControls() override;
    void focusFirst() override;
    bool IsWatchedType(int type) const override;
    void followData() override;
    void periodChanged() override { modified_ = true; }

private:
    Form::Item selectionPage();
    void FillTree();
    void linkRange(TEButtonEdit &from, TEButtonEdit &to);
    void nodeChanged(RowNode *former, RowNode *node);
    void enterCategory(StatCategory category);
    void showControlsOfChoice();
    StatRanges typedRanges() const;
    bool isOnSelectionPage() const;
    void RunStatistic();

    std::unique_ptr<RowList> tree_;
    const TStatItem *chosen_ = nullptr; ///< null while a category has the focus
    std::optional<StatCategory> category_;
    QMap<StatCategory, StatRanges> rememberedRanges_;
    TEButtonEdit *followingEdit_ =
        nullptr;           ///< the end of a range that repeats what is being typed as its start
    bool modified_ = true; ///< the criteria or the data, since the last run

    TEPageControl *pacForm = nullptr;
    TEdxTreeList *ttlStats = nullptr;
    TELabel *lblStatDesc = nullptr;
    TESpinEdit *spnTopRecords = nullptr;
    QWidget *grpSelect = nullptr;
    TEButtonEdit *edtCodeDu = nullptr;
    TEButtonEdit *edtCodeAu = nullptr;
    TEButtonEdit *edtFamDu = nullptr;
    TEButtonEdit *edtFamAu = nullptr;
    FiguresPage *figures_ = nullptr;
    ChartPage *chart_ = nullptr;
};
