// The controls of a print screen's criteria, and their values by name.

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "controls/pickers/PeriodPicker.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/lists/LookUp.h"
#include "foundation/tools/SqlText.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "printing/SharedTexts.h"
#include "printing/window/CriteriaPanel.h"
#include "printing/window/PrintScreen.h"

#include <QScopedValueRollback>

namespace {

constexpr TextId PeriodHeading{503};
constexpr TextId PeriodCaption{504};
constexpr TextId SortHeading{505};
constexpr TextId SortCaption{506};
constexpr TextId Descending{507};
constexpr TextId ModelOrder{509};
constexpr TextId ValueRefused{510};
constexpr TextId ColumnOfTable{525};

constexpr int CodeCharacters = 14;

/// Callers also say "no date" by a day number that isn't above 0.
QDate dateOf(const QVariant &value)
{
    const bool none = isNumber(value) ? valueAs<double>(value) <= 0
                                      : varType(value) == varString && valueAs<QString>(value).isEmpty();
    return none ? QDate() : valueAs<QDate>(value);
}

QString describeSortChoice(const QString &choice)
{
    const TroCustomDictionary &dictionary = GetAppDatabase().GetDictionary();
    const QStringList paths = choice.split(';', Qt::SkipEmptyParts);
    const auto tableOf = [](const QString &path) { return path.section('.', 0, 0); };
    const bool oneTable = std::ranges::all_of(
        paths, [&](const QString &path) { return tableOf(path) == tableOf(paths.first()); });
    QStringList parts;
    for (const QString &path : paths) {
        const TroDicoTable *table = dictionary.FindTable(tableOf(path));
        const TroDicoColumn *column = dictionary.FindColumn(tableOf(path), path.section('.', 1));
        const QString name = column ? column->Description() : path.section('.', 1);
        parts << (oneTable ? name
                           : FormatText(ColumnOfTable, name, table ? table->Description() : tableOf(path)));
    }
    return parts.join(", ");
}

QString captionOf(const CriterionLookup &lookup, const QString &key)
{
    return valueAs<QString>(valueOfRow(lookup.table, lookup.captionField, lookup.keyField, key));
}

} // namespace

QString DateToCriterionText(QDate date)
{
    return formatDate(date);
}

// Values by name

void TfrmNPrint::publish(const QString &name, Property property)
{
    properties_[name.toLower()] = std::move(property);
}

void TfrmNPrint::publish(const QString &name, QWidget *control)
{
    auto *data = dynamic_cast<IEDataControl *>(control);
    CHECK_INVARIANT(data);
    if (control->objectName().isEmpty())
        control->setObjectName(name);
    const bool isDate = qobject_cast<TEDateEdit *>(control);
    publish(name, {[data] { return data->GetValue(); },
                   [data, isDate](const QVariant &value) {
                       data->SetValue(isDate ? toValue(dateOf(value)) : value);
                   }});
}

QVariant TfrmNPrint::GetProperty(const QString &name) const
{
    const auto property = properties_.constFind(name.toLower());
    return property == properties_.cend() ? QVariant() : property->read();
}

void TfrmNPrint::SetProperty(const QString &name, const QVariant &value)
{
    const QScopedValueRollback setting(settingValue_, true);
    if (const Property property = properties_.value(name.toLower()); property.write)
        property.write(value);
}

void TfrmNPrint::rememberInitialValues()
{
    for (Property &property : properties_)
        property.initial = property.read();
}

bool TfrmNPrint::SetProperties(const QStringList &names, const QVariantList &values)
{
    if (names.isEmpty() && !isPreset_)
        return true;
    isPreset_ = !names.isEmpty();
    pacMain->setCurrentIndex(0);
    criterionEdited(nullptr);
    try {
        for (const QString &name : properties_.keys()) {
            SetProperty(name, properties_[name].initial);
            if (const auto reset = properties_[name].reset)
                reset();
        }
        const bool isKey = names == QStringList{QString()} && values.size() == 1;
        const QStringList targets = isKey ? QStringList{KeyFromProperty, KeyToProperty} : names;
        for (qsizetype i = 0; i < targets.size(); ++i)
            if (const QVariant value = values.value(isKey ? 0 : i); !isEmpty(value))
                SetProperty(targets[i], value);
        settleLookups();
        return true;
    } catch (const Error &error) {
        showError(FormatText(ValueRefused, objectName().isEmpty() ? ClassName() : objectName()) + '\n' +
                  error.message());
        return false;
    }
}

