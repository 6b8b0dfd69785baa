#include "screens/search/FindDialog.h"

#include "controls/grids/EditableTreeList.h"
#include "controls/panels/PlainControls.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/lists/FilterTemplate.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "widgets/Look.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/editing/Refusals.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScreen>

namespace {

int pictureOf(const SearchField &field)
{
    switch (field.kind) {
    case ValueKind::Text: return Picture::FieldChar;
    case ValueKind::Memo: return Picture::FieldLongChar;
    case ValueKind::Number: return Picture::FieldNumeric;
    case ValueKind::Date: return Picture::FieldDate;
    case ValueKind::Boolean: return Picture::FieldBool;
    case ValueKind::Binary: break;
    }
    return -1;
}

/// No picture, but its room: the caption begins in line with the others.
constexpr int Blank = std::numeric_limits<int>::max();

int pictureOf(TFilterOperator comparison)
{
    return comparison <= foLessOrEqual ? Picture::OpEqual + (comparison - foEqual) : Blank;
}

TEdxTreeList *newChoiceList(const QString &name)
{
    constexpr int Characters = 22, Lines = 12;
    auto *view = new TEdxTreeList;
    view->setObjectName(name);
    view->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    const QSize line = editSize(*view, Characters);
    view->setMinimumSize(line.width(), line.height() * Lines);
    view->rows().SetOptions({.rowSelect = true,
                             .showHeader = false,
                             .showLines = false,
                             .showButtons = false,
                             .showRoot = false});
    view->rows().Images = [](int picture) { return picture == Blank ? QIcon() : pictureIcon(picture); };
    view->rows().AddColumn("Desc");
    return view;
}

RowNode *addChoice(RowList &list, const QString &caption, int picture)
{
    RowNode *node = list.Add();
    node->ImageIndex = node->SelectedIndex = picture;
    node->SetValue(list.columns().first(), caption);
    return node;
}

int focusedIndex(const TEdxTreeList &view)
{
    const RowNode *node = view.rows().FocusedNode();
    return node ? node->Index() : -1;
}

void focusRow(RowList &list, qsizetype index)
{
    if (list.Count() == 0)
        return;
    RowNode &node = *list.Item(std::max(0, int(index)));
    list.SetFocusedNode(&node);
    list.MakeVisible(node);
}

} // namespace

FindDialog::FindDialog(QList<SearchField> fields, FindCriteria proposed)
    : fields_(std::move(fields)), last_(std::move(proposed))
{
}

void FindDialog::CreateControls()
{
    tlsFields = newChoiceList("tlsFields");
    tlsOperators = newChoiceList("tlsOperators");
    value_ = new SearchValueEdit("value");
    value2_ = new SearchValueEdit("value2");
    auto *picture = new QLabel;
    picture->setPixmap(loadResPixmap(PictureName::Find256));
    picture->setAlignment(Qt::AlignCenter);

    const auto heading = [](const QString &caption, QWidget *buddy) {
        auto *label = new QLabel(caption);
        label->setBuddy(buddy);
        return Form::control(label).wide();
    };
    using namespace Form;
    addContent(
        Row{Stack{heading(tr("&Champs"), tlsFields), control(tlsFields).wide().grow()}.stretch(),
            Stack{heading(tr("&Opérateur"), tlsOperators), control(tlsOperators).wide().grow()}.stretch(),
            Stack{heading(tr("&Valeur"), value_), control(value_).wide().stretch(),
                  control(value2_).wide().stretch(), control(picture).wide().grow()}
                .stretch(0)}
            .grow());
    addStepButtons();
    for (QWidget *control : pnlBody->findChildren<QWidget *>())
        control->installEventFilter(this);

    for (const SearchField &field : fields_)
        addChoice(tlsFields->rows(), field.caption, pictureOf(field));
    const auto proposed = std::ranges::find(fields_, last_.field, &SearchField::name);
    focusRow(tlsFields->rows(), proposed == fields_.end() ? 0 : proposed - fields_.begin());
    fieldChanged();

    tlsFields->rows().OnChangeNode = [this](auto &&...) { fieldChanged(); };
    tlsOperators->rows().OnChangeNode = [this](auto &&...) { operatorChanged(); };
    value_->OnChange = value2_->OnChange = [this] { criteriaChanged(); };
    ActiveControl = value_->editor().isEnabled() ? &value_->editor() : tlsFields;
}

