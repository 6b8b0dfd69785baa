#pragma once

/// Calls the registration of every room, in the order of the rooms. The program does so at start, and so do
/// the tests that need all of it.
void registerProgram();
