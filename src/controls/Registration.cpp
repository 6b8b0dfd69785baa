#include "controls/Registration.h"

#include "controls/pickers/SystemLists.h"
#include "controls/rich_text/RichEdit.h"
#include "controls/rich_text/Speller.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "widgets/markup/Markup.h"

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
    markupSystemIcon() = [](const QString &entry) {
        TESysImageList &list = TESysImageList::shared();
        bool isPosition = false;
        const int position = entry.toInt(&isPosition);
        return list.icon(isPosition ? position : GetSysImageIndex(list, entry));
    };
}
