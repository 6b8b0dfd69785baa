#pragma once

class TAppDatabase;
class TEADODataSet;
class TListTemplate;

/// Opens a list whose column set has a statement of its own. Anybody may have written that, so the reading is
/// watched (platform/database/ReadingGuard.h). Throws what the user is to be told, also when the statement
/// lacks a column that the set declares.
void openOwnStatement(TEADODataSet &dataSet, const TListTemplate &list, TAppDatabase &database);
