#pragma once

#include "reports/Report.h"
#include "reports/model/ReportComponent.h"

#include <QPointer>
#include <QUndoStack>

class ReportDictionary;

/// The way from the report to one of its objects: the position of each among the children of the one before.
using ObjectPath = QList<int>;
ObjectPath pathOf(const QObject &object);

/// A model while it is designed: its objects, those that are selected, and the steps that can be undone.
///
/// Every change goes through `edit`, which records the difference that it made to the model's text. So no
/// kind of edit needs an inverse of its own, and undoing gives back exactly what there was. The price is that
/// undo, redo and a failed edit make all objects anew: no pointer to one outlives the signal `changed`.
class ModelEditor : public QObject {
    Q_OBJECT

public:
    /// Starts with an empty model. The dictionary and the pipelines stay the caller's.
    ModelEditor(const ReportDictionary &dictionary, QList<const CallbackPipeline *> pipelines);

    TEpReport &report() const { return *report_; }
    const ReportDictionary &dictionary() const { return dictionary_; }
    QUndoStack &history() { return history_; }
    /// Where the model was opened from or saved to; empty for a new one.
    const QString &fileName() const { return fileName_; }
    /// As object text, with the names as they are shown.
    const QString &text() const { return text_; }
    bool isModified() const { return !history_.isClean(); }

    void startEmpty();
    // When these throw, the model, its history and the file are as they were.
    void open(const QString &path);
    void save(const QString &path);

    /// Runs `work`, which changes the objects, as one step; as none when it changes nothing or throws.
    /// Steps of one `series`, such as the keys typed into one property, join while the selection stays.
    void edit(const QString &caption, const std::function<void()> &work, const QString &series = {});

    /// Never empty, and all within `scope()`.
    QList<ReportObject *> selection() const;
    ReportObject &current() const { return *selection().first(); }
    /// Those that are selected and lie in no other that is.
    QList<ReportComponent *> selectedComponents() const;
    /// The report or sub-report that is, or holds, the selection.
    BandedReport &scope() const;
    /// Nothing selects the scope.
    void select(QList<ReportObject *> objects);
    /// Null when the path leads nowhere.
    ReportObject *objectAt(const ObjectPath &path) const;

signals:
    /// The model or the selection.
    void changed();

private:
    class Step;

    std::unique_ptr<TEpReport> blankReport() const;
    void start(std::unique_ptr<TEpReport> report);
    void restore(const QList<ObjectPath> &selection);
    QList<ObjectPath> selectedPaths() const;

    const ReportDictionary &dictionary_;
    QList<const CallbackPipeline *> pipelines_;
    std::unique_ptr<TEpReport> report_;
    QString fileName_;
    QString text_;
    QList<QPointer<ReportObject>> selection_;
    int selectionNumber_ = 0;
    bool editing_ = false;
    QUndoStack history_;
};

/// The nearest `T` that is `object` or holds it; null when there is none.
template <class T>
T *enclosing(const QObject *object)
{
    while (object && !qobject_cast<const T *>(object))
        object = object->parent();
    return static_cast<T *>(const_cast<QObject *>(object));
}

/// The report itself, then its sub-reports.
QList<BandedReport *> allReportsOf(TEpReport &report);

/// Whether `inner` is `outer` or lies anywhere in it.
bool isWithin(const QObject *inner, const QObject *outer);

/// The nearest area that can be printed.
PaperArea soundArea(const PaperArea &area);
