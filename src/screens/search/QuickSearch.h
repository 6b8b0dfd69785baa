#pragma once

#include "screens/search/SearchField.h"

#include <QTimer>

class DataGrid;
class TListTemplate;

/// The column, comparison and value in the header of a list. It keeps at most one condition in the list's
/// filter, and has the list read again once the user pauses, and only when that condition has changed.
class QuickSearch : public QWidget {
public:
    static constexpr int PauseMilliseconds = 350;

    /// The template must outlast it.
    QuickSearch(TListTemplate &list, std::function<void()> reopen);

    /// Offers what the grid shows, and drops the search.
    void FillSearchColumns(const DataGrid &grid);
    /// As if typed, but the list isn't read again. False for a column that the grid doesn't show.
    bool setSearch(const QString &column, TFilterOperator comparison, const QString &text);
    /// Without waiting for the pause.
    void ApplyQuickSearch();
    /// For a filter that has been replaced.
    void AddQuickSearchPredicate();
    /// Takes a letter or Backspace that was typed into the grid; false for any other key.
    bool typeFromGrid(QKeyEvent &key);
    bool isTyping() const;

private:
    struct Condition {
        QString column;
        TFilterOperator comparison = foNone;
        QString text;
        bool operator==(const Condition &) const = default;
    };

    void RebuildSearchEditor();
    void showEditorOfColumn();
    QString SearchText() const;
    Condition typedCondition() const;

    TListTemplate &list_;
    const std::function<void()> reopen_;
    TEImageEdit *const SearchColumnEdit;
    TEImageEdit *const SearchOperatorEdit;
    SearchValueEdit *const value_;
    QTimer pause_;
    SearchField field_;
    bool isYesOrNo_ = false;
    Condition applied_;
    bool SearchBusy = false; ///< its own code is changing the controls
};
