#pragma once

// The registry of screens, the one function that opens them, and what the main frame needs to host them.

#include "screens/windows/Navigator.h"

class QMdiArea;

/// Of two classes with one `FormId`, the later registration is found.
void RegisterNavigatorClass(const NavigatorClass &type);
template <class... Screens>
void RegisterNavigatorClass()
{
    (RegisterNavigatorClass(classOf<Screens>()), ...);
}
/// Null when there is none.
const NavigatorClass *FindNavigatorClass(int formId);
const QList<const NavigatorClass *> &GetNavigatorClassList();

/// Opens a screen after testing the user's rights, or reuses its window while the option `RealMDI` is off.
///
/// Null when it didn't open or didn't go to the key, of which the user knows the reason; also after
/// `showModal`. Nothing is thrown. The window ends by itself, so keep its `Handle` or a `QPointer`.
TfrmNavigator *OpenNavigator(int formId, const OpenRequest &request = {});
/// The same, for a caller who goes on with a known kind of window.
template <class Window>
Window *OpenNavigator(int formId, const OpenRequest &request = {})
{
    return dynamic_cast<Window *>(OpenNavigator(formId, request));
}

/// A negative `formId` or `tag` matches any.
TfrmNavigator *FindOpenNavigator(const NavigatorClass &type, int formId, int tag);

// Hosting. The main frame gives its area, makes its `Mailbox` the main one, and answers the messages that
// screens/WindowMessages.h and platform/messages/Broadcast.h address to it.

/// Navigators become children of `area` from now on; without one each is a window of its own.
void setNavigatorArea(QMdiArea *area);
QMdiArea *navigatorArea();
/// Those that aren't modal, oldest first.
QList<TfrmNavigator *> childNavigators();
/// The child in front, also while a dialog or another program has the focus; null when there is none.
TfrmNavigator *activeNavigator();
/// Makes the child in front the active navigator. It is called by whatever may have changed that.
void followActiveNavigator();
/// Closes and ends the children, newest first, until one refuses. True when none is left but `except`, which
/// must be given when the call comes from a child's own command.
bool closeNavigators(WindowId except = WindowId::None);

// The main window's commands; without an active child they do nothing and give false.

void FindInActiveNavigator();
void FindNextInActiveNavigator();
void RefreshActiveNavigator();
void ShowActiveNavigatorProperties();
bool ActiveNavigatorCanFind();
bool ActiveNavigatorCanFindNext();
bool ActiveNavigatorCanRefresh();
bool ActiveNavigatorCanShowProperties();
bool ActiveNavigatorIsList();
bool ActiveListShowsGroupPanel();
void SetActiveListGroupPanel(bool show);

// The rest of the interface, which nothing in the program calls.

void UnregisterNavigatorClass(const NavigatorClass &type);
