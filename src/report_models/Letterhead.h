#pragma once

// What documents and letters share: the sender, the address in the envelope's window, and where to pay.

#include "report_models/Stationery.h"

namespace Stationery {

/// Where the window of an envelope shows the sheet once it is folded in three.
inline constexpr Box Window{97, 33, 79, 31};

/// The logo, the title and the company's address, which stands beside the window when there is an addressee.
void letterhead(TEpReport &report, ReportBand &head, const QString &title, bool withAddressee = true);
/// `name` and `address` are expressions of a script.
void addressee(ReportBand &head, const QString &heading, const QString &name, const QString &address);

/// The lines of the address in the columns that begin with `prefix`, as an expression in which "@" marks the
/// columns. Its view needs `provinceOf`.
QString addressScript(const QString &prefix, const QString &contactColumn);
/// The province of a Spanish address, which its post code tells.
ViewTable provinceOf(const QString &prefix);

/// The view "Banco", whose first row is the main bank, and for scripts `cuentaPropia()`.
void ownBank(TEpReport &report);

} // namespace Stationery
