#include "printing/designer/DataPage.h"

#include "controls/edits/ListEdits.h"
#include "platform/Translation.h"
#include "printing/designer/ItemList.h"
#include "printing/designer/ViewDialogs.h"
#include "reports/designer/References.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>
#include <QSplitter>
#include <QTabWidget>

namespace {

QWidget *partPage(const QString &explanation, ItemList &list, const Form::Item &above = {},
                  const Form::Item &below = {})
{
    return Form::build(
        Form::Page{QString(), Form::note(explanation), above, Form::control(&list).wide().grow(), below});
}

QList<QStringList> tableRows(const ReportDataView &view, const ReportDictionary &dictionary,
                             const QList<ViewTerm> &terms)
{
    QList<QStringList> rows;
    for (const ViewTable &table : view.Tables) {
        QStringList conditions{joinCaption(table, view, dictionary), shownExpression(table.Condition, terms)};
        conditions.removeAll(QString());
        const QString unmatched = table.Required ? tr("Elles sont écartées") : tr("Elles restent");
        rows << QStringList{tableCaption(table), conditions.join("; "),
                            rows.isEmpty() ? QString() : unmatched};
    }
    return rows;
}

QList<QStringList> fieldRows(const ReportDataView &view, const QList<ViewTerm> &terms)
{
    QList<QStringList> rows;
    for (const ViewField &field : view.Fields)
        rows << QStringList{field.shownName(),
                            field.Expression.isEmpty()
                                ? findTerm(terms, view, field.Table, field.FieldName).caption
                                : "= " + shownExpression(field.Expression, terms)};
    return rows;
}

QList<QStringList> criterionRows(const ReportDataView &view, const QList<ViewTerm> &terms)
{
    QList<QStringList> rows;
    int depth = 0;
    bool afterCondition = false;
    for (const ViewCriterion &criterion : view.Criteria) {
        const ViewCriterion::Test test = criterion.Operator;
        depth = std::max(depth - (test == ViewCriterion::End), 0);
        const bool continues = afterCondition && test != ViewCriterion::Or && test != ViewCriterion::End;
        const QString lead = QString(4 * depth, ' ') + (continues ? tr("et aussi") + ' ' : QString());
        const QStringList values{shownValue(criterion.Value), shownValue(criterion.Value2)};
        if (test >= ViewCriterion::Or)
            rows << QStringList{lead + testCaption(test)};
        else
            rows << QStringList{lead + findTerm(terms, view, criterion.Table, criterion.FieldName).caption,
                                testCaption(test), values.first(valueCount(test)).join(" … ")};
        depth += test == ViewCriterion::Begin;
        afterCondition = test != ViewCriterion::Or && test != ViewCriterion::Begin;
    }
    return rows;
}

QList<QStringList> orderRows(const ReportDataView &view, const QList<ViewTerm> &terms)
{
    QList<QStringList> rows;
    for (const ViewOrder &order : view.Order)
        rows << QStringList{findTerm(terms, view, order.Table, order.FieldName).caption,
                            order.Descending ? tr("Du plus grand au plus petit")
                                             : tr("Du plus petit au plus grand")};
    return rows;
}

} // namespace

DataPage::DataPage(ModelEditor &editor) : DesignerPage(editor)
{
    createViewList();
    parts_ = new QTabWidget;
    parts_->setObjectName("viewParts");
    parts_->addTab(createTables(), tr("Tables"));
    parts_->addTab(createFields(), tr("Champs"));
    parts_->addTab(createCriteria(), tr("Critères"));
    parts_->addTab(createOrder(), tr("Ordre des lignes"));
    parts_->addTab(createLink(), tr("Lien"));
    auto *right = new QWidget;
    QBoxLayout &column = plainColumn(*right);
    column.addWidget(parts_, 1);
    column.addWidget(fault_ = makeFaultLabel("viewFault"));

    QBoxLayout &page = plainColumn(*this);
    page.setContentsMargins(QMargins() + Form::spacing(*this));
    page.addWidget(makeSplitter("dataSplitter", Qt::Horizontal, {{views_, 34}, {right, 100}}, 1));
    setFocusProxy(views_);
}

void DataPage::showView(const ReportDataView &view)
{
    views_->setCurrentRow(editor.report().dataViews().indexOf(&view));
}

ReportDataView *DataPage::currentView() const
{
    return editor.report().dataViews().value(views_->currentRow());
}

ReportDataView &DataPage::view() const
{
    CHECK_INVARIANT(currentView());
    return *currentView();
}

void DataPage::change(const std::function<void(ReportDataView &)> &work)
{
    editView(editor, view(), [&] { work(view()); });
}

template <class Item>
void DataPage::insertAfterCurrent(ItemList &list, QList<Item> ReportDataView::*items, const Item &item)
{
    const int row = list.currentRow() + 1;
    change([&](ReportDataView &edited) { (edited.*items).insert(row, item); });
    list.setCurrentRow(row);
}

