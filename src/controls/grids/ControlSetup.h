#pragma once

// What ties the framework's models to the controls: a grid to its list template, an edit to a look-up.

#include "widgets/grid/GridColumn.h"

class TEdxDBGrid;
class TListTemplate;

/// Gives the grid the columns, bands, preview, summaries and grouping of the template. Its data set must have
/// been opened on that template: a missing field throws, and leaves the grid as it was.
///
/// `footerText`, when there is one, words the footer of every column for which the template has a summary.
void SetupGridFromTemplate(const TListTemplate &list, TEdxDBGrid &grid, const FooterText &footerText = {});
/// Shows the template's sort order in the headers.
void ApplyTemplateOrder(const TListTemplate &list, TEdxDBGrid &grid);

/// Gives an edit with buttons one that opens the record's form and one that picks from the list, or with
/// `listOnly` just the latter. False only for no control.
bool SetLookupButtons(QObject *control, bool listOnly);
void HideLookupButtons(QObject *control);
