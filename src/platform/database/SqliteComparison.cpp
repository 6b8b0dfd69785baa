#include "platform/database/SqliteFile.h"
#include "platform/database/ValueLimit.h"
#include "platform/values/Collation.h"

#include <sqlite3.h>

namespace {

int collate(void *file, int leftBytes, const void *left, int rightBytes, const void *right)
{
    if (file && static_cast<SqliteFile *>(file)->givesUpSorting())
        return 0;
    return compareUtf8ForPeople({static_cast<const char *>(left), size_t(leftBytes)},
                                {static_cast<const char *>(right), size_t(rightBytes)});
}

bool sameLetter(QChar a, QChar b)
{
    return a == b || letterWeight(a.unicode()) == letterWeight(b.unicode());
}

bool matches(QStringView text, QStringView pattern, std::optional<QChar> escape)
{
    qsizetype t = 0, p = 0;
    // Only the last "%" ever needs to take one character more: where the pattern and the text go on after it.
    qsizetype resumePattern = -1, resumeText = 0;
    while (t < text.size()) {
        const bool escaped = p + 1 < pattern.size() && pattern[p] == escape;
        if (!escaped && p < pattern.size() && pattern[p] == u'%') {
            resumePattern = ++p;
            resumeText = t;
        } else if (!escaped && p < pattern.size() && pattern[p] == u'_') {
            ++p;
            t += text[t].isHighSurrogate() ? 2 : 1;
        } else if (p < pattern.size() && sameLetter(pattern[p + escaped], text[t])) {
            p += 1 + escaped;
            ++t;
        } else if (resumePattern >= 0) {
            p = resumePattern;
            t = ++resumeText;
        } else {
            return false;
        }
    }
    return std::all_of(pattern.begin() + p, pattern.end(), [](QChar c) { return c == u'%'; });
}

QString decoded(sqlite3_value *value)
{
    const unsigned char *text = sqlite3_value_text(value);
    return QString::fromUtf8(reinterpret_cast<const char *>(text), sqlite3_value_bytes(value));
}

/// The arguments are the pattern, the text and perhaps the escape character.
void like(sqlite3_context *context, int count, sqlite3_value **arguments)
{
    if (std::any_of(arguments, arguments + count,
                    [](auto *a) { return sqlite3_value_type(a) == SQLITE_NULL; }))
        return;
    if (sqlite3_value_bytes(arguments[0]) > ValueLimit::longestPattern())
        return sqlite3_result_error_toobig(context);
    std::optional<QChar> escape;
    if (count == 3) {
        const QString given = decoded(arguments[2]);
        if (given.size() != 1)
            return sqlite3_result_error(context, "ESCAPE takes one character", -1);
        escape = given.front();
    }
    sqlite3_result_int(context, matches(decoded(arguments[1]), decoded(arguments[0]), escape));
}

} // namespace

void registerSpanishComparison(sqlite3 *handle, SqliteFile *file)
{
    sqlite3_create_collation_v2(handle, "SPANISH", SQLITE_UTF8, file, collate, nullptr);
    for (const int arguments : {2, 3}) {
        sqlite3_create_function_v2(handle, "like", arguments,
                                   SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS, nullptr, like,
                                   nullptr, nullptr, nullptr);
    }
}
