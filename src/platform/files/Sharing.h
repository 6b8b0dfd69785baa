#pragma once

// Files that several names or several people share.

#include <QString>

/// Whether both names lead to one existing file or folder, by whatever link.
bool isOneFile(const QString &a, const QString &b);

/// Lets those who may write in the folder of a new file write the file too. In a folder like "/tmp", where
/// each keeps his own files, nothing changes.
void shareWithFolder(const QString &fileName);
