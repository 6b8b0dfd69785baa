#pragma once

#include "documents/base/DocumentWithStock.h"
#include "documents/trade/TransferRequests.h"
#include "settlements/LockGroup.h"

class TEcheancier;
class TVyTreeListAcomptes;
struct TradeSide;

/// A sales or purchase document of any kind (TradeKinds.h): the document base with a copy of its third party,
/// its due dates and the deposits that it deducts.
///
/// What holds after every commit:
/// - the due dates of an invoice, credit note or corrective invoice add up to what is left to pay, plus the
///   deposit where that is a due date; the paid state and the third party's balance follow from them;
/// - a due date keeps its payments for as long as its amount, its date and its third party stay;
/// - a deposit document attached with the checks is deducted by no other document;
/// - a delete takes back all that the saves did, and reopens the documents that this one was made from. An
///   order awaits the goods of a deleted delivery again; once it is invoiced, its deliveries stay.
///
/// While it is edited it holds the locks of its due dates, of their remittances and of its deposits. It asks
/// its questions before its transaction. Inside a caller's, where nobody can be asked, a prospect is
/// accepted, an invoice out of order is saved and logged, and every other answer is No.
class TVyPceAchVte : public TVyPceWithStock {
public:
    explicit TVyPceAchVte(QObject *owner = nullptr);
    ~TVyPceAchVte() override;

    // The kinds. To test a document, ask `kind().is(DocRole::Invoice)`.

    static bool isOfRole(int type, DocRole role);
    static bool IsTypeVente(int type);
    static bool IsTypeAcompte(int type) { return IsTypeFacAc(type) || IsTypeAvoAc(type); }
    static bool IsTypeFacAc(int type) { return isOfRole(type, DocRole::DepositInvoice); }
    static bool IsTypeAvoAc(int type) { return isOfRole(type, DocRole::DepositCreditNote); }
    static bool IsTypeAvo(int type) { return isOfRole(type, DocRole::CreditNote); }
    static bool IsTypeFact(int type) { return isOfRole(type, DocRole::Invoice); }
    static bool IsTypeFactRectif(int type) { return isOfRole(type, DocRole::Corrective); }
    static bool IsTypeComm(int type) { return isOfRole(type, DocRole::Order); }

    const TradeSide &side() const;
    /// It is owed: an invoice, credit note, corrective invoice or deposit document.
    bool IsFactAvo() const { return kind().isOwed(); }
    bool IsInvoiceKind() const { return IsFactAvo() && IsScheduleEditable(); }
    bool IsPceAcompte() const { return kind().isDeposit(); }
    bool IsCredit() const { return KindFlags.testFlag(kfCredit); }

    /// It has been transformed, or the accounts hold it and the company doesn't unlock such documents.
    bool isClosedToChanges() const;

    bool UseTVADocArt() const override;
    bool UseIRPF() const override { return true; }
    bool UseRemiseTiers() const override { return true; }
    bool UseRE() const override { return HasRE(); }
    bool HasRE() const override { return pe().TiersRE.isOn(); }

    /// After a save has been written; the loaded values are still those from before it.
    std::function<void(TVyPceAchVte &)> OnAfterWrite;
    /// After a third party has been copied into it, and after each load.
    std::function<void(TVyPceAchVte &)> OnTiersChange;
    /// Shows, without taking the focus, what is to know of a third party that has just been copied; nothing
    /// when it is empty. Without it, messages do.
    std::function<void(const QString &notice)> OnTiersNotice;
    /// The user has answered No to taking the third party of that code; the former one is back.
    std::function<void(const QString &code)> OnTiersDeclined;

    // Its third party (documents/trade/TradeThirdParty.cpp)

    /// Copies the third party of `TiersID`, unless it is the one copied last. Setting the field does this by
    /// itself. A refusal is shown, and brings the former code back.
    bool SetTiers();
    /// The third party's accounting type; "F" is trade within the country.
    QString TypeCompta() const;
    bool tradesAtHome() const { return TypeCompta() == u"F"; }
    /// Tells that the customer has reached his credit limit, unless that was told when he was chosen.
    void CheckEncours();
    /// Gives the main address the name and the details of its contact; false when there is no such contact.
    bool copyContactDetails();

    // Its due dates (documents/trade/TradeSchedule.cpp)

