#pragma once

#include <QString>

/// The program with which the desktop opens files of that extension (with its dot); it is not started. Empty
/// when there is none, as for every extension of unknown type.
QString associatedProgram(const QString &extension);
