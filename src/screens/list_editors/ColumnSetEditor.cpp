#include "screens/list_editors/ColumnSetEditor.h"

#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "foundation/dictionary/DictionaryColumns.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/lists/DefinitionRules.h"
#include "foundation/lists/PathColumns.h"
#include "platform/Translation.h"
#include "screens/lists/ListWindow.h"
#include "screens/windows/ScreenRegistry.h"
#include "widgets/HelpContext.h"

#include <QScopedValueRollback>

#include <span>

namespace {

constexpr TextId NewName{1113};
constexpr TextId NamePrompt{1114};
constexpr TextId BadGroupIndexes{1115};
constexpr TextId NoColumn{1116};

// Each in the order of its enumeration.
constexpr TextId Summaries[] = {TextId{1104}, TextId{1105}, TextId{1106},
                                TextId{1107}, TextId{1108}, TextId{1109}};
constexpr TextId Orders[] = {TextId{1110}, TextId{1111}, TextId{1112}};
constexpr TextId FixedSides[] = {TextId{1117}, TextId{1118}, TextId{1119}};

constexpr int OptionsHelp = 26;
constexpr int SpinWidth = 6;
constexpr int ListWidth = 14;

bool offers(Feature feature)
{
    return GetAppVars().Features.testFlag(feature);
}

/// The control is made in any case, so that the code around it needn't ask.
Form::Item shownWith(Feature feature, const Form::Item &item)
{
    return offers(feature) ? item : item.with([](QWidget &control) { control.hide(); });
}

void fill(TEImageEdit &edit, std::span<const TextId> captions)
{
    for (const TextId caption : captions)
        edit.AddIntItem(edit.count(), LoadText(caption));
}

/// Asks a window of that list, which is made for the purpose when none is open.
void defineStandardColumns(int listId, TListTemplate &columnSet)
{
    for (ScreenWindow *window : openScreenWindows()) {
        if (auto *list = dynamic_cast<TfrmNDList *>(window); list && list->GetFormId() == listId)
            return list->DefineDefaultTemplate(columnSet);
    }
    const NavigatorClass *type = FindNavigatorClass(listId);
    const std::unique_ptr<TfrmNavigator> window = type ? type->create() : nullptr;
    if (auto *list = dynamic_cast<TfrmNDList *>(window.get())) {
        list->CreateEx(nullValue(), -1, -1);
        list->DefineDefaultTemplate(columnSet);
    }
}

} // namespace

TfrmDPropColumn::TfrmDPropColumn(const DefinitionRequest &request)
    : FieldPicker(DefinitionKind::Columns, request, {::tr("Paramétrage des colonnes"), NewName, NamePrompt}),
      columnSet_(request.masterTable)
{
}

void TfrmDPropColumn::CreateControls()
{
    using namespace Form;
    TEAction &standard = addCommand(
        "actColStd", tr("Standard"), Picture::Refresh, [this] { takeStandardColumns(); },
        [this] { return request_.listId > 0; });
    TEPageControl *pages = nullptr;
    addContent(Tabs{Page{tr("Colonnes"), declarePicker({&standard}), declareProperties()}.help(HelpContext),
                    declareOptions()}
                   .named("PageControl")
                   .into(pages));
    pages->setTabVisible(1, offers(Feature::ListDisplayOptions));
    pages->OnChange = [this, pages](QObject *) { setHelpContext(*this, helpContextOf(pages->ActivePage())); };
    addValidateCancel();
    connectProperties();

    load([this](const QString &fileName) { loadDefinition(columnSet_, fileName); });
    addHiddenKeyColumns(columnSet_);
    refill();
    showOptions();
}

Form::Item TfrmDPropColumn::declareProperties()
{
    using namespace Form;
    using enum Feature;
    return Group{
        tr("Propriétés"),
        Row{make(tr("Largeur"), sedPropWidth).width(SpinWidth).named("sedPropWidth"),
            shownWith(ColumnSummaries,
                      make(tr("Calcul"), cboPropSummary).width(ListWidth).named("cboPropSummary")),
            shownWith(FixedColumns, make(tr("Fixée"), cboPropFixed).width(ListWidth).named("cboPropFixed"))},
        Row{shownWith(ColumnGroups,
                      make(tr("Groupe"), sedPropGroupIndex).width(SpinWidth).named("sedPropGroupIndex")),
            shownWith(ColumnOrder, make(tr("Tri"), cboPropOrder).width(ListWidth).named("cboPropOrder"))},
        Row{make(tr("Italique"), chkPropItalic).named("chkPropItalic"),
            make(tr("Gras"), chkPropBold).named("chkPropBold"),
            shownWith(PreviewColumn, make(tr("Aperçu"), chkPropPreview).named("chkPropPreview"))}}
        .into(grpProperty);
}

Form::Item TfrmDPropColumn::declareOptions()
{
    using namespace Form;
    return Page{
        tr("Options"),
        make(tr("Nombre de lignes de l'aperçu"), sedOptPreviewLines)
            .width(SpinWidth)
            .named("sedOptPreviewLines"),
        make(tr("Hauteur d'une ligne"), sedOptDefaultRowHeight)
            .width(SpinWidth)
            .named("sedOptDefaultRowHeight"),
        make(tr("Afficher les calculs en pied"), chkOptShowSummaryFooter).named("chkOptShowSummaryFooter"),
        make(tr("Afficher les calculs dans les groupes"), chkOptShowRowFooter).named("chkOptShowRowFooter")}
        .help(OptionsHelp)
        .with([this](QWidget &page) { page.setEnabled(!isReadOnly()); });
}

