#pragma once

// Opening print screens by number. Nothing here throws: the user is told why a screen didn't open.

#include "screens/windows/Navigator.h"

/// The screen id of print screen `number`; an id stays as it is.
constexpr int printFormId(int number)
{
    constexpr int PrintBits = 0x7000;
    return (number & PrintBits) == PrintBits ? number : Screen::recordOf(number) | PrintBits;
}

/// Presets the criteria that `names` name; one empty name stands for the screen's key range. An open screen
/// with that tag (any, when it is negative) is reused, and then holds these values and no others.
///
/// Null when it didn't open, and after a modal one has closed. A hidden one is the caller's to delete.
TfrmNavigator *OpenPrintScreen(int number, TPrintMode mode, const QStringList &names,
                               const QVariantList &values, int tag = -1, bool modal = false,
                               bool hidden = false);

// Both tell whether it opened.
bool ShowPrintScreenWithProperties(int number, TPrintMode mode, const QStringList &names,
                                   const QVariantList &values, int tag = -1, bool modal = false);
bool ShowPrintScreen(int number, int tag = -1, bool modal = false);

/// Hands the report to the mail program without showing its screen.
void MailPrintScreen(int number, const QStringList &names, const QVariantList &values,
                     const QString &recipient, int tag = -1, bool modal = false);

// The rest of the interface, which nothing in the program calls.

/// For the names of category folders.
QString JoinTextPath(TextId folder, TextId subFolder);
