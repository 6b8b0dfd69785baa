#include "controls/Registration.h"

#include "controls/rich_text/RichEdit.h"
#include "controls/rich_text/Speller.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"

void registerControls()
{
    SetRichEditImageHook([](TERichEdit &edit) {
        edit.ImageIndexes = {.bold = Picture::FormatBold,
                             .color = Picture::FormatFontColor,
                             .font = Picture::FieldChar,
                             .italic = Picture::FormatItalic,
                             .strikeOut = Picture::StrikeOut,
                             .underline = Picture::FormatUnderline,
                             .cut = Picture::EditCut,
                             .copy = Picture::EditCopy,
                             .paste = Picture::EditPaste,
                             .spellCheck = Picture::SpellCheck};
    });
    SetRichEditCreateHook([](TERichEdit &edit) {
        edit.SpellCheck = GetAppVars().SpellCheck;
        if (edit.SpellCheck)
            edit.setSpeller(&GetMainSpeller());
    });
}
