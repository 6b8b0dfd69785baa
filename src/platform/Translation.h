#pragma once

// Captions in the code are French. Their Spanish comes from the language library beside the program, where
// a caption has one translation whichever class shows it.

#include <QString>

/// For code outside a `QObject`; the same as its `tr`.
QString tr(const char *caption);

/// Opens the language library, whose files then lie under ":/texts/". False when it is missing.
bool openTextLibrary();

/// Makes `tr` and Qt's own dialogs speak Spanish. Called once, when the application object exists.
void installTranslations();

/// While it is off, captions stay as they are written. It is on at first.
void setCaptionsTranslated(bool translated);
bool captionsAreTranslated();
