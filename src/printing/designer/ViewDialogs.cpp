#include "printing/designer/ViewDialogs.h"

#include "controls/edits/ListEdits.h"
#include "controls/edits/TextEdits.h"
#include "platform/Translation.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "printing/designer/ChoiceTree.h"
#include "printing/designer/DesignerPage.h"
#include "reports/designer/Properties.h"
#include "reports/designer/References.h"
#include "reports/designer/ReportDictionary.h"

#include <QCheckBox>
#include <QDialog>
#include <QTreeWidget>

using Form::control;
using Form::note;
using Form::Stack;

namespace {

constexpr int ListWidth = 44;

// In the order of `ViewCriterion::Test`.
constexpr const char *TestCaptions[] = {
    QT_TR_NOOP("vaut"),
    QT_TR_NOOP("ne vaut pas"),
    QT_TR_NOOP("est plus petit que"),
    QT_TR_NOOP("vaut au plus"),
    QT_TR_NOOP("est plus grand que"),
    QT_TR_NOOP("vaut au moins"),
    QT_TR_NOOP("ressemble à"),
    QT_TR_NOOP("ne ressemble pas à"),
    QT_TR_NOOP("se trouve entre"),
    QT_TR_NOOP("ne se trouve pas entre"),
    QT_TR_NOOP("figure dans la liste"),
    QT_TR_NOOP("ne figure pas dans la liste"),
    QT_TR_NOOP("n'a pas de valeur"),
    QT_TR_NOOP("a une valeur"),
    QT_TR_NOOP("ou bien"),
};

struct ExpressionHelp {
    const char *caption;
    const char *text;
};

constexpr ExpressionHelp Functions[] = {
    {QT_TR_NOOP("Somme"), "SUM()"},
    {QT_TR_NOOP("Comptage"), "COUNT()"},
    {QT_TR_NOOP("Minimum"), "MIN()"},
    {QT_TR_NOOP("Maximum"), "MAX()"},
    {QT_TR_NOOP("Moyenne"), "AVG()"},
    {QT_TR_NOOP("Arrondir"), "ROUND(, 2)"},
    {QT_TR_NOOP("Sans signe"), "ABS()"},
    {QT_TR_NOOP("Si vide, autre valeur"), "COALESCE(, 0)"},
    {QT_TR_NOOP("Réunir des textes"), "CONCAT(, '')"},
    {QT_TR_NOOP("En majuscules"), "UPPER()"},
    {QT_TR_NOOP("En minuscules"), "LOWER()"},
    {QT_TR_NOOP("Partie d'un texte"), "SUBSTRING(, 1, 3)"},
    {QT_TR_NOOP("Date du jour"), "TODAY()"},
    {QT_TR_NOOP("Année d'une date"), "YEAR()"},
    {QT_TR_NOOP("Mois d'une date"), "MONTH()"},
    {QT_TR_NOOP("Jour d'une date"), "DAY()"},
    {QT_TR_NOOP("Jours entre deux dates"), "DAYS(, )"},
    {QT_TR_NOOP("Selon une condition"), "CASE WHEN () THEN 1 ELSE 0 END"},
};

template <class Control>
Control *named(const char *name)
{
    auto *made = new Control;
    made->setObjectName(name);
    return made;
}

Form::Item listRow(const QString &caption, QWidget *list)
{
    return control(caption, list).width(ListWidth).stretch();
}

QList<TPrnTableItem> sortedTables(const ReportDictionary &dictionary)
{
    QList<TPrnTableItem> tables = dictionary.Tables();
    std::ranges::sort(tables, [](const auto &a, const auto &b) {
        return compareForPeople(a.TableAlias, b.TableAlias) < 0;
    });
    return tables;
}

/// A list of terms, whose value is a position among them.
class TermEdit : public TEImageEdit {
public:
    TermEdit(const char *name, QList<ViewTerm> terms) : terms_(std::move(terms))
    {
        setObjectName(name);
        for (int i = 0; i < terms_.size(); ++i)
            AddIntItem(i, terms_[i].caption);
    }

