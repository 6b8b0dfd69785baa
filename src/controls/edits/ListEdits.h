#pragma once

#include "controls/DataControl.h"
#include "foundation/dictionary/DictionaryTypes.h"
#include "widgets/editing/EditButtons.h"
#include "widgets/editing/Refusals.h"

#include <QComboBox>

/// Stores one value of a list and shows its description and picture.
///
/// The value doesn't depend on the items: one that isn't in the list is kept and shows nothing, and shows
/// as soon as its item is added. F4, Alt+Down, Space and a click open the list; letters search in it, and
/// those that find nothing are refused.
class TEImageEdit : public DataControl<QComboBox>, public IEListControl, public JudgedEntry {
    Q_OBJECT
public:
    explicit TEImageEdit(QWidget *parent = nullptr);

    const QString &Value() const { return value_; }
    QVariant GetValue() override { return value_; }
    void SetValue(const QVariant &value) override;
    bool ChangeCommitsValue() const override { return true; }
    /// -1 when the value is no integer.
    int ValueInt() const;
    void SetValueInt(int value) { SetValue(QString::number(value)); }
    /// That of the value; while the list is open, that of the highlighted item.
    QString Description() const;

    /// -1 when the value isn't in the list.
    int GetItemIndex() const { return currentIndex(); }
    /// An index that isn't there empties the value and keeps the items.
    void SetItemIndex(int index) { SetValue(itemData(index)); }
    QStringList Values() const;
    QStringList Descriptions() const;

    void AddItem(const QString &value, const QString &description, int imageIndex = -1) override;
    /// Gives the item's position.
    int AddIntItem(int value, const QString &description, int imageIndex = -1);
    void ClearItems() override;
    /// Empties the value too.
    void Clear();
    /// The shared pictures unless set.
    void SetImages(ImageSource images) override;
    void SetItems(const QString &values, const QString &descriptions, ImageSource images,
                  const QString &imageIndexes) override;

    /// For a list of numbers, which says by itself what a typed text means: a value, also one that isn't in
    /// the list and is refused, or nothing, and the text is searched.
    std::function<std::optional<int>(const QString &typed)> valueOfTyped;

    /// In pixels; 0 leaves it to the descriptions. The list is never narrower than the edit.
    int DropDownWidth = 0;

    bool refusesEntry() override;

    bool isDroppedDown() const;
    void showPopup() override;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

    // The rest of the interface, which nothing in the program calls.

    /// Without it the closed edit shows the picture alone. The list always shows both.
    void SetShowDescription(bool show);
    /// Where picture and description stand in the closed edit.
    void SetAlignment(TAlignment alignment);
    /// Long descriptions wrap in the list instead of widening it.
    void SetMultiLineText(bool multiLine);

signals:
    void valueChanged(const QString &value);
    /// The user chose an item in the open list, so the value is complete. A letter typed into the closed one
    /// may be the first of several.
    void picked();

protected:
    EditButtons &buttons() { return *buttons_; }
    virtual void buttonClicked(int /*index*/) { showPopup(); }
    /// The user chose an item, maybe the current one.
    virtual void pick(const QString &value) { SetValue(value); }
    void settle() override { refusesEntry(); }

    bool eventFilter(QObject *watched, QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    class ItemList;

    QIcon picture(int index) const;
    bool searches(const QKeyEvent &key) const;
    void chooseTyped(const QString &key);

    ItemList *list_;
    QString value_;
    QString valueBefore_; ///< the typing
    ImageSource images_;
    EditButtons *buttons_;
    Qt::Alignment alignment_ = Qt::AlignLeft;
    bool showsDescription_ = true;
    bool turning_ = false; ///< a key or the wheel is changing the closed list
};

/// A value list that code drives by the positions of its items.
class TEComboBox : public TEImageEdit {
    Q_OBJECT
public:
    explicit TEComboBox(QWidget *parent = nullptr);
};

/// The value of the item that asks for a new record. It never becomes the value of a `TEListEdit`.
inline constexpr char NewValueMarker[] = "§!New$£";

/// The value list of a look-up. It is Null when empty, and drops down when Tab or Enter leads into it.
///
/// Its last button is the one that drops the list down; further buttons are inserted before it. However the
/// list is opened, the handler hears a click of that button first, and can fill it then.
class TEListEdit : public TEImageEdit, public IEButtonControl {
    Q_OBJECT
public:
    using TEImageEdit::TEImageEdit;

    ButtonClickEvent OnButtonClick;
    NotifyEvent OnValueNew;

    QVariant GetValue() override;
    void SetValue(const QVariant &value) override;

    bool HasListButton() const override { return true; }
    EditButtons &GetButtons() override { return buttons(); }
    QString GetText() const override { return Value(); }
    void SetText(const QString &text) override { SetValue(text); }
    void SetOnButtonClick(ButtonClickEvent handler) override { OnButtonClick = std::move(handler); }
    void SetOnValueNew(NotifyEvent handler) override { OnValueNew = std::move(handler); }

    void showPopup() override;

protected:
    void buttonClicked(int index) override;
    bool eventFilter(QObject *watched, QEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
};
