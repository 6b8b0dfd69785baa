#pragma once

#include "screens/search/FindDialog.h"

class TEADODataSet;
class TListTemplate;

/// Finds the rows of a list that meet one more condition, and steps through them in the list's order. It
/// reads only their keys, and reads them again after the criteria or the list have changed. It never wraps
/// around.
class TFindObject {
public:
    /// The template must outlast it. `onFound` gets the key of the list's own table, as
    /// `TEADODataSet::locate` takes it for the template's key fields, and tells whether it could show the
    /// row.
    TFindObject(const TListTemplate &list, std::function<bool(const QVariant &key)> onFound);
    ~TFindObject();

    const TListTemplate &Template() const { return list_; }
    const FindCriteria &criteria() const { return criteria_; }
    void setCriteria(const FindCriteria &criteria);
    /// The list has read its rows again.
    void invalidate() { modified_ = true; }
    bool Validate();
    const QString &LastError() const { return lastError_; }

    // Each tells whether a match was shown. No match at all is told to the user; past either end nothing
    // happens. In a search that is new, `Next` gives the first match and `Prior` the last.
    bool First() { return go(FindStep::First); }
    bool Prior() { return go(FindStep::Prior); }
    bool Next() { return go(FindStep::Next); }
    bool Last() { return go(FindStep::Last); }
    bool go(FindStep step);
    /// Goes on from the match of that key, if there is one.
    bool SyncTo(const QVariant &key);

    int matchCount() const;
    /// Whether the last search found something.
    bool hasFound() const { return hasFound_; }

private:
    /// False after a failure, which has been told.
    bool Prepare();
    bool move(FindStep step);

    const TListTemplate &list_;
    const std::function<bool(const QVariant &)> OnFound;
    const std::unique_ptr<TEADODataSet> matches_;
    QString keyFields_; ///< of `matches_`
    FindCriteria criteria_;
    QString lastError_;
    bool modified_ = true;
    bool onMatch_ = false;
    bool hasFound_ = false;
};

class TfrmDFind : public FindDialog {
public:
    TfrmDFind(TFindObject &finder, const QString &fieldName);
    QString GetCaption() const override;

protected:
    void search(const FindCriteria &criteria, FindStep step) override;

private:
    TFindObject &finder_;
};

/// Proposes the field of that name in the result; without one, the field that was searched last.
TModalResult ShowFindDialog(TFindObject &finder, const QString &fieldName);
