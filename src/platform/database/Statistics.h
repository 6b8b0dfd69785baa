#pragma once

// What the file engine's planner knows of the tables. Without it, it passes over a good index or takes a bad
// one. A server keeps its own, so nothing is done there.

class Connection;

enum class Surveyed {
    Grown, ///< the tables that have doubled since they were last surveyed; finding that there is none is
           ///< quick
    All,
};

/// Small tables are left out: figures taken while a table was nearly empty would mislead once it has been
/// filled. Each table is a short transaction of its own. Throws `DatabaseError`.
void updateStatistics(Connection &connection, Surveyed which);
