#pragma once

#include "foundation/company/UserFieldChanges.h"

#include <QWidget>

class TECurrencyEdit;
class TEdxTreeList;
class TEImageEdit;
class TESpinEdit;
class ValidValuesList;

/// The properties of a user field that depend on its type: it shows the rows of that type and hides the
/// others. Of a stored field only the valid values can be edited, and not those that records hold.
class TPropertyEditor : public QWidget {
public:
    explicit TPropertyEditor(QWidget *parent = nullptr);
    ~TPropertyEditor() override;

    void load(const UserField &field, const QStringList &lockedCodes);
    /// Shows no row.
    void clear();
    /// Puts what its rows hold into `entry`.
    void store(UserFieldEntry &entry);
    /// Whether valid values have been changed since `load`, or one is being typed.
    bool valuesAreTouched() const;
    /// Gives the focus to the limit or the cell that `error` names.
    void goTo(const UserFieldError &error);

private:
    void showRowsOf(TroDicoDataType type);
    void checkRow(int row);

    TESpinEdit *length_ = nullptr;
    TEImageEdit *charCase_ = nullptr;
    TESpinEdit *decimals_ = nullptr;
    TECurrencyEdit *minimum_ = nullptr;
    TECurrencyEdit *maximum_ = nullptr;
    TEdxTreeList *grid_ = nullptr;
    std::unique_ptr<ValidValuesList> values_;
    bool movingFocus_ = false;
};
