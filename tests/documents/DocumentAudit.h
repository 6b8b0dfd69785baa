#pragma once

#include <QStringList>

class TAppDatabase;

/// A line for each sales or purchase document that disagrees with its due dates or its deposits, worked out
/// from the tables alone. Headers that a test has inserted past the program are passed over.
QStringList auditDocuments(TAppDatabase &books);
