#include "widgets/markup/MarkupReader.h"

#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/StoredColor.h"
#include "platform/values/Collation.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace {

constexpr int ListIndent = 12;
constexpr int SmallIcon = 16, LargeIcon = 32;
constexpr int LargestFont = 500;
constexpr int MostPixels = 32'000;

/// From "<" to ">", with both.
class Tag {
public:
    explicit Tag(QStringView text) : text_(text) {}

    bool closes() const { return text_[1] == u'/'; }
    char letter() const { return text_[closes() ? 2 : 1].toUpper().toLatin1(); }
    bool is(QStringView start) const { return text_.startsWith(start, Qt::CaseInsensitive); }

    /// Empty when there is none. A name within another attribute's value doesn't count.
    QString value(QStringView name) const
    {
        const QList<QStringView> parts = text_.split(u'"');
        for (qsizetype i = 0; i + 2 < parts.size(); i += 2) {
            if (parts[i].contains(name, Qt::CaseInsensitive))
                return parts[i + 1].toString();
        }
        return {};
    }

private:
    QStringView text_;
};

QString withoutEntities(QString text)
{
    // "&amp;" comes last, so that "&amp;lt;" is "&lt;".
    return text.replace("&lt;", "<").replace("&gt;", ">").replace("&quot;", "\"").replace("&amp;", "&");
}

std::optional<QString> after(QStringView prefix, const QString &source)
{
    return source.startsWith(prefix, Qt::CaseInsensitive) ? std::optional(source.mid(prefix.size()))
                                                          : std::nullopt;
}

QPixmap pictureOfFile(const QString &source)
{
    // Reading a pipe or a device might never end.
    const std::optional<QString> path = after(u"file://", source);
    return path && QFileInfo(*path).isFile() ? QPixmap(*path) : QPixmap();
}

QPixmap pictureOf(const QString &source, const ImageList *images)
{
    if (const auto entry = after(u"idx:", source)) {
        bool isPosition = false;
        const int position = entry->toInt(&isPosition);
        return images && isPosition ? images->icon(position).pixmap(images->size()) : QPixmap();
    }
    for (const auto &[prefix, size] : {std::pair(u"ssys:", SmallIcon), std::pair(u"lsys:", LargeIcon)}) {
        if (const auto entry = after(prefix, source); entry && markupSystemIcon())
            return markupSystemIcon()(*entry).pixmap(size);
    }
    if (const auto name = after(u"res://", source))
        return loadResPixmap(*name);
    return pictureOfFile(source);
}

class Reader {
public:
    Reader(const MarkupStyle &start, const MarkupOptions &options) : options_(options), style_(start) {}

    MarkupPieces read(QStringView rest) &&
    {
        for (;;) {
            const qsizetype first = rest.indexOf(u'<');
            const qsizetype last = first < 0 ? -1 : rest.indexOf(u'>', first);
            addText(last < 0 ? rest : rest.first(first));
            if (last < 0)
                return std::move(result_);
            const Tag tag(rest.sliced(first, last - first + 1));
            tag.closes() ? close(tag) : open(tag);
            rest = rest.sliced(last + 1);
        }
    }

private:
    MarkupPiece &add(MarkupPiece::Kind kind)
    {
        return result_.pieces.emplace_back(MarkupPiece{kind, style_});
    }

    void addText(QStringView markup)
    {
        QString text = withoutEntities(markup.toString());
        result_.plainText += text;
        const QStringList parts = text.remove(u'\r').replace(u'\n', u' ').split(u'\t');
        for (qsizetype i = 0; i < parts.size(); ++i) {
            if (i > 0)
                add(MarkupPiece::Tab);
            if (!parts[i].isEmpty())
                add(MarkupPiece::Text).text = parts[i];
        }
    }

    void open(const Tag &tag)
    {
        switch (tag.letter()) {
        case 'A': return openLink(tag);
        case 'B': return openB(tag);
        case 'F': return openFont(tag);
        case 'H': add(MarkupPiece::Rule); return;
        case 'I': return openI(tag);
        case 'L': return addBullet();
        case 'P': return openParagraph(tag);
        case 'R': style_.angle = tag.value(u"a").toInt() % 360; return;
        case 'S': return openS(tag);
        case 'U': return tag.is(u"<UL>") ? void(++listLevel_) : style_.font.setUnderline(true);
        }
    }

    void close(const Tag &tag)
    {
        switch (tag.letter()) {
        case 'A': return closeLink();
        case 'B': return tag.is(u"</BL") ? void(style_.blink = false) : style_.font.setBold(false);
        case 'F': return closeFont();
        case 'I': return style_.font.setItalic(false);
        case 'P': return closeParagraph();
        case 'R': style_.angle = 0; return;
        case 'S': return closeS(tag);
        case 'U': return closeU(tag);
        }
    }

    void openB(const Tag &tag)
    {
        if (tag.is(u"<BR>")) {
            add(MarkupPiece::LineEnd);
            result_.plainText += u'\r';
        } else if (tag.is(u"<B>")) {
            style_.font.setBold(true);
        } else if (tag.is(u"<BLINK")) {
            style_.blink = true;
        } else if (tag.is(u"<BODY")) {
            readColor(tag.value(u"bgcolor"), result_.background);
            result_.tile = pictureOfFile(tag.value(u"background"));
        }
    }

