#include "widgets/grid/GridLines.h"

#include "foundation/data_sets/DataSet.h"
#include "platform/values/Value.h"

void GridLines::rebuild(const TEADODataSet *rows, bool footers)
{
    rows_ = rows;
    footers_ = footers;
    parents_.clear();
    std::vector<int> open;
    for (int group = 0; rows && group < rows->groups().size(); ++group) {
        open.resize(size_t(rows->groups()[group].level));
        parents_.push_back(open.empty() ? -1 : open.back());
        open.push_back(group);
    }
    layOut();
}

void GridLines::layOut()
{
    runs_.clear();
    count_ = 0;
    if (!rows_)
        return;
    const auto add = [this](Kind kind, int group, int firstRow, int lines) {
        runs_.push_back({std::exchange(count_, count_ + lines), firstRow, kind, group});
    };
    const QList<RowGroup> &groups = rows_->groups();
    if (groups.isEmpty())
        return add(Row, -1, 0, rows_->rowsFound());

    int next = 0;
    const std::function<void()> addGroup = [&] {
        const int index = next++;
        const RowGroup &group = groups[index];
        const auto hasInner = [&] { return next < groups.size() && groups[next].level > group.level; };
        add(Heading, index, group.firstRow, 1);
        if (isCollapsed(index)) {
            while (hasInner())
                ++next;
        } else if (!hasInner()) {
            add(Row, index, group.firstRow, group.rowCount);
        }
        while (hasInner())
            addGroup();
        if (footers_)
            add(Footer, index, group.firstRow + group.rowCount, 1);
    };
    while (next < groups.size())
        addGroup();
}

GridLines::Line GridLines::at(int line) const
{
    if (line < 0 || line >= count_)
        return {};
    const Run &run = *std::prev(std::ranges::upper_bound(runs_, line, {}, &Run::firstLine));
    return {run.kind, run.kind == Row ? run.firstRow + line - run.firstLine : run.group};
}

int GridLines::lineOfRow(int row) const
{
    if (count_ == 0 || row < 0 || row >= rows_->rowsFound())
        return -1;
    const Run &run = *std::prev(std::ranges::upper_bound(runs_, row, {}, &Run::firstRow));
    return run.kind == Row ? run.firstLine + row - run.firstRow : run.firstLine;
}

int GridLines::lineOfGroup(int group) const
{
    auto run = std::ranges::lower_bound(runs_, rows_->groups()[group].firstRow, {}, &Run::firstRow);
    run = std::find_if(run, runs_.end(),
                       [&](const Run &each) { return each.kind == Heading && each.group == group; });
    return run == runs_.end() ? -1 : run->firstLine;
}

QString GridLines::pathOf(int group) const
{
    return group < 0 ? QString()
                     : pathOf(parents_[size_t(group)]) + u'\n' + comparableText(rows_->groups()[group].value);
}

bool GridLines::isCollapsed(int group) const
{
    return !collapsed_.isEmpty() && collapsed_.contains(pathOf(group));
}

void GridLines::setCollapsed(int group, bool collapsed)
{
    if (collapsed)
        collapsed_.insert(pathOf(group));
    else
        collapsed_.remove(pathOf(group));
    layOut();
}
