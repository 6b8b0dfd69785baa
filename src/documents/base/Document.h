#pragma once

#include "business/objects/TableObject.h"
#include "documents/DocumentKinds.h"
#include "documents/base/DocumentFields.h"
#include "documents/base/DocumentLines.h"
#include "documents/base/PriceCalculators.h"
#include "platform/messages/Doubts.h"

#include <QScopedValueRollback>

class LineTable;
class RowWriter;
class TTvaPce;
struct TVyTreeArticleItem;
using TVyTreeArticle = QList<TVyTreeArticleItem>;

enum DocFlag {
    dfBlankLines = 0x01,   ///< blank lines are kept after the last one, for typing
    dfOpenedByCode = 0x02, ///< a load doesn't compare the exchange rate
    dfRatesWin = 0x04,     ///< the discount rates stand even with `KeepCopiedAmounts`
    dfCopySource = 0x08,   ///< it is being loaded as the source of a copy
    dfExactTotal = 0x10,   ///< a typed total is reached to the cent
    dfPurchase = 0x20,
};
using DocFlagSet = QFlags<DocFlag>;
Q_DECLARE_OPERATORS_FOR_FLAGS(DocFlagSet)

/// What a document is doing with its lines.
enum class CalcState {
    Idle,
    Updating,      ///< code writes cells: nothing follows from them
    AddingBlanks,  ///< the same, and nothing is marked
    Deleting,      ///< a line is being deleted
    Filling,       ///< cells are looked at, but no line is computed
    HoldingTotals, ///< lines are computed, the totals aren't
};

enum class PasteMode { Move, Copy };

struct CopyRequest {
    int sourceType = -1;
    int targetType = -1;
    QVariant sourceKey = {};
    TVyPce *source = nullptr; ///< copied as it is, instead of being loaded
    TVyPce *target = nullptr; ///< receives the copy, instead of a new object
    bool withLines = true;
    bool keepAmounts = false; ///< see `KeepCopiedAmounts`
    QString number = {};      ///< for a target that has none
    bool silent = false;      ///< the objects that are made get `ooSilent`
};

/// Owns the objects that the request didn't bring. False when the copy failed.
struct DocumentCopy {
    TVyPce *source = nullptr;
    TVyPce *target = nullptr;
    std::unique_ptr<TVyPce> ownedSource;
    std::unique_ptr<TVyPce> ownedTarget;

    explicit operator bool() const { return target; }
};

struct LoadPceOptions {
    bool lock = true;
    bool silent = false;
};

/// One commercial document: a header, its lines and their VAT recap. A subclass only has to name its
/// `NavigatorType`: tables, columns, calculator, flags and signs follow from documents/DocumentKinds.h.
///
/// - A load shows the stored figures and computes nothing. A change computes its line, and the totals once.
/// - A save (`DoWrite`) takes its locks and its number in one short transaction, and writes everything else
///   in a second one. After a failure the document keeps that number and can be saved again; after the
///   rollback of a caller's transaction it gives the number back too.
/// - No two documents of a kind get the same number.
/// - A credit kind holds positive figures: signs are turned only in what is read and written.
/// - Every line column that the table has is loaded and saved.
class TVyPce : public TAppObjDB {
public:
    explicit TVyPce(QObject *owner = nullptr);
    ~TVyPce() override;

    // Its kind

    const DocumentKind &kind() const { return *kind_; }
    DocFamily GetFamily() const { return kind_->family; }
    bool IsVente() const { return kind_->family == DocFamily::Sales; }
    int GetStoredType() const { return kind_->storedType(); }
    QString GetSideLetter() const { return lettersOf(kind_->family).stockMove; }
    QString lineTableName() const { return onSide(kind_->family, "PceVenLig"); }
    QString GetLinkAcField() const { return kind_->depositLink; }
    virtual QString GetNumeroDefault() const { return LoadText(kind_->firstNumber); }
    /// The name with this kind's prefix in place of its first two letters; an empty one stays empty.
    QString MapFieldEnt(const QString &name) const;
    QString MapFieldLig(const QString &name) const;

