#include "platform/office_formats/Rtf.h"

#include "platform/files/CodePage.h"

#include <QHash>
#include <QStringDecoder>

#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace {

constexpr int WesternCodePage = 1252;
constexpr int SymbolCodePage = 42;
constexpr size_t DeepestGroup = 200;
constexpr int LargestNumber = 99'999'999;
constexpr int LargestHalfPoints = 3276;
constexpr int WidestTwips = 31'680;
constexpr int MostTabs = 32;

/// Where the text of a group goes.
enum class Target { Body, FontTable, ColourTable, Nowhere };

enum class Word {
    Character,
    Enter,
    Paragraph,
    Unicode,
    UnicodeFallback,
    Binary,
    CodePage,
    DefaultFont,
    Font,
    CharacterSet,
    Red,
    Green,
    Blue,
    Plain,
    Size,
    Colour,
    Bold,
    Italic,
    Underline,
    NoUnderline,
    StrikeOut,
    Hidden,
    DefaultLayout,
    Align,
    Bullet,
    ListLabel,
    LeftIndent,
    FirstLineIndent,
    TabStop,
    Row
};

struct Meaning {
    Word word;
    int argument = 0;
};

const Meaning *meaningOf(std::u16string_view name)
{
    constexpr Meaning skip{Word::Enter, int(Target::Nowhere)};
    // clang-format off
    static const std::unordered_map<std::u16string_view, Meaning> meanings{
        {u"fonttbl", {Word::Enter, int(Target::FontTable)}}, {u"colortbl", {Word::Enter, int(Target::ColourTable)}},
        {u"stylesheet", skip}, {u"info", skip}, {u"pict", skip}, {u"nonshppict", skip}, {u"objdata", skip},
        {u"header", skip}, {u"headerl", skip}, {u"headerr", skip}, {u"headerf", skip}, {u"footnote", skip},
        {u"footer", skip}, {u"footerl", skip}, {u"footerr", skip}, {u"footerf", skip}, {u"fldinst", skip},
        {u"pntxta", skip}, {u"pntxtb", skip}, {u"listtable", skip}, {u"listoverridetable", skip},
        {u"pntext", {Word::ListLabel}}, {u"listtext", {Word::ListLabel}}, {u"pnlvlblt", {Word::Bullet}},
        {u"par", {Word::Paragraph}}, {u"sect", {Word::Paragraph}}, {u"page", {Word::Paragraph}},
        {u"row", {Word::Row}}, {u"cell", {Word::Character, '\t'}}, {u"tab", {Word::Character, '\t'}},
        {u"nestrow", {Word::Row}}, {u"nestcell", {Word::Character, '\t'}},
        {u"line", {Word::Character, QChar::LineSeparator}}, {u"bullet", {Word::Character, u'•'}},
        {u"endash", {Word::Character, u'–'}}, {u"emdash", {Word::Character, u'—'}},
        {u"enspace", {Word::Character, ' '}}, {u"emspace", {Word::Character, ' '}},
        {u"lquote", {Word::Character, u'‘'}}, {u"rquote", {Word::Character, u'’'}},
        {u"ldblquote", {Word::Character, u'“'}}, {u"rdblquote", {Word::Character, u'”'}},
        {u"u", {Word::Unicode}}, {u"uc", {Word::UnicodeFallback}}, {u"bin", {Word::Binary}},
        {u"ansicpg", {Word::CodePage}}, {u"deff", {Word::DefaultFont}}, {u"f", {Word::Font}},
        {u"fcharset", {Word::CharacterSet}},
        {u"red", {Word::Red}}, {u"green", {Word::Green}}, {u"blue", {Word::Blue}},
        {u"plain", {Word::Plain}}, {u"fs", {Word::Size}}, {u"cf", {Word::Colour}}, {u"v", {Word::Hidden}},
        {u"b", {Word::Bold}}, {u"i", {Word::Italic}}, {u"strike", {Word::StrikeOut}}, {u"striked", {Word::StrikeOut}},
        {u"ul", {Word::Underline}}, {u"uld", {Word::Underline}}, {u"uldb", {Word::Underline}},
        {u"ulw", {Word::Underline}}, {u"ulth", {Word::Underline}}, {u"ulwave", {Word::Underline}},
        {u"ulnone", {Word::NoUnderline}}, {u"pard", {Word::DefaultLayout}},
        {u"ql", {Word::Align, RichLayout::Left}}, {u"qc", {Word::Align, RichLayout::Centre}},
        {u"qr", {Word::Align, RichLayout::Right}}, {u"qj", {Word::Align, RichLayout::Justified}},
        {u"li", {Word::LeftIndent}}, {u"fi", {Word::FirstLineIndent}}, {u"tx", {Word::TabStop}}};
    // clang-format on
    const auto found = meanings.find(name);
    return found == meanings.end() ? nullptr : &found->second;
}

