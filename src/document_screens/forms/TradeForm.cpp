// The pages of a sales or purchase document, and what is enabled on them. Its commands are in
// TradeFormCommands.cpp.

#include "document_screens/forms/TradeForm.h"

#include "business/company/ProductParameters.h"
#include "business/company/QuoteStates.h"
#include "business/records/StoredReferences.h"
#include "controls/commands/SpeedButtons.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/panels/CornerLabel.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "document_screens/SharedTexts.h"
#include "document_screens/forms/ColumnArrangements.h"
#include "document_screens/forms/DocumentFormKinds.h"
#include "document_screens/forms/VatDialogs.h"
#include "documents/SharedTexts.h"
#include "documents/base/DocumentVat.h"
#include "documents/kinds/Orders.h"
#include "documents/trade/CreditPayments.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/FormerRates.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/ProductOptions.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "settlements/SharedTexts.h"
#include "settlements/due_dates/Schedule.h"
#include "settlements/due_dates/ScheduleRows.h"
#include "widgets/Look.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/editing/Refusals.h"

#include <QBoxLayout>

using namespace Form;

namespace {

constexpr TextId VatAndSurcharge{10528};
constexpr TextId WithMarginsItem{10533};
constexpr TextId Collected{12777};
constexpr TextId Paid{12778};

constexpr int NotesHelp = 1215, DepositsHelp = 1225, DeliveryHelp = 1240, ReceiptHelp = 1269;
constexpr int AmountWidth = 11, RateWidth = 5, DocumentWidth = 12;

void fillTitles(TEImageEdit &list)
{
    list.AddItem({}, {});
    for (const QString &title : storedTitles())
        list.AddItem(title, title);
}

void fillQuoteStates(TEImageEdit &list)
{
    list.ClearItems();
    for (const auto &[state, name] : quoteStates())
        list.AddIntItem(state, name);
    list.setMaxVisibleItems(QuoteStateCount);
}

/// The amount to pay is what everybody looks for.
void putForward(TECurrencyEdit &amount)
{
    QFont font = amount.font();
    font.setPointSizeF(QFontInfo(font).pointSizeF() * 1.3);
    font.setBold(true);
    amount.setFont(font);
    QPalette colours = amount.palette();
    const QColor accent = colours.color(QPalette::Active, QPalette::Highlight);
    colours.setColor(QPalette::Disabled, QPalette::Text, accent.darker(140));
    colours.setColor(QPalette::Disabled, QPalette::Base,
                     QColor::fromHsl(accent.hslHue(), accent.hslSaturation(), 238));
    amount.setPalette(colours);
}

void showAsLink(TELabel &label)
{
    label.setCursor(Qt::PointingHandCursor);
    label.setForegroundRole(QPalette::Link);
    label.hide();
}

/// In a narrow window the page scrolls rather than squeeze this edit.
void keepLegible(QWidget &edit)
{
    edit.setMinimumWidth(editSize(edit, AmountWidth).width());
}

/// What the document turns down there.
void tellObjectionsAbove(QWidget &edit)
{
    auto &control = dynamic_cast<IEDataControl &>(edit);
    control.SetOnExit([&edit, store = control.GetOnExit()](QObject *sender) {
        tellErrorsAsRefusals(edit, [&] { fireEvent(store, sender); });
    });
}

TEdxTreeList &viewOf(RowList &rows, const QString &name, QWidget &parent)
{
    RowListOptions options = rows.Options();
    options.showGrid = options.showIndicator = true;
    options.showLines = options.showButtons = options.showRoot = false;
    rows.SetOptions(options);
    auto *view = new TEdxTreeList(&parent);
    view->setObjectName(name);
    view->setRows(&rows);
    return *view;
}

void allowEditing(RowList &rows, bool allowed)
{
    RowListOptions options = rows.Options();
    if (std::exchange(options.editing, allowed) != allowed)
        rows.SetOptions(options);
}

/// Carriage starts under the exempt code, which is easily overlooked where the goods are taxed.
bool carriageIsUntaxed(const TVyPceAchVte &document)
{
    const TpeFields &pe = document.pe();
    return !pe.PortHT.money().isZero() && pe.PortTVA.money().isZero() && !pe.TVA.money().isZero();
}

/// Why a document is locked, or else how far it is delivered. Empty when there is nothing to say.
QString standingOf(const TVyPceAchVte &document, bool locked)
{
    const TpeFields &pe = document.pe();
    const QString delivery = document.kind().isOrder() ? pe.Livree.text() : QString();
    if (!locked)
        return delivery == DeliveryState::Partly ? tr("Commande livrée en partie") : QString();
    if (const QString next = document.header("veDocNext").text(); pe.Trans.isOn())
        return next.isEmpty() ? tr("Verrouillé : déjà transformé")
                              : Format(tr("Verrouillé : transformé en %s"), next);
    if (delivery == DeliveryState::Totally)
        return tr("Verrouillé : commande livrée");
    if (delivery == DeliveryState::Closed)
        return tr("Verrouillé : commande soldée");
    if (!document.header("veDocLink").text().isEmpty())
        return tr("Verrouillé : déduit d'une autre pièce");
    return pe.TransCpta.isOn() ? tr("Verrouillé : transféré en comptabilité") : tr("Verrouillé");
}

} // namespace