    TEcheancier &GetEcheancier() const { return *schedule_; }
    /// Makes the due dates follow the amounts of the header; those that agree stay as they are. Whatever
    /// changes these amounts calls it.
    void updateSchedule();
    /// Until the end of the scope the due dates follow nothing, so that a document built in many steps gets
    /// them once, from its terms, by the next `updateSchedule`.
    [[nodiscard]] QScopedValueRollback<bool> holdSchedule()
    {
        return QScopedValueRollback(changingSchedule_, true);
    }
    /// `Acompte` and `AcomptePr` as one change.
    void setDepositAmounts(Currency own, Currency earlier);
    void UpdateDocPaye();
    /// Whether `Acompte` is a due date of its own, not the sum of deposit documents.
    bool AcompteEnEcheance() const;
    bool AcompteIsNetPayer() const { return IsPceAcompte(); }
    bool CanEditAcompte() const;

    // Its deposit documents (documents/trade/AttachedDeposits.cpp)

    bool UseAcomptes() const { return KindFlags.testFlag(kfTakesDeposits); }
    /// Empty for a kind that takes none.
    TVyTreeListAcomptes &Acomptes() const { return *deposits_; }
    /// The next save writes the link. A refusal is shown. `noChecks` carries a deposit over from another
    /// document, which the caller has locked; it must still be of this customer.
    bool AddAcompte(int depositKey, bool noChecks = false);
    bool RemoveAcompte(int depositKey);
    DepositFigures attachedDeposits() const override;

    // Its lines (documents/trade/TradeLines.cpp)

    bool IsColumnEditable(const TVyNodePce &line, const TreeColumn &column) const override;
    bool IsLineInLoss(const TVyNodePce &line) const override;
    void UpdateDEEE(const QString &code, TVyNodePce *line, bool recompute) override;
    /// The articles' designations in the document's language.
    void RefreshLabels();
    /// To all article lines and to the carriage.
    void ApplyDefaultVatCode();
    /// Adds what `source` delivers now to a line of this document, at the average of their prices. The totals
    /// are left to the caller.
    void MergeLine(const TVyNodePce &source, TVyNodePce &target);

    // Of purchases alone (documents/trade/PurchaseLines.cpp)

    /// Gives the line the article that its supplier's reference names, preferably at this supplier.
    bool FindArticleByRefFrn(TVyNodePce &line);
    void ApplySupplierTariff(TVyNodePce &line, bool applyQuantityRule);
    /// After a change of supplier. What was typed stays, also where it differs from the tariff.
    void ApplySupplierTariffs();
    void UpdateLineDeliveryDate(TVyNodePce &line, bool thenDocument);
    void UpdateDeliveryDates();
    /// The latest of its own date and those of its lines, unless the user has typed one.
    void UpdateDocDeliveryDate();

    QList<int> BilledNotes; ///< that a bill is made of, or whose goods the user has found in it

    // Saving, deleting and locks (documents/trade/TradeSaving.cpp, documents/trade/TradeDeleting.cpp)

    bool LockRecord() override;
    bool UnlockRecord() override;
    /// The number of a credit note made for this corrective invoice that has gone to accounting, if any.
    QString GetAvoirTransfere() const;
    /// The kinds that its delete reopens when they were turned into it; empty stands for all.
    QList<int> sourceTypes() const;
    /// Shows the shortages and asks what a save inside a transaction couldn't; false when the user gives up.
    bool confirmSave();

    // Documents made out of others (documents/transfer)

    /// A new document, unsaved unless the request says otherwise. It has had no delivery, payment or deposit
    /// document. Null after a failure, which has been shown.
    static std::unique_ptr<TVyPceAchVte> CopyPce(const TradeCopyRequest &request);
    /// Its first half: header and lines. Totals and due dates are left to the caller.
    static std::unique_ptr<TVyPceAchVte> startCopy(const TradeCopyRequest &request);
    /// Turns a stored document into one of a later kind, all or nothing: target, source, links, stock,
    /// deposits and due dates. Gives the new key, or Null. A failure is shown; a source that allows no such
    /// target is refused without a word.
    static QVariant Transfer(const TransferRequest &request);
    static bool CanTransfer(int type, bool transformed);
    /// One invoice for each third party and set of conditions among the notes that haven't been transformed.
    /// Each is one transaction with the marks on its notes; one that fails is told, and the others are made.
    static TListPces RegrouperBL(const GroupingRequest &request);

