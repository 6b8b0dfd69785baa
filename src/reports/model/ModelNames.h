#pragma once

// The two ways in which a model names its pipelines and fields.

class TEpReport;
class TroCustomDictionary;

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
/// that would occur twice get a number.
void giveAliases(TEpReport &report, const TroCustomDictionary &dictionary);
