#include "reports/script/ProductAdditions.h"

#include "business/company/Parameters.h"
#include "business/company/Province.h"
#include "business/company/QuoteStates.h"
#include "business/records/BankAndTaxNumbers.h"
#include "documents/periodic/PeriodicInvoiceTexts.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/dictionary/ValueCaption.h"
#include "foundation/installation/NumberedTexts.h"
#include "platform/Translation.h"
#include "reports/ReportEnvironment.h"
#include "reports/components/Graphics.h"
#include "reports/page/Pictures.h"
#include "reports/script/AmountInWords.h"
#include "reports/script/ReportFunctions.h"
#include "settlements/due_dates/DueDateRules.h"

namespace {

constexpr TextId CompanyPipelineName{10640};
constexpr TextId CriteriaPipelineName{10641};
constexpr TextId UnknownDocument{10691};

struct CriterionField {
    const char *name;
    TextId alias;
    const char *caption = nullptr; ///< in place of the alias
};

// clang-format off
constexpr CriterionField CriterionFields[] = {
    {"DocDu", TextId{10642}}, {"DocAu", TextId{10643}},
    {"ClientDu", TextId{10644}}, {"ClientAu", TextId{10645}},
    {"FournDu", TextId{10646}}, {"FournAu", TextId{10647}},
    {"DateDu", TextId{10648}}, {"DateAu", TextId{10649}},
    {"DateFinDu", TextId{10650}}, {"DateFinAu", TextId{10651}},
    {"DateEcheance", TextId{10652}}, {"ArticleDu", TextId{10653}},
    {"ArticleAu", TextId{10654}}, {"FamilleArticleDu", TextId{10655}},
    {"FamilleArticleAu", TextId{10656}}, {"EtatDevis", TextId{10657}},
    {"ProspectDu", TextId{10658}}, {"ProspectAu", TextId{10659}},
    {"PaysDu", TextId{10660}}, {"PaysAu", TextId{10661}},
    {"DepartementDu", TextId{10664}}, {"DepartementAu", TextId{10665}},
    {"CPDu", TextId{10666}}, {"CPAu", TextId{10667}},
    {"UniteDu", TextId{10668}}, {"UniteAu", TextId{10669}},
    {"ModeRegDu", TextId{10670}}, {"ModeRegAu", TextId{10671}},
    {"BanqueDu", TextId{10672}}, {"BanqueAu", TextId{10673}},
    {"CiviliteDu", TextId{10674}}, {"CiviliteAu", TextId{10675}},
    {"FamilleClientDu", TextId{10676}}, {"FamilleClientAu", TextId{10677}},
    {"FamilleFournDu", TextId{10695}}, {"FamilleFournAu", TextId{10696}},
    {"RemiseCSB19Du", TextId{10697}}, {"RemiseCSB19Au", TextId{10698}},
    {"ContactDu", TextId{10678}}, {"ContactAu", TextId{10679}},
    {"DocTypeDevis", TextId{10680}}, {"EchForcees", TextId{10681}},
    {"EchNonReglees", TextId{10682}}, {"EchReglees", TextId{10683}},
    {"EchToutes", TextId{10684}}, {"DocTypeCommandes", TextId{10692}},
    {"DocTypeBL", TextId{10693}}, {"DocTypeBR", TextId{10694}},
    {"RepresentantDu", {}, QT_TR_NOOP("Représentant début")}, {"RepresentantAu", {}, QT_TR_NOOP("Représentant fin")},
    {"DocTypeAvoirsAc", TextId{10702}}, {"DocTypeFacturesAc", TextId{10703}},
    {"DocTypeFactures", TextId{10685}}, {"DocTypeAvoirs", TextId{10686}},
    {"DocTypeFactRectif", TextId{10699}},
    {"Selection", TextId{24000}},
};
// clang-format on

QString captionIn(const char *table, const char *column, const QString &value)
{
    return valueCaption(GetAppDatabase().GetDictionary().FindColumn(table, column), value);
}

QVariant documentName(const FunctionCall &call)
{
    const std::optional<int> kind = convertValue<int>(call.value(0));
    if (!kind)
        return LoadText(UnknownDocument);
    const QString code = QString::number(*kind);
    // A kind belongs to at most one of the three.
    return captionIn("PceVenEnt", "veType", code) + captionIn("PceStkEnt", "seType", code) +
           captionIn("PceAchEnt", "aeType", code);
}

QVariant paymentTermsName(const FunctionCall &call)
{
    return valueAs<QString>(
        GetAppDatabase().GetConnection().value("SELECT mrLibelle FROM ModeReg WHERE mrID=?", {call.text(0)}));
}

QVariant quoteStateName(const FunctionCall &call)
{
    return nameOfQuoteState(valueAs<int>(call.value(0)));
}

QVariant nameIfPicture(const FunctionCall &call)
{
    const bool loads =
        !readPicture(loadReportPicture(call.text(0), call.environment.imagesFolder), {100, 100}).isNull();
    return loads ? call.text(0) : QString();
}

/// A function of one text.
auto ofText(QString (*function)(const QString &))
{
    return [function](const FunctionCall &call) { return function(call.text(0)); };
}

auto periodicCaption(const char *column)
{
    return [column](const FunctionCall &call) {
        return TFactPerioHelper::GetColumnValueText(column, valueAs<int>(call.value(0), -1));
    };
}

} // namespace

