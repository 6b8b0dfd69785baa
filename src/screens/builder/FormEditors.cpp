#include "screens/builder/FormEditors.h"

#include "business/objects/ControlLinks.h"
#include "business/objects/ObjectRegistry.h"
#include "business/objects/TableObject.h"
#include "controls/commands/BarLists.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/panels/PlainControls.h"
#include "controls/rich_text/RichEdit.h"
#include "foundation/dictionary/Dictionary.h"
#include "foundation/tools/TextTools.h"
#include "platform/values/Collation.h"
#include "screens/windows/RecordForm.h"
#include "widgets/Look.h"

#include <QBoxLayout>

namespace Form {

namespace {

// Widths, in digits. Few different ones make a calm page.
constexpr int IntegerWidth = 8;
constexpr int CodeWidth = 14;
constexpr int ShortTextWidth = 24;
constexpr int ListWidth = 28;
constexpr int LongestShortText = 20;

/// The field of an item and its column; either may be missing.
struct Source {
    TAppObjField *field = nullptr;
    const TroDicoColumn *column = nullptr;

    VarType type() const { return field ? field->GetDataType() : varString; }
    bool isMemo() const
    {
        return column && (column->DataType() == dtLongVarChar || column->DataType() == dtLongVarWChar);
    }
    bool isInteger() const
    {
        return type() == varByte || type() == varSmallint || type() == varInteger || type() == varInt64;
    }
    bool isNumber() const
    {
        return isInteger() || type() == varSingle || type() == varDouble || type() == varCurrency;
    }
    bool isLongText() const
    {
        return field && !isNumber() && type() != varDate &&
               (field->Size == 0 || field->Size > LongestShortText);
    }
    QString name() const
    {
        const QString own = field ? field->Caption : QString();
        return own.isEmpty() && column ? column->GetCaption() : own;
    }
    QString caption() const { return name().replace('&', "&&"); }
};

Source sourceOf(const Item::Spec &spec, const Binding &binding)
{
    if (spec.fieldName.isEmpty())
        return {};
    CHECK_INVARIANT(binding.object);
    const auto *stored = dynamic_cast<TAppObjDB *>(binding.object);
    const TroDicoTable *table = stored ? stored->table() : nullptr;
    return {&binding.object->field(spec.fieldName), table ? table->ColumnByName(spec.fieldName) : nullptr};
}

QWidget *editorFor(const Item::Spec &spec, const Source &source)
{
    if (source.type() == varBoolean)
        return new TECheckBox;
    if (source.type() == varDate)
        return new TEDateEdit;
    if (!source.field->Values.isEmpty() && !source.field->DisplayValues.isEmpty())
        return new TEImageEdit;
    if (source.field->IsRtf)
        return new TERichEdit;
    if (source.isMemo() || spec.lines > 0)
        return new TEMemo;
    if (source.isNumber())
        return new TECurrencyEdit;
    auto *edit = new TEEdit;
    if (source.field->Secret)
        edit->setEchoMode(QLineEdit::Password);
    return edit;
}

QWidget *radioButtons(const Item::Spec &spec, const Source &source)
{
    QList<Choice> choices = spec.choices;
    if (choices.isEmpty() && source.field) {
        const QStringList captions = ListToStrings(source.field->DisplayValues);
        for (const QString &value : ListToStrings(source.field->Values))
            choices << Choice{value, captions.value(choices.size(), value)};
    }
    auto *panel = new QWidget;
    auto *manager = new TERadioManager(panel);
    auto *layout = new QBoxLayout(spec.inRow ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom, panel);
    layout->setContentsMargins({});
    layout->setSpacing(spec.inRow ? margin(*panel) : 0);
    for (const auto &[value, caption] : choices) {
        TERadioButton *button = manager->addChoice(value, caption, panel);
        button->setMinimumHeight(editSize(*panel, 1).height());
        layout->addWidget(button);
    }
    return panel;
}

int usualWidth(const Source &source, bool isLookup)
{
    constexpr int LongestShortCode = 5, LongestCode = 10;
    if (source.isInteger())
        return IntegerWidth;
    if (!source.field)
        return isLookup ? CodeWidth : ShortTextWidth;
    if (source.isNumber())
        return CodeWidth;
    const int size = source.field->Size;
    if (size > 0 && size <= LongestShortCode)
        return IntegerWidth;
    return (size > 0 && size <= LongestCode) || (isLookup && !source.isLongText()) ? CodeWidth
                                                                                   : ShortTextWidth;
}

void setWidth(QWidget &widget, int characters)
{
    if (auto *edit = qobject_cast<TECustomEdit *>(&widget))
        edit->setWidthInCharacters(characters);
    else
        widget.setMinimumWidth(editSize(widget, characters).width());
}

/// Sets its size, and tells whether it is one of those that take the free width.
bool fit(QWidget &widget, const Item::Spec &spec, const Source &source)
{
    if (auto *memo = qobject_cast<TEMemo *>(&widget); memo && spec.lines > 0)
        memo->setHeightInLines(spec.lines);

    if (spec.width > 0) {
        setWidth(widget, spec.width);
        return false;
    }
    if (qobject_cast<TEListEdit *>(&widget)) {
        // Its items, which would tell a width, come only when it opens.
        setWidth(widget, ListWidth);
        return false;
    }
    if (qobject_cast<TEDateEdit *>(&widget) || qobject_cast<TECurrencyEdit *>(&widget)) {
        if (qobject_cast<TECurrencyEdit *>(&widget))
            setWidth(widget, source.isInteger() ? IntegerWidth : CodeWidth);
        return false;
    }
    if (qobject_cast<TEEdit *>(&widget)) {
        setWidth(widget, usualWidth(source, spec.lookup.has_value()));
        return source.field ? source.isLongText() : !spec.lookup;
    }
    if (const auto *label = qobject_cast<QLabel *>(&widget))
        return label->wordWrap() || source.isLongText();
    return qobject_cast<QAbstractScrollArea *>(&widget) ||
           (widget.sizePolicy().expandingDirections() & Qt::Horizontal);
}

/// For one that shares the caption of its neighbour: its name stands inside it until it is filled.
void nameInside(QWidget &widget, const QString &name)
{
    if (widget.accessibleName().isEmpty())
        widget.setAccessibleName(name);
    if (auto *edit = qobject_cast<TEEdit *>(&widget))
        edit->setPlaceholderText(name);
}

void dressRichEdit(TERichEdit &edit, const Binding &binding)
{
    auto *form = dynamic_cast<TfrmNDForm *>(binding.window);
    edit.DockControlAbove(
        *CreateBarDockFromMenu(edit, edit.PopupMenu(), {.manager = form ? &form->GetBarManager() : nullptr}));
}

/// The look-up as declared, with what it leaves open taken from the foreign key.
LookupSpec completed(LookupSpec lookup, const Source &source)
{
    if (lookup.listId == Screen::None) {
        const auto related = source.column ? relatedRecords(*source.column) : std::nullopt;
        CHECK_INVARIANT(related);
        lookup.listId = related->listId;
    }
    return lookup;
}

QString tableOfClass(const ObjDataClass &type)
{
    static QHash<const ObjDataClass *, QString> tables;
    if (!tables.contains(&type)) {
        const auto object = type.create ? type.create(nullptr) : nullptr;
        const auto *stored = dynamic_cast<TAppObjDB *>(object.get());
        tables[&type] = stored ? stored->TableName : QString();
    }
    return tables[&type];
}

/// A label that follows a column of the record whose key `source` holds.
QWidget *description(const Item::Spec &spec, const Source &source, TAppObjData &object, QWidget &parent)
{
    std::optional<LookupSpec> records = spec.lookup;
    if (!records || records->table.isEmpty())
        records = source.column ? relatedRecords(*source.column) : std::nullopt;
    CHECK_INVARIANT(records);

    QString name = spec.describedBy;
    if (const TAppObjField *taken = object.FieldByName(name);
        taken && !sameText(taken->lookup().sourceField, spec.fieldName))
        name.prepend(spec.fieldName);
    if (!object.FieldByName(name)) {
        object.GetFields().AddLookupField(
            name, {spec.fieldName, records->table, records->keyColumn, spec.describedBy});
        object.RefreshLookups(spec.fieldName);
    }
    auto *label = new TELabel(&parent);
    label->setObjectName(name);
    object.GetCtrlLinks().AddLink(label, name);
    return label;
}

} // namespace

std::optional<LookupSpec> relatedRecords(const TroDicoColumn &column)
{
    for (const TroDicoKey *key : column.GetTable()->Keys()) {
        const TroDicoKeyColumn *part =
            key->KeyType() == ktForeign ? key->ColumnByName(column.Name()) : nullptr;
        if (!part)
            continue;
        for (const ObjDataClass *type : GetObjDataClassList()) {
            if (sameText(tableOfClass(*type), key->RelatedTableName()))
                return LookupSpec{.listId = type->NavigatorType,
                                  .table = key->RelatedTableName(),
                                  .keyColumn = part->RelatedColumnName()};
        }
    }
    return std::nullopt;
}

Editor makeEditor(const Item::Spec &spec, const Binding &binding, QWidget &parent)
{
    const Source source = sourceOf(spec, binding);
    const bool isChoices = spec.kind == Item::Kind::Choices;
    QWidget *widget = isChoices   ? radioButtons(spec, source)
                      : spec.make ? spec.make()
                                  : editorFor(spec, source);
    const bool hidden = widget->isHidden() && widget->testAttribute(Qt::WA_WState_ExplicitShowHide);
    widget->setParent(&parent);
    if (hidden)
        widget->hide();

    if (source.field) {
        widget->setObjectName(spec.fieldName);
        QObject *bound = isChoices ? static_cast<QObject *>(widget->findChild<TERadioManager *>()) : widget;
        binding.object->GetCtrlLinks().AddLink(bound, spec.fieldName);
    }
    if (spec.lookup) {
        CHECK_INVARIANT(binding.window);
        binding.window->BindLookup(widget, spec.fieldName, completed(*spec.lookup, source));
    }
    if (auto *rich = qobject_cast<TERichEdit *>(widget); rich && source.field)
        dressRichEdit(*rich, binding);
    if (auto *label = qobject_cast<TELabel *>(widget); label && source.isNumber()) {
        label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        setWidth(*label, CodeWidth);
    }

    Editor editor{.widget = widget, .caption = spec.caption.value_or(source.caption())};
    if (editor.caption.isEmpty() && source.field)
        nameInside(*widget, source.name());
    if (auto *box = qobject_cast<TECheckBox *>(widget); box && !editor.caption.isEmpty())
        box->setText(std::exchange(editor.caption, {}));

    const bool isText = qobject_cast<TEMemo *>(widget) || qobject_cast<TERichEdit *>(widget);
    editor.grows = spec.grows || (!isText && (widget->sizePolicy().expandingDirections() & Qt::Vertical));
    const bool stretches = fit(*widget, spec, source) || editor.grows;
    editor.stretch = spec.stretch.value_or(stretches && spec.describedBy.isEmpty() ? 1 : 0);
    // In a narrow window its page scrolls before it gets too small to read.
    if (editor.stretch > 0 && qobject_cast<TEEdit *>(widget))
        widget->setMinimumWidth(std::min(widget->sizeHint().width(), editSize(*widget, CodeWidth).width()));

    if (!spec.describedBy.isEmpty())
        editor.trailer = description(spec, source, *binding.object, parent);
    else if (!spec.unit.isEmpty())
        editor.trailer = new TELabel(spec.unit, &parent);
    return editor;
}

} // namespace Form
