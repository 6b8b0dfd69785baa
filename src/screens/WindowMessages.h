#pragma once

// What windows tell each other and the main window, beside the messages of platform/messages/Broadcast.h.

#include "foundation/options/ScreenSettings.h"
#include "platform/messages/Broadcast.h"

/// What a window picks for another one.
struct TFormSelect {
    QVariantList Values; ///< the keys; never empty when it is received
};

// To all windows

struct WM_NAVIGATORSELECT {
    WindowId picker = WindowId::None;
    TFormSelect selection;
};

struct WM_NAVIGATORCLOSED {
    WindowId window = WindowId::None;
};

/// Follows the `WM_DATACHANGED` of a record's first save.
struct RecordAdded {
    QString table;
    QVariant key;
};

/// Comes before the `WM_DATACHANGED` of a deletion.
struct RecordsDeleted {
    WindowId sender = WindowId::None;
    int formId = 0;
    QVariantList keys;
};

struct WM_RELOADLISTSETTINGS {
    int listId = 0;
};

struct WM_SAVELAYOUT {
    WindowId window = WindowId::None;
    int listId = 0;
};

/// The active window prints.
struct WM_PRINTACTIVE {};
/// The active window publishes its actions again.
struct WM_UPDATEFORMACTIONS {};
/// The side bar has come or gone.
struct WM_NAVBARCHANGED {};

// To the main window

struct WM_SHOWFORMACTIONS {
    TNavigatorFormActions actions; ///< they live at least until the next of these two messages
};
struct WM_CLEARFORMACTIONS {};

struct WM_CLOSEWINDOWS {
    WindowId except = WindowId::None;
    bool noneLeft = false; ///< the answer
};

/// Comes before one of the two is opened.
struct CompanyRestored {
    QString chosen; ///< the company file that opens at the next start
    QString other;  ///< the one of that name that is put aside; empty when there is none
};

struct WM_SHOWUSER {
    QString text;
};
