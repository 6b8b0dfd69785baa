#pragma once

#include <QSet>
#include <QString>

#include <vector>

class TEADODataSet;

/// The lines of a grid: the rows of its data set, with a heading and perhaps a footer for each group, less
/// what is collapsed. It takes memory for the groups, never for the rows.
class GridLines {
public:
    enum Kind { None, Row, Heading, Footer };
    struct Line {
        Kind kind = None;
        int index = -1; ///< of the row, or in the data set's groups
    };

    /// Groups of the same values as before stay collapsed. `rows` may be null.
    void rebuild(const TEADODataSet *rows, bool footers);

    int count() const { return count_; }
    Line at(int line) const;
    /// That of the heading, for a row in a collapsed group; -1 when there is no such row.
    int lineOfRow(int row) const;
    int lineOfGroup(int group) const;

    bool isCollapsed(int group) const;
    void setCollapsed(int group, bool collapsed);
    void expandAll() { collapsed_.clear(); }

private:
    /// One heading or footer, or the adjacent rows of an innermost group.
    struct Run {
        int firstLine;
        int firstRow; ///< never falls from one run to the next
        Kind kind;
        int group;
    };

    void layOut();
    QString pathOf(int group) const;

    const TEADODataSet *rows_ = nullptr;
    bool footers_ = false;
    std::vector<Run> runs_;
    std::vector<int> parents_;
    QSet<QString> collapsed_;
    int count_ = 0;
};
