#include "printing/designer/DesignPage.h"

#include "controls/edits/ListEdits.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "printing/designer/BandCanvas.h"
#include "printing/designer/ChoiceTree.h"
#include "printing/designer/ColumnEditor.h"
#include "printing/designer/ModelTree.h"
#include "printing/designer/PropertyInspector.h"
#include "printing/designer/ValueDialogs.h"
#include "reports/components/ChartComponents.h"
#include "reports/components/Containers.h"
#include "reports/designer/LayoutEdits.h"
#include "reports/designer/Palette.h"
#include "reports/designer/ViewEdits.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>
#include <QSplitter>
#include <QTabBar>
#include <QTabWidget>

namespace {

TreeChoices paletteChoices()
{
    TreeChoices pages;
    for (const PalettePage &page : palettePages()) {
        pages.push_back({.caption = page.caption, .isOpen = true});
        for (const PaletteEntry &entry : page.entries)
            pages.back().children.push_back({entry.caption, {entry.className}, entry.picture});
    }
    return pages;
}

/// A heading for each table of the view, over all its columns.
TreeChoices furtherColumns(const ReportDataView &view, const ReportDictionary &dictionary)
{
    const QList<ViewTerm> terms = termsOf(view, dictionary);
    TreeChoices tables;
    for (const ViewTable &table : view.Tables) {
        tables.push_back({.caption = Format(tr("Plus de %s"), tableCaption(table))});
        for (const ViewTerm &term : terms)
            if (term.table == table.name() && !fieldShowing(view, term))
                tables.back().children.push_back({term.alias, {view.objectName(), term.table, term.name}});
    }
    return tables;
}

TreeChoices fieldChoices(const ModelEditor &editor)
{
    TreeChoices choices;
    for (const DataSource &source : dataSourcesOf(editor.report())) {
        TreeChoice heading{.caption = source.caption, .isOpen = source.name == editor.report().DataPipeline};
        if (const ReportDataView *view = findView(editor.report(), source.name); view && !isGrouped(*view))
            heading.children = furtherColumns(*view, editor.dictionary());
        for (const PipelineField &field : source.fields)
            heading.children.push_back({field.shownName(), {source.name, {}, field.Name}});
        choices.push_back(heading);
    }
    return choices;
}

/// Those that all selected objects have, and that can be the same for several.
QList<DesignProperty> sharedProperties(const QList<ReportObject *> &objects)
{
    using enum DesignProperty::Kind;
    QList<DesignProperty> shared = designProperties(*objects.first()->metaObject());
    QSet<const QMetaObject *> classes;
    for (const ReportObject *object : objects.mid(1))
        classes << object->metaObject();
    for (const QMetaObject *meta : std::as_const(classes))
        shared.removeIf([others = designProperties(*meta)](const DesignProperty &property) {
            return !others.contains(property) ||
                   QList{Name, Series, Columns, Handler}.contains(property.kind);
        });
    return shared;
}

} // namespace

DesignPage::DesignPage(ModelEditor &editor)
    : DesignerPage(editor), canvas_(new BandCanvas(editor)), tree_(new ModelTree(editor)),
      actions_(new TEActionList(canvas_))
{
    canvas_->setObjectName("canvas");
    tree_->setObjectName("objects");
    createEditCommands();
    createBandCommands();
    createArrangeCommands();

    QBoxLayout &column = plainColumn(*this);
    createToolRow(addToolRow(column));
    column.addWidget(makeSplitter("designSplitter", Qt::Horizontal,
                                  {{createSources(), 28}, {createCentre(), 70}, {createProperties(), 42}}, 1),
                     1);
    setFocusProxy(canvas_);

    canvas_->OnOpen = [this] { openSelection(); };
    for (QWidget *view : QWidgetList{canvas_, tree_}) {
        view->setContextMenuPolicy(Qt::CustomContextMenu);
        connect(view, &QWidget::customContextMenuRequested, this,
                guardedSlot([this, view](QPoint at) { showContextMenu(view->mapToGlobal(at)); }));
    }
}

void DesignPage::createToolRow(QBoxLayout &row)
{
    addToolButtons(row, commands({"actCut", "actCopy", "actPaste", "actDelete"}));
    addToolButtons(row, arrangeCommands_);
    addToolButtons(row, commands({"actAddGroup", "actPageSetup"}), true);
    row.addStretch();

    grid_ = new QCheckBox(tr("Quadrillage"));
    grid_->setObjectName("grid");
    grid_->setChecked(canvas_->hasGrid());
    connect(grid_, &QCheckBox::toggled, canvas_, &BandCanvas::setGrid);
    row.addWidget(grid_);
    row.addSpacing(Form::margin(*this));

    zoom_ = new TEImageEdit;
    zoom_->setObjectName("zoom");
    zoom_->setToolTip(tr("Zoom"));
    zoom_->AddIntItem(BandCanvas::PageWidth, tr("Largeur de page"));
    for (int level : BandCanvas::zoomLevels())
        zoom_->AddIntItem(level, QString::number(level) + " %");
    zoom_->setMinimumWidth(fontMetrics().horizontalAdvance(zoom_->itemText(0)) + 3 * fontMetrics().height());
    zoom_->SetValueInt(canvas_->zoom());
    connect(zoom_, &TEImageEdit::valueChanged, this, [this] { canvas_->setZoom(zoom_->ValueInt()); });
    canvas_->OnZoom = [this] { zoom_->SetValueInt(canvas_->zoom()); };
    row.addWidget(zoom_);
}

