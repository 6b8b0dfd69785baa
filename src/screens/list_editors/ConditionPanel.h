#pragma once

#include <QWidget>

class QAction;
class SearchValueEdit;
class TEImageEdit;
class TELabel;
class TFilterPredicate;

/// The details of one condition or group of a filter. Each control writes only what it stands for, and only
/// when the user changes it, so showing a predicate never alters it.
class ConditionPanel : public QWidget {
public:
    ConditionPanel(QAction &changeField, bool readOnly, QWidget *parent);

    /// The predicate has been changed here.
    std::function<void()> OnChange;

    /// Null shows nothing. Call it with another before that one ends. What was being typed is dropped.
    void showPredicate(TFilterPredicate *predicate);
    /// Writes what is being typed. False for a date that is none: the user is told, and it becomes today.
    bool commit();

private:
    struct Value {
        SearchValueEdit *edit;
        bool typed = false;
    };

    void listen();
    void listenTo(Value &value);
    void showCondition();
    bool commit(Value &value);
    void change(const std::function<void()> &write);

    const bool readOnly_;
    TFilterPredicate *predicate_ = nullptr;
    bool showing_ = false;
    bool takesDates_ = false;

    TELabel *lblCondition = nullptr;
    TEImageEdit *cboBooleanOperator = nullptr;
    TEImageEdit *cboNegation = nullptr;
    QWidget *comparison_ = nullptr; ///< all that a group doesn't have
    TELabel *lblFieldName = nullptr;
    TEImageEdit *cboOperator = nullptr;
    TELabel *lblBetweenAnd = nullptr;
    Value first_;
    Value second_;
};