void TfrmDPropColumn::connectProperties()
{
    fill(*cboPropSummary, Summaries);
    fill(*cboPropOrder, Orders);
    fill(*cboPropFixed, FixedSides);
    sedPropGroupIndex->setRange(0, 5);
    sedOptPreviewLines->setRange(1, 10);
    sedOptDefaultRowHeight->setRange(18, 100);
    // A width beyond the column's limit is taken as that limit, where the edit would refuse it.
    sedPropWidth->setMinimum(0);
    sedPropWidth->OnExit = [this](QObject *) { showProperties(); };

    const auto writing = [this](std::function<void(TListColumn &)> write) {
        return [this, write = std::move(write)](QObject *) {
            if (TListColumn *column = columnSet_.Columns().Find(currentPath()); column && !showing_)
                write(*column);
        };
    };
    using Column = TListColumn &;
    sedPropWidth->OnChange = writing([this](Column c) { c.SetWidth(sedPropWidth->value()); });
    sedPropGroupIndex->OnChange = writing([this](Column c) { c.SetGroupIndex(sedPropGroupIndex->value()); });
    cboPropSummary->OnChange =
        writing([this](Column c) { c.SetSummaryType(TListSummaryType(cboPropSummary->ValueInt())); });
    cboPropOrder->OnChange =
        writing([this](Column c) { c.SetOrder(TOrderSortOrder(cboPropOrder->ValueInt())); });
    cboPropFixed->OnChange =
        writing([this](Column c) { c.SetFixed(TListFixedType(cboPropFixed->ValueInt())); });
    chkPropItalic->OnChange = writing([this](Column c) { c.SetItalic(chkPropItalic->Checked()); });
    chkPropBold->OnChange = writing([this](Column c) { c.SetBold(chkPropBold->Checked()); });
    chkPropPreview->OnChange = writing([this](Column c) { c.SetPreview(chkPropPreview->Checked()); });
}

void TfrmDPropColumn::showProperties()
{
    const QScopedValueRollback showing(showing_, true);
    const TListColumn *current = columnSet_.Columns().Find(currentPath());
    const TListColumn plain;
    const TListColumn &column = current ? *current : plain;
    sedPropWidth->SetValue(column.Width());
    sedPropGroupIndex->SetValue(column.GroupIndex());
    cboPropSummary->SetValueInt(column.SummaryType());
    cboPropOrder->SetValueInt(column.Order());
    cboPropFixed->SetValueInt(column.Fixed());
    chkPropItalic->SetValue(column.Italic());
    chkPropBold->SetValue(column.Bold());
    chkPropPreview->SetValue(column.Preview());

    grpProperty->setEnabled(current && !isReadOnly());
    if (const TroDicoColumn *declared = current ? findPathColumn(current->Name()) : nullptr) {
        cboPropSummary->setEnabled(valueKindOf(*declared) == ValueKind::Number);
        cboPropOrder->setEnabled(valueKindOf(*declared) != ValueKind::Memo && !declared->TypeRtf());
    }
}

void TfrmDPropColumn::showOptions()
{
    sedOptPreviewLines->SetValue(columnSet_.PreviewLines());
    sedOptDefaultRowHeight->SetValue(columnSet_.DefaultRowHeight());
    chkOptShowSummaryFooter->SetValue(columnSet_.ShowSummaryFooter());
    chkOptShowRowFooter->SetValue(columnSet_.ShowRowFooter());
}

QStringList TfrmDPropColumn::pickedPaths()
{
    QStringList paths;
    for (const TListColumn *column : columnSet_.Columns()) {
        if (column->Visible())
            paths << column->Name();
    }
    return paths;
}

void TfrmDPropColumn::addField(const QString &path)
{
    showColumn(columnSet_, path);
}

void TfrmDPropColumn::removeField(const QString &path)
{
    dropColumn(columnSet_, path);
}

void TfrmDPropColumn::removeAllFields()
{
    columnSet_.Clear();
    columnSet_.SetUserQuery(false);
    addHiddenKeyColumns(columnSet_);
    showOptions();
}

bool TfrmDPropColumn::isGreyed(const QString &path) const
{
    const TListColumn *column = columnSet_.FindColumn(path);
    return column && isMasterKey(*column);
}

void TfrmDPropColumn::takeStandardColumns()
{
    TListTemplate standard(request_.masterTable);
    defineStandardColumns(request_.listId, standard);
    addHiddenKeyColumns(standard);
    columnSet_.Assign(standard);
    refill();
    showOptions();
}

bool TfrmDPropColumn::CanAccept()
{
    if (pickedPaths().isEmpty())
        throw Error(LoadText(NoColumn));
    if (!hasValidGroupIndexes(columnSet_))
        throw Error(LoadText(BadGroupIndexes));
    columnSet_.SetPreviewLines(sedOptPreviewLines->value());
    columnSet_.SetDefaultRowHeight(sedOptDefaultRowHeight->value());
    columnSet_.SetShowSummaryFooter(chkOptShowSummaryFooter->Checked());
    columnSet_.SetShowRowFooter(chkOptShowRowFooter->Checked());
    columnSet_.SetListType(request_.listId);
    columnSet_.SetSystem(false);
    return save([this](const QString &fileName) { columnSet_.SaveToFile(fileName); });
}

TModalResult EditColumnSet(const DefinitionRequest &request)
{
    return create<TfrmDPropColumn>(request)->ShowModal();
}
