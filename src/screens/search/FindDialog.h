#pragma once

#include "screens/search/SearchField.h"
#include "screens/windows/Dialog.h"

class TEdxTreeList;

enum class FindStep { First, Prior, Next, Last };

struct FindCriteria {
    QString field; ///< the name of a `SearchField`
    TFilterOperator comparison = foNone;
    QVariant value = nullValue();
    QVariant value2 = nullValue(); ///< the end of a range
    bool operator==(const FindCriteria &) const = default;
};

/// Field, operator and value, and the buttons that step through the matches while it stays open. Enter goes
/// to the first match after a change of the criteria, and to the next one from then on.
class FindDialog : public TfrmDialog {
public:
    static constexpr int HelpContext = 30;

protected:
    /// It opens on `proposed`, as far as the fields allow.
    FindDialog(QList<SearchField> fields, FindCriteria proposed);

    /// Tells the user when it finds nothing.
    virtual void search(const FindCriteria &criteria, FindStep step) = 0;

    void CreateControls() override;
    void showEvent(QShowEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void addStepButtons();
    const SearchField &focusedField() const;
    TFilterOperator focusedOperator() const;
    void fieldChanged();
    void operatorChanged();
    void criteriaChanged();
    void run(FindStep step);

    const QList<SearchField> fields_;
    FindCriteria last_;
    TEdxTreeList *tlsFields = nullptr;
    TEdxTreeList *tlsOperators = nullptr;
    SearchValueEdit *value_ = nullptr;
    SearchValueEdit *value2_ = nullptr;
    TEButton *first_ = nullptr;
    TEButton *next_ = nullptr;
};
