#pragma once

// The descriptions of the shipped models. Each function gives those of one family of print screens.

#include <QList>
#include <QString>

#include <functional>

class TEpReport;

// The names by which lists and forms look for their model.
inline constexpr char ListModel[] = "Listado";
inline constexpr char CardModel[] = "Ficha";

struct ShippedModel {
    int screen;   ///< the number of its print screen
    QString name; ///< of its file; a screen proposes the first in alphabetical order
    std::function<void(TEpReport &)> describe;
    QString category = {}; ///< its folder, for a screen that has no row in the table of print screens
};

/// One of the models that a description gives.
template <class Describe, class Variant>
auto describing(Describe describe, Variant variant)
{
    return [=](TEpReport &report) { describe(report, variant); };
}

QList<ShippedModel> documentModels();
QList<ShippedModel> planningModels();
QList<ShippedModel> thirdPartyModels();
QList<ShippedModel> accountModels();
QList<ShippedModel> paymentModels();
QList<ShippedModel> journalModels();
QList<ShippedModel> statisticsModels();
QList<ShippedModel> articleModels();
QList<ShippedModel> referenceModels();
QList<ShippedModel> accountingModels();
