#pragma once

// What the quick search and the two find dialogs share: a column as they see it, and the edit for its values.

#include "business/ControlBinding.h"
#include "foundation/lists/DefinitionRules.h"
#include "foundation/lists/PathColumns.h"

#include <QWidget>

class TECurrencyEdit;
class TEDateEdit;
class TEEdit;
class TEImageEdit;
class TListColumn;

struct SearchField {
    struct Choice {
        QString value;
        QString description;
        int picture = -1;
    };

    /// Named by its path. `Binary` when the dictionary doesn't know it or keeps it secret.
    static SearchField of(const QString &path);
    static SearchField of(const TListColumn &column);

    QString name;
    QString caption;
    ValueKind kind = ValueKind::Binary; ///< which can't be searched
    QList<Choice> choices = {};         ///< of a closed list
    bool offersBlank = true;            ///< before those choices
    NumberFormat format = {};
    QList<TFilterOperator> operators = {}; ///< that a find dialog offers
    TFilterOperator usualOperator = foNone;
};

/// Shows the edit that suits a field, which also has its `objectName` and takes its focus.
class SearchValueEdit : public QWidget {
public:
    explicit SearchValueEdit(const QString &name, QWidget *parent = nullptr);

    /// Also when the program changes the value, but not in `setField`.
    std::function<void()> OnChange;
    std::function<void()> OnExit;

    /// Empties the edit. It is disabled for a field whose values are neither typed nor chosen.
    void setField(const SearchField &field);
    QWidget &editor() const { return *editor_; }
    /// Null unless the edit is one for free text.
    TEEdit *textEdit() const;

    /// Null for a blank text, date or choice. Asking never disturbs the typing.
    QVariant value() const;
    void setValue(const QVariant &value);

private:
    void fillChoices(const SearchField &field);

    const QString name_;
    TEEdit *const text_;
    TECurrencyEdit *const number_;
    TEDateEdit *const date_;
    TEImageEdit *const choice_;
    QWidget *editor_ = nullptr;
    bool settingField_ = false;
};
