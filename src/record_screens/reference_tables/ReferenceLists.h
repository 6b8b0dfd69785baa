#pragma once

// The lists of the reference tables. Each is in the order of its key unless it says
// otherwise. A command that leads to another screen shows only while that screen is registered.

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/lists/ListWindow.h"

struct HistoryFilter;
struct StatisticsSubject;

class TfrmNDLReference : public TfrmNDList {
public:
    static constexpr int RightsType = Right::ReferenceTables;
    static constexpr int WindowImage = Picture::Table;

protected:
    /// Empty without a current row.
    QString currentCode() const;

    // For `BuildActions`. The last three need a current row.
    void addListAction(const QString &name, TextId caption, int picture, int recordId);
    void addRowAction(ActionSpec spec);
    /// The code of the current row becomes that member of the filter.
    void addHistoryAction(QString HistoryFilter::*member);
    void addStatisticsAction(const QString &category, QString StatisticsSubject::*member);
};

class TfrmNDLCP : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::PostCode);
    static constexpr TextId CaptionText{10435};
    static constexpr int WindowImage = Picture::WebMapMap;

protected:
    DefaultColumns defaultColumns() const override
    {
        return {.shown = {"cpCode", "cpVille", R"(\CodePost.cpdpID\Departement.dpDep)",
                          R"(\CodePost.cppaID\Pays.paPays)"},
                .order = "cpCode"};
    }
};

class TfrmNDLDepartement : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Province);
    static constexpr TextId CaptionText{10437};
    static constexpr int WindowImage = Picture::WebMapMap;

protected:
    DefaultColumns defaultColumns() const override
    {
        return {.shown = {"dpID", "dpDep", R"(\Departement.dppaID\Pays.paPays)"}};
    }
};

class TfrmNDLPays : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Country);
    static constexpr TextId CaptionText{10441};
    static constexpr int WindowImage = Picture::Export;

protected:
    DefaultColumns defaultColumns() const override { return {.shown = {"paID", "paPays"}}; }
};

class TfrmNDLUnite : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Unit);
    static constexpr TextId CaptionText{10442};

protected:
    DefaultColumns defaultColumns() const override { return {.shown = {"unID", "unLib", "unDecimal"}}; }
};

class TfrmNDLCivilite : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Title);
    static constexpr TextId CaptionText{10434};

protected:
    DefaultColumns defaultColumns() const override { return {.shown = {"ciLibelle"}}; }
};

class TfrmNDLBanque : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Bank);
    static constexpr int RightsType = Right::Banks;
    static constexpr TextId CaptionText{10433};
    static constexpr int WindowImage = Picture::Banque;

protected:
    DefaultColumns defaultColumns() const override { return {.shown = {"bqID", "bqNom", "bqCompte"}}; }
};

class TfrmNDLModeReg : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::PaymentTerms);
    static constexpr int RightsType = Right::PaymentMethods;
    static constexpr TextId CaptionText{10440};
    static constexpr int WindowImage = Picture::ModeReglement;

protected:
    DefaultColumns defaultColumns() const override { return {.shown = {"mrID", "mrLibelle"}}; }
};

class TfrmNDLFamilleArticle : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::ArticleFamily);
    static constexpr TextId CaptionText{10438};
    static constexpr int WindowImage = Picture::FamilleArticles;

protected:
    DefaultColumns defaultColumns() const override { return {.shown = {"faID", "faLib"}}; }
    void BuildActions() override;
};

class TfrmNDLFamilleClient : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::CustomerFamily);
    static constexpr TextId CaptionText{10439};
    static constexpr int WindowImage = Picture::FamilleClients;

protected:
    DefaultColumns defaultColumns() const override { return {.shown = {"fcID", "fcLib"}}; }
    void BuildActions() override;
};

class TfrmNDLFamilleFourn : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::SupplierFamily);
    static constexpr TextId CaptionText{10443};
    static constexpr int WindowImage = Picture::FamilleFournisseur;

protected:
    DefaultColumns defaultColumns() const override { return {.shown = {"ffID", "ffLib"}}; }
};

/// It has no record form, so it can only be read.
class TfrmNDLEvenement : public TfrmNDLReference {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Event);
    static constexpr TextId CaptionText{12628};
    static constexpr int HelpContext = 1014;

protected:
    DefaultColumns defaultColumns() const override
    {
        return {.shown = {"leType", "leDescription", "leDate"}, .order = "leDate"};
    }
};

class TfrmNDLLocalisation : public TfrmNDLReference {
public:
    static constexpr TextId CaptionText{3914};
    static constexpr int WindowImage = Picture::Localisation;

protected:
    DefaultColumns defaultColumns() const override { return {.shown = {"loID", "loLib"}}; }
};

class TfrmNDLLocalisationVy : public TfrmNDLLocalisation {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Location);
};

void registerReferenceLists();