/// In the corner, where it hides least of the rows that it finds: their first columns name them.
void FindDialog::showEvent(QShowEvent *event)
{
    TfrmDialog::showEvent(event);
    if (event->spontaneous() || !parentWidget())
        return;
    const QRect room = parentWidget()->geometry() & screen()->availableGeometry();
    const int gap = 2 * Form::margin(*this);
    setGeometry(std::max(room.left(), room.right() - gap - width()),
                std::max(room.top(), room.bottom() - gap - height()), width(), height());
}

void FindDialog::addStepButtons()
{
    const auto add = [this](const QString &name, const QString &caption, std::function<void()> click) {
        TEButton *button = addButton(caption, std::move(click));
        button->setObjectName(name);
        return button;
    };
    first_ = add("actFirst", tr("&Premier"), [this] { run(FindStep::First); });
    add("actPrior", tr("P&récédent"), [this] { run(FindStep::Prior); });
    next_ = add("actNext", tr("&Suivant"), [this] { run(FindStep::Next); });
    add("actLast", tr("&Dernier"), [this] { run(FindStep::Last); });
    add("actClose", tr("Fermer"), [this] { reject(); });
}

const SearchField &FindDialog::focusedField() const
{
    static const SearchField none;
    const int index = focusedIndex(*tlsFields);
    return index < 0 ? none : fields_[index];
}

TFilterOperator FindDialog::focusedOperator() const
{
    return focusedField().operators.value(focusedIndex(*tlsOperators), foNone);
}

void FindDialog::fieldChanged()
{
    const SearchField &field = focusedField();
    RowList &operators = tlsOperators->rows();
    operators.updating([&] {
        operators.Clear();
        for (const TFilterOperator comparison : field.operators)
            addChoice(operators, GetFilterOperatorCaption(comparison), pictureOf(comparison));
    });
    const bool keepsOperator = field.operators.contains(last_.comparison);
    focusRow(operators, field.operators.indexOf(keepsOperator ? last_.comparison : field.usualOperator));
    tlsOperators->setEnabled(!field.operators.isEmpty());

    for (const auto &[edit, searched] : {std::pair{value_, last_.value}, {value2_, last_.value2}}) {
        edit->setField(field);
        if (field.name == last_.field && !isNothing(searched))
            edit->setValue(searched);
        else if (field.kind == ValueKind::Date)
            edit->setValue(toValue(today()));
    }
    operatorChanged();
}

void FindDialog::operatorChanged()
{
    value_->setEnabled(takesValue(focusedOperator()));
    value2_->setVisible(takesRange(focusedOperator()));
    criteriaChanged();
}

void FindDialog::criteriaChanged()
{
    first_->setDefault(true);
    setWindowTitle(GetCaption());
}

void FindDialog::run(FindStep step)
{
    if (!keepsTyping([this] { commitFocusedControl(); }))
        return;
    const TFilterOperator comparison = focusedOperator();
    last_ = {.field = focusedField().name,
             .comparison = comparison,
             .value = takesValue(comparison) ? value_->value() : nullValue(),
             .value2 = takesRange(comparison) ? value2_->value() : nullValue()};
    next_->setDefault(true);
    search(last_, step);
}

bool FindDialog::eventFilter(QObject *watched, QEvent *event)
{
    // Edits would take Enter for Tab.
    const bool isEnter = event->type() == QEvent::KeyPress && IsPlainEnter(static_cast<QKeyEvent &>(*event));
    if (!isEnter || watched != focusWidget() || QApplication::activePopupWidget())
        return TfrmDialog::eventFilter(watched, event);
    (next_->isDefault() ? next_ : first_)->click();
    return true;
}
