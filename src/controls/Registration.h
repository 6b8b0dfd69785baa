#pragma once

/// Gives the controls what they take from the program: pictures, options and spell checkers.
void registerControls();
