#pragma once

#include "platform/office_formats/RichText.h"

class QFont;
class QMimeData;

/// The formatted text on the clipboard, reduced to what can be stored. It may come from any program or page,
/// so it loads nothing. None when there is only plain text, when the mark-up comes out empty, or when it is
/// nested so deeply that reading it would hold the program.
std::optional<RichText> pastedRichText(const QMimeData &source, const QFont &font);

/// The same without its format. Where the other program gives only mark-up, that without its tags.
QString pastedPlainText(const QMimeData &source);
