#include "reports/designer/ModelEditor.h"

#include "reports/components/Containers.h"
#include "reports/components/TextComponents.h"
#include "reports/designer/LayoutEdits.h"
#include "reports/designer/ReportDictionary.h"
#include "reports/model/ModelNames.h"

#include <QScopedValueRollback>

namespace {

/// Well below the nesting at which object text is no longer read.
constexpr int DeepestObject = 60;

/// The one stretch in which two texts differ.
struct Difference {
    qsizetype start = 0;
    QString before;
    QString after;

    Difference(const QString &from, const QString &to)
    {
        start = std::ranges::mismatch(from, to).in1 - from.begin();
        const qsizetype sharedEnd =
            std::mismatch(from.rbegin(), from.rend() - start, to.rbegin(), to.rend() - start).first -
            from.rbegin();
        before = from.sliced(start, from.size() - start - sharedEnd);
        after = to.sliced(start, to.size() - start - sharedEnd);
    }
};

/// Brings the objects into the state that reading their text would give, and within what can be shown.
void settle(TEpReport &report)
{
    for (ReportComponent *component : report.findChildren<ReportComponent *>()) {
        if (auto *label = qobject_cast<TRotatedLabel *>(component))
            label->endReading();
        if (auto *subReport = qobject_cast<TEpSubReport *>(component))
            subReport->Report();
        component->setArea(soundArea(component->area()));
        if (pathOf(*component).size() > DeepestObject)
            throw ModelError(*component,
                             ModelEditor::tr("trop d'objets sont placés les uns dans les autres."));
    }
    numberDataViews(report);
}

} // namespace

class ModelEditor::Step : public QUndoCommand {
public:
    Step(ModelEditor &editor, const QString &caption, const QString &series, Difference difference,
         QList<ObjectPath> selectedBefore)
        : QUndoCommand(caption), editor_(editor), series_(series),
          selectionNumber_(editor.selectionNumber_), differences_{std::move(difference)},
          selectedBefore_(std::move(selectedBefore)), selectedAfter_(editor.selectedPaths())
    {
    }

    void undo() override
    {
        for (auto change = differences_.crbegin(); change != differences_.crend(); ++change)
            editor_.text_.replace(change->start, change->after.size(), change->before);
        editor_.restore(selectedBefore_);
    }

    void redo() override
    {
        if (std::exchange(isFresh_, false))
            return;
        for (const Difference &change : std::as_const(differences_))
            editor_.text_.replace(change.start, change.before.size(), change.after);
        editor_.restore(selectedAfter_);
    }

    int id() const override { return series_.isEmpty() ? -1 : 0; }

    bool mergeWith(const QUndoCommand *other) override
    {
        const auto &next = static_cast<const Step &>(*other);
        if (next.series_ != series_ || next.selectionNumber_ != selectionNumber_)
            return false;
        differences_ << next.differences_;
        return true;
    }

private:
    ModelEditor &editor_;
    QString series_;
    int selectionNumber_;
    QList<Difference> differences_;
    QList<ObjectPath> selectedBefore_;
    QList<ObjectPath> selectedAfter_;
    bool isFresh_ = true; ///< the objects have it already when it is pushed
};

ModelEditor::ModelEditor(const ReportDictionary &dictionary, QList<const CallbackPipeline *> pipelines)
    : dictionary_(dictionary), pipelines_(std::move(pipelines))
{
    startEmpty();
}

void ModelEditor::startEmpty()
{
    std::unique_ptr<TEpReport> report = blankReport();
    for (auto kind : {Printed::BandKind::Header, Printed::BandKind::Detail, Printed::BandKind::Footer})
        makeBand(*report, kind);
    start(std::move(report));
}

void ModelEditor::open(const QString &path)
{
    std::unique_ptr<TEpReport> report = blankReport();
    report->DesignerDictionary = &dictionary_.source();
    report->LoadFromFile(path);
    start(std::move(report));
}

void ModelEditor::save(const QString &path)
{
    report_->SaveToFile(path);
    fileName_ = path;
    history_.setClean();
}

