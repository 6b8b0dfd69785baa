#include "document_screens/lists/StockMoveList.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/grids/ListGrid.h"
#include "controls/pickers/PeriodPicker.h"
#include "document_screens/lists/DocumentList.h"
#include "documents/stock/ProductStock.h"
#include "platform/messages/Prompts.h"
#include "printing/SharedTexts.h"
#include "screens/search/MarkedConditions.h"
#include "widgets/Look.h"

#include <QKeyEvent>

namespace {

constexpr TextId ApplyFilter{3456};
constexpr TextId DepotsHeading{3457};
constexpr TextId PeriodHeading{3458};
constexpr TextId OriginHeading{3459};
constexpr TextId Sales{3460};
constexpr TextId Stock{3461};
constexpr TextId Purchases{3462};
constexpr TextId OpenDocument{3463};
constexpr TextId UnknownOrigin{3465};
constexpr TextId ArticlesHeading{11782};

/// The values of `smpeType`; "I" is an inventory.
constexpr std::pair<const char *, DocFamily> Origins[] = {
    {"V", DocFamily::Sales}, {"S", DocFamily::Stock}, {"I", DocFamily::Stock}, {"A", DocFamily::Purchases}};

QString codeIn(const TEButtonEdit *edit)
{
    return edit ? edit->text().trimmed() : QString();
}

bool isTicked(const TECheckBox *box)
{
    return box && box->Checked();
}

Form::Item originBox(TextId caption, const QString &name, TECheckBox *&box)
{
    box = new TECheckBox(LoadText(caption));
    box->setChecked(true);
    box->setMinimumHeight(editSize(*box, 1).height());
    return Form::control(box).named(name).wide();
}

} // namespace

DefaultColumns TfrmNDLMvtStock::defaultColumns() const
{
    const Settings settings = ConfigureMoves();
    QStringList shown = {"smDate", "smarID"};
    if (settings.byDepot)
        shown << "\\StockMvmts.smdeID\\Depots.deNom";
    shown << "smNumero"
          << "smpeType"
          << "smQte";
    if (settings.showsStockQuantity)
        shown << "smQteStock";
    shown << "smPU"
          << "smVal"
          << "smStkQteDep"
          << "smPUMPDep"
          << "smStkValDep";
    return {.shown = shown, .order = "smDate;smpeOrdre;smID", .hidden = {"smarID"}};
}

// The header

void TfrmNDLMvtStock::CreateControls()
{
    TfrmNDList::CreateControls();
    const Settings settings = ConfigureMoves();
    TEAction *apply = InitAction(
        ActionList(), {"actApplyFilter", LoadText(ApplyFilter), Picture::Refresh, [this] { Refresh(); }});

    using namespace Form;
    const auto article = [](TextId caption, const QString &name, TEButtonEdit *&edit) {
        constexpr int CodeWidth = 18;
        return lookup({}, RecordType::Article)
            .caption(LoadText(caption))
            .named(name)
            .width(CodeWidth)
            .into(edit);
    };
    addToHeader(
        Row{Group{LoadText(ArticlesHeading), article(Text::From, "articleFrom", articleFrom_),
                  article(Text::To, "articleTo", articleTo_)},
            Group{LoadText(DepotsHeading), make(LoadText(Text::From), depotFrom_),
                  make(LoadText(Text::To), depotTo_)}
                .when(settings.byDepot),
            Group{LoadText(PeriodHeading), make({}, period_).named("period").wide(),
                  Row{make(LoadText(Text::From), from_).named("from"),
                      make(LoadText(Text::To), to_).named("to")}},
            Group{LoadText(OriginHeading),
                  Row{originBox(Sales, "sales", sales_), originBox(Stock, "stock", stock_),
                      settings.withPurchases ? originBox(Purchases, "purchases", purchases_) : Item()},
                  Row{spacer(), button(*apply)}}});

    period_->linkDates(*from_, *to_);
    period_->SelectPeriod(Period::CurrentMonth);
    for (const TEDateEdit *edit : {from_, to_})
        connect(edit, &TEDateEdit::dateChanged, this, &TfrmNDLMvtStock::keepDatesInOrder);
    Grid().OnDblClick = [this] { openDocument(); };
}

