#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "main_window/home/Blocks.h"
#include "screens/windows/Navigator.h"

/// A white page with a grid of blocks, in equal columns and equal rows.
///
/// It opens empty. Once it has been seen the blocks are made and loaded in their order, one in each turn of
/// the event loop, so the user never waits for the page; `Refresh` loads them all at once, and nothing else
/// does. A block that fails is told, and stays blank with those after it.
class TfrmNHomePage : public TfrmNavigator {
public:
    static constexpr TextId CaptionText{144};
    static constexpr int WindowImage = Picture::TableauxDeBord;
    static constexpr int HelpContext = 197;

    bool CanPrint() const override { return false; }
    bool CanRefresh() const override { return true; }
    void Refresh() override;
    bool isLoading() const { return next_ < blocks_.size(); }

    virtual QString MoneyFormat() const { return "#,##0.00"; }
    QSize sizeHint() const override;

protected:
    struct BlockPlace {
        int Col = 0;
        int Row = 0;
        bool FullWidth = false;
    };

    /// Calls `addBlock` for each, in the order of loading.
    virtual void RegisterBlocks() {}
    /// Its control gets that name.
    template <class Block>
    void addBlock(const char *name, BlockPlace place)
    {
        const auto make = [this] { return std::make_unique<Block>(this); };
        blocks_.push_back({name, place, make, new QWidget(pnlBody)});
    }

    void CreateControls() override;
    void focusFirst() override { setFocus(); }

private:
    struct THPRegBlock {
        const char *name;
        BlockPlace place;
        std::function<std::unique_ptr<THPBlock>()> make;
        QWidget *cell;
        std::unique_ptr<THPBlock> Block = {}; ///< none before its first loading
    };

    void placeBlocks();
    void loadInTurns();
    /// The next block, or all that remain; all too once the loading has proved slow, and then with progress.
    void loadBlocks(bool all);
    void load(THPRegBlock &entry);

    std::vector<THPRegBlock> blocks_;
    size_t next_ = 0;  ///< the block to load; past the last when none is
    qint64 spent_ = 0; ///< on this loading so far, in milliseconds
};