TVyPceAchVte &TfrmNDFPceAchVte::document() const
{
    return objectAs<TVyPceAchVte>();
}

QString TfrmNDFPceAchVte::GetCaption() const
{
    const bool sale = TVyPceAchVte::IsTypeVente(GetFormId());
    return TfrmNDFPce::GetCaption() + ' ' + LoadText(sale ? Text::Customer : Text::Supplier).toLower();
}

// The pages

void TfrmNDFPceAchVte::CreateControls()
{
    TfrmNDFPce::CreateControls();
    addPage(deliveryPage());
    if (document().kind().isInvoice())
        addPage(schedulePage());
    if (document().UseAcomptes())
        addPage(depositsPage());
    AddNotesPage(document().MapFieldEnt("veNotes"), NotesHelp);
    pacForm->SuspendHiddenPageActions();
    standing_ = new CornerLabel(*pacForm);
    standing_->setObjectName("standing");

    int position = 0;
    for (const ActionSpec &command : dialogCommands())
        buttonsLayout().insertWidget(position++, makeButton(*InitAction(ActionList(), command)));
    untaxedCarriage_ = new TELabel(tr("Attention : port sans TVA"));
    untaxedCarriage_->setObjectName("untaxedCarriage");
    QFont bold;
    bold.setBold(true);
    untaxedCarriage_->setFont(bold);
    untaxedCarriage_->hide();
    buttonsLayout().insertWidget(position, untaxedCarriage_);
    keepDisabledTextReadable(*this);

    tellObjectionsAbove(*bteClient);
    if (QWidget *validity = findChild<QWidget *>("veValidite"))
        tellObjectionsAbove(*validity);

    document().OnUpdatePceRE = [this](TVyPce &) { OnRegimeChanged(); };
    document().OnTiersChange = [this](TVyPceAchVte &) { OnTiersChanged(); };
    document().GetEcheancier().OnLostPayments = [this](const QString &text) {
        if (creditPartnerOf(document()) && isSettledByCreditAlone(document().side(), document().key()))
            return;
        lostPayments_ += lostPayments_.isEmpty() ? text : '\n' + text;
        showStanding();
    };
    document().OnTiersNotice = [this](const QString &notice) {
        tiersNotice_ = notice;
        showStanding();
    };
    document().OnTiersDeclined = [this](const QString &code) {
        tellRefusal(*bteClient, code, Format(tr("%s n'a pas été accepté : vous avez répondu Non."), code));
    };
}

