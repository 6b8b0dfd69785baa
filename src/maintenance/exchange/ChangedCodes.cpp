#include "maintenance/exchange/ChangedCodes.h"

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"

namespace {

constexpr TextId ZerosLost{24628};
constexpr TextId CodeChanged{24629};

} // namespace

QString ChangedCodes::objection(const QString &code)
{
    if (!asNumbers(code).contains(code))
        return {};
    QStringList originals = storedCodes().values(code);
    const bool exists = originals.removeAll(code) > 0;
    // Where both "12" and "00012" exist, two rows with "12" are one of each.
    if (originals.isEmpty() || (exists && !isRepeated(code)))
        return {};

    const QString &original = originals.front();
    const auto regainsZeros = [&](const QString &number, const QString &stored) {
        return number.rightJustified(original.size(), '0') == stored;
    };
    const auto codes = storedCodes().asKeyValueRange();
    if (std::ranges::all_of(codes, [&](const auto &pair) { return regainsZeros(pair.first, pair.second); }))
        return FormatText(ZerosLost, code, original, QString(original.size(), '0'));
    return FormatText(CodeChanged, original, code);
}

const QMultiHash<QString, QString> &ChangedCodes::storedCodes()
{
    if (!storedCodes_) {
        storedCodes_.emplace();
        for (const QVariantList &row :
             GetAppDatabase().rows("SELECT " + table_.KeyField + " FROM " + table_.Table)) {
            const auto code = valueAs<QString>(row.front());
            for (const QString &number : asNumbers(code))
                storedCodes_->insert(number, code);
        }
    }
    return *storedCodes_;
}

bool ChangedCodes::isRepeated(const QString &code)
{
    if (!repeatedCodes_)
        repeatedCodes_ =
            file_.repeatedTexts(file_.mapped().key(table_.findOffered(table_.KeyField, Exchange::Import)));
    return repeatedCodes_->contains(code);
}
