#include "business/objects/CounterCodes.h"

#include "business/objects/ObjectFields.h"
#include "foundation/installation/NumberedTexts.h"

namespace {

constexpr TextId CodeTooLong{26102};

} // namespace

std::optional<QString> reasonAgainstCode(const TAppObjField &field, const QString &code)
{
    if (field.Size == 0 || code.size() <= field.Size)
        return std::nullopt;
    return FormatText(CodeTooLong, code, field.Size);
}