Item TfrmNDFPceAchVte::declareHeader()
{
    const HeaderItems ve(document());
    const LookupSpec terms{.listId = RecordType::PaymentTerms,
                           .table = "ModeReg",
                           .keyColumn = "mrID",
                           .displayColumn = "mrLibelle"};
    return Stack{
        Row{declareThirdParty(),
            Stack{Row{ve("veNumero").caption(tr("Numéro")).width(DocumentWidth).bold(), ve.documentDate()},
                  dropDown(document().pe().mrID.name(), terms).caption(tr("Mode de règlement")).stretch(),
                  declareStates()}
                .stretch(0)}};
}

Item TfrmNDFPceAchVte::declareThirdParty()
{
    const HeaderItems ve(document());
    const bool sale = document().IsVente();
    const auto recordScreen = [this](QObject *, LookupPurpose purpose) {
        if (purpose != LookupPurpose::OpenRecord)
            return 0;
        commitFocusedControl();
        return thirdPartyScreen();
    };
    const LookupSpec parties{.listId = sale ? RecordType::Customer : RecordType::Supplier,
                             .refreshAfterPick = true,
                             .onGetListId = recordScreen};
    return Stack{
        Row{lookup(document().pe().TiersID.name(), parties)
                .caption(LoadText(sale ? Text::Customer : Text::Supplier))
                .width(DocumentWidth)
                .into(bteClient),
            ve("veCivilite").noCaption().as<TEImageEdit>().with<TEImageEdit>(fillTitles).hint(tr("Civilité")),
            ve("veNom").noCaption().width(16).stretch().bold().with(keepLegible).hint(tr("Nom"))},
        Row{ve("veAdr1").caption(tr("Adresse")).width(16).stretch(),
            ve("veAdr2").noCaption().width(16).stretch()},
        Row{ve.postCode("ve").width(DocumentWidth), ve("veVille").noCaption().width(10).stretch(),
            ve("veLangueID").noCaption().hint(tr("Langue")).when(GetAppVars().HasSpellLanguages())},
        Row{ve("veReference").caption(tr("Référence")).width(DocumentWidth).stretch(),
            ve.attachedFile().width(10).stretch()}};
}

Items TfrmNDFPceAchVte::declareStates()
{
    const HeaderItems ve(document());
    Items states;
    if (GetFormId() == DocType::SalesQuote)
        states.push_back(
            Row{ve("veEtat").caption(tr("Etat")).as<TEImageEdit>().with<TEImageEdit>(fillQuoteStates),
                ve.dateBeside("veValidite", DateSense::Coming).caption(tr("Validité"))});
    if (document().kind().isOwed())
        states.push_back(paidState());
    if (document().IsVente())
        states.push_back(ve("veTiersRE").caption(tr("Recargo de Equivalencia")));
    return states;
}

Item TfrmNDFPceAchVte::paidState() const
{
    return HeaderItems(document())("veDocPaye")
        .caption(LoadText(document().IsVente() ? Collected : Paid))
        .stretch()
        .readOnly();
}

Item TfrmNDFPceAchVte::amount(const QString &name) const
{
    return field(name).width(AmountWidth).stretch();
}

Item TfrmNDFPceAchVte::declareFooter()
{
    const HeaderItems ve(document());
    const TpeFields &pe = document().pe();
    const auto share = [&](HeaderField rate, HeaderField sum) {
        return Row{field(rate.name()).caption(sum.get()->Caption).width(RateWidth).unit("%"),
                   amount(sum.name()).noCaption()};
    };
    const Item vat =
        document().IsVente() ? amount("veTVARE").caption(LoadText(VatAndSurcharge)) : amount(pe.TVA.name());
    const Item carriage = Row{amount(pe.PortHT.name()).with(keepLegible).unit(LoadText(Text::Vat)),
                              ve.vatCode(pe.PortTvID.name()).noCaption().into(vatCodes_)};
    const Item goods = Stack{amount(pe.MontHT.name()).readOnly(), share(pe.Remise, pe.RemiseHT),
                             share(pe.DPP, pe.DPPHT), carriage}
                           .stretch(0);
    const Item taxes = Stack{amount(pe.MontHTNet.name()), vat.readOnly(), amount(pe.IRPFMt.name()).readOnly(),
                             amount(pe.MontTTC.name()).bold()}
                           .stretch(0);
    const Item toPay = Stack{amount(pe.AcomptePr.name()), amount(pe.Acompte.name()), formerRatesNotice(),
                             spacer(), amount(pe.NetPayer.name()).readOnly().with<TECurrencyEdit>(putForward)}
                           .stretch(0);
    return Stack{Row{goods, spacer(), taxes, spacer(), toPay}};
}