    DocFlagSet DocFlags;
    KindFlagSet KindFlags;
    bool CopyInProgress = false;     ///< `CreateFromPce` is filling it
    bool KeepCopiedAmounts = false;  ///< the amounts of the discounts stand, and their rates follow
    bool SilentQuantityRule = false; ///< quantities follow the supplier's rule without a question
    QString UserNumPiece;
    std::function<void(TVyPce &)> OnUpdatePceRE; ///< after `UpdateLinesTVA`
    /// Shows beside a line that is being typed what needs no answer. Without it, a message does.
    std::function<void(const TVyNodePce &line, const QString &text)> OnLineNotice;
    /// Adds what a form has to ask before a save.
    std::function<void(Doubts &)> OnDoubts;

    // What the kinds answer

    virtual bool UseTVADocArt() const { return false; } ///< a line takes its article's VAT code
    virtual bool UseIRPF() const { return false; }
    virtual bool UseRemiseTiers() const { return false; } ///< the header's discount applies
    virtual bool UseRE() const { return false; }
    virtual bool HasRE() const { return false; } ///< a line never takes its article's price with tax
    virtual bool IsScheduleEditable() const { return true; }
    virtual bool IsLineInLoss(const TVyNodePce &) const { return false; }
    virtual bool IsColumnEditable(const TVyNodePce &line, const TreeColumn &column) const;
    /// The sales calculator deducts them, and keeps `Acompte` and `AcomptePr` of all kinds but quotes.
    virtual DepositFigures attachedDeposits() const { return {}; }
    /// After the quantity of an article line may have changed.
    virtual void AfterLineCalc(TVyNodePce &) {}

    // Its header

    const TpeFields &pe() const { return pe_; }
    /// `header("veJour")`, whatever this kind's prefix.
    HeaderField header(const QString &name) const { return FieldByName(MapFieldEnt(name)); }
    /// Does nothing without such a field.
    void SetFieldValue(const QString &name, const QVariant &value);
    int key() const { return pe_.ID.integer(-1); }
    /// Its kind and number.
    QString recordName() const override;
    virtual bool HasIDPrec() const { return pe_.IDPrec.integer(-1) != -1; }
    virtual int GetTVAIdDef() const { return pe_.TVAIdDef.integer(NoVatCode); }
    void SetTVAIdDef(int code) { pe_.TVAIdDef.set(code); }
    /// Takes the company's exchange rate, and converts the totals at it.
    void ApplyCurrentRate();
    void writeCounterValues();

    /// Whether its number is free, or without one the next of its counter; otherwise an error is added.
    bool CheckNumero();
    bool CheckNumeroOfType(const QString &number, int type);
    /// The number that it has or would get; the counter stays.
    QString numberToCome() const;

    // Its lines. The operations do nothing when the lines are read-only or editing is refused; page breaks,
    // which change no figure, come and go in read-only lines too.

    TVyTreeListPce &Lines() const { return *lines_; }
    const LineColumns &pl() const { return pl_; }
    TVyPrixPce &Prix() const { return *prix_; }
    CalcState calcState() const { return calcState_; }
    /// Until the end of the scope: `const auto updating = enter(CalcState::Updating);`
    [[nodiscard]] QScopedValueRollback<CalcState> enter(CalcState state)
    {
        return QScopedValueRollback(calcState_, state);
    }

    /// The last one that isn't blank; null when there is none.
    TVyNodePce *GetLastLine() const;
    /// The blank line that follows it, which is added when it is missing.
    TVyNodePce *appendLine();
    void PadBlankLines();
    void RemoveTrailingBlankLines();

    // The three give the new line, which stands before `line` and has the focus.
    TVyNodePce *InsertLine(TVyNodePce *line);
    TVyNodePce *InsertPageBreak(TVyNodePce *line);
    TVyNodePce *InsertSubtotal(TVyNodePce *line);
    void DeleteLine(TVyNodePce *line);
    /// Deletes the selected lines and gives a copy list of them. Until this document is saved or loaded
    /// again, their first paste puts them back as they were.
    std::unique_ptr<TTreeListCom> CutSelection();
    /// Puts the lines of a copy list (`CopySelectionTo`) before `target`. A move needs its links. A failure
    /// is shown, and the lines pasted until then stay.
    void PasteLines(TTreeListCom *copies, TVyNodePce *target, PasteMode mode);

