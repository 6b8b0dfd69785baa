#pragma once

// Which of the recent company files are the user's own, and how he tells them apart.

#include <QStringList>

/// The demo's company file as it comes with the program. Users work on a copy.
QString shippedDemoFile();
/// In the user's data folder, where the one that came with the program is copied when it is first opened.
QString demoCompanyFile();

/// The recent companies without the demo, the last one first; then those that are put aside.
QStringList ownCompanies();
/// A copy that the user only looks at, or practises in, never opens in place of his company.
bool isPutAside(const QString &companyFile);
void putAside(const QString &companyFile, bool aside);
/// Whether the user works with others beside `companyFile`. A copy of a company looks the same, so he then
/// has to see where each one lies.
bool hasCompaniesBeside(const QString &companyFile);
