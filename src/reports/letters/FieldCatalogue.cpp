#include "reports/letters/FieldCatalogue.h"

#include "reports/letters/MergeError.h"

#include <QRegularExpression>

namespace {

constexpr TextId UnknownFields{24204};
constexpr TextId SteeringFields{24205};

QString listOf(QStringList names)
{
    names.removeDuplicates();
    return "«" + names.join("», «") + "»";
}

} // namespace

FieldCode::FieldCode(const QString &code)
{
    static const QRegularExpression word(R"re("([^"]*)"|(\\.|[^\s"\\]+))re");
    for (const QRegularExpressionMatch &match : word.globalMatch(code))
        words_ << match.captured(match.lastCapturedIndex());
}

bool FieldCode::steersTheMerge() const
{
    static const QStringList steering{"NEXT",         "NEXTIF",       "SKIPIF",      "ASK",
                                      "FILLIN",       "IF",           "MERGEREC",    "MERGESEQ",
                                      "ADDRESSBLOCK", "GREETINGLINE", "MERGEBARCODE"};
    return steering.contains(keyword());
}

int FieldCatalogue::indexOf(const QString &name) const
{
    for (int column = 0; column < columns_.size(); ++column) {
        if (columns_[column].compare(name, Qt::CaseInsensitive) == 0)
            return column;
    }
    return -1;
}

MergeField FieldCatalogue::field(const QString &name)
{
    const int column = indexOf(name);
    if (column < 0)
        unknown_ << name;
    return {column};
}

MergeField FieldCatalogue::field(const FieldCode &code)
{
    static const QHash<QString, MergeField::Case> cases{{"upper", MergeField::Upper},
                                                        {"lower", MergeField::Lower},
                                                        {"firstcap", MergeField::FirstCapital},
                                                        {"caps", MergeField::Capitals}};
    const QStringList &words = code.words();
    MergeField found = field(words.value(1));
    for (qsizetype i = 2; i + 1 < words.size(); ++i) {
        const QString option = words[i].toLower();
        if (option == "\\b")
            found.before = words[++i];
        else if (option == "\\f")
            found.after = words[++i];
        else if (option == "\\*")
            found.letterCase = cases.value(words[++i].toLower(), found.letterCase);
    }
    return found;
}

void FieldCatalogue::check() const
{
    QStringList objections;
    if (!unknown_.isEmpty())
        objections << FormatText(UnknownFields, listOf(unknown_), columns_.join(", "));
    if (!refused_.isEmpty())
        objections << FormatText(SteeringFields, listOf(refused_));
    if (!objections.isEmpty())
        throw EMailMergeError(objections.join('\n'));
}
