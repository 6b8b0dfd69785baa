#pragma once

#include <QListWidget>

/// A list of texts, each with a check box and a number of the caller's. Space and a click on the box turn it;
/// a click on the text only selects. An index outside the list throws.
class TECheckListBox : public QListWidget {
    Q_OBJECT
public:
    explicit TECheckListBox(QWidget *parent = nullptr);

    /// The user's turn leads from unchecked through grey to checked.
    bool AllowGrayed = false;
    /// After the user has turned a check.
    std::function<void(int index)> OnClickCheck;

    /// Gives its index.
    int AddItem(const QString &text, int data = 0);
    Qt::CheckState GetState(int index) const;
    void SetState(int index, Qt::CheckState state);
    bool IsChecked(int index) const { return GetState(index) == Qt::Checked; }
    void SetChecked(int index, bool checked) { SetState(index, checked ? Qt::Checked : Qt::Unchecked); }
    bool GetItemEnabled(int index) const;
    int GetItemData(int index) const;
    void SetItemData(int index, int value);

    bool Flat() const { return frameShadow() == Plain; }
    void SetFlat(bool flat) { setFrameShadow(flat ? Plain : Sunken); }

protected:
    void rowsInserted(const QModelIndex &parent, int first, int last) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;

private:
    QListWidgetItem &itemOf(int index) const;
    void toggle(int index);
    void toggleAt(const QMouseEvent &event);
};
