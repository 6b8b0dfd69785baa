#pragma once

class TVyPceAchVte;

/// The modal dialog with the fields of the header that have no room on the form. They are bound to the
/// document, so each change goes straight into it and is saved with it.
void showComplement(TVyPceAchVte &document);