void TfrmNPrint::criterionEdited(QObject *control)
{
    previewCurrent_ = false;
    CriterionChanged(control);
}

// Controls

void TfrmNPrint::addSelectionBox()
{
    onlySelected_ = new TECheckBox;
    onlySelected_->setObjectName("onlySelected");
    onlySelected_->hide();
    GetTabPanel().addOnTop(onlySelected_);
    connect(onlySelected_, &QCheckBox::toggled, this,
            guardedSlot([this] { criterionEdited(onlySelected_); }));
    publish(SelectedRecords::PrintParameter, {.read = [this] { return QVariant::fromValue(selection_); },
                                              .write =
                                                  [this](const QVariant &selection) {
                                                      selection_ = selection.value<SelectedRecords>();
                                                      onlySelected_->setText(selection_.inWords);
                                                      onlySelected_->setChecked(!selection_.keys.isEmpty());
                                                      onlySelected_->setVisible(!selection_.keys.isEmpty());
                                                  }});
}

void TfrmNPrint::BuildCriteria()
{
    if (HasPropertyTab())
        AddSortChoice();
    for (const TOptionsParam &criterion : std::as_const(Criteria)) {
        if (criterion.Id == Criterion::Period)
            AddPeriod(criterion.Tab, criterion.Caption);
        else if (criterion.Id == Criterion::EndPeriod)
            AddEndPeriod(criterion.Tab, criterion.Caption);
        else
            AddCriterion(criterion);
    }
}

void TfrmNPrint::AddSeparator(const QString &caption, const QString &tab)
{
    GetTabPanel(tab).addSeparator(caption);
}

TECheckBox *TfrmNPrint::AddCheckBox(const QString &caption, bool checked, const QString &tab)
{
    auto *box = new TECheckBox(caption);
    box->setChecked(checked);
    GetTabPanel(tab).addWide(box);
    connect(box, &QCheckBox::stateChanged, this, guardedSlot([this, box] { criterionEdited(box); }));
    return box;
}

TEImageEdit *TfrmNPrint::AddImageEdit(const QString &caption, const QString &tab)
{
    auto *list = new TEImageEdit;
    GetTabPanel(tab).addLeft(caption, list);
    connect(list, &TEImageEdit::valueChanged, this, guardedSlot([this, list] { criterionEdited(list); }));
    return list;
}

TEButtonEdit *TfrmNPrint::AddLookupEdit(int column, const QString &caption, const CriterionLookup &lookup,
                                        const QString &tab)
{
    auto *edit = new TEButtonEdit;
    edit->setWidthInCharacters(CodeCharacters);
    LookupEdit &entry = lookups_.emplace_back(LookupEdit{edit, lookup});
    if (column == 1 && !lookup.captionField.isEmpty()) {
        entry.caption = new TELabel;
        entry.caption->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    }
    if (column == 1)
        GetTabPanel(tab).addLeft(caption, edit, entry.caption);
    else
        GetTabPanel(tab).addRight(caption, edit);
    BindLookup(edit, {},
               {.listId = lookup.listId,
                .table = lookup.table,
                .keyColumn = lookup.keyField,
                .displayColumn = lookup.field,
                .filterId = lookup.option,
                .onGetListId = [form = lookup.formId](QObject *, LookupPurpose purpose) {
                    return purpose == LookupPurpose::OpenRecord ? form : -1;
                }});

    connect(edit, &QLineEdit::textChanged, this, guardedSlot([this, &entry] {
                entry.unsettled = true;
                criterionEdited(entry.edit);
            }));
    connect(edit, &QLineEdit::editingFinished, this, guardedSlot([this, &entry] { settleLookup(entry); }));
    edit->OnEditTextSet = [this, &entry](QObject *) {
        if (!settingValue_)
            settleLookup(entry);
    };
    return edit;
}