void ModelEditor::edit(const QString &caption, const std::function<void()> &work, const QString &series)
{
    CHECK_INVARIANT(!editing_);
    const QList<ObjectPath> selectedBefore = selectedPaths();
    QString text;
    try {
        const QScopedValueRollback editing(editing_, true);
        work();
        settle(*report_);
        text = writeObjectText(*report_);
    } catch (...) {
        restore(selectedBefore);
        throw;
    }
    if (text != text_)
        history_.push(new Step(*this, caption, series, {std::exchange(text_, text), text}, selectedBefore));
    emit changed();
}

QList<ReportObject *> ModelEditor::selection() const
{
    QList<ReportObject *> objects;
    for (ReportObject *object : selection_)
        if (object)
            objects << object;
    return objects.isEmpty() ? QList<ReportObject *>{report_.get()} : objects;
}

QList<ReportComponent *> ModelEditor::selectedComponents() const
{
    const QList<ReportObject *> objects = selection();
    QList<ReportComponent *> components;
    for (ReportObject *object : objects) {
        auto *component = qobject_cast<ReportComponent *>(object);
        const TEpRegion *region = enclosing<TEpRegion>(object->parent());
        while (region && !objects.contains(region))
            region = enclosing<TEpRegion>(region->parent());
        if (component && !region)
            components << component;
    }
    return components;
}

BandedReport &ModelEditor::scope() const
{
    return *enclosing<BandedReport>(&current());
}

void ModelEditor::select(QList<ReportObject *> objects)
{
    objects.removeAll(nullptr);
    if (objects.isEmpty())
        objects << &scope();
    const BandedReport *around = enclosing<BandedReport>(objects.first());
    objects.removeIf([&](const ReportObject *object) { return enclosing<BandedReport>(object) != around; });
    if (objects == selection())
        return;
    selection_ = {objects.begin(), objects.end()};
    ++selectionNumber_;
    if (!editing_)
        emit changed();
}

ReportObject *ModelEditor::objectAt(const ObjectPath &path) const
{
    QObject *object = report_.get();
    for (int position : path)
        object = object ? object->children().value(position) : nullptr;
    return static_cast<ReportObject *>(object);
}

std::unique_ptr<TEpReport> ModelEditor::blankReport() const
{
    auto report = std::make_unique<TEpReport>();
    report->Pipelines = pipelines_;
    return report;
}

void ModelEditor::start(std::unique_ptr<TEpReport> report)
{
    settle(*report);
    text_ = writeObjectText(*report);
    fileName_ = report->FileName;
    report_ = std::move(report);
    history_.clear();
    emit changed();
}

void ModelEditor::restore(const QList<ObjectPath> &selection)
{
    std::unique_ptr<TEpReport> report = blankReport();
    readObjectText(text_, *report);
    report->setObjectName(report_->objectName());
    report_ = std::move(report);
    selection_.clear();
    for (const ObjectPath &path : selection)
        selection_ << objectAt(path);
    ++selectionNumber_;
    emit changed();
}

QList<ObjectPath> ModelEditor::selectedPaths() const
{
    QList<ObjectPath> paths;
    for (const ReportObject *object : selection())
        paths << pathOf(*object);
    return paths;
}

ObjectPath pathOf(const QObject &object)
{
    ObjectPath path;
    for (const QObject *inner = &object; inner->parent(); inner = inner->parent())
        path.prepend(int(inner->parent()->children().indexOf(inner)));
    return path;
}

QList<BandedReport *> allReportsOf(TEpReport &report)
{
    return QList<BandedReport *>{&report} + report.findChildren<BandedReport *>();
}

bool isWithin(const QObject *inner, const QObject *outer)
{
    while (inner && inner != outer)
        inner = inner->parent();
    return inner;
}

PaperArea soundArea(const PaperArea &area)
{
    constexpr int Limit = Printed::LargestDistance;
    return {std::clamp(area.left, -Limit, Limit), std::clamp(area.top, -Limit, Limit),
            std::clamp(area.width, 0, Limit), std::clamp(area.height, 0, Limit)};
}
