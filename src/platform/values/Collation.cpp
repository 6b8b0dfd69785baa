#include "platform/values/Collation.h"

#include <array>

namespace {

struct Letter {
    int weight;
    int folded;
};

Letter letterOf(char32_t character)
{
    const char32_t folded = QChar::toCaseFolded(character);
    if (folded == U'ñ')
        return {2 * 'n' + 1, int(folded)};
    char32_t base = folded;
    while (base < 0x2000 && QChar::decompositionTag(base) == QChar::Canonical)
        base = QChar::decomposition(base).front().unicode();
    return {2 * int(base), int(folded)};
}

const std::array<Letter, 0x180> &latinLetters()
{
    static const auto letters = [] {
        std::array<Letter, 0x180> table{};
        for (char32_t character = 0; character < table.size(); ++character)
            table[character] = letterOf(character);
        return table;
    }();
    return letters;
}

char32_t takeCharacter(QStringView &text)
{
    const bool pair = text.size() > 1 && text[0].isHighSurrogate() && text[1].isLowSurrogate();
    const char32_t character = pair ? QChar::surrogateToUcs4(text[0], text[1]) : char32_t(text[0].unicode());
    text = text.sliced(pair ? 2 : 1);
    return character;
}

char32_t takeCharacter(std::string_view &text)
{
    char32_t character = uchar(text.front());
    text.remove_prefix(1);
    if (character < 0xC0)
        return character;
    int following = character >= 0xF0 ? 3 : character >= 0xE0 ? 2 : 1;
    character &= 0x3F >> following;
    for (; following > 0 && !text.empty(); --following, text.remove_prefix(1))
        character = character << 6 | (text.front() & 0x3F);
    return std::min<char32_t>(character, QChar::LastValidCodePoint);
}

template <class Text>
int compare(Text a, Text b)
{
    const auto &letters = latinLetters();
    int byAccent = 0;
    while (!a.empty() && !b.empty()) {
        const char32_t left = takeCharacter(a), right = takeCharacter(b);
        if (left == right)
            continue;
        const Letter first = left < letters.size() ? letters[left] : letterOf(left);
        const Letter second = right < letters.size() ? letters[right] : letterOf(right);
        if (first.weight != second.weight)
            return first.weight - second.weight;
        if (byAccent == 0)
            byAccent = first.folded - second.folded;
    }
    return a.empty() && b.empty() ? byAccent : a.empty() ? -1 : 1;
}

} // namespace

int compareForPeople(QStringView a, QStringView b)
{
    return compare(a, b);
}

int compareUtf8ForPeople(std::string_view a, std::string_view b)
{
    // Document numbers differ only near their end, and a sort compares them many times.
    const size_t shorter = std::min(a.size(), b.size());
    size_t same = 0;
    while (same < shorter && a[same] == b[same] && uchar(a[same]) < 0x80)
        ++same;
    return compare(a.substr(same), b.substr(same));
}

int letterWeight(char32_t character)
{
    const auto &letters = latinLetters();
    return (character < letters.size() ? letters[character] : letterOf(character)).weight;
}
