#pragma once

// The commands of the document lists and forms that make documents out of others. Each reads what it needs of
// the stored documents, tests the user's rights, asks, and tells all windows of what it has changed.

#include <QList>

class ScreenWindow;

/// Hands the commands to the forms and the lists.
void registerDocumentFlows();

/// What a document may become, in the order in which it is offered; empty when it can't be transformed. It
/// doesn't ask the database, so it serves update handlers.
QList<int> transformationTargets(int type, bool transformed, const QString &deliveryState);

/// True when a document has been made.
bool TransformDocument(ScreenWindow &caller, int type, int key);

/// Of any family. True when the dialog was confirmed.
bool CopyDocument(int type, int key);

/// `selection` holds the keys of the rows that are selected in the caller's list, of whatever kind.
void GroupDeliveryNotes(ScreenWindow &caller, bool sale, const QList<int> &selection);

/// Whether the user may create documents of that kind; he is told when he may not.
bool mayCreateDocument(int type);

/// Asks whether to open the document that has just been made, and does.
void AskOpenNewDocument(ScreenWindow &caller, int type, const QVariant &key);
