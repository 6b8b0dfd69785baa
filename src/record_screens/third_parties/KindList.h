#pragma once

#include "screens/lists/ListWindow.h"

/// A list whose table holds several kinds of record, told apart by a type column. Each kind has a filter tab,
/// a record form and a report of its own; a new record's kind is asked for.
class KindList : public TfrmNDList {
public:
    /// That of the tab's kind, else of the current row's, else of the first.
    int GetRecordFormId() const override;
    int GetPrintFormId() const override;

protected:
    struct Kind {
        QString typeCode;
        int formId; ///< also the number of its report
        TextId tab;
    };
    struct Kinds {
        QString typeColumn; ///< must be among the hidden default columns
        QList<Kind> kinds;  ///< in the order of the column's values; the filter ids count them from 1
        TextId question;
        int reportOfAll;
    };
    virtual const Kinds &kinds() const = 0;

    /// Null for a code that no kind has.
    const Kind *kindOf(const QString &typeCode) const;
    const Kind *kindOfRow() const;
    /// Null on a tab that mixes them.
    const Kind *kindOfTab() const;

    void InitData() override;
    bool DoAppend() override;
    void WMDataChanged(const WM_DATACHANGED &message) override;
};
