#include "reports/page/ReportPage.h"

#include "platform/Error.h"
#include "platform/Translation.h"

#include <QDataStream>
#include <QIODevice>

namespace {

// What is stored of each structure, for writing and reading alike.
// clang-format off
auto membersOf(ReportPage &x) { return std::tie(x.paper, x.number, x.commands); }
auto membersOf(DrawCommand &x) { return std::tie(x.area, x.drawing, x.component, x.band, x.mainBand); }
auto membersOf(PaperArea &x) { return std::tie(x.left, x.top, x.width, x.height); }
auto membersOf(ReportFont &x) { return std::tie(x.Name, x.Size, x.Bold, x.Italic, x.Underline, x.StrikeOut, x.Color); }
auto membersOf(ReportPen &x) { return std::tie(x.Style, x.Weight, x.Color); }
auto membersOf(DrawText &x) { return std::tie(x.text, x.font, x.alignment, x.number); }
auto membersOf(DrawRotatedText &x) { return std::tie(x.text, x.font, x.angle); }
auto membersOf(DrawRichText &x) { return std::tie(x.text.paragraphs, x.font); }
auto membersOf(DrawLine &x) { return std::tie(x.pen, x.edge, x.role); }
auto membersOf(DrawShape &x) { return std::tie(x.pen, x.fill, x.outline, x.ofFrame); }
auto membersOf(DrawPicture &x) { return std::tie(x.file, x.keepProportions, x.centred); }
auto membersOf(DrawFigure &x) { return std::tie(x.polygons, x.colour); }
auto membersOf(DrawChart &x) { return std::tie(x.chart, x.font); }
auto membersOf(Chart &x) { return std::tie(x.title, x.subtitle, x.labels, x.series, x.showLegend, x.showMarks,
                                           x.barsInFront, x.view, x.wallColour, x.pointsPerPage, x.page); }
auto membersOf(ChartView &x) { return std::tie(x.solid, x.orthogonal, x.depth, x.rotation, x.elevation, x.zoom); }
auto membersOf(ChartSeries &x) { return std::tie(x.title, x.kind, x.values, x.colour, x.marks, x.colourEachPoint, x.pointColours); }
auto membersOf(RichParagraph &x) { return std::tie(x.layout, x.runs); }
auto membersOf(RichLayout &x) { return std::tie(x.alignment, x.bullet, x.leftIndent, x.firstLineIndent, x.tabs); }
auto membersOf(RichRun &x) { return std::tie(x.text, x.style); }
auto membersOf(RichStyle &x) { return std::tie(x.font, x.size, x.bold, x.italic, x.underline, x.strikeOut, x.colour); }

constexpr auto lastOf(Printed::BandKind) { return Printed::BandKind::Summary; }
constexpr auto lastOf(Printed::Alignment) { return Printed::Alignment::Justified; }
constexpr auto lastOf(Printed::Stroke) { return Printed::Stroke::DashDot; }
constexpr auto lastOf(Printed::Edge) { return Printed::Edge::Right; }
constexpr auto lastOf(Printed::Outline) { return Printed::Outline::Ellipse; }
constexpr auto lastOf(DrawLine::Role) { return DrawLine::FrameThatKeepsLines; }
constexpr auto lastOf(ChartSeries::Kind) { return ChartSeries::Pie; }
constexpr auto lastOf(RichLayout::Alignment) { return RichLayout::Justified; }
// clang-format on

template <class T>
concept Sequence =
    std::same_as<T, QList<typename T::value_type>> || std::same_as<T, std::vector<typename T::value_type>>;

/// Moves a structure into or out of a stream; only reading changes it.
template <bool Reading>
class Packer {
public:
    explicit Packer(QDataStream &stream) : stream_(stream) { stream.setVersion(QDataStream::Qt_6_4); }

    template <class T>
    void pass(T &value)
    {
        if constexpr (requires { membersOf(value); }) {
            std::apply([this](auto &...members) { (pass(members), ...); }, membersOf(value));
        } else if constexpr (std::is_enum_v<T>) {
            assign(value, T(passChoice(size_t(value), size_t(lastOf(value)))));
        } else if constexpr (Sequence<T>) {
            passSequence(value);
        } else if constexpr (Reading) {
            stream_ >> value;
            check(stream_.status() == QDataStream::Ok);
        } else {
            stream_ << value;
        }
    }

    template <class T>
    void pass(std::optional<T> &value)
    {
        if (passChoice(value.has_value(), 1) == 0)
            return;
        assign(value, T());
        pass(*value);
    }

    void pass(Drawing &drawing)
    {
        const size_t kind = passChoice(drawing.index(), std::variant_size_v<Drawing> - 1);
        if constexpr (Reading) {
            [&]<size_t... Kinds>(std::index_sequence<Kinds...>)
            {
                ((Kinds == kind ? void(drawing.emplace<Kinds>()) : void()), ...);
            }
            (std::make_index_sequence<std::variant_size_v<Drawing>>());
        }
        std::visit([this](auto &alternative) { pass(alternative); }, drawing);
    }

    static void check(bool sound)
    {
        if (!sound)
            throw Error(tr("Une page enregistrée est endommagée."));
    }

private:
    template <class T, class Value>
    static void assign(T &target, const Value &value)
    {
        if constexpr (Reading)
            target = value;
    }

    size_t passChoice(size_t choice, size_t last)
    {
        auto stored = quint8(choice);
        pass(stored);
        check(stored <= last);
        return stored;
    }

    template <class T>
    void passSequence(T &sequence)
    {
        auto count = quint32(sequence.size());
        pass(count);
        for (quint32 i = 0; i < count; ++i) {
            if constexpr (Reading)
                pass(sequence.emplace_back());
            else
                pass(const_cast<typename T::value_type &>(std::as_const(sequence)[i]));
        }
    }

    QDataStream &stream_;
};

} // namespace

QByteArray packPage(const ReportPage &page)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    Packer<false>(stream).pass(const_cast<ReportPage &>(page));
    return bytes;
}

ReportPage unpackPage(const QByteArray &bytes)
{
    ReportPage page;
    QDataStream stream(bytes);
    Packer<true> packer(stream);
    packer.pass(page);
    packer.check(stream.atEnd() && !page.paper.isEmpty());
    return page;
}
