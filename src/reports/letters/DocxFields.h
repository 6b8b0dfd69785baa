#pragma once

#include "reports/letters/FieldCatalogue.h"

/// Makes each merge field in a part of a .docx, simple or complex, one run that holds a `MergeField`, and
/// marks the paragraphs that go when their fields are blank. The number of pages becomes plain text, since it
/// would count those of all letters. Other fields stay.
void findDocxFields(XmlNode &part, FieldCatalogue &catalogue);
