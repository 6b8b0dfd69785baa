#include "controls/edits/FolderDialog.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "platform/messages/Prompts.h"

namespace {
constexpr TextId ChooseFolder{5137};
}

TEBrowseForFolder::TEBrowseForFolder() : Title(LoadText(ChooseFolder)) {}

void TEBrowseForFolder::SetDirectory(const QString &directory)
{
    const QString path = withForwardSlashes(directory);
    const bool keepsEnd = path == "/" || path.mid(1, 2) == ":/";
    directory_ = path.endsWith('/') && !keepsEnd ? directory.chopped(1) : directory;
}

bool TEBrowseForFolder::Execute()
{
    const QString chosen =
        chooseFile({.purpose = FileChoice::Folder, .title = Title, .path = withForwardSlashes(directory_)});
    if (!chosen.isEmpty())
        SetDirectory(chosen);
    return !chosen.isEmpty();
}

bool namesFolder(const QString &path, bool withoutExtensionToo)
{
    return !path.isEmpty() &&
           (fileNameOf(path).isEmpty() || (withoutExtensionToo && extensionOf(path).isEmpty()));
}
