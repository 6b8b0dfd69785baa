#pragma once

#include "business/RecordTypes.h"
#include "business/objects/MasterDetailObject.h"
#include "settlements/due_dates/DueDates.h"

class TEcheancier;

/// The instalments of payment terms, in the order of the dates that they give.
///
/// Whichever way a cell is set, its line stays coherent: cash has no delay, a day of the month goes with the
/// rules that need one, and a delay in months is a multiple of 30 days. Cells hold codes and show labels.
class TModeRegList : public TTreeListCom {
public:
    using TTreeListCom::TTreeListCom;

    TECurrencyColumn *mePercent = nullptr;
    TECheckColumn *meMoisCpt = nullptr;
    TreeSpinColumn *meNbrJ = nullptr;
    TETreeListImageColumn *meModePmnt = nullptr;
    TreeSpinColumn *meJour = nullptr;
    TETreeListImageColumn *meMoyenPmnt = nullptr;
    TreeDateColumn *meInvisibleSort = nullptr;
    void CreateColumns();

    Currency GetTotalPercent() const;
    TCalculDateEcheance ruleOf(const RowNode &line, QDate baseDate) const;
    /// Orders the lines by the dates that they give from today; a line added since comes first. It is no
    /// edit.
    void RefreshSortKeys();

    void SetNodeText(RowNode &line, const TreeColumn &column, const QVariant &cell) override;

protected:
    bool DoEditing(RowNode &line, TreeColumn &column) override;

private:
    QVariant withinRange(const TreeColumn &column, const QVariant &cell) const;
    void LineEdited(RowNode &line);
};

/// Payment terms: a recipe that splits an amount into due dates.
///
/// Header and lines are saved and deleted together. The percentages must add up to 100, and lines of 0 % are
/// dropped by the save.
class TModeReg : public TAppObjDBMD {
public:
    using TAppObjDBMD::AddLine;
    using TAppObjDBMD::DeleteLine;
    using TAppObjDBMD::TAppObjDBMD;

    TModeRegList &Lines() const;
    /// Cash, for what is missing to 100 %. Null when the terms can't be edited.
    TNodeCom *AddLine();
    /// Nothing happens for null, or when the terms can't be edited.
    void DeleteLine(RowNode *line);

    /// One due date a line, as they are now, all dated today; `schedule` gives its fixed day of the month.
    ///
    /// When several lines make 100 %, the amounts add up exactly: the last takes a cent that is missing, and
    /// the first gives up one too many.
    std::unique_ptr<TEcheances> GenerateEcheances(Currency amount,
                                                  const TEcheancier *schedule = nullptr) const;
    virtual int GetMontantDecimals() const { return 2; }
    /// True for a supplier's due dates.
    virtual bool GetEcheanceType() const = 0;

protected:
    void BindTable() override;
    void DeclareDetails() override;
    void DeclareLineColumns(TTreeListCom &list) override;
    bool InitNewRecord() override;
    bool LoadDetails() override;
    bool DoValidate() override;
    bool PrepareWrite() override;
    void CollectLineValues(TTreeListCom &list, TNodeCom &line) override;
    bool CanDeleteDetails() override { return passesDeleteChecks(); }

private:
    TNodeCom *addCashLine();
};

/// The terms of customers. Those that a third party or a document of either side uses can't be deleted.
class TVyModeReg : public TModeReg {
public:
    static constexpr int NavigatorType = RecordType::PaymentTerms;

    using TModeReg::TModeReg;

    int GetMontantDecimals() const override;
    bool GetEcheanceType() const override { return false; }

protected:
    void BindTable() override;
    bool InitNewRecord() override;
    void DoFieldChange(TAppObjField *changed) override;
    void DoCalcFields() override;
};

/// The same terms, giving the due dates of suppliers.
class TVyModeRegFrn : public TVyModeReg {
public:
    using TVyModeReg::TVyModeReg;

    bool GetEcheanceType() const override { return true; }
};
