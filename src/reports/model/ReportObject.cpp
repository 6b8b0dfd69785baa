#include "reports/model/ReportObject.h"

QString ReportObject::place() const
{
    if (!objectName().isEmpty())
        return objectName();
    const auto *owner = qobject_cast<const ReportObject *>(parent());
    return (owner ? owner->place() + '/' : QString()) + metaObject()->className();
}

bool ReportObject::adoptNested(std::unique_ptr<QObject> object)
{
    if (!canHold(*object))
        return false;
    object.release()->setParent(this);
    return true;
}

ModelError::ModelError(const ReportObject &where, const QString &what) : Error(where.place() + ": " + what) {}
