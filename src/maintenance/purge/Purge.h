#pragma once

// Deletes the old data of a company, kind by kind. What there is to purge is for the plug-ins to say.

#include "maintenance/company/Steps.h"

#include <QDate>
#include <QVariant>

#include <memory>
#include <vector>

class TAppObjData;
class TEpuration;
struct ObjDataClass;

/// One kind of data that can be purged.
///
/// Records go through their business objects, with their checks and the option `ooPurge`. Each has a
/// savepoint, which also holds what the two hooks write, and a few hundred share a commit. So wherever a
/// purge stops, a record is whole or gone, and the next purge takes up the rest.
class TEpurationPlugin {
public:
    explicit TEpurationPlugin(TEpuration &engine) : engine_(engine) {}
    virtual ~TEpurationPlugin() = default;

    QString GroupCaption;
    QString Caption;
    int ImageIndex = -1; ///< of its group
    int Number = -1;     ///< the lowest runs first
    bool Selected = false;

    virtual QString GetSummaryText() const;
    /// False when a record stays that should have gone.
    virtual bool Execute() = 0;

protected:
    /// Both may throw, which keeps the record.
    virtual void BeforeDeleteObject(TAppObjData &) {}
    virtual void AfterDeleteObject(TAppObjData &) {}

    /// Deletes the records whose keys the query gives. One that is refused stays, and the others go on.
    bool DeleteByQuery(int objectType, const QString &sql);
    /// The condition that a column of dates is on or before the limit's day, at whatever hour.
    QString upToLimit(const QString &column) const;

private:
    bool deleteRecord(const ObjDataClass &type, const QVariant &key);

    TEpuration &engine_;
    QString firstRefusal_;
};

/// Owns the plug-ins, and runs the selected ones on a company that it has alone.
class TEpuration {
public:
    explicit TEpuration(Steps &steps) : steps_(steps) {}
    virtual ~TEpuration() = default;
    Q_DISABLE_COPY_MOVE(TEpuration)

    QString FileName;

    /// In the order in which they were added, and in that in which the selected ones run.
    const std::vector<std::unique_ptr<TEpurationPlugin>> &Plugins() const { return plugins_; }
    QList<TEpurationPlugin *> selectedPlugins() const;

    /// Makes `FileName` the program's company, in place of the one that is open.
    bool openCompany();
    /// True when the plug-ins have run, whatever came of each; they stop before the next record once
    /// cancelled. Otherwise nothing was deleted.
    bool Execute(QDate limit);

    QDate DateLimit() const { return limit_; }
    bool Cancelled() const { return cancelled_; }
    void SetCancelled(bool cancelled) { cancelled_ = cancelled; }
    /// Lets the user cancel; false once he has.
    bool keepGoing();
    Steps &steps() const { return steps_; }

protected:
    template <class Plugin>
    Plugin &AddPlugin(int number)
    {
        plugins_.push_back(std::make_unique<Plugin>(*this));
        plugins_.back()->Number = number;
        return static_cast<Plugin &>(*plugins_.back());
    }
    virtual void RunPlugins();

private:
    Steps &steps_;
    std::vector<std::unique_ptr<TEpurationPlugin>> plugins_;
    QDate limit_;
    bool cancelled_ = false;
};
