#pragma once

#include "platform/office_formats/RichText.h"
#include "platform/values/Clock.h"

#include <chrono>

class Connection;
class TroCustomDictionary;

/// All that a run takes from outside its model.
struct ReportEnvironment {
    // Only a model with data views needs these two.
    Connection *connection = nullptr;
    const TroCustomDictionary *dictionary = nullptr;

    QString imagesFolder;
    RichStyle richTextStyle; ///< for plain text in a rich-text field
    QString documentName;    ///< empty: the name of the model
    QDateTime moment = now();
    std::chrono::milliseconds scriptTimeLimit{5000}; ///< for one call of a handler
    qint64 roomForRows =
        2'000'000'000; ///< bytes of memory, and of temporary files, that reading the views may take

    static ReportEnvironment ofOpenCompany();
};
