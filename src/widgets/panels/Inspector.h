#pragma once

#include <QPointer>
#include <QTreeWidget>

class Inspector;

void paintSwatch(QPainter &painter, const QRect &cell, const QColor &color);

/// A named value of an inspector, held as a text. This base only shows it; subclasses bring an editor.
/// What the user types is in the row at once, so nothing is left to commit when a dialog is accepted.
class InspectorRow : public QTreeWidgetItem {
public:
    static constexpr int CaptionColumn = 0;
    static constexpr int ValueColumn = 1;
    /// A value that answers this role with a colour is painted as a swatch.
    static constexpr int SwatchRole = Qt::UserRole;

    /// The user changed the value.
    std::function<void()> OnChange;
    bool ReadOnly = false;
    int Tag = 0;

    const QString &Name() const { return name_; }
    QString Caption() const { return text(0); }
    const QString &Text() const { return value_; }
    /// Fires no event.
    void SetText(const QString &value);
    /// As the user would: fires the events when it differs.
    void change(const QString &value);

    Inspector *inspector() const;
    bool isEditable() const;

protected:
    virtual QString displayText() const { return value_; }
    virtual QIcon displayIcon() const { return {}; }
    /// Null for a row without one. The editor calls `change`.
    virtual QWidget *createEditor() { return nullptr; }
    virtual void showInEditor(QWidget & /*editor*/) const {}
    /// A click on the value, a double click on the row, or Space.
    virtual void activate() {}

    QVariant data(int column, int role) const override;

private:
    friend class Inspector;

    QString name_;
    QString value_;
};

/// A heading over other rows.
class InspectorCategory : public InspectorRow {
protected:
    QVariant data(int column, int role) const override;
};

/// Captions on the left, values on the right. The current row shows its editor; Up, Down and Enter move
/// between rows, Tab leaves the inspector.
class Inspector : public QTreeWidget {
    Q_OBJECT
public:
    explicit Inspector(QWidget *parent = nullptr);
    ~Inspector() override;

    /// The user changed a value; it follows the row's own event.
    std::function<void(InspectorRow &row)> OnEdited;
    /// Another row, or none, became the current one.
    std::function<void(InspectorRow *row)> OnChangeNode;

    /// At the end of the inspector, or of `category`. The inspector owns it.
    template <class Row>
    Row &addRow(const QString &name, const QString &caption, InspectorRow *category = nullptr)
    {
        auto *row = new Row;
        adopt(row, name, caption, category);
        return *row;
    }
    InspectorRow &addCategory(const QString &caption, const QIcon &icon = {});
    QList<InspectorRow *> Rows() const;
    /// Null when there is none.
    InspectorRow *RowByName(const QString &name) const;
    InspectorRow *FocusedRow() const { return static_cast<InspectorRow *>(currentItem()); }
    /// That of the current row; null when it has none.
    QWidget *editor() const { return editor_; }

    bool ReadOnly() const { return readOnly_; }
    void SetReadOnly(bool readOnly);
    /// The share of the width that the captions take; a half unless set.
    void setDivider(double share);

protected:
    void currentChanged(const QModelIndex &current, const QModelIndex &previous) override;
    void updateGeometries() override;
    void resizeEvent(QResizeEvent *event) override;
    void drawRow(QPainter *painter, const QStyleOptionViewItem &option,
                 const QModelIndex &index) const override;
    void focusInEvent(QFocusEvent *event) override;
    bool focusNextPrevChild(bool next) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;

private:
    friend class InspectorRow;

    void adopt(InspectorRow *row, const QString &name, const QString &caption, InspectorRow *category);
    void replaceEditor();
    void placeEditor();
    void activateAt(const QMouseEvent &event, bool anywhere);

    QPointer<QWidget> editor_;
    double divider_ = 0.5;
    bool readOnly_ = false;
    bool syncing_ = false; ///< a value is on its way between a row and its editor
    bool leaving_ = false;
};
