#include "reports/designer/Sketcher.h"

#include "business/company/Parameters.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "platform/values/Collation.h"
#include "reports/components/BarCode.h"
#include "reports/components/ChartComponents.h"
#include "reports/components/Containers.h"
#include "reports/components/CrossTab.h"
#include "reports/components/Memos.h"
#include "reports/designer/Properties.h"

namespace {

const QColor Faint{0x70, 0x78, 0x84};

/// Whether it has nothing of its own to write, and gets it from a row or a script.
bool writesWhatItIsGiven(const TextComponent &text)
{
    const auto isBlank = [&](const char *name) {
        const QVariant own = text.property(name);
        return own.isValid() && valueAs<QString>(own).isEmpty();
    };
    return qobject_cast<const ValueComponent *>(&text) || dynamic_cast<const FieldBinding *>(&text) ||
           isBlank("Caption") || isBlank("Text") || isBlank("Rtf");
}

} // namespace

class Sketcher::Context : public LayoutContext {
public:
    Context(const Sketcher &sketcher, ReportComponent &component, QSize size)
        : sketcher_(sketcher), component_(component), area_{0, 0, size.width(), size.height()}
    {
    }

    std::vector<DrawCommand> commands;

    void sketch()
    {
        if (auto *text = qobject_cast<TextComponent *>(&component_); text && writesWhatItIsGiven(*text))
            sketchText(*text);
        else if (auto *code = qobject_cast<TEpDBBarCode *>(&component_))
            sketchBarCode(*code);
        else if (auto *box = qobject_cast<TEpCheckBox *>(&component_))
            box->TEpCheckBox::layOut(*this, area_);
        else if (auto *chart = qobject_cast<TEpDPChart *>(&component_))
            sketchChart(*chart);
        else if (!qobject_cast<TEpCrossTab *>(&component_))
            component_.layOut(*this, area_);
    }

    /// For what has nothing to show without rows.
    void sketchPlaceholder()
    {
        constexpr int Inset = 800;
        draw(area_, DrawShape{{.Weight = 0.3, .Color = Faint}, QColor(0x70, 0x78, 0x84, 24)});
        const QString kind = kindForUser(component_);
        draw({Inset, Inset, area_.width - 2 * Inset, area_.height - Inset},
             DrawText{caption().startsWith(kind) ? caption() : kind + ": " + caption(),
                      {.Size = 8, .Color = Faint}});
    }

    void draw(const PaperArea &area, Drawing drawing) override
    {
        if (auto *text = std::get_if<DrawText>(&drawing))
            text->text.replace(DrawText::PageNumberMark, '1').replace(DrawText::PageCountMark, '1');
        commands.push_back({area, std::move(drawing)});
    }
    void drawBehind(const PaperArea &area, Drawing drawing) override { draw(area, std::move(drawing)); }
    bool canGrow() const override { return false; }

    /// Only the program's own can be read without the database; they hold the logo.
    ReportPipeline &pipeline(const QString &name) const override
    {
        for (const CallbackPipeline *given : sketcher_.report_.Pipelines)
            if (sameText(given->Name, name))
                return pipeline_.emplace(*given);
        throw EAbort();
    }
    QVariant total(const FieldBinding &, Printed::Calculation, const QString &) override { return {}; }
    QVariant run(const char *, const QString &) override { return {}; }
    const ReportEnvironment &environment() const override
    {
        environment_.imagesFolder = GetAppParams().GetImagesFolder();
        environment_.documentName = nameForUser(component_);
        return environment_;
    }
    int layOutParts(const ReportObject &, const PaperArea &area) override { return area.height; }
    int layOutReport(BandedReport &, const PaperArea &area) override { return area.height; }

private:
    QString caption() const
    {
        const auto *bound = dynamic_cast<const FieldBinding *>(&component_);
        if (!bound || bound->DataField.isEmpty())
            return component_.UserName.isEmpty() ? nameForUser(component_) : component_.UserName;
        const QString alias = sketcher_.aliasFor(component_, bound->DataPipeline, bound->DataField);
        const auto *total = qobject_cast<const TEpDBCalc *>(&component_);
        return total ? enumCaption(total->Calculation) + '(' + alias + ')' : alias;
    }

    void sketchText(const TextComponent &text)
    {
        if (!text.Transparent)
            draw(area_, DrawShape{ReportPen::none(), text.Color});
        draw(area_, DrawText{'[' + caption() + ']', text.Font, text.Alignment});
    }

    void sketchBarCode(const TEpBarCode &code)
    {
        TEpBarCode sample;
        sample.Symbology = code.Symbology == TEpBarCode::QRCode ? code.Symbology : TEpBarCode::Code128;
        sample.PrintHumanReadable = code.PrintHumanReadable;
        sample.Font = code.Font;
        sample.Data = "12345678";
        sample.layOut(*this, area_);
        for (DrawCommand &command : commands)
            if (auto *text = std::get_if<DrawText>(&command.drawing))
                text->text = '[' + caption() + ']';
    }

    void sketchChart(const TEpChart &chart)
    {
        TEpChart sample;
        std::tie(sample.Title, sample.ShowLegend, sample.Font, sample.Series) =
            std::tie(chart.Title, chart.ShowLegend, chart.Font, chart.Series);
        for (ReportSeries &series : sample.Series) {
            if (!series.YValueSource.isEmpty()) {
                series.Labels = {"A", "B", "C"};
                series.Values = {"3", "5", "4"};
            }
        }
        sample.layOut(*this, area_);
    }

    const Sketcher &sketcher_;
    ReportComponent &component_;
    PaperArea area_;
    mutable std::optional<CallbackPipeline> pipeline_;
    mutable ReportEnvironment environment_;
};

std::vector<DrawCommand> Sketcher::sketch(ReportComponent &component, QSize size) const
{
    Context context(*this, component, size);
    const auto *chart = qobject_cast<TEpChart *>(&component);
    try {
        if (!chart || !chart->Series.isEmpty())
            context.sketch();
    } catch (const Error &) {
        // It needs rows, or is wrong; in the latter case the preview says how.
        context.commands.clear();
    }
    if (context.commands.empty() && !qobject_cast<TEpRegion *>(&component))
        context.sketchPlaceholder();
    return std::move(context.commands);
}

QString Sketcher::aliasFor(const QObject &user, const QString &source, const QString &field) const
{
    return findSource(sources_, source, user).aliasOf(field);
}
