#pragma once

#include <functional>

class TreeListView;

/// What Ctrl+F and F3 do in a list of detail rows. The dialog is a screen, so the screens fill both places.
struct RowSearch {
    std::function<void(TreeListView &)> find;
    std::function<void(TreeListView &)> findNext;
};

inline RowSearch &rowSearch()
{
    static RowSearch search;
    return search;
}