    /// Fills `line`, and new ones after it, from the articles; without a list, from the code in its cell.
    void SetLineArticle(TVyNodePce &line, const TVyTreeArticle *articles = nullptr);
    void SetFocusedLineArticle(TVyNodePce *line, const TVyTreeArticle *articles);
    /// Describes an article or text line as the one item of `articles`.
    bool LineToArticle(const TVyNodePce *line, TVyTreeArticle *articles) const;
    /// Only warns: a line whose code is no article's stays a free line.
    bool CheckArticleCode(const TVyNodePce *line, bool quiet);
    void CheckArticleCodes();
    /// Unchanged for all but the purchases that order goods, and for copies.
    double QuantityRule(const OrderingRule &rule, double quantity) const;
    virtual void UpdateDEEE(const QString &code, TVyNodePce *line, bool recompute);

    static void SetArticleButtons(TreeColumn *column, bool listOnly, bool formButtonVisible);
    void UpdateArticleButton(const TVyNodePce *line);
    virtual void FillUnitColumn();
    /// The company's for a unit that it doesn't have.
    int decimalsOfUnit(const QString &unit) const;
    /// In the language of this document.
    QString designationFor(const TVyTreeArticleItem &article) const;
    /// `text` in the font of the options, as designations are stored.
    static QString designationOf(const QString &text);

    // Its VAT

    TRecapTVA &Recap() { return recap_; }
    const TRecapTVA &Recap() const { return recap_; }
    /// The rates that this document computes with: those it was saved with.
    TTvaPce &Tva() const { return *tva_; }
    /// With a surcharge only where `UseRE`.
    TaxRates ratesOf(int code) const;
    /// False, and the user is told, when six other codes are in use.
    bool AddRecapCode(int code);
    /// Keeps exactly the codes that lines, carriage and deposits use, however many.
    void RebuildRecapCodes();
    void FillTVAPickList();
    virtual void UpdateLinesTVA();
    /// Takes the company's present rates of these codes.
    void ApplyTVARates(const QList<int> &codes, bool keepTTC, bool recompute);
    void ChangeTVACodes(const QMap<int, int> &newByOld, bool keepTTC);

    // Other documents

    /// Null for a type without a class. An order comes as the class that can deliver it, in plain mode.
    static std::unique_ptr<TVyPce> CreatePceByType(int type);
    /// Opens a document for code to change: in Edit, without blank lines. Null when that fails.
    static std::unique_ptr<TVyPce> LoadPce(int type, const QVariant &key, LoadPceOptions options = {});
    /// Fills a new or given document from another one; it is left unsaved.
    static DocumentCopy CreateFromPce(const CopyRequest &request);

    // The rest of the interface, which nothing in the program calls.

    bool HasScheduleActions() const { return KindFlags.testFlag(kfScheduleActions); }

protected:
    /// Tells what needs no answer: through `OnLineNotice`, where there is one.
    void tellBeside(const TVyNodePce &line, const QString &text) const;

    void opening() override;
    void closing() override;

    // At creation, in this order. `pe()` is bound after `DeclareFields`, `pl()` after `CreateColumns`.
    void BindTable() override;
    virtual void InitFlags();
    virtual const RowListClass &GetTreeListClass() const { return classOf<TVyTreeListPce>(); }
    /// The base makes all those of the kind (documents/base/LineLayout.cpp).
    virtual void CreateColumns();
    virtual std::unique_ptr<TVyPrixPce> createPrix();
    /// `CreatePceByType` has made it for an order.
    virtual void standForPlainOrder() {}

    /// `column.table` defaults to that of the lines.
    TreeColumn *AddColumn(DictionaryColumn column);
    TreeColumn *AddCurrencyColumn(const TreeColumn &converted, const QString &name);

    QVariant GetNewKey() override;
    bool InitNewRecord() override;

    // Of a load, in this order
    bool DoLoad() override;
    /// The base rebuilds the recap and the VAT labels. The lines have just been made writable.
    virtual void AfterLoadHeader();
    virtual bool LoadLines();
    /// Each column of its result goes to the line's column of the same name; `values` fill its `?`.
    virtual QString GetLinesSQL(QVariantList &values) const;
    virtual void AfterLoadLine(TVyNodePce &) {}
    /// After a load and after a save.
    virtual void ResetLineTracking();
    virtual void StoreLoadedValues() {}