    void choose(const ViewTerm &term)
    {
        SetItemIndex(int(std::ranges::find(std::as_const(terms_), term.caption, &ViewTerm::caption) -
                         terms_.cbegin()));
    }

    const ViewTerm &chosen() const
    {
        if (GetItemIndex() < 0)
            throw Error(tr("Choisissez un champ."));
        return terms_[GetItemIndex()];
    }

private:
    QList<ViewTerm> terms_;
};

TermEdit *termEdit(const ReportDataView &view, const ReportDictionary &dictionary, const QString &table,
                   const QString &name)
{
    const QList<ViewTerm> terms = termsOf(view, dictionary);
    auto *edit = new TermEdit("field", terms);
    edit->choose(findTerm(terms, view, table, name));
    return edit;
}

/// A heading for each table, over those of its columns for which `valueOf` gives one.
TreeChoices columnsByTable(const ReportDataView &view, const QList<ViewTerm> &terms,
                           const std::function<QStringList(const ViewTerm &)> &valueOf)
{
    TreeChoices tables;
    for (const ViewTable &table : view.Tables) {
        tables.push_back({.caption = tableCaption(table), .isOpen = view.Tables.size() == 1});
        for (const ViewTerm &term : terms)
            if (term.table == table.name() && !valueOf(term).isEmpty())
                tables.back().children.push_back({term.alias, valueOf(term)});
    }
    return tables;
}

void acceptOnChoice(ChoiceTree &tree)
{
    tree.OnChoose = [&tree](const QStringList &) { static_cast<QDialog *>(tree.window())->accept(); };
}

/// The controls of a join: a proposal fills the three below it, which can also be set by hand.
class JoinForm {
public:
    JoinForm(const ReportDataView &earlier, const ReportDictionary &dictionary,
             const std::optional<ViewTable> &present)
        : view_(earlier), dictionary_(dictionary), terms_(termsOf(earlier, dictionary)),
          proposals_(proposedJoins(earlier, dictionary)), other_(new TermEdit("joinField", terms_))
    {
        if (present)
            proposals_.removeIf([&](const ViewTable &join) { return join.TableName != present->TableName; });
        for (int i = 0; i < proposals_.size(); ++i)
            proposal_->AddIntItem(i, proposals_[i].TableAlias + "  (" +
                                         joinCaption(proposals_[i], view_, dictionary) + ')');
        for (const TPrnTableItem &table : sortedTables(dictionary))
            table_->AddItem(table.TableName, table.TableAlias);
        table_->setEnabled(!present);
        required_->setText(tr("Écarter les lignes sans correspondance dans cette table"));

        QObject::connect(table_, &TEImageEdit::valueChanged, table_, [this] { offerOwnColumns(); });
        QObject::connect(proposal_, &TEImageEdit::valueChanged, proposal_,
                         [this] { show(proposals_.value(proposal_->ValueInt())); });
        if (present)
            show(*present);
        else
            proposal_->SetItemIndex(0);
    }

    Form::Item form() const
    {
        return Stack{control(tr("Lien proposé"), proposal_).width(60).stretch(), listRow(tr("Table"), table_),
                     listRow(tr("Son champ"), own_), listRow(tr("Est égal à"), other_), control(required_)};
    }

    ViewTable chosen() const
    {
        ViewTable join = shown_;
        // A key of several columns shows its first pair, and stays whole unless that is changed.
        if (table_->Value() != join.TableName || own_->Value() != firstOf(join.Fields) ||
            other_->chosen().caption != partnerOf(join).caption) {
            if (own_->GetItemIndex() < 0)
                throw Error(tr("Choisissez un champ."));
            std::tie(join.TableName, join.Fields, join.JoinTable, join.JoinFields) =
                std::tie(table_->Value(), own_->Value(), other_->chosen().table, other_->chosen().name);
        }
        join.Required = required_->isChecked();
        return join;
    }

private:
    static QString firstOf(const QString &columns) { return columns.section(',', 0, 0).trimmed(); }
    ViewTerm partnerOf(const ViewTable &join) const
    {
        return findTerm(terms_, view_, join.JoinTable, firstOf(join.JoinFields));
    }

