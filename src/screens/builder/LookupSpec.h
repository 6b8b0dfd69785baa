#pragma once

#include <QString>

#include <functional>

class QObject;

enum class LookupPurpose { Pick, OpenRecord };

/// Where a look-up control finds its records, and what it does with a picked key.
///
/// The key goes into `targetField`. Unless `refreshAfterPick`, an edit with a `table` then shows that
/// record's `displayColumn`, and so does the field that it is linked to. A drop-down always holds the key.
struct LookupSpec {
    int listId = -1; ///< the record form; its list is the picker
    QString table;
    QString keyColumn;
    QString displayColumn;
    QString targetField; ///< empty in a navigator: the control's own field
    bool refreshAfterPick = false;
    int filterId = -1; ///< the tab on which the picker opens
    int callerData = -1;
    bool listOnly = false; ///< no button that opens the record
    bool allowNew = true;  ///< a drop-down offers to make a record
    /// An answer above 0 replaces `listId`.
    std::function<int(QObject *control, LookupPurpose purpose)> onGetListId;
};
