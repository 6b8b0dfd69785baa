#pragma once

#include "foundation/installation/NumberedTexts.h"
#include "platform/Error.h"

/// Why the letters couldn't be made.
class EMailMergeError : public Error {
public:
    using Error::Error;

    static EMailMergeError damaged() { return EMailMergeError(LoadText(Damaged)); }
    static EMailMergeError encrypted() { return EMailMergeError(LoadText(Encrypted)); }
    static EMailMergeError tooLarge() { return EMailMergeError(LoadText(TooLarge)); }

private:
    static constexpr TextId Damaged{24200};
    static constexpr TextId Encrypted{24201};
    static constexpr TextId TooLarge{24202};
};
