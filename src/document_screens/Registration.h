#pragma once

/// Registers the screens of documents, due dates, payments and remittances.
void registerDocumentScreens();
