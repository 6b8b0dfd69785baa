#include "reports/layout/BandComposer.h"

#include "platform/Translation.h"
#include "reports/components/TextComponents.h"
#include "reports/model/Bands.h"

#include <QScopedValueRollback>
#include <QVarLengthArray>

#include <span>

using Printed::BandKind;

namespace {

constexpr int HighestContent = 1'000'000'000;

/// One component on its way through the layout.
struct Item {
    ReportComponent *component;
    qsizetype order; ///< later ones cover earlier ones
    bool stretches;
    int drawnBottom = 0;
    int bottom = 0;
    size_t firstCommand = 0;
    size_t endCommand = 0;
};

/// How far the lowest of the items that were drawn wholly above `top` has moved.
int shiftAt(std::span<const Item> done, int top)
{
    std::optional<int> drawn;
    int actual = std::numeric_limits<int>::min();
    for (const Item &item : done) {
        if (!item.stretches && item.drawnBottom <= top) {
            drawn = std::max(drawn.value_or(item.drawnBottom), item.drawnBottom);
            actual = std::max(actual, item.bottom);
        }
    }
    return drawn ? actual - *drawn : 0;
}

class Composer : public LayoutContext {
public:
    Composer(const ReportBand &band, BandKind mainBand, ComposerServices &services)
        : band_(band), kind_(band.Kind), mainBand_(mainBand), services_(services)
    {
    }

    std::vector<DrawCommand> commands;

    /// Returns the height that the container needs. `area` is higher than `drawnHeight` when the container
    /// has been stretched, and then it gets no lower.
    int layOut(const QList<ReportComponent *> &components, const PaperArea &area, int drawnHeight)
    {
        QVarLengthArray<Item, 32> items;
        for (ReportComponent *component : components)
            items.append({component, items.size(), component->StretchWithParent});
        std::ranges::sort(items, {},
                          [](const Item &i) { return std::tuple(i.stretches, i.component->Top, i.order); });

        const size_t start = commands.size();
        int lowest = drawnHeight;
        const auto height = [&](std::span<const Item> done) {
            return std::max({lowest + shiftAt(done, std::numeric_limits<int>::max()), 0,
                             area.height > drawnHeight ? area.height : 0});
        };
        for (qsizetype i = 0; i < items.size(); ++i) {
            const std::span<const Item> done(items.data(), size_t(i));
            blaming(*items[i].component, [&] {
                layOutItem(items[i], done, area, items[i].stretches ? height(done) - drawnHeight : 0);
            });
            if (!items[i].stretches)
                lowest = std::max(lowest, items[i].drawnBottom);
        }
        restoreOrder(items, start);
        return height(items);
    }

    void draw(const PaperArea &area, Drawing drawing) override
    {
        commands.push_back({area, std::move(drawing), current_->component->objectName(), kind_, mainBand_});
    }

    void drawBehind(const PaperArea &area, Drawing drawing) override
    {
        draw(area, std::move(drawing));
        std::rotate(commands.begin() + qsizetype(current_->firstCommand), commands.end() - 1, commands.end());
    }

    bool canGrow() const override
    {
        return mainBand_ != BandKind::Footer && mainBand_ != BandKind::PageStyle;
    }
    ReportPipeline &pipeline(const QString &name) const override { return services_.pipeline(name); }
    const ReportEnvironment &environment() const override { return services_.environment(); }

    QVariant total(const FieldBinding &binding, Printed::Calculation calculation,
                   const QString &group) override
    {
        return services_.total(*current_->component, band_, binding, calculation, group);
    }

    QVariant run(const char *event, const QString &source) override
    {
        return services_.run(*current_->component, event, source);
    }

    int layOutParts(const ReportObject &container, const PaperArea &area) override
    {
        return layOut(container.parts<ReportComponent>(), area, current_->component->Height);
    }

    int layOutReport(BandedReport &report, const PaperArea &area) override
    {
        Strip strip = services_.stack(report);
        const int height = strip.height;
        appendMoved(commands, std::move(strip), area.left, area.top);
        return height;
    }

private:
    void layOutItem(Item &item, std::span<const Item> done, const PaperArea &container, int containerGrowth)
    {
        const QScopedValueRollback asCurrent(current_, &item);
        ReportComponent &component = *item.component;
        run("OnPrint", component.OnPrint);
        component.checkArea();

        const int shift = component.ShiftWithParent ? shiftAt(done, component.Top) : 0;
        const int top = component.Top + shift;
        int height =
            item.stretches ? std::max(component.Height + containerGrowth - shift, 0) : component.Height;
        item.drawnBottom = component.Top + component.Height;
        item.firstCommand = commands.size();
        if (component.Visible)
            height = component.layOut(
                *this, {container.left + component.Left, container.top + top, component.Width, height});
        if (component.CollapseWhenEmpty &&
            std::all_of(commands.begin() + qsizetype(item.firstCommand), commands.end(),
                        std::mem_fn(&DrawCommand::isBlankField)))
            height = 0;
        if (component.Visible && kind_ == BandKind::Detail)
            keepPlaceOfBlankField(item,
                                  {container.left + component.Left, container.top + top, component.Width, 0});
        item.endCommand = commands.size();
        if (qint64(container.top) + top + height > HighestContent)
            throw Error(tr("le contenu est trop long pour être imprimé d'un bloc."));
        item.bottom = top + height;
    }

    void keepPlaceOfBlankField(const Item &item, const PaperArea &area)
    {
        const auto *field = qobject_cast<const TextComponent *>(item.component);
        const bool isBlank = std::all_of(commands.begin() + qsizetype(item.firstCommand), commands.end(),
                                         [](const DrawCommand &drawn) { return drawn.as<DrawShape>(); });
        if (field && isBlank)
            draw(area, DrawText{.alignment = field->Alignment});
    }

    void restoreOrder(std::span<Item> items, size_t start)
    {
        if (std::ranges::is_sorted(items, {}, &Item::order))
            return;
        std::ranges::sort(items, {}, &Item::order);
        std::vector<DrawCommand> ordered;
        for (const Item &item : items)
            for (size_t i = item.firstCommand; i < item.endCommand; ++i)
                ordered.push_back(std::move(commands[i]));
        std::ranges::move(ordered, commands.begin() + qsizetype(start));
    }

    const ReportBand &band_;
    BandKind kind_;
    BandKind mainBand_;
    ComposerServices &services_;
    Item *current_ = nullptr;
};

} // namespace

Strip composeBand(const BandSection &section, BandKind mainBand, ComposerServices &services)
{
    Composer composer(section.band, mainBand, services);
    composer.commands.reserve(size_t(section.components.size()));
    const int height =
        composer.layOut(section.components, {0, -section.top, 0, section.bottom}, section.bottom);
    return {&section.band, std::move(composer.commands), std::max(height - section.top, 0)};
}
