#pragma once

// The stored form of passwords. It hides them from a casual reader and is no encryption. A stored form
// may begin or end with a blank and must never be trimmed.

#include <QString>

/// Trims `text` and, for a `width` above 0, fills or cuts it to that. An odd length loses its middle
/// character.
QString ScrambleText(const QString &text, int width = 10);
/// The clear text, trimmed.
QString UnscrambleText(const QString &stored);

/// Five characters of the password and five of the user part.
QString EncodeShortPassword(const QString &password, const QString &userPart);
/// Ten characters of the password; the user part falls outside the stored width.
QString EncodeLongPassword(const QString &password, const QString &userPart);

// The rest of the interface, which nothing in the program calls.

/// The clear text with its fillers.
QString DecodePassword(const QString &stored);
