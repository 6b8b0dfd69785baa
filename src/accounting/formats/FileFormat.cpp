#include "accounting/formats/FileFormat.h"

#include "foundation/installation/NumberedTexts.h"
#include "platform/Error.h"

namespace accounting {

namespace {

constexpr TextId UsualFileName{3313};

std::vector<std::unique_ptr<TComptaFileFormat>> &formats()
{
    static std::vector<std::unique_ptr<TComptaFileFormat>> all;
    return all;
}

auto positionOf(int id)
{
    return std::ranges::find(formats(), id, &TComptaFileFormat::GetFormatId);
}

} // namespace

QString TComptaFileFormat::GetDefaultFileName() const
{
    return LoadText(UsualFileName);
}

QStringList TComptaFileFormat::otherFileNames() const
{
    QStringList names;
    for (const File &file : files().mid(1))
        names << file.name;
    return names;
}

void TComptaFileFormat::WriteFiles(const TComptaInfo &ledger, const QList<FileSink> &sinks) const
{
    const QList<File> all = files();
    CHECK_INVARIANT(ledger.Errors.isEmpty() && sinks.size() == all.size());
    for (qsizetype index = 0; index < all.size(); ++index) {
        RecordWriter out(sinks[index]);
        all[index].write(ledger, out);
        out.flush();
    }
}

void RegisterComptaFileFormat(std::unique_ptr<TComptaFileFormat> format)
{
    if (const auto same = positionOf(format->GetFormatId()); same != formats().end())
        *same = std::move(format);
    else
        formats().push_back(std::move(format));
}

const std::vector<std::unique_ptr<TComptaFileFormat>> &GetComptaFileFormats()
{
    return formats();
}

const TComptaFileFormat *FindComptaFileFormat(int id)
{
    const auto found = positionOf(id);
    return found == formats().end() ? nullptr : found->get();
}

} // namespace accounting