Item TfrmNDFPceAchVte::deliveryPage()
{
    const HeaderItems ve(document());
    const bool sale = document().IsVente();
    return Page{
        sale ? tr("Livraison") : LoadText(Text::Receipt),
        Row{Group{tr("Adresse"), ve.contact("veLivr"), ve("veLivrAdr1").caption(tr("Adresse")),
                  ve("veLivrAdr2").noCaption(), Row{ve.postCode("veLivr"), ve("veLivrVille").noCaption()},
                  ve("veLivrdpID").caption(LoadText(Text::Province)), ve.country("veLivr")},
            Stack{Group{tr("Contact"), ve("veLivrTel").caption(LoadText(Text::Phone)),
                        ve("veLivrFax").caption(LoadText(Text::Fax)), ve.mail("veLivr")},
                  Group{tr("Date"), ve.deliveryDate()}}}}
        .help(sale ? DeliveryHelp : ReceiptHelp);
}

Item TfrmNDFPceAchVte::schedulePage()
{
    TEdxTreeList &view = viewOf(document().GetEcheancier().GetTreeList(), "dueDates", *this);
    // The reload that may start the edit comes before the key, which the schedule would drop.
    view.OnKeyDown = [this, &view](const QKeyEvent &key) {
        return typesText(key) && view.rows().Options().editing && !document().EnsureEditing(false);
    };
    return Page{tr("Echéances"), control(listPanel(view, scheduleCommands())).grow(),
                Row{shown("peTotEcheance").caption(tr("Total échéances")).bold(),
                    shown("peEchReste").caption(tr("Reste à répartir")).bold()}};
}

Item TfrmNDFPceAchVte::depositsPage()
{
    TEdxTreeList &view = viewOf(document().Acomptes(), "deposits", *this);
    view.OnDblClick = [this](RowNode &, TreeColumn *) { viewDeposit(); };
    return Page{tr("Acomptes"), control(listPanel(view, depositCommands())).grow()}.help(DepositsHelp);
}

// The columns

void TfrmNDFPceAchVte::SetStandardColumns()
{
    const LineColumns &pl = document().pl();
    const auto converted = [](TreeColumn *column) {
        return ShownWidth{GetAppOptionsVy().ShowContreValeurs() ? column : nullptr, 80};
    };
    const auto charge = [this](TreeColumn *column) {
        return ShownWidth{document().kind().isReturn() ? nullptr : column, 70};
    };
    // clang-format off
    if (document().IsVente())
        showColumns({{pl.arID, 115}, {pl.LibCom, 225}, {pl.Qte, 60}, {pl.Unite, 75}, {pl.PV, 70},
                     converted(pl.PVFrf), {pl.Remise, 55}, {pl.MontHT, 80}, converted(pl.MontHTFrf), {pl.TVA, 100}});
    else
        showColumns({{pl.RefFrn, 80}, {pl.arID, 115}, {pl.LibCom, 200}, {pl.Qte, 65}, {pl.Unite, 75}, {pl.PA, 70},
                     converted(pl.PAFrf), {pl.Remise, 55}, {pl.MontHT, 80}, converted(pl.MontHTFrf), {pl.TVA, 70},
                     charge(pl.FraisUn), charge(pl.Frais), {pl.PR, 80}});
    // clang-format on
}