/// 0 when the font has no code page of its own.
int codePageOfCharacterSet(int characterSet)
{
    constexpr std::pair<int, int> codePages[] = {
        {2, SymbolCodePage}, {128, 932},  {129, 949},  {134, 936},  {136, 950},  {161, 1253}, {162, 1254},
        {163, 1258},         {177, 1255}, {178, 1256}, {186, 1257}, {204, 1251}, {222, 874},  {238, 1250}};
    for (auto [set, codePage] : codePages)
        if (set == characterSet)
            return codePage;
    return 0;
}

QString decodeIn(const QByteArray &bytes, int codePage)
{
    if (codePage == SymbolCodePage)
        return QString::fromLatin1(bytes).replace(u'·', u'•');
    if (codePage != WesternCodePage) {
        QStringDecoder decoder(codePage == 65001 ? "UTF-8"
                                                 : ("cp" + QByteArray::number(codePage)).constData());
        if (decoder.isValid())
            return decoder(bytes);
    }
    return decode(bytes, CodePage::Windows1252);
}

bool isLetter(char16_t c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

int hexDigit(char16_t c)
{
    if (c >= '0' && c <= '9')
        return c - '0';
    return (c | 0x20) >= 'a' && (c | 0x20) <= 'f' ? (c | 0x20) - 'a' + 10 : -1;
}

class Reader {
public:
    explicit Reader(QStringView rtf) : at_(rtf.utf16()), end_(at_ + rtf.size()) {}

    RichText read()
    {
        while (at_ < end_) {
            const char16_t c = *at_++;
            if (c == '{')
                openGroup();
            else if (c == '}')
                closeGroup();
            else if (c == '\\')
                readControl();
            else if (c >= 0x80 && c <= 0xFF)
                addByte(char(c));
            else if (c >= ' ' || c == '\t')
                addCharacter(c);
        }
        flush();
        if (!runs_.isEmpty() || result_.paragraphs.isEmpty())
            endParagraph();
        return std::move(result_);
    }

private:
    struct Font {
        QString name;
        int codePage = 0;
    };

    /// What a closing brace restores.
    struct Group {
        Target target = Target::Body;
        RichStyle style; ///< without its font, which is looked up when text arrives
        RichLayout layout;
        std::optional<int> font;
        int fallbackLength = 1;
        bool hidden = false;
        bool listLabel = false;
    };

    void openGroup()
    {
        flush();
        toSkip_ = 0;
        if (outer_.size() < DeepestGroup)
            outer_.push_back(group_);
        else
            ++groupsTooDeep_;
    }

    void closeGroup()
    {
        flush();
        toSkip_ = 0;
        if (groupsTooDeep_ > 0) {
            --groupsTooDeep_;
        } else if (outer_.size() > 1) {
            group_ = std::move(outer_.back());
            outer_.pop_back();
        } else {
            at_ = end_;
        }
    }

    void readControl()
    {
        if (at_ == end_)
            return;
        if (isLetter(*at_))
            return readWord();
        switch (const char16_t symbol = *at_++) {
        case '\'':
            if (end_ - at_ >= 2 && hexDigit(at_[0]) >= 0 && hexDigit(at_[1]) >= 0) {
                addByte(char(hexDigit(at_[0]) * 16 + hexDigit(at_[1])));
                at_ += 2;
            }
            break;
        case '*': apply({Word::Enter, int(Target::Nowhere)}, {}); break;
        case '\r':
        case '\n': apply({Word::Paragraph}, {}); break;
        case '~': addCharacter(QChar::Nbsp); break;
        case '_': addCharacter('-'); break;
        case '\\':
        case '{':
        case '}': addCharacter(symbol); break;
        }
    }

    void readWord()
    {
        const char16_t *start = at_;
        while (at_ < end_ && isLetter(*at_))
            ++at_;
        const Meaning *meaning = meaningOf({start, size_t(at_ - start)});
        const std::optional<int> number = readNumber();
        if (at_ < end_ && *at_ == ' ')
            ++at_;
        if (!meaning)
            return;
        if (meaning->word == Word::Character) {
            addCharacter(char16_t(meaning->argument));
        } else if (meaning->word == Word::Unicode) {
            toSkip_ = 0;
            addCharacter(char16_t(number.value_or('?')));
            toSkip_ = group_.fallbackLength;
        } else {
            apply(*meaning, number);
        }
    }

    std::optional<int> readNumber()
    {
        const auto digitAt = [this](const char16_t *p) { return p < end_ && *p >= '0' && *p <= '9'; };
        const bool negative = at_ < end_ && *at_ == '-' && digitAt(at_ + 1);
        if (negative)
            ++at_;
        if (!digitAt(at_))
            return {};
        int number = 0;
        while (digitAt(at_))
            number = std::min(number * 10 + (*at_++ - '0'), LargestNumber);
        return negative ? -number : number;
    }

    void apply(const Meaning &meaning, std::optional<int> given)
    {
        flush();
        toSkip_ = 0;
        const int number = given.value_or(0);
        if (meaning.word == Word::Binary)
            at_ += std::clamp<qsizetype>(number, 0, end_ - at_);
        else if (meaning.word == Word::Bullet && outer_.size() > 1)
            outer_.back().layout.bullet =
                true; // stands in a group of its own and speaks of the enclosing one
        else if (group_.target != Target::Nowhere)
            applyVisible(meaning, number, given != 0);
    }

    void applyVisible(const Meaning &meaning, int number, bool on)
    {
        RichStyle &style = group_.style;
        RichLayout &layout = group_.layout;
        switch (meaning.word) {
        case Word::Enter: group_.target = Target(meaning.argument); break;
        case Word::ListLabel: group_.listLabel = true; break;
        case Word::Row:
            if (!runs_.isEmpty() && runs_.last().text.endsWith('\t'))
                runs_.last().text.chop(1);
            [[fallthrough]];
        case Word::Paragraph:
            if (group_.target == Target::Body)
                endParagraph();
            break;
        case Word::UnicodeFallback: group_.fallbackLength = std::clamp(number, 0, 8); break;
        case Word::CodePage: codePage_ = number; break;
        case Word::DefaultFont: defaultFont_ = number; break;
        case Word::Font: group_.font = number; break;
        case Word::CharacterSet: fonts_[fontNumber()].codePage = codePageOfCharacterSet(number); break;
        case Word::Red: setColourPart(number, 16); break;
        case Word::Green: setColourPart(number, 8); break;
        case Word::Blue: setColourPart(number, 0); break;
        case Word::Plain:
            style = {};
            group_.font.reset();
            group_.hidden = false;
            break;
        case Word::Size: style.size = std::clamp(number, 0, LargestHalfPoints) / 2.0; break;
        case Word::Colour: style.colour = colours_.value(number); break;
        case Word::Bold: style.bold = on; break;
        case Word::Italic: style.italic = on; break;
        case Word::Underline: style.underline = on; break;
        case Word::NoUnderline: style.underline = false; break;
        case Word::StrikeOut: style.strikeOut = on; break;
        case Word::Hidden: group_.hidden = on; break;
        case Word::DefaultLayout: layout = {}; break;
        case Word::Align: layout.alignment = RichLayout::Alignment(meaning.argument); break;
        case Word::LeftIndent: layout.leftIndent = std::clamp(number, 0, WidestTwips); break;
        case Word::FirstLineIndent:
            layout.firstLineIndent = std::clamp(number, -WidestTwips, WidestTwips);
            break;
        case Word::TabStop:
            if (layout.tabs.size() < MostTabs)
                layout.tabs.append(std::clamp(number, 0, WidestTwips));
            break;
        default: break;
        }
    }

    void setColourPart(int value, int shift)
    {
        colour_ = colour_.value_or(0) | quint32(value & 0xFF) << shift;
    }
    int fontNumber() const { return group_.font.value_or(defaultFont_); }

    /// False for the stand-in that follows a Unicode character, and for what nobody sees.
    bool takesText()
    {
        if (toSkip_ == 0)
            return group_.target != Target::Nowhere && !group_.hidden;
        --toSkip_;
        return false;
    }

    void addByte(char byte)
    {
        if (takesText())
            bytes_ += byte;
    }

    void addCharacter(char16_t c)
    {
        if (!takesText())
            return;
        decodeBytes();
        if (c != ';' || group_.target == Target::Body) {
            text_ += c;
        } else if (group_.target == Target::ColourTable) {
            colours_.append(std::exchange(colour_, {}));
        } else {
            fonts_[fontNumber()].name = text_.trimmed();
            text_.resize(0);
        }
    }

    void decodeBytes()
    {
        if (bytes_.isEmpty())
            return;
        const int ofFont = fonts_.value(fontNumber()).codePage;
        text_ += decodeIn(bytes_, ofFont != 0 ? ofFont : codePage_);
        bytes_.resize(0);
    }

    RichStyle currentStyle() const
    {
        RichStyle style = group_.style;
        style.font = fonts_.value(fontNumber()).name;
        return style;
    }

    /// Ends the text read so far, before its style or target changes.
    void flush()
    {
        decodeBytes();
        if (text_.isEmpty())
            return;
        if (group_.target == Target::FontTable)
            fonts_[fontNumber()].name = text_.trimmed();
        else if (group_.listLabel)
            label_ += text_;
        else if (group_.target == Target::Body)
            addRun(text_);
        text_.resize(0);
    }

    void addRun(const QString &text)
    {
        RichStyle style = currentStyle();
        if (!runs_.isEmpty() && runs_.last().style == style)
            runs_.last().text += text;
        else
            runs_.append({text, std::move(style)});
    }

    void endParagraph()
    {
        RichLayout layout = group_.layout;
        if (runs_.isEmpty())
            addRun({});
        // A numbered item keeps its number as text; any other label is a bullet.
        if (std::ranges::any_of(std::as_const(label_),
                                [](QChar c) { return c.isDigit() || c == '.' || c == ')'; }))
            runs_.first().text.prepend(label_);
        else if (!label_.isEmpty())
            layout.bullet = true;
        if (layout.bullet)
            layout.leftIndent = 0;
        layout.firstLineIndent = layout.bullet ? 0 : std::max(layout.firstLineIndent, -layout.leftIndent);
        result_.paragraphs.append({std::move(layout), std::exchange(runs_, {})});
        label_.clear();
    }

    const char16_t *at_;
    const char16_t *end_;
    Group group_;
    std::vector<Group> outer_;
    qsizetype groupsTooDeep_ = 0;
    int toSkip_ = 0;
    int codePage_ = WesternCodePage;
    int defaultFont_ = 0;
    QHash<int, Font> fonts_;
    QList<std::optional<quint32>> colours_;
    std::optional<quint32> colour_;
    QByteArray bytes_;
    QString text_;
    QString label_;
    QList<RichRun> runs_;
    RichText result_;
};

} // namespace

bool IsRtfText(const QString &text)
{
    const auto start = std::ranges::find_if(text, [](QChar c) { return c > u' '; });
    return QStringView(start, text.end()).startsWith(u"{\\rtf", Qt::CaseInsensitive);
}

RichText readRtf(const QString &rtf)
{
    return IsRtfText(rtf) ? Reader(QStringView(rtf).mid(rtf.indexOf('{'))).read()
                          : RichText::fromPlainText(rtf);
}

RichText readRtfBytes(const QByteArray &rtf)
{
    const QString undecoded = QString::fromLatin1(rtf);
    return readRtf(IsRtfText(undecoded) ? undecoded : decodeText(rtf));
}

QString RtfToPlainText(const QString &rtf)
{
    return readRtf(rtf).toPlainText();
}