    void offerOwnColumns()
    {
        own_->Clear();
        for (const TPrnFieldItem &field : dictionary_.fieldsOf(table_->Value()))
            own_->AddItem(field.FieldName, field.FieldAlias);
    }

    void show(const ViewTable &join)
    {
        shown_ = join;
        table_->SetValue(join.TableName);
        own_->SetValue(firstOf(join.Fields));
        other_->choose(partnerOf(join));
        required_->setChecked(join.Required);
    }

    const ReportDataView &view_;
    const ReportDictionary &dictionary_;
    QList<ViewTerm> terms_;
    QList<ViewTable> proposals_;
    ViewTable shown_;
    TEImageEdit *proposal_ = named<TEImageEdit>("proposal");
    TEImageEdit *table_ = named<TEImageEdit>("table");
    TEImageEdit *own_ = named<TEImageEdit>("ownField");
    TermEdit *other_;
    QCheckBox *required_ = named<QCheckBox>("required");
};

/// Kept as what it is, so that the model means the same under any regional settings.
QVariant typedValue(const QString &text, const ViewTerm &field, ViewCriterion::Test test)
{
    if (test == ViewCriterion::Like || test == ViewCriterion::NotLike || test == ViewCriterion::InList ||
        test == ViewCriterion::NotInList)
        return text;
    if (field.type == varBoolean)
        for (bool truth : {true, false})
            if (letterWeight(text.isEmpty() ? 0 : text[0].unicode()) ==
                letterWeight(shownValue(truth)[0].unicode()))
                return truth;
    const std::optional<QVariant> value = convertValue(text, field.type);
    if (!value || isNothing(*value))
        throw Error(Format(tr("« %s » n'est pas une valeur possible de « %s »."), text, field.caption));
    return *value;
}

} // namespace

std::optional<QString> askTable(const ReportDictionary &dictionary)
{
    TreeChoices choices;
    for (const TPrnTableItem &table : sortedTables(dictionary))
        choices.push_back({table.TableAlias, {table.TableName}});
    auto *tables = new ChoiceTree("tables");
    tables->setChoices(choices);
    tables->tree().setRootIsDecorated(false);
    acceptOnChoice(*tables);
    std::optional<QString> chosen;
    const auto read = [&] {
        if (tables->selectedValues().isEmpty())
            throw Error(tr("Choisissez une table."));
        chosen = tables->selectedValues().first().first();
    };
    askInForm(tr("Ajouter une source de données"),
              Stack{note(tr("De quelle table viennent les lignes ?")), control(tables).wide().grow()}, read,
              {50, 20});
    return chosen;
}

std::optional<ViewTable> askJoin(const ReportDataView &view, const ReportDictionary &dictionary,
                                 std::optional<qsizetype> position)
{
    ReportDataView earlier;
    earlier.Tables = view.Tables.first(position.value_or(view.Tables.size()));
    const JoinForm join(earlier, dictionary, position ? std::optional(view.Tables[*position]) : std::nullopt);
    std::optional<ViewTable> chosen;
    askInForm(tr("Table liée"), join.form(), [&] { chosen = join.chosen(); });
    return chosen;
}

QList<ViewTerm> askColumns(const ReportDataView &view, const ReportDictionary &dictionary)
{
    const QList<ViewTerm> terms = termsOf(view, dictionary);
    auto *columns = new ChoiceTree("columns");
    columns->tree().setSelectionMode(QAbstractItemView::MultiSelection);
    columns->setChoices(columnsByTable(view, terms, [&](const ViewTerm &term) {
        return fieldShowing(view, term) ? QStringList() : QStringList{term.table, term.name};
    }));
    QList<ViewTerm> chosen;
    const auto read = [&] {
        for (const QStringList &value : columns->selectedValues())
            chosen << findTerm(terms, view, value.first(), value.last());
    };
    askInForm(
        tr("Ajouter des champs"),
        Stack{note(tr("Cliquez sur chacun des champs qu'il vous faut.")), control(columns).wide().grow()},
        read, {50, 20});
    return chosen;
}

