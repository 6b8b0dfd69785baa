#pragma once

#include <QWidget>

class QGridLayout;

/// The criteria of one tab, row under row, their captions and edits lined up.
class CriteriaPanel : public QWidget {
public:
    explicit CriteriaPanel(QWidget *parent = nullptr);

    void addSeparator(const QString &caption);
    /// Over the whole width.
    void addWide(QWidget *control);
    /// Above all groups; it takes no room while it is hidden.
    void addOnTop(QWidget *control);
    /// Begins a row; `beside` takes the rest of it.
    void addLeft(const QString &caption, QWidget *control, QWidget *beside = nullptr);
    /// In the row of the last `addLeft`.
    void addRight(const QString &caption, QWidget *control);
    /// A row whose control takes all the room beside its caption.
    void addLong(const QString &caption, QWidget *control);
    /// A row of two controls that bear their own captions.
    void addPair(QWidget *left, QWidget *right);

private:
    void place(const QString &caption, QWidget *control, int column, int span = 1);
    void chain(QWidget *control);

    QGridLayout *grid_;
    QWidget *last_ = nullptr;
    int row_ = -1;
};