    /// What this document becomes, complete and unsaved; the request's source is ignored. Null, and the user
    /// is told, when an order has nothing to invoice. Throws on failure.
    std::unique_ptr<TVyPceAchVte> CreateTarget(const TransferRequest &request);
    /// Gives `target` the text that cites this document, and makes this one its source.
    void AddSourceRefLine(TVyPceAchVte &target, bool atEnd) const;
    /// Attaches to `target` the deposit documents of this one that no other of its kind deducts. Throws when
    /// it refuses one.
    void TransferAcomptes(TVyPceAchVte &target) const;
    /// Inside the caller's transaction: saves `target`, and leaves its marks on this document. Throws on
    /// failure.
    virtual void FinishTransfer(TVyPceAchVte &target);

    // The rest of the interface, which nothing in the program calls.

    /// The registered class; deposit documents are sales only.
    static const ObjDataClass &classOfRole(DocRole role, bool sale);
    static const ObjDataClass &ClassDevis(bool sale) { return classOfRole(DocRole::Quote, sale); }
    static const ObjDataClass &ClassComm(bool sale) { return classOfRole(DocRole::Order, sale); }
    static const ObjDataClass &ClassCommLivr(bool sale) { return classOfRole(DocRole::OrderDelivery, sale); }
    static const ObjDataClass &ClassBL(bool sale) { return classOfRole(DocRole::DeliveryNote, sale); }
    static const ObjDataClass &ClassBR(bool sale) { return classOfRole(DocRole::ReturnNote, sale); }
    static const ObjDataClass &ClassFact(bool sale) { return classOfRole(DocRole::Invoice, sale); }
    static const ObjDataClass &ClassFactRectif(bool sale) { return classOfRole(DocRole::Corrective, sale); }
    static const ObjDataClass &ClassAvo(bool sale) { return classOfRole(DocRole::CreditNote, sale); }
    static const ObjDataClass &ClassFacAc() { return classOfRole(DocRole::DepositInvoice, true); }
    static const ObjDataClass &ClassAvoAc() { return classOfRole(DocRole::DepositCreditNote, true); }
    bool IsLinkedToPrevious() const { return KindFlags.testFlag(kfInvoice) && HasIDPrec(); }
    bool HasAcompteSansPce() const;

protected:
    void opening() override;
    void closing() override;
    void DeclareFields() override;
    const RowListClass &GetTreeListClass() const override;

    bool InitNewRecord() override;
    void AfterLoadHeader() override;
    QString GetLinesSQL(QVariantList &values) const override;
    void StoreLoadedValues() override;
    bool RestoreValues() override;
    void DoFieldChange(TAppObjField *changed) override;
    void DoCalcFields() override;

    void BeforePost() override;
    bool DoValidate() override;
    bool DoWrite() override;
    void addDoubts() override;
    bool PrepareSave() override;
    bool BeforeSaveHeader() override;
    bool LockForWrite() override;
    bool RunSaveBatch() override;

    bool DoDelete() override;
    bool CanDelete() override;
    bool DeleteRelated() override;

    void FillLineFromArticle(TVyNodePce &line, const TVyTreeArticleItem &article) override;
    void AddExtraRecapCodes(QList<int> &codes) const override;
    bool ReplaceTVACodes(const QMap<int, int> &newByOld, bool keepTTC) override;
    bool RefreshTVACodes(const QList<int> &codes, bool keepTTC) override;

    /// Lines and deposits.
    void makeReadOnly();
    /// Whether a change is one of a record, to which the other fields react.
    bool reactsToChanges() const;
    /// Adds an error, and answers false.
    bool refuse(const QString &reason);
    /// A question with Yes and No.
    static bool userAgrees(const QString &question, bool ifNobodyCanBeAsked = false);

    /// A text that is looked up again only when its key has changed.
    class CachedText {
    public:
        const QString &get(const QVariant &key, const std::function<QString()> &lookUp);
        void set(const QVariant &key, const QString &text) { key_ = key, text_ = text; }
        void forget() { key_.reset(); }

