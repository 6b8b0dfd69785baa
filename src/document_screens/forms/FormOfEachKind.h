#pragma once

/// Registers the record form of each kind of document, under the kind's type code.
void registerDocumentForms();
