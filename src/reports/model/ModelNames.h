#pragma once

// The two ways in which a model names its pipelines and fields.

#include <QHash>
#include <QMetaProperty>

class TEpReport;
class TroCustomDictionary;
class TroDicoTable;

enum class NameForm {
    Shown, ///< `Facturas['Número']`
    Stored, ///< `§T1['veNumero']` for the data view with tag 1, `§JJITDossier['soNom']` for a pipeline of the
            ///< program
};

/// Rewrites all scripts and the sources of all charts into that form. Only a pipeline followed by a field in
/// brackets and single quotes counts, and what matches nothing stays as it is.
void rewriteNames(TEpReport &report, NameForm form);

/// Gives each data view without a tag the next one.
void numberDataViews(TEpReport &report);

/// Names data views and their tables after the dictionary, and also the fields that have no alias yet. Names
/// that would occur twice get a number. A view whose two names are the same was named by the user, and stays.
void giveAliases(TEpReport &report, const TroCustomDictionary &dictionary);
/// Adds it to those that are taken. `pattern` has places for the wanted name and a number.
QString freeName(QStringList &taken, const QString &wanted, const QString &pattern);
/// Its description, or else its name, in plain letters and digits.
QString tableAlias(const TroDicoTable &table);

QList<QMetaProperty> handlersOf(const QObject &object);
/// The identifiers in the object's handlers, but for those in texts and comments and those after a dot.
QStringList namesInScripts(const QObject &object);
/// Replaces such identifiers in all scripts, all at once.
void renameInScripts(TEpReport &report, const QHash<QString, QString> &newNames);
