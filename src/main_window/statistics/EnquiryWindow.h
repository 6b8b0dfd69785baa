#pragma once

#include "documents/statistics/Periods.h"
#include "screens/windows/Navigator.h"

class TEDateEdit;
class TEPickDateList;

/// What statistics and histories share: a period, a button that closes, and reads of the company that can be
/// cancelled and that follow changes of its data. Changes that arrive together are followed once.
class EnquiryWindow : public TfrmNavigator {
protected:
    /// The picker and the two dates, for `CreateControls` to place before it calls this class's.
    Form::Items periodControls();
    /// Dates in the wrong order are swapped first, in their edits too.
    DatePeriod chosenPeriod() const;

    /// Whether a change of that kind of record makes what it shows stale.
    virtual bool IsWatchedType(int /*type*/) const { return true; }
    virtual void followData() = 0;
    virtual void periodChanged() {}

    /// Runs `work`, with progress and a Cancel button once that takes long. False when it was cancelled or
    /// failed, which the user has been told.
    static bool readCompany(const std::function<void()> &work);

    void CreateControls() override;

    TEPickDateList *F_PickDateFilters = nullptr;

private:
    TEDateEdit *dteDateStart = nullptr;
    TEDateEdit *dteDateEnd = nullptr;
    bool followingIsDue_ = false;
};
