#pragma once

void registerMainWindow();

/// Calls the registration of every room, in order: the program's first act, and that of a test of the whole.
/// Later calls do nothing.
void registerProgram();
