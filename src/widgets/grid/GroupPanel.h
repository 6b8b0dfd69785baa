#pragma once

#include <QWidget>

/// The strip over a grid to which headers are dragged. It shows a tag for each grouping column, which is
/// removed by its cross or by dragging it away, and reordered by dragging it along.
class GroupPanel : public QWidget {
public:
    explicit GroupPanel(QWidget *parent) : QWidget(parent) {}

    QString invitation; ///< shown while there is no tag
    /// `to` is -1 for a tag that is removed.
    std::function<void(int from, int to)> onMove;

    void setCaptions(const QStringList &captions);
    /// The number of tags whose middle lies left of `x`.
    int placeAt(int x) const;
    QRect tagRect(int tag) const;
    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    QRect crossRect(int tag) const;

    QStringList captions_;
    int pressed_ = -1;
};