void PrepareCompanyPipeline(CallbackPipeline &pipeline)
{
    pipeline.Name = "JITDossier";
    pipeline.UserName = ToPlainAlphaNum(LoadText(CompanyPipelineName));
    pipeline.DataSetName = "Dossier";
    pipeline.RecordCount = 1;
    pipeline.Fields.clear();
    for (const auto &parameter : GetAppParams().GetFields())
        if (!parameter->Secret)
            pipeline.Fields.append({parameter->GetFieldName(), parameter->Caption});
    pipeline.OnGetFieldValue = [](const QString &name, int) { return GetParamText(name); };
}

void PreparePeriodPipeline(CallbackPipeline &pipeline)
{
    pipeline.Name = "JITParams";
    pipeline.UserName = ToPlainAlphaNum(LoadText(CriteriaPipelineName));
    pipeline.DataSetName = "Parametres";
    pipeline.RecordCount = 1;
    pipeline.Fields.clear();
    for (const CriterionField &field : CriterionFields)
        pipeline.Fields.append({field.name, field.caption ? tr(field.caption) : LoadText(field.alias)});
}

QString GetParamText(const QString &name)
{
    const TAppObjField *parameter = GetAppParams().FieldByName(name);
    return parameter && !parameter->Secret ? valueText(parameter->Value(), spanishRegional()) : QString();
}

void registerProductReportFunctions()
{
    using Call = const FunctionCall &;
    registerReportFunctions({
        {"GetPaiementPar", "strPaiementPar",
         [](Call call) { return TMoyenPaiement().GetLibelle(call.text(0)); }},
        {"GetPaiementLe", "strPaiementPar",
         [](Call call) { return TModePaiement().GetLibelle(call.text(0)); }},
        {"GetNomDoc", "intTypeDoc", documentName},
        {"GetModeReglement", "strModeReg", paymentTermsName},
        {"GetEtatDevis", "intEtat", quoteStateName},
        {"GetProvince", "strCP", [](Call call) { return GetProvinceFromCP(call.text(0)); }},
        {"GetMontantEnLettre", "curMontant",
         [](Call call) { return GetNumToWords().ToWords(valueAs<Currency>(call.value(0))); }},
        {"GetMontantEnLettreIso", "curMontant, strIso",
         [](Call call) {
             return GetNumToWords().ToWordsIso(call.text(1), valueAs<Currency>(call.value(0)));
         }},
        {"GetTypeCompta", "strCodeLocation",
         [](Call call) { return captionIn("Client", "clTypeCompta", call.text(0)); }},
        {"GetIBAN", "strIBAN", ofText(TIBANHelper::FormatIBAN)},
        {"GetRIB_BE", "strRIB", ofText(TRIBHelper::FormatAccountBE)},
        {"GetFrequence", "intValue", periodicCaption("fpFrequence")},
        {"GetJourDeLaSemaine", "intValue", periodicCaption("fpJourSem")},
        {"GetChoixJour", "intValue", periodicCaption("fpTypeJour")},
        {"GetChoixMois", "intValue", periodicCaption("fpMois")},
        {"GetDocAssocieImageName", "aValue", nameIfPicture},
    });
}
