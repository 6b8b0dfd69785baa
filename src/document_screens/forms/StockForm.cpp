#include "document_screens/forms/StockForm.h"

#include "document_screens/SharedTexts.h"
#include "document_screens/forms/DocumentControls.h"
#include "documents/base/Document.h"
#include "foundation/installation/PictureLibrary.h"
#include "screens/windows/RelatedScreens.h"

using namespace Form;

namespace {

constexpr int NotesHelp = 1507;

} // namespace

void TfrmNDFPceStk::BuildActions()
{
    TfrmNDFPce::BuildActions();
    const auto showMoves = [this] {
        const TVyNodePce *line = lines().FocusedNode();
        const bool onArticle = line && line->ItemType() == TVyNodePce::ArticleItem;
        showStockMoves(*this, onArticle ? line->GetAsString(document().pl().arID) : QString());
    };
    AddAction({"actStockMvt", LoadText(Text::StockMoves), Picture::MouvementStock, showMoves},
              {.group = TNavigatorFormAction::SideBarOnly});
}

void TfrmNDFPceStk::CreateControls()
{
    TfrmNDFPce::CreateControls();
    AddNotesPage("seNotes", NotesHelp);
    keepDisabledTextReadable(*this);
}

Item TfrmNDFPceStk::declareHeader()
{
    const HeaderItems ve(document());
    return Stack{Row{ve("veNumero").caption(tr("Numéro")).width(14), ve.documentDate(), ve.attachedFile()}};
}

void TfrmNDFPceStk::SetStandardColumns()
{
    const LineColumns &pl = document().pl();
    QList<ShownWidth> shown{{pl.arID, 80}, {pl.LibCom, 320}, {pl.Qte, 80}, {pl.Unite, 80}};
    if (document().kind().is(DocRole::StockEntry))
        shown << ShownWidth{pl.PA, 80} << ShownWidth{pl.MontHT, 80};
    showColumns(shown);
    for (TreeColumn *column : lines().columns())
        column->DisableCustomizing = std::ranges::count(shown, column, &ShownWidth::column) == 0;
    RowListOptions options = lines().Options();
    options.HeaderMinRowCount = 2;
    lines().SetOptions(options);
}

void TfrmNDFPceStk::NotifyDataChanged()
{
    TfrmNDFPce::NotifyDataChanged();
    if (GetFormId() != DocType::StockEntry)
        SendMessageToAllForms(WM_DATACHANGED{Handle(), DocType::StockEntry});
}
