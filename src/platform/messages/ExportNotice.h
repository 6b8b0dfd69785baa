#pragma once

#include "platform/messages/Broadcast.h"

/// To the main window, whose status bar says so for a while: the file that the user asked for is written.
struct FileExported {
    QString path;
};

inline void tellFileExported(const QString &path)
{
    SendMessageToMainForm(FileExported{path});
}