std::optional<ViewField> askColumnField(const ViewField &field)
{
    auto *name = named<TEEdit>("name");
    name->setText(field.shownName());
    auto *inWords = named<QCheckBox>("inWords");
    inWords->setText(tr("Si c'est un code d'une liste fermée, imprimer son libellé"));
    inWords->setChecked(field.InWords);
    std::optional<ViewField> result;
    askInForm(tr("Champ"), Stack{control(tr("Nom"), name).stretch(), control(inWords)}, [&] {
        result = field;
        if (!name->text().trimmed().isEmpty())
            result->FieldAlias = name->text().trimmed();
        result->InWords = inWords->isChecked();
    });
    return result;
}

std::optional<ViewField> askCalculatedField(const ReportDataView &view, const ReportDictionary &dictionary,
                                            const ViewField &field)
{
    const QList<ViewTerm> terms = termsOf(view, dictionary);
    auto *name = named<TEEdit>("name");
    name->setText(field.shownName());
    auto *kind = named<TEImageEdit>("kind");
    for (int i = 0; i <= ViewField::Boolean; ++i)
        kind->AddIntItem(i, enumCaption(ViewField::Kind(i)));
    kind->SetValueInt(field.ResultKind);
    auto *expression = named<TEMemo>("expression");
    expression->SetValue(shownExpression(field.Expression, terms));

    TreeChoices choices = columnsByTable(
        view, terms, [](const ViewTerm &term) { return QStringList{'[' + term.caption + ']'}; });
    choices.insert(choices.begin(), {.caption = tr("Fonctions")});
    for (const ExpressionHelp &function : Functions)
        choices.front().children.push_back({tr(function.caption) + ":  " + function.text, {function.text}});
    auto *words = new ChoiceTree("words");
    words->setChoices(choices);
    words->OnChoose = [expression](const QStringList &word) { insertWord(*expression, word.first()); };

    std::optional<ViewField> result;
    const auto read = [&] {
        ViewField typed = field;
        typed.FieldAlias = name->text().trimmed();
        typed.ResultKind = ViewField::Kind(kind->ValueInt());
        typed.Expression = storedExpression(expression->Text().trimmed(), terms);
        if (typed.FieldAlias.isEmpty() || typed.Expression.isEmpty())
            throw Error(tr("Un champ calculé a besoin d'un nom et d'une formule."));
        checkCalculatedField(view, typed, ReportEnvironment::ofOpenCompany());
        result = typed;
    };
    askInForm(tr("Champ calculé"),
              Stack{control(tr("Nom"), name).stretch(), control(tr("Résultat obtenu"), kind),
                    control(tr("Formule"), expression).stretch(),
                    note(tr("Un double clic insère un champ ou une fonction. Une somme ou un comptage groupe "
                            "les lignes par les autres champs.")),
                    control(words).wide().grow()},
              read, {76, 22});
    return result;
}

std::optional<ViewCriterion> askCriterion(const ReportDataView &view, const ReportDictionary &dictionary,
                                          const ViewCriterion &criterion)
{
    TermEdit *field = termEdit(view, dictionary, criterion.Table, criterion.FieldName);
    auto *test = named<TEImageEdit>("test");
    for (int i = 0; i < ViewCriterion::Or; ++i)
        test->AddIntItem(i, testCaption(ViewCriterion::Test(i)));
    auto *value = named<TEEdit>("value");
    auto *limit = named<TEEdit>("limit");
    value->setText(shownValue(criterion.Value));
    limit->setText(shownValue(criterion.Value2));
    const auto chosenTest = [test] { return ViewCriterion::Test(test->ValueInt()); };
    QObject::connect(test, &TEImageEdit::valueChanged, test, [=] {
        value->setEnabled(valueCount(chosenTest()) >= 1);
        limit->setEnabled(valueCount(chosenTest()) == 2);
    });
    test->SetValueInt(criterion.Operator);

    std::optional<ViewCriterion> result;
    const auto read = [&] {
        const ViewTerm &term = field->chosen();
        const auto valueIn = [&](const TEEdit &edit) {
            return edit.isEnabled() ? typedValue(edit.text(), term, chosenTest()) : QVariant();
        };
        result = ViewCriterion{term.table, term.name, chosenTest(), valueIn(*value), valueIn(*limit)};
    };
    askInForm(tr("Critère de sélection"),
              Stack{listRow(tr("Champ"), field), listRow(tr("Condition"), test),
                    control(tr("Valeur"), value).stretch(), control(tr("Jusqu'à"), limit).stretch(),
                    note(tr("Dans une liste, séparez les valeurs par des virgules. Dans « ressemble à », % "
                            "remplace n'importe quel texte."))},
              read);
    return result;
}