    // Of a save, in this order
    bool DoValidate() override;
    bool DoWrite() override;
    /// Adds to `doubts()` what this save may do only with the user's consent, where somebody can be asked. It
    /// can run twice for one save. What it throws stops the save.
    virtual void addDoubts();
    /// Asks about them, in one box.
    bool confirmDoubts();
    Doubts &doubts() { return doubts_; }
    /// Runs outside the save's transactions, so this is where an override asks and warns.
    virtual bool PrepareSave();
    virtual bool BeforeSaveHeader() { return true; }
    /// Takes the locks with `lockForSave`. It runs a second time when it has answered false.
    virtual bool LockForWrite() { return true; }
    /// Inside the writing transaction; the base writes header and lines. It may throw `DatabaseError`.
    virtual bool RunSaveBatch();

    /// Locks a record until the running save or delete ends; `refusal` becomes an error.
    bool lockForSave(const QString &name, const QVariantList &key, const QString &refusal);
    const QString &lockGroup() const { return lockGroup_; }
    /// Whether a refused lock will be tried again, so that the user needn't hear of it yet.
    bool locksWillBeRetried() const { return locksWillBeRetried_; }

    // Of a delete, in this order
    bool DoDelete() override;
    /// Before the transaction; the errors that it adds are shown.
    virtual bool CanDelete() { return true; }
    /// Inside the transaction, on the document as just reloaded. It may throw `DatabaseError`.
    virtual bool DeleteRelated() { return true; }

    bool RestoreLoadedValues() override;
    int GetEditCount() const override;
    void DoFlagsChange() override;

    /// After the base has given `line` the article's code, unit, designation, cost and VAT code.
    virtual void FillLineFromArticle(TVyNodePce & /*line*/, const TVyTreeArticleItem &) {}
    virtual void AfterPasteLines(const QList<TVyNodePce *> &, PasteMode) {}
    /// Either may be null.
    virtual void DoChangeNode(TVyNodePce *left, TVyNodePce *entered);

    /// From the header's six slots, with the rates stored there.
    virtual void BuildRecapTVA();
    virtual void WriteRecapTVA();
    /// The codes of attached deposits.
    virtual void AddExtraRecapCodes(QList<int> & /*codes*/) const {}
    virtual void UpdateRecapRates(const QList<int> &codes);
    virtual bool ReplaceTVACodes(const QMap<int, int> & /*newByOld*/, bool /*keepTTC*/) { return false; }
    virtual bool RefreshTVACodes(const QList<int> & /*codes*/, bool /*keepTTC*/) { return false; }

private:
    friend class LineTable;
    friend class TVyPrixPce;
    friend class TVyTreeListPce;

    void findTurnedFields();
    void dropLines();
    bool mayChangeLines(LineType type = LineType::Article);
    TVyNodePce *insertLineFor(LineType type, TVyNodePce *line);
    void fillFromArticle(TVyNodePce &line, const TVyTreeArticleItem &article);
    void paste(const TVyTreeListPce &copies, TVyNodePce &target, PasteMode mode);
    void removeMovedLines(const QList<TVyNodePce *> &lines);
    void takeHeaderOf(const TVyPce &source, const QString &number);
    void compareExchangeRate();

    QString counterName() const;
    bool checkVatCodesFit();
    bool reserve();
    bool TakeNumero();
    bool numberNewLines();
    bool writeDocument();
    bool writeHeader();
    bool deleteDocument();
    QVariant storedValueOf(TAppObjField &field) const;
    void releaseSaveLocks();
    void reportSave(bool saved);

    const DocumentKind *kind_ = nullptr;
    TpeFields pe_;
    LineColumns pl_{};
    CalcState calcState_ = CalcState::Idle;
    std::unique_ptr<TVyTreeListPce> lines_;
    std::unique_ptr<LineTable> lineTable_;
    std::unique_ptr<RowWriter> headerWriter_;
    QList<TAppObjField *> writtenFields_; ///< those of `headerWriter_`
    std::unique_ptr<TVyPrixPce> prix_;
    std::unique_ptr<TTvaPce> tva_;
    TRecapTVA recap_;
    mutable QHash<QString, int> unitDecimals_; ///< as looked up since the last load
    QList<TAppObjField *> turnedFields_;       ///< stored with the opposite sign
    QString lockGroup_;
    Doubts doubts_;
    bool locksWillBeRetried_ = false;
    bool linesMissing_ = false; ///< the header was loaded, its lines couldn't be
};
