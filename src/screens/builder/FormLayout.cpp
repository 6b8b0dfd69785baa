// Lays a declaration out. A page, group or stack is a grid with a line for each item. A line is made of
// cells, each a caption and the controls that follow it; the n-th cells of all lines share two columns, and
// the last cell of a line runs to the edge.

#include "screens/builder/FormBuilder.h"

#include "controls/panels/Bevel.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "screens/builder/FoldingLayouts.h"
#include "screens/builder/FormEditors.h"
#include "widgets/Look.h"

#include <QEvent>
#include <QGridLayout>
#include <QLineEdit>

namespace Form {

namespace {

using Kind = Item::Kind;

/// Beyond this a page of plain fields gets no wider, unless it needs to: long edits are hard to read.
constexpr int WidestPage = 84;
constexpr QSize SmallestPage(64, 8); ///< in digits and lines

/// Hides and shows `follower` with the control that it belongs to.
class Companion : public QObject {
public:
    Companion(QWidget &follower, QWidget &control) : QObject(&follower)
    {
        control.installEventFilter(this);
        if (control.isHidden() && control.testAttribute(Qt::WA_WState_ExplicitShowHide))
            follower.hide();
    }

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::ShowToParent || event->type() == QEvent::HideToParent)
            static_cast<QWidget *>(parent())->setVisible(event->type() == QEvent::ShowToParent);
        return false;
    }
};

/// Asks for the room that its content needs, where a scroll area would be content with little.
class PageBox : public TEScrollBox {
public:
    using TEScrollBox::TEScrollBox;

    QSize sizeHint() const override
    {
        const QSize smallest(editSize(*this, SmallestPage.width()).width(),
                             editSize(*this, 1).height() * SmallestPage.height());
        return (content()->sizeHint() + QSize(spacing(*this), spacing(*this))).expandedTo(smallest);
    }
};

struct Part : Editor {
    bool isBlock = false;
    bool wide = false;
    QList<QLabel *> firstCaptions; ///< of a block: those of its first column
};

struct Cell {
    QLabel *caption = nullptr;
    QList<Part> parts;

    bool stretches() const
    {
        return std::ranges::any_of(parts, [](const Part &part) { return part.stretch > 0; });
    }
    bool grows() const { return std::ranges::any_of(parts, &Part::grows); }
};

using Line = QList<Cell>;

class Builder {
public:
    explicit Builder(const Binding &binding) : binding_(binding) {}

    Part part(const Item &item, QWidget &parent) const
    {
        const Item::Spec &spec = item.spec();
        Part made = bare(item, parent);
        made.wide = made.isBlock || made.grows || spec.wide;
        if (made.isBlock) {
            made.grows = made.grows || spec.grows;
            made.stretch = spec.stretch.value_or(spec.width > 0 ? 0 : 1);
            if (spec.width > 0)
                made.widget->setMinimumWidth(editSize(parent, spec.width).width());
        }
        if (made.widget) {
            for (const auto &finish : spec.finish)
                finish(*made.widget);
        }
        return made;
    }

private:
    Part bare(const Item &item, QWidget &parent) const
    {
        const Item::Spec &spec = item.spec();
        switch (spec.kind) {
        case Kind::Control:
        case Kind::Choices: return {makeEditor(spec, binding_, parent)};
        case Kind::Row:
            return block({Item(Item::Spec{.kind = Kind::Row, .children = spec.children})}, parent);
        case Kind::Stack: return block(spec.children, parent);
        case Kind::Group: return block(spec.children, parent, *spec.caption);
        case Kind::Page: return page(spec, parent);
        case Kind::Tabs: return tabs(spec, parent);
        case Kind::Spacer: return {{.stretch = 1}};
        case Kind::Nothing: break;
        }
        return block({}, parent);
    }

    Part page(const Item::Spec &spec, QWidget &parent) const
    {
        auto *box = new PageBox(&parent);
        box->setFocusPolicy(Qt::NoFocus);
        auto *layout = new QHBoxLayout(box->content());
        const int around = margin(parent);
        layout->setContentsMargins(around, around, around, around);
        layout->setSpacing(0);

        const Part content = block(spec.children, *box->content());
        layout->addWidget(content.widget, 1);
        if (!content.grows) {
            content.widget->setMaximumWidth(
                std::max(content.widget->sizeHint().width() * 5 / 4, editSize(parent, WidestPage).width()));
            layout->addStretch(0);
        }
        return {{.widget = box, .grows = true}, true};
    }