void DesignPage::setGrid(bool shown)
{
    grid_->setChecked(shown);
}

QWidget *DesignPage::createSources()
{
    fields_ = new ChoiceTree("fields");
    auto *palette = new ChoiceTree("palette");
    palette->setChoices(paletteChoices());
    palette->OnClick = [this](const QStringList &choice) {
        canvas_->setTool(choice.first());
        canvas_->setFocus();
    };
    for (ChoiceTree *source : {fields_, palette}) {
        source->tree().setDragDropMode(QAbstractItemView::DragOnly);
        source->OnChoose = [this](const QStringList &choice) {
            if (ReportObject *holder = currentHolder(editor))
                canvas_->place(choice, *holder, {0, contentHeight(*holder)});
        };
    }
    auto *tabs = new QTabWidget;
    tabs->setDocumentMode(true);
    tabs->addTab(palette, tr("Composants"));
    tabs->addTab(fields_, tr("Champs"));
    return tabs;
}

QWidget *DesignPage::createCentre()
{
    scopes_ = new QTabBar;
    scopes_->setObjectName("scopes");
    scopes_->setShape(QTabBar::RoundedSouth);
    scopes_->setExpanding(false);
    scopes_->setAutoHide(true);
    connect(scopes_, &QTabBar::currentChanged, this, guardedSlot([this](int tab) {
                editor.select({editor.objectAt(scopes_->tabData(tab).value<ObjectPath>())});
            }));
    auto *centre = new QWidget;
    QBoxLayout &column = plainColumn(*centre);
    column.addWidget(canvas_, 1);
    column.addWidget(scopes_);
    return centre;
}

QWidget *DesignPage::createProperties()
{
    inspector_ = new PropertyInspector;
    inspector_->setObjectName("inspector");
    inspector_->OnRead = [this](const DesignProperty &property) {
        return readProperty(editor.current(), property.path);
    };
    inspector_->OnWrite = [this](const DesignProperty &property, const QVariant &value) {
        setSelectionProperty(editor, property.path, value);
    };
    inspector_->OnChoices = [this](const DesignProperty &property) {
        return choicesFor(property, editor.current(),
                          valueAs<QString>(editor.current().property("DataPipeline")));
    };
    inspector_->OnOpen = [this](const DesignProperty &property) { openProperty(property); };

    heading_ = new QLabel;
    heading_->setObjectName("selection");
    heading_->setTextFormat(Qt::PlainText);
    heading_->setMargin(Form::spacing(*this) / 2);
    heading_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    auto *lower = new QWidget;
    QBoxLayout &column = plainColumn(*lower);
    column.addWidget(heading_);
    column.addWidget(inspector_, 1);
    return makeSplitter("propertySplitter", Qt::Vertical, {{tree_, 24}, {lower, 50}}, 1);
}

void DesignPage::refresh()
{
    canvas_->refresh();
    tree_->refresh();
    fields_->setChoices(fieldChoices(editor));
    showScopes();
    showProperties();
}

void DesignPage::showScopes()
{
    const QSignalBlocker quietly(scopes_);
    const QList<BandedReport *> reports = allReportsOf(editor.report());
    while (scopes_->count() > reports.size())
        scopes_->removeTab(0);
    while (scopes_->count() < reports.size())
        scopes_->addTab({});
    for (int i = 0; i < reports.size(); ++i) {
        scopes_->setTabText(i, nameForUser(*reports[i]));
        scopes_->setTabData(i, QVariant::fromValue(pathOf(*reports[i])));
    }
    scopes_->setCurrentIndex(int(reports.indexOf(&editor.scope())));
}

void DesignPage::showProperties()
{
    const QList<ReportObject *> objects = editor.selection();
    heading_->setText(objects.size() > 1 ? Format(tr("%d objets sélectionnés"), objects.size())
                                         : kindForUser(*objects.first()));
    inspector_->showProperties(sharedProperties(objects), QVariant::fromValue(pathOf(editor.current())));
}

void DesignPage::openProperty(const DesignProperty &property)
{
    ReportObject &object = editor.current();
    std::optional<QVariant> value;
    switch (property.kind) {
    case DesignProperty::Name: return askToRename(editor, object);
    case DesignProperty::Handler: return OnEditCode(property.path);
    case DesignProperty::Columns: ::create<TfrmTableau>(editor)->ShowModal(); return;
    case DesignProperty::Series: value = askSeries(static_cast<TEpChart &>(object)); break;
    default: value = askValue(property, readProperty(object, property.path));
    }
    if (value)
        setSelectionProperty(editor, property.path, *value);
}

/// Goes to what the selected component is mostly about.
void DesignPage::openSelection()
{
    ReportObject &object = editor.current();
    if (auto *subReport = qobject_cast<TEpSubReport *>(&object))
        return editor.select({&subReport->Report()});
    // A text that was typed there would be overwritten by the script.
    if (valueAs<QString>(object.property("OnPrint")).contains("this.Text"))
        return OnEditCode("OnPrint");
    const QList<DesignProperty> properties = sharedProperties(editor.selection());
    for (const char *path :
         {"DataField", "OnCalc", "Caption", "Text", "Rtf", "Picture", "Series", "Groups", "Data", "Shows"}) {
        const auto property = std::ranges::find(properties, QString(path), &DesignProperty::path);
        if (property == properties.end())
            continue;
        if (property->kind != DesignProperty::ByType && property->kind != DesignProperty::Field)
            return openProperty(*property);
        inspector_->setCurrentItem(inspector_->RowByName(path));
        return inspector_->setFocus();
    }
}