CriterionRange TfrmNPrint::AddLookupRange(bool sameRow, const QString &caption, const CriterionLookup &lookup,
                                          const QString &suffix, const QString &tab)
{
    AddSeparator(caption, tab);
    TEButtonEdit *from = AddLookupEdit(1, LoadText(Text::From) + ' ' + suffix, lookup, tab);
    LookupEdit &first = lookups_.back();
    first.to = AddLookupEdit(sameRow ? 2 : 1, LoadText(Text::To) + ' ' + suffix, lookup, tab);
    return {from, first.to};
}

void TfrmNPrint::settleLookup(LookupEdit &entry)
{
    if (!std::exchange(entry.unsettled, false))
        return;
    if (entry.caption)
        entry.caption->setText(captionOf(entry.lookup, entry.edit->text().trimmed()));
    if (entry.to && entry.to->text().isEmpty())
        entry.to->SetText(entry.edit->text());
}

/// A click on a button doesn't take the focus from an edit, so what was typed there may still wait.
void TfrmNPrint::settleLookups()
{
    for (LookupEdit &entry : lookups_)
        settleLookup(entry);
}

void TfrmNPrint::AddPeriod(const QString &tab, const QString &caption)
{
    periodPicker_ = addPeriodGroup(tab, caption, "Date");
}

void TfrmNPrint::AddEndPeriod(const QString &tab, const QString &caption)
{
    addPeriodGroup(tab, caption, "DateFin");
}

TEPickDateList *TfrmNPrint::addPeriodGroup(const QString &tab, const QString &caption, const QString &name)
{
    auto *picker = new TEPickDateList;
    auto *from = new TEDateEdit;
    auto *to = new TEDateEdit;
    CriteriaPanel &panel = GetTabPanel(tab);
    panel.addSeparator(caption.isEmpty() ? LoadText(PeriodHeading) : caption);
    panel.addLeft(LoadText(PeriodCaption), picker);
    panel.addLeft(LoadText(Text::From), from);
    panel.addRight(LoadText(Text::To), to);
    picker->setObjectName(name);
    picker->linkDates(*from, *to);
    picker->SetPeriod(Period::Custom);
    publish(name + "Du", from);
    publish(name + "Au", to);

    for (TEDateEdit *edit : {from, to})
        connect(edit, &TEDateEdit::dateChanged, this, guardedSlot([this, edit] { criterionEdited(edit); }));
    // Only a date that the user enters is copied: a caller who names just the first day means "from then on".
    connect(from, &TEDateEdit::dateChanged, this, [this, to](QDate date) {
        if (!settingValue_ && date.isValid() && !to->Date().isValid())
            to->SetDate(date);
    });
    return picker;
}

void TfrmNPrint::SetPeriodCode(int code)
{
    if (periodPicker_)
        periodPicker_->SelectPeriod(code);
}

void TfrmNPrint::AddSortChoice(const QString &tab)
{
    if (SortOrders.isEmpty())
        return;
    sortChoice_ = new TEImageEdit;
    sortChoice_->setObjectName("sortChoice");
    sortDescending_ = new TECheckBox(LoadText(Descending));
    sortDescending_->setObjectName("sortDescending");
    AddSeparator(LoadText(SortHeading), tab);
    GetTabPanel(tab).addLeft(LoadText(SortCaption), sortChoice_, sortDescending_);
    for (const QString &choice : std::as_const(SortOrders))
        sortChoice_->AddItem(choice, choice.isEmpty() ? LoadText(ModelOrder) : describeSortChoice(choice));
    connect(sortChoice_, &TEImageEdit::valueChanged, this, guardedSlot([this](const QString &choice) {
                sortDescending_->setEnabled(!choice.isEmpty());
                criterionEdited(sortChoice_);
            }));
    connect(sortDescending_, &QCheckBox::stateChanged, this,
            guardedSlot([this] { criterionEdited(sortDescending_); }));
    sortDescending_->setEnabled(false);
    sortChoice_->SetItemIndex(0);
}
