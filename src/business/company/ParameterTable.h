#pragma once

// The parameters that a company has. Their names are a stored format: they are the keys of the rows of
// Societe. Those that begin with "ac" are counters as well, and hold the next code to be handed out.

#include <QList>
#include <QVariant>

/// VAT codes run from 0.
inline constexpr int VatCodeCount = 11;

struct Parameter {
    enum Flag {
        Plain,
        PerWorkstation, ///< each computer has a row of its own; all others hold for the whole company
        Calculated,     ///< read-only and never stored
        Secret,         ///< left out of lists, reports and logs
        WithDeposits,   ///< declared only where deposits are enabled
    };

    QString name;
    QString caption;
    QString category; ///< gives type, size and formats; without one, the type is that of the default
    QVariant byDefault;
    Flag flag = Plain;
};

/// Both are in the order of declaration.
QList<Parameter> languageParameters();
QList<Parameter> productParameters();
