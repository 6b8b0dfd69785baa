#include "document_screens/restocking/RestockingWizard.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "foundation/company/Database.h"
#include "foundation/company/SoleUse.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "screens/windows/LookupHandles.h"
#include "screens/windows/ScreenRegistry.h"

using namespace Form;

namespace {

constexpr TextId NotAlone{12320};
constexpr TextId StepsCaption{12321};
constexpr TextId DefaultSupplier{12323};
constexpr TextId FastestSupplier{12324};
constexpr TextId CheapestSupplier{12325};
constexpr TextId VirtualStock{12326};
constexpr TextId RealStock{12327};
constexpr TextId SupplierCaption{12328};
constexpr TextId DateCaption{12329};
constexpr TextId WhatToOrder{12330};
constexpr TextId ByStockLevels{12331};
constexpr TextId BasisCaption{12332};
constexpr TextId WhichArticles{12333};
constexpr TextId FromArticle{12334};
constexpr TextId UpTo{12335};
constexpr TextId FromFamily{12338};
constexpr TextId OpenOrders{12345};
constexpr TextId ByDocuments{12348};
constexpr TextId DocumentQuantities{12351};
constexpr TextId NoQuotesOrOrders{12656};
constexpr TextId FromDocument{24306};

constexpr char StockMode[] = "1";
constexpr char DocumentMode[] = "2";

TListPces restockAlone(const QString &documentNumber)
{
    const SoleUse alone(GetAppDatabase());
    if (!alone) {
        showWarning(alone.refusal(NotAlone));
        return {};
    }
    if (!SendMessageToMainForm(WM_CLOSEWINDOWS{.noneLeft = true}).noneLeft)
        return {};

    const auto wizard = create<TfrmWrReapproAuto>(documentNumber);
    wizard->ShowModal();
    return wizard->createdOrders();
}

void OpenCreatedOrders(const TListPces &orders)
{
    // Each has a tag of its own, or one window would show them all in turn.
    for (const TListPce &order : orders)
        OpenNavigator(order.type, {.key = order.key, .tag = orders.size() > 1 ? order.key : -1});
}

} // namespace

void StartRestockingWizard(const QString &documentNumber)
{
    if (!CheckUserRight(TfrmWrReapproAuto::RightsType, RightBit::Access, false))
        return;
    const TListPces orders = restockAlone(documentNumber);
    if (!orders.isEmpty() && confirm(LoadText(OpenOrders)))
        OpenCreatedOrders(orders);
}

// The pages

Item TfrmWrReapproAuto::RangeEdits::row(TextId caption, const QString &name, LookupSpec records)
{
    constexpr int CodeWidth = 18;
    records.listOnly = true;
    const Item edit = lookup({}, records).width(CodeWidth).with<TEButtonEdit>([](TEButtonEdit &code) {
        code.SetEditFormat(ecUpperCase, 0);
    });
    return Row{edit.caption(LoadText(caption)).named(name + "From").into(first),
               edit.caption(LoadText(UpTo)).named(name + "To").into(last)};
}

CodeRange TfrmWrReapproAuto::RangeEdits::range() const
{
    return {first->text().trimmed(), last->text().trimmed()};
}

Item TfrmWrReapproAuto::filterItems()
{
    constexpr int ListWidth = 30;
    const LookupSpec salesDocuments{.listId = Screen::recordOf(Screen::SalesDocuments),
                                    .table = "PceVenEnt",
                                    .keyColumn = "veID",
                                    .displayColumn = "veNumero"};
    return Stack{
        Group{LoadText(WhatToOrder),
              choices({}, {{StockMode, LoadText(ByStockLevels)}, {DocumentMode, LoadText(ByDocuments)}})
                  .named("mode")
                  .wide()
                  .into(mode_),
              documents_.row(FromDocument, "document", salesDocuments),
              make(LoadText(BasisCaption), basis_).named("basis").width(ListWidth),
              make(LoadText(SupplierCaption), supplier_).named("supplier").width(ListWidth),
              make(LoadText(DateCaption), date_).named("date").dateSense(DateSense::Own)},
        Group{LoadText(WhichArticles), articles_.row(FromArticle, "article", {.listId = RecordType::Article}),
              families_.row(FromFamily, "family", {.listId = RecordType::ArticleFamily})},
        spacer()};
}

