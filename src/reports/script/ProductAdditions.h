#pragma once

// What the product adds to reports: two pipelines of one record, which print screens and the designer put in
// `TEpReport::Pipelines`, and its script functions.

#include "reports/data/ReportPipeline.h"

/// "JITDossier": the parameters of the open company as texts, whole, and without the passwords.
void PrepareCompanyPipeline(CallbackPipeline &pipeline);

/// "JITParams": the criteria of a print. The print screen answers them through `OnGetFieldValue`.
void PreparePeriodPipeline(CallbackPipeline &pipeline);

/// A parameter of the open company; empty for a password and for a name that is none.
QString GetParamText(const QString &name);

void registerProductReportFunctions();
