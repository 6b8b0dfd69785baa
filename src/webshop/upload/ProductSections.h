#pragma once

// The product's records in the platform's words.

#include "webshop/upload/DataFile.h"

DataSection productsSection(const UploadChoices &choices);
DataSection usersSection(const UploadChoices &choices);
DataSection salesRepsSection();