void TfrmWrReapproAuto::CreateControls()
{
    addPage(
        {"PageIntro", TextId{12346}, TEWizard::NoText, HelpContext},
        Stack{note(::tr("Bienvenue dans l'assistant de réapprovisionnement automatique des stocks")).bold(),
              note(::tr("Il calcule ce qu'il faut commander, d'après le stock minimum des articles ou "
                        "d'après des devis et commandes de clients, et crée une commande par fournisseur.")),
              spacer()});
    PageFiltre = &addPage({"PageFiltre", TextId{12347}, TEWizard::NoText, 1602}, filterItems());
    addPage({"PageFinish", TextId{12349}, TextId{12350}, 1604},
            Stack{note(::tr("Cliquez sur Terminer pour commencer le traitement.")).into(lblTerminer),
                  make({}, lvwWorking).grow()});
    lvwWorking->setHeaderLabel(LoadText(StepsCaption));
    lvwWorking->setUniformRowHeights(true);

    supplier_->AddIntItem(int(SupplierChoice::Default), LoadText(DefaultSupplier));
    supplier_->AddIntItem(int(SupplierChoice::Fastest), LoadText(FastestSupplier));
    supplier_->AddIntItem(int(SupplierChoice::Cheapest), LoadText(CheapestSupplier));
    supplier_->SetItemIndex(0);
    date_->DateOnError = deToday;
    date_->SetDate(today());
    mode_->OnChange = [this](QObject *) { followMode(); };
    mode_->SetValue(documentNumber_.isEmpty() ? StockMode : DocumentMode);
    for (TEButtonEdit *bound : {documents_.first, documents_.last})
        bound->SetText(documentNumber_);

    wizard().SetHeaderImage(loadResIcon(PictureName::WReappro256));
    wizard().OnSelectNextPage = [this](WizardPage *proposed) { return WizardSelectNextPage(proposed); };
    wizard().OnFinish = [this] { finish(); };
}

bool TfrmWrReapproAuto::ordersForDocuments() const
{
    return mode_->Value() == DocumentMode;
}

void TfrmWrReapproAuto::followMode()
{
    basis_->ClearItems();
    if (ordersForDocuments()) {
        basis_->AddIntItem(RestockingSettings::SalesDocuments, LoadText(DocumentQuantities));
    } else {
        basis_->AddIntItem(RestockingSettings::VirtualStock, LoadText(VirtualStock));
        basis_->AddIntItem(RestockingSettings::RealStock, LoadText(RealStock));
    }
    basis_->SetItemIndex(0);
    for (TEButtonEdit *bound : {documents_.first, documents_.last}) {
        bound->setEnabled(ordersForDocuments());
        bound->clear();
    }
}

void TfrmWrReapproAuto::ReceiveSelection(WindowId picker, const TFormSelect &selection)
{
    const TFormHandle *handle = FormHandles().FindByPicker(picker);
    TfrmWizard::ReceiveSelection(picker, selection);
    if (handle && handle->Control == documents_.first && documents_.range().last.isEmpty())
        documents_.last->SetText(documents_.range().first);
}

WizardPage *TfrmWrReapproAuto::WizardSelectNextPage(WizardPage *proposed)
{
    if (wizard().ActivePage() == PageFiltre && ordersForDocuments() &&
        !boundsQuotesOrOrders(documents_.range()))
        throw Error(LoadText(NoQuotesOrOrders));
    return proposed;
}

// The run

void TfrmWrReapproAuto::finish()
{
    wizard().disableButtons(WizardButton::Cancel);
    lblTerminer->hide();
    engine_.settings = {.basis = RestockingSettings::Basis(basis_->ValueInt()),
                        .supplier = SupplierChoice(supplier_->ValueInt()),
                        .orderDate = date_->Date(),
                        .articles = articles_.range(),
                        .families = families_.range(),
                        .documents = documents_.range()};
    engine_.OnProgress = [this](const TWrUpdaterReapproAuto::Step &step) { showStep(step); };
    engine_.Run();
    lvwWorking->scrollToBottom();
    wizard().ShowFinishOnly();
}

/// Steps come by the thousand, so the list is scrolled and painted only now and then.
void TfrmWrReapproAuto::showStep(const TWrUpdaterReapproAuto::Step &step)
{
    QTreeWidgetItem *line = step.replacesLast ? lvwWorking->LastItem() : new QTreeWidgetItem(lvwWorking);
    if (!step.text.isEmpty())
        line->setText(0, step.text);
    line->setIcon(0, pictureIcon(step.picture));
    if (!nextPaint_.hasExpired())
        return;
    lvwWorking->scrollToBottom();
    wizard().keepGoing();
    nextPaint_.setRemainingTime(std::chrono::milliseconds(50));
}