template <class Item>
void DataPage::addItemCommands(ItemList &list, QList<Item> ReportDataView::*items,
                               std::function<std::optional<Item>(const Item &)> ask)
{
    list.addAppend("actAdd", tr("Ajouter") + "…", [=, this, &list] {
        if (const std::optional<Item> item = ask({}))
            insertAfterCurrent(list, items, *item);
    });
    list.addChange(tr("Modifier") + "…", [=, this](int row) {
        if (const std::optional<Item> item = ask((view().*items).at(row)))
            change([&](ReportDataView &edited) { (edited.*items)[row] = *item; });
    });
    list.addRemove(
        [=, this](int row) { change([&](ReportDataView &edited) { (edited.*items).removeAt(row); }); });
    list.addMoves([=, this](int from, int to) {
        change([&](ReportDataView &edited) { (edited.*items).move(from, to); });
    });
}

QCheckBox *DataPage::createSwitch(const char *name, const QString &caption, bool ReportDataView::*setting)
{
    auto *box = new QCheckBox(caption);
    box->setObjectName(name);
    connect(box, &QCheckBox::clicked, this, guardedSlot([this, setting](bool checked) {
                change([&](ReportDataView &edited) { edited.*setting = checked; });
            }));
    return box;
}

void DataPage::createViewList()
{
    views_ = new ItemList("views", {tr("Sources de données")}, Qt::BottomEdge);
    views_->OnSelect = [this] { refresh(); };
    views_->addAppend("actAdd", tr("Ajouter une source de données") + "…", [this] {
        if (const std::optional<QString> table = askTable(dictionary())) {
            showView(addView(editor, *table));
            parts_->setCurrentIndex(1);
            addColumns();
        }
    });
    views_->addChange(tr("Changer le nom") + "…", [this](int) { askToRename(editor, view()); });
    views_->addRemove([this](int) {
        if (mayDelete(nameForUser(view()), usesOf(editor.report(), {&view()})))
            removeView(editor, view());
    });
}

QWidget *DataPage::createTables()
{
    tables_ = new ItemList("viewTables", {tr("Table"), tr("Lien"), tr("Lignes sans correspondance")});
    tables_->addAppend("actAdd", tr("Ajouter") + "…", [this] {
        if (const std::optional<ViewTable> table = askJoin(view(), dictionary())) {
            change([&](ReportDataView &edited) { joinTable(edited, *table, dictionary()); });
            tables_->setCurrentRow(view().Tables.size() - 1);
        }
    });
    tables_->addChange(tr("Modifier") + "…", [this](int row) {
        if (row == 0)
            throw Error(tr("La première table n'est liée à aucune autre."));
        if (const std::optional<ViewTable> table = askJoin(view(), dictionary(), row))
            change([&](ReportDataView &edited) {
                ViewTable &stored = edited.Tables[row];
                std::tie(stored.Fields, stored.JoinTable, stored.JoinFields, stored.Required) =
                    std::tie(table->Fields, table->JoinTable, table->JoinFields, table->Required);
            });
    });
    tables_->addRemove([this](int row) {
        if (mayDelete(tableCaption(view().Tables.at(row)), usesOfTable(view(), row, dictionary())))
            change([&](ReportDataView &edited) { removeTable(edited, row, dictionary()); });
    });
    return partPage(tr("La première table donne les lignes ; les autres y ajoutent leurs champs."), *tables_);
}

QWidget *DataPage::createFields()
{
    fields_ = new ItemList("viewFields", {tr("Champ"), tr("Vient de")});
    fields_->addAppend("actAdd", tr("Ajouter des champs") + "…", [this] { addColumns(); });
    fields_->addAppend("actCalculate", tr("Champ calculé") + "…", [this] {
        if (const std::optional<ViewField> field = askCalculatedField(view(), dictionary(), {})) {
            change([&](ReportDataView &edited) { storeField(edited, *field); });
            fields_->setCurrentRow(view().Fields.size() - 1);
        }
    });
    fields_->addChange(tr("Modifier") + "…", [this](int row) { changeField(row); });
    fields_->addRemove([this](int row) {
        const ViewField field = view().Fields.at(row);
        if (mayDelete(field.shownName(), usesOfField(view(), field)))
            change([&](ReportDataView &edited) { edited.Fields.removeAt(row); });
    });

    grouped_ =
        createSwitch("grouped", tr("Grouper : les lignes égales dans tous ces champs n'en font qu'une"),
                     &ReportDataView::Grouped);
    return partPage(tr("Les champs que le modèle peut imprimer."), *fields_, {},
                    Form::control(grouped_).wide());
}

void DataPage::addColumns()
{
    const QList<ViewTerm> columns = askColumns(view(), dictionary());
    if (columns.isEmpty())
        return;
    change([&](ReportDataView &edited) {
        for (const ViewTerm &column : columns)
            includeColumn(edited, column);
    });
    fields_->setCurrentRow(view().Fields.size() - 1);
}

