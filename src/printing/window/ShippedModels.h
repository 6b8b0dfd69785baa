#pragma once

#include <QString>

/// The folder beside the program in which the models ship, a sub-folder for each category.
QString shippedModelsFolder();

/// Copies those shipped models of a category, or of all, that the user's report folder lacks or holds in an
/// older version. His own models are never touched. Throws when a copy fails.
void installShippedModels(const QString &category = {});
