#pragma once

// How texts compare where people read or search, the same in memory and in the database: case never
// matters, an accent decides only between otherwise equal texts, and ñ is a letter of its own after n.

#include <QString>

/// Negative, 0 or positive.
int compareForPeople(QStringView a, QStringView b);
int compareUtf8ForPeople(std::string_view a, std::string_view b);

/// The place of a character in the alphabet: the same for a, A and Á, another for ñ than for n.
int letterWeight(char32_t character);

/// Equal but for case.
inline bool sameText(QStringView a, QStringView b)
{
    return a.size() == b.size() && a.compare(b, Qt::CaseInsensitive) == 0;
}
