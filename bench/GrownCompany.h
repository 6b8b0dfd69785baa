#pragma once

#include <QString>

/// The company file of a copy, in the current folder, of the demo grown to so many sales documents: ten years
/// of its real rows (see grow-company). What was grown is kept under the build folder for the next run.
///
///     TestCompany::open(GetAppDatabase(), grownCompany());
QString grownCompany(int salesDocuments = 100'000);