    private:
        std::optional<QVariant> key_;
        QString text_;
    };

private:
    using PartyRow = QHash<QString, QVariant>;
    /// The fields of the main or of the delivery address that set something off.
    struct Address {
        QString stem; ///< "ve" or "veLivr"
        HeaderField postCode, postCodeId, province, countryId, contactId;
        CachedText provinceText;
    };

    void declareAddress(Address &address, const QString &stem, const QString &provinceField);
    void forgetLookUps();
    bool followTotals(const TAppObjField *changed);
    void dateChanged();
    void deliveryDateChanged();
    void validityChanged();
    void carriageChanged(TAppObjField &changed);
    void defaultVatCodeChanged();
    void languageChanged();
    void changeVatCodes(const QMap<int, int> &newByOld, bool keepTTC);

    PartyRow readParty(const QString &code) const;
    bool acceptsParty(const PartyRow &party) const;
    bool userAcceptsParty(const PartyRow &party) const;
    void keepTypedTerms(PartyRow &party, const PartyRow &former) const;
    void copyParty(const PartyRow &party);
    /// That he is blocked, or his credit exhausted.
    QStringList noticesOfParty() const;
    QString creditWarning() const;
    bool tradesAbroad() const;
    bool followAddress(const Address &address, const TAppObjField *changed);
    void ApplyContact(const Address &address);
    QVariant partyValue(const QString &column) const;
    bool promoteProspect();
    void applyTariff(TVyNodePce &line, int parts, bool applyQuantityRule);

    void createSchedule();
    void handOverToSchedule();
    Currency withSign(Currency amount) const { return IsCredit() ? -amount : amount; }
    Currency depositDue() const;
    Currency amountForDueDates() const;
    void calcScheduleFigures();
    void changeSchedule(const std::function<void()> &change);
    bool listensToSchedule() const;
    void termsChanged();
    void redateSchedule();
    void firstDueDateChanged();
    void scheduleChanged();
    void UpdateEcheancier();
    void EcheancierEdited(const TreeColumn &column);
    void scheduleEditedByHand(bool depositMayHaveChanged);
    bool spreadsItsTotal() const { return IsFactAvo() && !AcompteIsNetPayer(); }
    void catchUpWithHeader(bool otherParty);
    void saveSchedule();
    void settleWithPartner();
    QString dueDatesFailure() const;

    bool takeParty(const QString &code, bool reread);
    void forgetHistory();

    bool mayDeduct(int depositKey);
    void depositsChanged();
    bool saveDepositLinks();
    void releaseDeposits();

    void checkPartyExists();
    void checkDueDatesAddUp();
    void checkDepositDates();
    void checkDiscounts();
    bool changesMoreThanPaidState() const;
    void doubtParty();
    void doubtAccounts();
    void doubtChronology();
    void doubtLeavingRemittances();
    bool LockTiersRecord();
    QList<int> remittancesOfDueDates() const;
    bool lockLinkedRecords();
    void releaseLinkedRecords();

    bool IsAcompteLinked();
    bool isHeldBy(const QString &condition);
    bool HasFactRectif();
    bool CheckTransferredToCpta();
    bool CheckRemittedDueDates();
    bool hasSuccessor();
    bool wasInvoiced();
    bool isOfInvoicedOrder();
    void deleteDueDates();
    bool ReleaseSourceDocs();
    bool reopenCreditedInvoice();
    bool reopenSources(const QString &condition);

    std::unique_ptr<TEcheancier> schedule_;
    std::unique_ptr<TVyTreeListAcomptes> deposits_;
    LockGroup depositLocks_{"PceVenEnt", "veID"};
    LockGroup remittanceLocks_{"CSB19", "csID"};

    std::array<Address, 2> addresses_;
    CachedText source_, target_;
    mutable CachedText accountingType_;
    QString copiedParty_;
    QStringList formerSuppliers_; ///< since it was loaded or saved; any of them may have priced a line
    QString loggedWarning_;       ///< of its order in its series
    QStringList noticesTold_;     ///< of its third party, when he was chosen
    std::optional<double> typedDiscount_; ///< the header's rate, as a user has typed it
    bool changingSchedule_ = false;       ///< the document does it, not the user
    bool echoingDueDate_ = false;
    bool findingByReference_ = false;
};
