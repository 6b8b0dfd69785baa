#pragma once

// The one-byte code pages that stored files and banks ask for.

#include <QString>

enum class CodePage { Windows1252, Dos850 };

/// Every byte has a character, so decoding and encoding again gives the same bytes.
QString decode(QByteArrayView bytes, CodePage page);

/// One byte for each character, once letters and accents that stand apart are one. A character that the page
/// lacks loses its accent, or else becomes "?".
QByteArray encode(QStringView text, CodePage page);

bool isUtf8(QByteArrayView bytes);

/// Text of unknown origin: UTF-8, with or without its mark, when it is that; else Windows-1252.
QString decodeText(QByteArrayView bytes);
