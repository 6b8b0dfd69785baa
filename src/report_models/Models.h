#pragma once

// The descriptions of the shipped models. Each function gives those of one family of print screens.

#include <QList>
#include <QString>

#include <functional>

class TEpReport;

struct ShippedModel {
    int screen;   ///< the number of its print screen
    QString name; ///< of its file; a screen proposes the first in alphabetical order
    std::function<void(TEpReport &)> describe;
};

QList<ShippedModel> documentModels();
QList<ShippedModel> planningModels();
