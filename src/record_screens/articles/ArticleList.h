#pragma once

#include "record_screens/reference_tables/ReferenceLists.h"

/// Where the company wishes, dormant articles have a tab of their own and are missing from the first.
class TfrmNDLArticle : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Article);
    static constexpr int RightsType = Right::Articles;
    static constexpr TextId CaptionText{10432};
    static constexpr int WindowImage = Picture::Article;

protected:
    DefaultColumns defaultColumns() const override
    {
        return {.shown = {"arID", "arLib", "arPV", "arUniteVe", "arCodeBarre"}};
    }
    void BuildActions() override;
    void InitData() override;
    void ApplyFilterTab() override;
    void ApplyOptions() override;

private:
    void declareTabs();
    void changeCode();

    bool setsDormantApart_ = false;
};
