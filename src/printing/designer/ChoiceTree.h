#pragma once

#include <QWidget>

class QLineEdit;
class QMimeData;
class QTreeWidget;

struct TreeChoice;
using TreeChoices = std::vector<TreeChoice>;

struct TreeChoice {
    QString caption;
    QStringList value; ///< none: it is a heading
    QString picture;   ///< its name in the picture library
    TreeChoices children;
    bool isOpen = false; ///< at first

    bool operator==(const TreeChoice &) const = default;
};

/// Things to pick or drag, under headings, with an edit that narrows them to what is typed.
class ChoiceTree : public QWidget {
public:
    /// The tree gets the name, and the edit the same followed by "Search".
    explicit ChoiceTree(const QString &name);

    std::function<void(const QStringList &value)> OnClick;
    /// A double click or Enter.
    std::function<void(const QStringList &value)> OnChoose;

    QTreeWidget &tree() const { return *tree_; }
    /// Headings stay open or closed as they were.
    void setChoices(const TreeChoices &choices);
    QList<QStringList> selectedValues() const;

    /// What is dragged out of such a tree; empty for anything else.
    static QStringList draggedValue(const QMimeData &data);

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    void narrow();

    QLineEdit *search_;
    QTreeWidget *tree_;
    TreeChoices choices_;
};