void TfrmNDFPceAchVte::AddBuiltInConfigs(ColumnConfigs &configs)
{
    configs.addBuiltIn("ColFactSimple", LoadText(WithMarginsItem), [this] {
        const LineColumns &pl = document().pl();
        for (TreeColumn *column : {pl.PR, pl.Marge, pl.MargeHT, pl.MargeNet, pl.MargeHTNet}) {
            if (column)
                column->SetVisible(true);
        }
    });
}

// What is enabled

bool TfrmNDFPceAchVte::LoadData()
{
    viewOnly_ = false;
    return TfrmNDFPce::LoadData();
}

void TfrmNDFPceAchVte::SetupAfterLoad()
{
    lock_.release();
    if (!document().isBusy(bfPosting)) {
        tiersNotice_.clear();
        lostPayments_.clear();
        freedMoney_.clear();
    }
    TfrmNDFPce::SetupAfterLoad();
    OnRegimeChanged();
    updateEnabled();
}

void TfrmNDFPceAchVte::enable(const QString &field, bool enabled)
{
    if (auto *control = dynamic_cast<IEDataControl *>(controlOf(document().MapFieldEnt(field))))
        control->SetReadOnly(!enabled);
}

void TfrmNDFPceAchVte::updateEnabled()
{
    const bool locked = isLocked() || viewOnly_;
    if (locked)
        lock_.lock(document(), *pacForm);
    showStanding();
    allowEditing(lines(), !locked);
    allowEditing(document().GetEcheancier().GetTreeList(), !locked);
    enable("vemrID",
           !documentFormKind(GetFormId()).fixedTerms && (!locked || document().kind().is(DocRole::Invoice)));
    OnTiersChanged();
    UpdateAcompteEdits();
}

void TfrmNDFPceAchVte::showStanding()
{
    const bool locked = isLocked() || viewOnly_;
    QStringList notices{QString(lostPayments_).replace('\n', ' '), freedMoney_, tiersNotice_};
    if (state() == osEdit && document().pe().TransCpta.isOn())
        notices.prepend(LoadText(Text::AlreadyInAccounts));
    notices.removeAll(QString());
    if (locked || notices.isEmpty())
        standing_->say(standingOf(document(), locked));
    else
        standing_->warn(notices.join(' '));
}

void TfrmNDFPceAchVte::OnTiersChanged()
{
    enable("veTiersRE", !isLocked() && document().IsVente() && document().tradesAtHome());
}

void TfrmNDFPceAchVte::UpdateAcompteEdits()
{
    const DocumentKind &kind = document().kind();
    const bool editable =
        kind.type == DocType::SalesQuote ? !isLocked() : !kind.isReturn() && document().CanEditAcompte();
    const bool despiteLock = isLocked() && kind.is(DocRole::Invoice) && document().AcompteEnEcheance();
    enable("veAcompte", editable || despiteLock);
    enable("veAcomptePr", editable && !kind.is(DocRole::Quote));
}

void TfrmNDFPceAchVte::OnRegimeChanged()
{
    fillVatCodes(*vatCodes_, document().Tva());
}

/// Untaxed carriage on taxed goods is hardly ever meant.
void TfrmNDFPceAchVte::taxFirstCarriage()
{
    const TpeFields &pe = document().pe();
    if (pe.PortHT.money().isZero() || !std::exchange(awaitsCarriage_, false) ||
        !valueAs<Currency>(pe.PortHT.loaded()).isZero() ||
        pe.PortTvID.integer(ExemptVatCode) != ExemptVatCode)
        return;
    QSet<int> codes;
    for (const TVyNodePce *line : lines().articleLines())
        codes << line->TVA();
    pe.PortTvID.set(codes.size() == 1 ? *codes.begin() : document().GetTVAIdDef());
}

Item TfrmNDFPceAchVte::formerRatesNotice()
{
    return make({}, formerRates_).named("formerRates").wide().with<TELabel>(showAsLink);
}

