#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/RecordForm.h"

class TEcheancesTreeList;
class TEDateEdit;
class TEPickDateList;
class TVyRemiseCSB19;

/// Composes a new remittance from the due dates that the user ticks. Once saved, it only shows them.
class TfrmNDFRemiseCSB19 : public TfrmNDForm {
public:
    static constexpr int FormId = RecordType::Remittance;
    static constexpr int RightsType = Right::Remittances;
    static constexpr int WindowImage = Picture::RemiseBanque;
    static constexpr TextId CaptionText{12192};

    TfrmNDFRemiseCSB19();
    ~TfrmNDFRemiseCSB19() override;

    bool LoadData() override;
    void Refresh() override;
    void NotifyDataChanged() override;
    QSize sizeHint() const override;

protected:
    void BuildActions() override;
    void CreateControls() override;
    bool DoAppend() override;
    bool DoPost() override;
    void WMDataChanged(const WM_DATACHANGED &message) override;

private:
    TVyRemiseCSB19 &remittance() const;
    bool isComposing() const { return state() == osInsert; }
    QMenu &selectionMenu();
    void showCandidates();
    void showSaved();
    void showTotal();
    void generate();
    void saveAndGenerate();

    std::unique_ptr<TEcheancesTreeList> dueDates_;
    TEPickDateList *period_ = nullptr;
    TEDateEdit *daeDateDu = nullptr;
    TEDateEdit *daeDateAu = nullptr;
    bool generateAfterSave_ = false;
    bool written_ = false; ///< its file, so that a further one is a copy
};
