#pragma once

#include "controls/grids/EditableTreeList.h"

/// The list of a block of the home page: plain rows on white, between bold captions that span them all. The
/// row under the mouse, or else the keyboard's, is underlined; a click or Enter opens it.
class TTreeListDBList : public TEdxTreeList {
public:
    TTreeListDBList();

    /// For the rows that have a key in their `Data`.
    std::function<void(const RowNode &)> OnOpenRow;

    /// Leaves no row, and no column but that of the captions.
    void clear();
    /// It wraps where it doesn't fit.
    void addCaption(const QString &text, int imageIndex = -1);
    /// Once it is filled: each column gets the width of its texts, but for `yielding`, which takes the rest,
    /// and goes where nothing is left.
    void arrange(TreeColumn *yielding);

    /// -1 for none.
    int underlinedLine() const;

protected:
    int lineHeight(int line) const override;
    void paintLine(QPainter &painter, int line, const QRect &rect) override;
    bool keyPressed(QKeyEvent &event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    bool viewportEvent(QEvent *event) override;

private:
    void fitColumns();
    bool isDataLine(int line) const;
    CellFace faceOfCaption(const RowNode &node) const;
    void open(const RowNode *node) const;
    /// Moves the focus off a caption, in that direction if it can.
    void skipCaptions(int direction);
    void setHotLine(int line);

    TreeColumn *captions_ = nullptr;
    TreeColumn *yielding_ = nullptr;
    QList<const TreeColumn *> shownColumns_;
    int hotLine_ = -1;
    bool hasOpened_ = false; ///< at the click that is being handled
};