    Part tabs(const Item::Spec &spec, QWidget &parent) const
    {
        auto *pages = new TEPageControl(&parent);
        for (const Item &child : spec.children) {
            // Joining the tabs from outside the window puts its controls after those of the pages before it.
            QWidget outside;
            pages->addTab(part(child, outside).widget, child.spec().caption.value_or(QString()));
        }
        return {{.widget = pages, .grows = true}, true};
    }

    Line line(const Item &item, QWidget &parent) const
    {
        const Item::Spec &spec = item.spec();
        // A row that is referred to needs a widget of its own.
        const bool inlined = spec.kind == Kind::Row && spec.finish.isEmpty() && !spec.grows && !spec.wide;
        Line cells;
        for (const Item &member : inlined ? spec.children : Items{item}) {
            const Part made = part(member, parent);
            if (cells.isEmpty() || !made.caption.isEmpty())
                cells << Cell{captionFor(made, parent)};
            cells.last().parts << made;
        }
        return cells;
    }

    static QLabel *captionFor(const Part &part, QWidget &parent)
    {
        if (part.caption.isEmpty())
            return nullptr;
        auto *label = new TELabel(part.caption, &parent);
        label->SetFocusControl(part.widget);
        const int ofControl = qobject_cast<QLineEdit *>(part.widget) ? part.widget->sizeHint().height() : 0;
        label->setFixedHeight(std::max(editSize(parent, 1).height(), ofControl));
        new Companion(*label, *part.widget);
        return label;
    }

    static QLayout *layoutOf(const Cell &cell, const QWidget &parent)
    {
        const bool ofBlocks = std::ranges::any_of(cell.parts, &Part::isBlock);
        auto *folding = ofBlocks && !cell.caption ? new FoldingRow : nullptr;
        QBoxLayout *layout = folding ? folding : new QBoxLayout(QBoxLayout::LeftToRight);
        layout->setSpacing(ofBlocks ? 2 * margin(parent) : spacing(parent));
        for (const Part &part : cell.parts) {
            if (!part.widget) {
                layout->addStretch(1);
                continue;
            }
            QSizePolicy policy = part.widget->sizePolicy();
            policy.setHorizontalPolicy(part.stretch > 0 ? QSizePolicy::Expanding : QSizePolicy::Fixed);
            if (part.grows || !part.isBlock)
                policy.setVerticalPolicy(part.grows ? QSizePolicy::Expanding : QSizePolicy::Fixed);
            part.widget->setSizePolicy(policy);
            if (auto *label = qobject_cast<QLabel *>(part.widget); label && cell.caption)
                label->setMinimumHeight(cell.caption->minimumHeight());
            if (folding)
                folding->addBlock(*part.widget, part.stretch, part.firstCaptions);
            else
                layout->addWidget(part.widget, part.stretch);
            if (part.trailer) {
                layout->addWidget(part.trailer);
                new Companion(*part.trailer, *part.widget);
            }
        }
        if (!cell.stretches())
            layout->addStretch();
        return layout;
    }

    static QWidget *headingOf(const QString &text, QWidget &parent)
    {
        parent.setAccessibleName(text);
        return groupHeading(text, parent);
    }

    Part block(const Items &items, QWidget &parent, const QString &heading = {}) const
    {
        Part made{{.widget = new QWidget(&parent)}, true};
        QList<Line> lines;
        for (const Item &item : items) {
            if (const Line cells = line(item, *made.widget); !cells.isEmpty())
                lines << cells;
        }
        placeLines(lines, heading, made);
        alignCaptions(lines, made);
        alignColumnsOfBlocks(lines);
        return made;
    }

    static void placeLines(const QList<Line> &lines, const QString &heading, Part &block)
    {
        QWidget &panel = *block.widget;
        auto *grid = new FoldingGrid(&panel);
        grid->setContentsMargins({});
        grid->setHorizontalSpacing(spacing(panel) * 3 / 2);
        grid->setVerticalSpacing(spacing(panel));

        int columns = 2, row = 0;
        bool hasCaptions = false, pushed = false;
        for (const Line &cells : lines) {
            columns = std::max(columns, 2 * int(cells.size()));
            hasCaptions = hasCaptions || cells.first().caption;
        }
        if (!heading.isEmpty())
            grid->addWidget(headingOf(heading, panel), row++, 0, 1, columns);

        for (const Line &cells : lines) {
            const Part &first = cells.first().parts.first();
            const bool isSpacer = !first.widget && cells.size() == 1 && cells.first().parts.size() == 1;
            const bool grows = std::ranges::any_of(cells, &Cell::grows);
            placeLine(cells, *grid, row, columns, first.wide || !hasCaptions);
            if (first.isBlock && &cells != &lines.first())
                grid->itemAt(grid->count() - 1)->layout()->setContentsMargins(0, spacing(panel), 0, 0);
            grid->setRowStretch(row, grows || isSpacer);
            row += int(cells.size());
            block.grows = block.grows || grows;
            pushed = pushed || grows || isSpacer;
        }

        bool stretched = false;
        for (int column = 0; column < columns; ++column)
            stretched = stretched || grid->columnStretch(column) > 0;
        if (!stretched)
            grid->setColumnStretch(columns - 1, 1);
        if (!pushed)
            grid->setRowStretch(row, 1);
    }

