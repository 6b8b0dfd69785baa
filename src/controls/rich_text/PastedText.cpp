#include "controls/rich_text/PastedText.h"

#include "platform/office_formats/Rtf.h"

#include <QMimeData>
#include <QRegularExpression>
#include <QTextDocument>

namespace {

/// Qt takes a time that grows with the square of it.
constexpr qsizetype DeepestNesting = 300;

/// It may name files and addresses: a style sheet, a picture. It gets none.
class SealedDocument : public QTextDocument {
public:
    explicit SealedDocument(const QString &html, const QFont &font = {})
    {
        setDefaultFont(font);
        setHtml(html);
    }

protected:
    QVariant loadResource(int, const QUrl &) override { return {}; }
};

/// A comment, the end of an element or its start. One with quotes that can be read in several ways is none.
constexpr char Tag[] =
    R"(<\s*+(?:!--(?:.*?-->|.*)|![^>]*+>|/(?<end>[^\s<>"'=&/]++)\s*+>|)"
    R"((?<start>[^\s<>"'=&/]++)(?:\s++[^\s<>"'=&/]++(?:\s*+=\s*+(?:"[^"]*+"|'[^'\\]*+'|[^\s<>"'=]++))?+)*+)"
    R"(\s*+(?<closed>/?+)>))";

/// Never takes it for flatter than it is: after an unclear tag it believes no end any more.
bool isNestedTooDeeply(const QString &html)
{
    static const QRegularExpression tagOrUnclear(QString(Tag) + "|(?<unclear><)",
                                                 QRegularExpression::DotMatchesEverythingOption);
    static const QStringList childless{"br", "hr", "img", "meta"};
    QStringList open;
    bool believesEnds = true;
    for (auto tags = tagOrUnclear.globalMatch(html); tags.hasNext() && open.size() <= DeepestNesting;) {
        const QRegularExpressionMatch tag = tags.next();
        const QString start = tag.captured("start").toLower(), end = tag.captured("end").toLower();
        if (tag.capturedLength("unclear") > 0) {
            believesEnds = false;
            open << QString();
        } else if (!start.isEmpty()) {
            if (tag.capturedLength("closed") == 0 && !childless.contains(start))
                open << start;
        } else if (const qsizetype ended = open.lastIndexOf(end); ended >= 0 && believesEnds) {
            open.resize(ended);
        }
    }
    return open.size() > DeepestNesting;
}

} // namespace

std::optional<RichText> pastedRichText(const QMimeData &source, const QFont &font)
{
    RichText text;
    if (source.hasHtml()) {
        if (const QString html = source.html(); !isNestedTooDeeply(html))
            text = RichText::fromDocument(SealedDocument(html, font));
    } else if (source.hasFormat("text/rtf")) {
        text = readRtfBytes(source.data("text/rtf"));
    }
    return text.toPlainText().isEmpty() ? std::nullopt : std::optional(text);
}

QString pastedPlainText(const QMimeData &source)
{
    if (source.hasText() || !source.hasHtml())
        return source.text();
    static const QRegularExpression tag(Tag, QRegularExpression::DotMatchesEverythingOption);
    return SealedDocument(source.html().remove(tag).replace('<', "&lt;")).toPlainText();
}
