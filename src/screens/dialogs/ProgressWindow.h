#pragma once

// The one progress window. Work reaches it through `ProgressScope`, which also serves where there is no
// screen.

#include "platform/messages/Broadcast.h"
#include "platform/messages/Prompts.h"

/// Shows or updates it, and lets it paint and hear its Cancel button a few times a second. With
/// `disableOthers` no other window takes input meanwhile. False from a cancel until it is hidden. In an
/// `Uninterrupted` period the screens are not painted.
bool ShowProgress(const Progress &progress, bool disableOthers = true);
void HideProgress();

// The rest of the interface, which nothing in the program calls.

/// It answers `WM_SHOWSTATUS` and `WM_SHOWPOSITION`. None while it is hidden.
WindowId GetProgressHandle();
