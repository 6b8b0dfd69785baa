#pragma once

#include <QString>

/// 100,000, unless `bench/run` was given another number.
int documentsWanted();

/// The company file of a copy, in the current folder, of the demo grown to so many sales documents: ten years
/// of its real rows (see grow-company). What was grown is kept under the build folder for the next run.
///
///     TestCompany::open(GetAppDatabase(), grownCompany());
QString grownCompany(int salesDocuments = documentsWanted());
/// The kept one itself, for a benchmark that leaves it as it found it: a million documents take 3 GB.
QString keptCompany(int salesDocuments = documentsWanted());
/// A copy of the demo as it is.
QString demoCompany();