    static void placeLine(const Line &cells, FoldingGrid &grid, int row, int columns, bool fromEdge)
    {
        const QWidget &panel = *grid.parentWidget();
        for (int index = 0; index < cells.size(); ++index) {
            const Cell &cell = cells[index];
            const int own = 2 * index + 1;
            const int from = cell.caption || !fromEdge ? own : 0;
            const int to = index == cells.size() - 1 ? columns - 1 : own;
            if (cell.caption) {
                cell.caption->setContentsMargins(index > 0 ? spacing(panel) : 0, 0, 0, 0);
                grid.addWidget(cell.caption, row, own - 1, Qt::AlignTop);
                if (cells.size() > 1)
                    grid.letMove(row + index);
            }
            grid.addLayout(layoutOf(cell, panel), row, from, 1, to - from + 1);
            if (cells.size() > 1)
                grid.letMove(row + index);
            if (cell.stretches() && to == own)
                grid.setColumnStretch(own, 1);
        }
    }

    /// Gives one width to the first captions of a block and of the blocks that start its lines.
    static void alignCaptions(const QList<Line> &lines, Part &block)
    {
        for (const Line &cells : lines) {
            if (cells.first().caption)
                block.firstCaptions << cells.first().caption;
            else
                block.firstCaptions << cells.first().parts.first().firstCaptions;
        }
        giveOneWidth(block.firstCaptions);
    }

    /// Lines of equally many blocks make columns, each with one width and one width of captions.
    static void alignColumnsOfBlocks(const QList<Line> &lines)
    {
        QMap<std::pair<qsizetype, qsizetype>, QList<Part>> columns;
        for (const Line &cells : lines) {
            const QList<Part> &parts = cells.first().parts;
            for (qsizetype index = 0; parts.size() > 1 && index < parts.size(); ++index) {
                if (parts[index].isBlock && parts[index].stretch > 0)
                    columns[{parts.size(), index}] << parts[index];
            }
        }
        for (const QList<Part> &column : std::as_const(columns)) {
            QList<QLabel *> captions;
            for (const Part &part : column)
                captions << part.firstCaptions;
            giveOneWidth(captions);

            int widest = 0;
            for (const Part &part : column)
                widest =
                    std::max({widest, part.widget->minimumSizeHint().width(), part.widget->minimumWidth()});
            for (const Part &part : column)
                part.widget->setMinimumWidth(column.size() > 1 ? widest : part.widget->minimumWidth());
        }
    }

    static void giveOneWidth(const QList<QLabel *> &captions)
    {
        int widest = 0;
        for (const QLabel *caption : captions)
            widest = std::max({widest, caption->sizeHint().width(), caption->minimumWidth()});
        for (QLabel *caption : captions) {
            caption->setMinimumWidth(widest);
            // A widget that is hidden tells no layout of its new size.
            for (QWidget *around = caption->parentWidget(); around; around = around->parentWidget()) {
                if (around->layout())
                    around->layout()->invalidate();
            }
        }
    }

    const Binding &binding_;
};

} // namespace

int margin(const QWidget &widget)
{
    return widget.fontMetrics().height() * 4 / 5;
}

int spacing(const QWidget &widget)
{
    return widget.fontMetrics().height() * 2 / 5;
}

QWidget *build(const Item &item, const Binding &binding)
{
    // What has been made ends with this widget when the building throws.
    QWidget scaffold;
    const Kind kind = item.spec().kind;
    const bool isAlone = kind == Kind::Control || kind == Kind::Choices || kind == Kind::Spacer;
    const Part built = Builder(binding).part(isAlone ? Stack{item} : item, scaffold);

    QSizePolicy policy = built.widget->sizePolicy();
    policy.setVerticalStretch(built.grows);
    built.widget->setSizePolicy(policy);
    built.widget->setParent(nullptr);
    return built.widget;
}

} // namespace Form
