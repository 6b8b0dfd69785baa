#pragma once

// The help is a folder of web pages. Its "contents.ini" names the page of each help context and screen.

#include <QString>

bool helpIsInstalled();
/// The page of that context, else that of the screen, else that of lists or records in general, else the
/// contents.
QString helpPageOf(int context, int screenId);

/// Both open the browser, or the help window where there is none. The screen is the one that the user works
/// in.
void showHelpPage(int context);
void showHelpContents();