    void openI(const Tag &tag)
    {
        if (tag.is(u"<I>"))
            style_.font.setItalic(true);
        else if (tag.is(u"<IND"))
            add(MarkupPiece::Indent).offset = std::min(tag.value(u"x").toInt(), MostPixels);
        else if (tag.is(u"<IMG"))
            addPicture(tag);
    }

    void openS(const Tag &tag)
    {
        if (tag.is(u"<S>"))
            style_.font.setStrikeOut(true);
        else if (tag.is(u"<SUB>"))
            style_.rise = -1;
        else if (tag.is(u"<SUP>"))
            style_.rise = 1;
        else if (tag.is(u"<SHAD>"))
            style_.shadow = true;
    }

    void closeS(const Tag &tag)
    {
        if (tag.is(u"</SU"))
            style_.rise = 0;
        else if (tag.is(u"</SH"))
            style_.shadow = false;
        else
            style_.font.setStrikeOut(false);
    }

    void closeU(const Tag &tag)
    {
        if (tag.is(u"</UL>"))
            listLevel_ = std::max(0, listLevel_ - 1);
        else
            style_.font.setUnderline(false);
    }

    void openLink(const Tag &tag)
    {
        closeLink();
        style_.link = int(result_.links.size());
        result_.links << tag.value(u"href");
        colorBeforeLink_ = std::exchange(style_.color, options_.linkColor);
        style_.font.setUnderline(true);
    }

    void closeLink()
    {
        if (std::exchange(style_.link, -1) < 0)
            return;
        style_.color = colorBeforeLink_;
        style_.font.setUnderline(false);
    }

    void openFont(const Tag &tag)
    {
        beforeFonts_ << style_;
        if (const QString face = tag.value(u"face"); !face.isEmpty())
            style_.font.setFamilies({face});
        if (const int size = tag.value(u"size").toInt(); size > 0)
            style_.font.setPointSize(std::min(size, LargestFont));
        readColor(tag.value(u" color"), style_.color);
        readColor(tag.value(u"bgcolor"), style_.background);
    }

    void closeFont()
    {
        if (beforeFonts_.isEmpty())
            return;
        // Bold and the like have tags of their own, and outlast this one.
        MarkupStyle before = beforeFonts_.takeLast();
        before.font.setWeight(style_.font.weight());
        before.font.setItalic(style_.font.italic());
        before.font.setUnderline(style_.font.underline());
        before.font.setStrikeOut(style_.font.strikeOut());
        style_.font = before.font;
        style_.color = before.color;
        style_.background = before.background;
    }

    void openParagraph(const Tag &tag)
    {
        const QString align = tag.value(u"align");
        style_.alignment = sameText(align, u"right")    ? Qt::AlignRight
                           : sameText(align, u"center") ? Qt::AlignHCenter
                                                        : Qt::AlignLeft;
        readColor(tag.value(u"bgcolor"), style_.lineBackground);
    }

    void closeParagraph()
    {
        add(MarkupPiece::LineEnd);
        style_.alignment = Qt::AlignLeft;
        style_.lineBackground = QColor();
    }

    void addBullet()
    {
        MarkupPiece &bullet = add(MarkupPiece::Bullet);
        bullet.text = listLevel_ % 2 == 1 ? "• " : "◦ ";
        bullet.offset = std::min(listLevel_, MostPixels / ListIndent) * ListIndent;
    }

    void addPicture(const Tag &tag)
    {
        const QPixmap picture = pictureOf(tag.value(u"src"), options_.images);
        if (picture.isNull())
            return;
        MarkupPiece &piece = add(MarkupPiece::Image);
        piece.picture = picture;
        piece.size =
            (picture.deviceIndependentSize() * (options_.scaleImages ? options_.imageScale : 1)).toSize();
        const QString align = tag.value(u"align");
        piece.textPlace = sameText(align, u"top")      ? Qt::AlignTop
                          : sameText(align, u"middle") ? Qt::AlignVCenter
                                                       : Qt::AlignBottom;
    }

    /// A value that is no colour leaves `color` as it is.
    void readColor(const QString &value, QColor &color) const
    {
        const QColor read = value.contains(u'#')    ? MarkupHexColor(value.trimmed())
                            : value.contains(u"cl") ? MarkupColorByName(value.toLower(), options_.palette)
                                                    : QColor();
        if (read.isValid())
            color = read;
    }

    const MarkupOptions &options_;
    MarkupStyle style_;
    QList<MarkupStyle> beforeFonts_;
    QColor colorBeforeLink_;
    int listLevel_ = 0;
    MarkupPieces result_;
};

} // namespace

MarkupPieces readMarkup(const QString &markup, const MarkupStyle &start, const MarkupOptions &options)
{
    return Reader(start, options).read(markup);
}

QColor MarkupColorByName(const QString &name, const QPalette &palette)
{
    const QColor color = AppColor::named(name).value_or(AppColor()).toColor(palette);
    return color.isValid() ? color : Qt::black;
}

QColor MarkupHexColor(const QString &value)
{
    static const QRegularExpression sixDigits(R"(\A#[0-9A-Fa-f]{6}\z)");
    return sixDigits.match(value).hasMatch() ? QColor(value) : QColor();
}

std::function<QIcon(const QString &)> &markupSystemIcon()
{
    static std::function<QIcon(const QString &)> hook;
    return hook;
}