void TfrmNDLMvtStock::keepDatesInOrder()
{
    // Those of the period, since the edits are out of order for a moment while it writes them.
    const QDate first = period_->DateFrom(), last = period_->DateTo();
    if (last.isValid() && first > last) {
        from_->SetDate(last);
        to_->SetDate(first);
    }
}

void TfrmNDLMvtStock::SetArticleDu(const QString &code)
{
    articleFrom_->SetText(code);
}

void TfrmNDLMvtStock::SetArticleAu(const QString &code)
{
    articleTo_->SetText(code);
}

QStringList TfrmNDLMvtStock::wantedOrigins() const
{
    QStringList codes;
    for (const auto &[code, family] : Origins) {
        if (isTicked(family == DocFamily::Sales ? sales_ : family == DocFamily::Stock ? stock_ : purchases_))
            codes << code;
    }
    return codes;
}

QStringList TfrmNDLMvtStock::GetPrintParamNames() const
{
    return TfrmNDList::GetPrintParamNames() + QStringList{"DateDu",     "DateAu",     "ArticleDu",
                                                          "ArticleAu",  "DepotDu",    "DepotAu",
                                                          "TypePceVte", "TypePceAch", "TypePceStk"};
}

QVariantList TfrmNDLMvtStock::GetPrintParamValues() const
{
    return TfrmNDList::GetPrintParamValues() +
           QVariantList{toValue(from_->Date()), toValue(to_->Date()), codeIn(articleFrom_),
                        codeIn(articleTo_),     codeIn(depotFrom_),   codeIn(depotTo_),
                        isTicked(sales_),       isTicked(purchases_), isTicked(stock_)};
}

// The rows

void TfrmNDLMvtStock::OpenList()
{
    MarkedConditions conditions(ListTemplate()->Filter(), "FiltreMvtStk");
    conditions.clear();
    conditions.addRange("smarID", codeIn(articleFrom_), codeIn(articleTo_));
    conditions.addRange("smdeID", codeIn(depotFrom_), codeIn(depotTo_));
    conditions.addRange("smDate", from_->Date(), to_->Date());
    conditions.addAnyOf("smpeType", wantedOrigins());
    TfrmNDList::OpenList();
}

void TfrmNDLMvtStock::RowChanged()
{
    TfrmNDList::RowChanged();
    hasMove_ = !valueAs<QString>(currentValue("smarID")).isEmpty();
}

void TfrmNDLMvtStock::WMDataChanged(const WM_DATACHANGED &message)
{
    const int list = Screen::listOf(message.dataType);
    if (list == Screen::SalesDocuments || list == Screen::PurchaseDocuments || list == Screen::StockDocuments)
        refreshWhenSeen();
}

// The way to the document

void TfrmNDLMvtStock::BuildActions()
{
    TfrmNDList::BuildActions();
    AddAction({"actOpenDoc", LoadText(OpenDocument), Picture::Edit, [this] { openDocument(); },
               enabledWhen([this] { return hasMove_; })});
}

bool TfrmNDLMvtStock::KeyDown(QKeyEvent &key)
{
    const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    if (!isEnter || (key.modifiers() & Qt::AltModifier) || !Grid().hasFocus() || Grid().isOnHeading())
        return TfrmNDList::KeyDown(key);
    openDocument();
    return true;
}

void TfrmNDLMvtStock::openDocument()
{
    if (!hasMove_)
        return;
    // A move that has gone since the list was read went with its line, and so has no origin.
    const MoveOrigin move = originOfMove(GetKey());
    const auto *origin =
        std::ranges::find_if(Origins, [&](const auto &known) { return move.side == known.first; });
    if (origin == std::end(Origins) || (origin->second == DocFamily::Purchases && !purchases_))
        showInformation(LoadText(UnknownOrigin));
    else if (DocumentExists(origin->second, move.document))
        openScreen(storedKindOf(origin->second, move.document), {.key = move.document});
}
