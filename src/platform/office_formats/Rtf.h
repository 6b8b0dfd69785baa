#pragma once

// RTF, the stored form of descriptions and notes. The reader skips what it doesn't know without losing the
// text, and takes time and memory in proportion to its input however damaged that is. Nothing here throws,
// needs a window or keeps state.

#include "platform/office_formats/RichText.h"

/// True when `text`, blanks aside, begins with "{\rtf" in any case.
bool IsRtfText(const QString &text);

/// The text of `rtf`, its lines joined by CR LF. What is not RTF is taken as plain text.
QString RtfToPlainText(const QString &rtf);

/// `text` as RTF, all of it in one font. The result ends with its closing brace.
QString PlainTextToRtf(const QString &text, const QString &fontName, int fontSize);

/// What is not RTF is taken as plain text without a style.
RichText readRtf(const QString &rtf);

/// The same for the bytes of a file or of the clipboard, which are in the code page that the RTF states.
RichText readRtfBytes(const QByteArray &rtf);

/// The result is pure ASCII, and `readRtf` gives the same text back.
QString writeRtf(const RichText &text);