void DataPage::changeField(int row)
{
    const ViewField former = view().Fields.at(row);
    const std::optional<ViewField> field = former.Expression.isEmpty()
                                               ? askColumnField(former)
                                               : askCalculatedField(view(), dictionary(), former);
    if (field)
        change([&](ReportDataView &edited) { storeField(edited, *field, row); });
}

QWidget *DataPage::createCriteria()
{
    criteria_ = new ItemList("viewCriteria", {tr("Champ"), tr("Condition"), tr("Valeur")});
    addItemCommands<ViewCriterion>(
        *criteria_, &ReportDataView::Criteria, [this](const ViewCriterion &criterion) {
            return criterion.Operator < ViewCriterion::Or ? askCriterion(view(), dictionary(), criterion)
                                                          : std::nullopt;
        });
    const auto addSign = [this](const char *name, const QString &caption, ViewCriterion::Test sign) {
        criteria_->addAppend(name, caption, [this, sign] {
            insertAfterCurrent(*criteria_, &ReportDataView::Criteria, {.Operator = sign});
        });
    };
    addSign("actOr", tr("« Ou bien »"), ViewCriterion::Or);
    addSign("actBegin", tr("Ouvrir une parenthèse"), ViewCriterion::Begin);
    addSign("actEnd", tr("Fermer la parenthèse"), ViewCriterion::End);
    return partPage(tr("Seules s'impriment les lignes qui remplissent tous les critères, sauf s'il y a « ou "
                       "bien » entre deux."),
                    *criteria_);
}

QWidget *DataPage::createOrder()
{
    order_ = new ItemList("viewOrder", {tr("Champ"), tr("Ordre des lignes")});
    addItemCommands<ViewOrder>(*order_, &ReportDataView::Order, [this](const ViewOrder &order) {
        return askOrder(view(), dictionary(), order);
    });
    fixedOrder_ = createSwitch("fixedOrder", tr("Garder ce tri, quel que soit celui de l'écran d'impression"),
                               &ReportDataView::FixedOrder);
    return partPage(tr("Les lignes sont triées par le premier champ, puis par les suivants. Ceux des groupes "
                       "viennent en premier."),
                    *order_, {}, Form::control(fixedOrder_).wide());
}

QWidget *DataPage::createLink()
{
    links_ = new ItemList("viewLinks", {tr("Champ"), tr("Est égal à")});
    addItemCommands<ViewLink>(*links_, &ReportDataView::Links,
                              [this](const ViewLink &link) { return askLink(view(), link); });
    master_ = new TEImageEdit;
    master_->setObjectName("master");
    connect(master_, &TEImageEdit::valueChanged, this, guardedSlot([this](QString name) {
                change([&](ReportDataView &edited) { linkToMaster(edited, name, dictionary()); });
            }));
    return partPage(tr("Avec une source principale, celle-ci ne donne que les lignes qui vont avec la "
                       "sienne, comme les lignes d'une facture."),
                    *links_, Form::control(tr("Source principale"), master_).width(40));
}

void DataPage::refresh()
{
    QList<QStringList> names;
    for (const ReportDataView *listed : editor.report().dataViews())
        names << QStringList{nameForUser(*listed)};
    views_->setRows(names);

    const ReportDataView *shown = currentView();
    const ReportDataView none;
    parts_->setEnabled(shown);
    showParts(shown ? *shown : none);
    showLink(shown ? *shown : none);
    fault_->setText(shown ? faultOf(*shown, dictionary()) : QString());
    fault_->setVisible(!fault_->text().isEmpty());
}

void DataPage::showParts(const ReportDataView &view)
{
    const QList<ViewTerm> terms = termsOf(view, dictionary());
    tables_->setRows(tableRows(view, dictionary(), terms));
    fields_->setRows(fieldRows(view, terms));
    criteria_->setRows(criterionRows(view, terms));
    order_->setRows(orderRows(view, terms));
    grouped_->setChecked(view.Grouped);
    fixedOrder_->setChecked(view.FixedOrder);
}

void DataPage::showLink(const ReportDataView &view)
{
    const QSignalBlocker quietly(master_);
    master_->ClearItems();
    master_->AddItem({}, tr("(rien)"));
    for (const ReportDataView *other : editor.report().dataViews())
        if (other != &view)
            master_->AddItem(other->objectName(), nameForUser(*other));
    master_->SetValue(view.Master);

    const QList<DataSource> sources = dataSourcesOf(editor.report());
    QList<QStringList> rows;
    for (const ViewLink &link : view.Links)
        rows << QStringList{findSource(sources, view.objectName(), view).aliasOf(link.Field),
                            view.Master + ": " +
                                findSource(sources, view.Master, view).aliasOf(link.MasterField)};
    links_->setRows(rows);
}