/// Tells of what was copied from a document with other rates, and leads to where they are changed.
void TfrmNDFPceAchVte::showFormerRates()
{
    const FormerRates former = formerRatesOf(document());
    const bool told =
        !former.isEmpty() && !viewOnly_ && VATChangeAllowed(document()) && needsPresentRates(document());
    formerRates_->setVisible(told);
    if (!told)
        return;
    const bool emptied = former.codes.isEmpty();
    formerRates_->setText(emptied ? Format(tr("Cette TVA n'existe plus : %s"), tr("Taux de TVA"))
                                  : Format(tr("La TVA a changé : %s"), LoadText(UpdateRatesCommand)));
    formerRates_->OnClick = [this, emptied](QObject *) {
        openDialog(emptied ? exchangeVatCodes : updateVatRates);
    };
}

void TfrmNDFPceAchVte::DataChanged()
{
    TfrmNDFPce::DataChanged();
    if (document().OperationEnded(bfLoading) || document().OperationEnded(bfAppending))
        awaitsCarriage_ = true;
    else if (document().inEditOrInsert() && !document().isBusy(bfLoading | bfAppending | bfWriting))
        taxFirstCarriage();
    if (untaxedCarriage_)
        untaxedCarriage_->setVisible(!isLocked() && carriageIsUntaxed(document()));
    if (formerRates_)
        showFormerRates();
}

void TfrmNDFPceAchVte::StateChanged()
{
    TfrmNDFPce::StateChanged();
    showStanding();
}

// The keyboard

void TfrmNDFPceAchVte::focusFirst()
{
    if (state() == osInsert || document().IsPceAcompte())
        TfrmNDFPce::focusFirst();
    else
        focusLines();
}

bool TfrmNDFPceAchVte::KeyDown(QKeyEvent &key)
{
    if (TfrmNDFPce::KeyDown(key))
        return true;
    if (!IsPlainEnter(key) || focusWidget() != bteClient || document().IsPceAcompte())
        return false;
    if (!keepsTyping([this] { commitFocusedControl(); }))
        QMetaObject::invokeMethod(bteClient, "selectAll");
    else if (!thirdParty().isEmpty())
        focusLines();
    return true;
}

// Other windows

int TfrmNDFPceAchVte::familyScreen() const
{
    return document().IsVente() ? DocType::SalesQuote : DocType::PurchaseQuote;
}

void TfrmNDFPceAchVte::NotifyDataChanged()
{
    TfrmNDFPce::NotifyDataChanged();
    const bool sale = document().IsVente();
    if (familyScreen() != GetFormId())
        SendMessageToAllForms(WM_DATACHANGED{Handle(), familyScreen()});
    SendMessageToAllForms(WM_DATACHANGED{Handle(), sale ? RecordType::Customer : RecordType::Supplier});
}

bool TfrmNDFPceAchVte::isOutOfDate() const
{
    const QVariantList stored =
        StoredDocuments(document().side()).row("veEditCntr,veDocPaye", document().key());
    return !stored.isEmpty() && (valueAs<int>(stored[0]) != document().header("veEditCntr").integer() ||
                                 valueAs<QString>(stored[1]) != document().pe().DocPaye.text());
}

void TfrmNDFPceAchVte::WMDataChanged(const WM_DATACHANGED &message)
{
    // The user is working in another window, and this one's notice would interrupt him.
    std::optional<QScopedValueRollback<bool>> noNotice;
    if (auto *order = dynamic_cast<TVyPceAchVteComm *>(&document()))
        noNotice.emplace(order->WarnsWhenPartlyDelivered, false);

    TfrmNDFPce::WMDataChanged(message);
    const bool ofPayment =
        message.dataType == RecordType::CustomerPayment || message.dataType == RecordType::SupplierPayment;
    if (state() != osBrowse || (!ofPayment && message.dataType != familyScreen()))
        return;
    // A payment, a transformation or the deletion of another document may have changed this one.
    if (isOutOfDate())
        return Refresh();
    if (ofPayment && !document().IsPceAcompte()) {
        TEcheancier &schedule = document().GetEcheancier();
        const QScopedValueRollback quiet(schedule.NotifyEnabled, false);
        schedule.Reload();
    }
}
