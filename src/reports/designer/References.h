#pragma once

// How the objects of a model refer to each other and to its data: by names, in properties and in scripts.

#include "reports/Report.h"

class ModelEditor;

/// A data view or a pipeline of the program, as far as it is known without reading a row.
struct DataSource {
    QString name;       ///< by which components refer to it
    QString scriptName; ///< by which scripts do
    QString caption;
    QList<PipelineField> fields;

    /// The name itself for a field that it lacks.
    QString aliasOf(const QString &field) const;
};

QList<DataSource> dataSourcesOf(const TEpReport &report);
/// What `name` means to `user`; an empty one means the source of the report or sub-report around him. Without
/// a name when there is none.
DataSource findSource(const QList<DataSource> &sources, const QString &name, const QObject &user);

/// What the user calls it: its name, or else its kind.
QString nameForUser(const ReportObject &object);
/// "Etiqueta", "Cabecera de página".
QString kindForUser(const ReportObject &object);
/// The object that the message of a failed run blames; null when it names none.
ReportObject *blamedObject(TEpReport &report, const QString &message);

/// An identifier made of `wanted`, with a number if need be, that means nothing yet to the model's scripts.
QString freshName(const TEpReport &report, const QString &wanted);
bool hasObjectNamed(const TEpReport &report, const QString &name);

/// Takes bindings and scripts along. Throws for a name that is no identifier or is taken.
void renameObject(ModelEditor &editor, ReportObject &object, const QString &name);

// The places, in words for the user, that would miss something if it were deleted.

/// Of these objects and all within them, from outside.
QStringList usesOf(const TEpReport &report, const QList<ReportObject *> &objects);
QStringList usesOfField(const ReportDataView &view, const ViewField &field);