std::optional<ViewOrder> askOrder(const ReportDataView &view, const ReportDictionary &dictionary,
                                  const ViewOrder &order)
{
    TermEdit *field = termEdit(view, dictionary, order.Table, order.FieldName);
    auto *descending = named<QCheckBox>("descending");
    descending->setText(tr("Du plus grand au plus petit"));
    descending->setChecked(order.Descending);
    std::optional<ViewOrder> result;
    askInForm(tr("Ordre des lignes"), Stack{listRow(tr("Champ"), field), control(descending)}, [&] {
        result = ViewOrder{field->chosen().name, field->chosen().table, descending->isChecked()};
    });
    return result;
}

std::optional<ViewLink> askLink(const ReportDataView &view, const ViewLink &link)
{
    const ReportDataView *master = view.master();
    if (!master)
        throw Error(tr("Choisissez d'abord la source principale."));
    const auto fieldsOf = [&](const char *name, const ReportDataView &source, const QString &chosen) {
        auto *edit = named<TEImageEdit>(name);
        for (const ViewField &field : source.Fields)
            edit->AddItem(field.name(), field.shownName());
        edit->SetValue(chosen);
        return edit;
    };
    TEImageEdit *own = fieldsOf("field", view, link.Field),
                *other = fieldsOf("masterField", *master, link.MasterField);
    std::optional<ViewLink> result;
    const auto read = [&] {
        if (own->GetItemIndex() < 0 || other->GetItemIndex() < 0)
            throw Error(tr("Choisissez un champ."));
        result = ViewLink{own->Value(), other->Value()};
    };
    askInForm(tr("Lien"),
              Stack{listRow(Format(tr("Champ de %s"), nameForUser(view)), own),
                    listRow(Format(tr("Champ de %s"), nameForUser(*master)), other)},
              read);
    return result;
}

QString joinCaption(const ViewTable &table, const ReportDataView &view, const ReportDictionary &dictionary)
{
    const auto other = std::ranges::find(view.Tables, table.JoinTable, &ViewTable::name);
    const auto aliases = [&](const QString &tableName, const QString &columns) {
        QStringList names = columns.split(',');
        for (QString &name : names)
            name = dictionary.aliasOf(tableName, name.trimmed());
        return names.join(", ");
    };
    if (table.Fields.isEmpty())
        return {};
    return aliases(table.TableName, table.Fields) + " = " +
           (other == view.Tables.end()
                ? table.JoinFields
                : tableCaption(*other) + ": " + aliases(other->TableName, table.JoinFields));
}

QString testCaption(ViewCriterion::Test test)
{
    return test == ViewCriterion::Begin ? "(" : test == ViewCriterion::End ? ")" : tr(TestCaptions[test]);
}

int valueCount(ViewCriterion::Test test)
{
    return test >= ViewCriterion::Blank                                          ? 0
           : test == ViewCriterion::Between || test == ViewCriterion::NotBetween ? 2
                                                                                 : 1;
}

QString shownValue(const QVariant &value)
{
    return varType(value) == varBoolean ? printedText(value, {}) : valueAs<QString>(value);
}
