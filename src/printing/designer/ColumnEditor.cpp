#include "printing/designer/ColumnEditor.h"

#include "controls/grids/InspectorRows.h"
#include "controls/panels/PlainControls.h"
#include "foundation/installation/PictureLibrary.h"
#include "printing/designer/DesignerPage.h"
#include "reports/components/RuledTable.h"

#include <QBoxLayout>
#include <QListWidget>

namespace {

constexpr TextId Properties{1204};
constexpr TextId WidthCaption{1205};
constexpr TextId TransparentCaption{1206};
constexpr TextId ColourCaption{1207};
constexpr TextId DeleteColumn{1208};
constexpr TextId AddColumn{1209};
constexpr TextId Done{1210};
constexpr TextId ColumnName{1211};

constexpr int Millimetre = 1000;

} // namespace

void TfrmTableau::CreateControls()
{
    list_ = new QListWidget;
    list_->setObjectName("columns");
    createInspector();
    using namespace Form;
    addContent(Row{Group{GetCaption(), control(list_).wide().grow(), control(createListButtons()).wide()},
                   Group{LoadText(Properties), control(inspector_).wide().grow()}});
    btnOk = addButton(LoadText(Done), [this] { accept(); });
    btnOk->setObjectName("btnOk");
    btnOk->setDefault(true);
    connect(list_, &QListWidget::currentRowChanged, this, guardedSlot([this] { showColumn(); }));
    fillList(0);
}

QWidget *TfrmTableau::createListButtons()
{
    const auto add = [this](const char *name, const QString &caption, int picture,
                            std::function<void(int)> work, std::function<bool(int)> offered) {
        return InitAction(ActionList(),
                          {name, caption, picture, [this, work] { work(list_->currentRow()); },
                           enabledWhen([this, offered] { return offered(list_->currentRow()); })});
    };
    const auto append = [this](int) {
        change([](TEpColumns &all) { all.append(TEpColumn()); });
        fillList(list_->count());
    };
    const auto remove = [this](int row) {
        change([row](TEpColumns &all) { all.removeAt(row); });
        fillList(0);
    };
    const auto moveBy = [this](int step) {
        return [this, step](int row) {
            change([=](TEpColumns &all) { all.move(row, row + step); });
            fillList(row + step);
        };
    };
    auto *buttons = new QWidget;
    QBoxLayout &row = addToolRow(plainColumn(*buttons));
    addToolButtons(
        row,
        {add("actAdd", LoadText(AddColumn), Picture::Append, append, [](int) { return true; }),
         add("actRemove", LoadText(DeleteColumn), Picture::Delete, remove, [](int at) { return at >= 0; })},
        true);
    addToolButtons(row,
                   {add("actUp", tr("Monter"), Picture::ArrowUp, moveBy(-1), [](int at) { return at > 0; }),
                    add("actDown", tr("Descendre"), Picture::ArrowDown, moveBy(1),
                        [this](int at) { return at >= 0 && at + 1 < list_->count(); })});
    return buttons;
}

void TfrmTableau::createInspector()
{
    inspector_ = new TEdxInspector;
    inspector_->setObjectName("columnInspector");
    inspector_->setMinimumWidth(fontMetrics().averageCharWidth() * 34);
    width_ = &inspector_->addRow<InspectorNumberRow>("Width", LoadText(WidthCaption));
    width_->Format = {.displayFormat = "#,0 \"mm\"", .decimals = 0, .minValue = 0, .maxValue = 300};
    transparent_ =
        &inspector_->addRow<TEdxInspectorTextCheckRow>("Transparent", LoadText(TransparentCaption));
    colour_ = &inspector_->addRow<TInspectorColorRow>("BackColor", LoadText(ColourCaption));
    inspector_->OnEdited = [this](InspectorRow &row) { takeColumn(row); };
}

TEpColumns TfrmTableau::columns() const
{
    return static_cast<TEpTableau &>(editor_.current()).Groups.value(0).Columns;
}

void TfrmTableau::change(const std::function<void(TEpColumns &)> &work)
{
    const auto edit = [&] {
        TEpGroups &groups = static_cast<TEpTableau &>(editor_.current()).Groups;
        if (groups.isEmpty())
            groups.append(TEpGroup());
        work(groups.first().Columns);
    };
    editor_.edit(GetCaption(), edit, "columns");
}

void TfrmTableau::fillList(int current)
{
    list_->clear();
    for (qsizetype i = 0; i < columns().size(); ++i)
        list_->addItem(LoadText(ColumnName) + ' ' + QString::number(i + 1));
    list_->setCurrentRow(current);
    inspector_->SetReadOnly(list_->count() == 0);
    showColumn();
}

void TfrmTableau::showColumn()
{
    const TEpColumn column = columns().value(list_->currentRow());
    const int wholeMillimetres = column.Width / Millimetre;
    width_->SetValue(wholeMillimetres);
    transparent_->SetChecked(column.Transparent);
    colour_->SetColor(column.AppStyle.BackColor);
}

void TfrmTableau::takeColumn(const InspectorRow &edited)
{
    change([&](TEpColumns &all) {
        TEpColumn &column = all[list_->currentRow()];
        if (&edited == width_)
            column.Width = qRound(width_->Value()) * Millimetre;
        column.Transparent = transparent_->Checked();
        column.AppStyle.BackColor = colour_->Color();
    });
}
