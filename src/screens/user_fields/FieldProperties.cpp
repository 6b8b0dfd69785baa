#include "screens/user_fields/FieldProperties.h"

#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "foundation/dictionary/ValueKinds.h"
#include "foundation/installation/NumberedTexts.h"
#include "platform/messages/Prompts.h"
#include "screens/builder/FormBuilder.h"

#include <QBoxLayout>
#include <QScopedValueRollback>

namespace {

constexpr TextId CaseCaption{917};
constexpr TextId AnyCase{918};
constexpr TextId UpperCase{919};
constexpr TextId LowerCase{920};
constexpr TextId DecimalsCaption{921};
constexpr TextId ValuesCaption{922};
constexpr TextId MinimumCaption{923};
constexpr TextId MaximumCaption{924};
constexpr TextId LengthCaption{925};
constexpr TextId CodeCaption{932};
constexpr TextId DescriptionCaption{933};

constexpr int ValueRows = 70;
constexpr int LongestText = 255;
constexpr int MostDecimals = 4;
constexpr int LargestLimit = 999'999'999;

} // namespace

/// Codes and their descriptions, followed by empty rows.
class ValidValuesList : public RowList {
public:
    using RowList::RowList;

    TreeColumn *code = nullptr;
    TreeColumn *description = nullptr;
    bool edited = false;

    void load(const QList<ValidValue> &values, const QStringList &lockedCodes)
    {
        edited = false;
        updating([&] {
            Clear();
            for (const ValidValue &value : values) {
                RowNode *row = Add();
                row->SetValue(code, value.code);
                row->SetValue(description, value.description);
                row->Data = lockedCodes.contains(value.code);
            }
            while (Count() < ValueRows)
                Add();
            SetFocusedNode(Item(0));
            SetFocusedColumn(code);
        });
    }

    /// Up to the last row that holds something.
    QList<ValidValue> values() const
    {
        QList<ValidValue> values;
        for (const RowNode *row : nodes())
            values << ValidValue{row->GetAsString(code), row->GetAsString(description)};
        while (!values.isEmpty() && values.last() == ValidValue())
            values.removeLast();
        return values;
    }

    void AfterEdit(RowNode &, TreeColumn &) override { edited = true; }

protected:
    void opening() override
    {
        RowList::opening();
        SetOptions(
            {.editing = true, .showLines = false, .showButtons = false, .showRoot = false, .showGrid = true});
        code = AddColumn("code", LoadText(CodeCaption));
        code->CharCase = ecUpperCase;
        code->SetWidth(80);
        description = AddColumn("description", LoadText(DescriptionCaption));
        description->SetWidth(160);
    }

    bool DoEditing(RowNode &row, TreeColumn &) override { return !isLocked(row); }

    void DoCustomDrawCell(const RowNode &row, const TreeColumn &, bool, CellLook &look) const override
    {
        if (isLocked(row))
            look.color = QPalette().color(QPalette::Disabled, QPalette::Text);
    }

private:
    static bool isLocked(const RowNode &row) { return row.Data.toBool(); }
};

TPropertyEditor::TPropertyEditor(QWidget *parent) : QWidget(parent), values_(::create<ValidValuesList>())
{
    using namespace Form;
    constexpr int LimitWidth = 14;
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(build(Stack{make(LoadText(LengthCaption), length_).named("length"),
                                  make(LoadText(CaseCaption), charCase_).named("case"),
                                  make(LoadText(DecimalsCaption), decimals_).named("decimals"),
                                  make(LoadText(MinimumCaption), minimum_).width(LimitWidth).named("minimum"),
                                  make(LoadText(MaximumCaption), maximum_).width(LimitWidth).named("maximum"),
                                  make(LoadText(ValuesCaption), grid_).grow().named("values")}));

    length_->setRange(1, LongestText);
    decimals_->setRange(0, MostDecimals);
    charCase_->AddIntItem(ccNormal, LoadText(AnyCase));
    charCase_->AddIntItem(ccUpperCase, LoadText(UpperCase));
    charCase_->AddIntItem(ccLowerCase, LoadText(LowerCase));
    for (TECurrencyEdit *limit : {minimum_, maximum_})
        limit->SetNumberFormat(
            {.displayFormat = ",0;-,0", .decimals = 0, .minValue = -LargestLimit, .maxValue = LargestLimit});

    grid_->setRows(values_.get());
    values_->OnChangeNode = [this](RowList &, RowNode *left, RowNode *) {
        if (left && values_->edited && !movingFocus_)
            checkRow(left->Index());
    };
    clear();
}

TPropertyEditor::~TPropertyEditor() = default;

void TPropertyEditor::showRowsOf(TroDicoDataType type)
{
    length_->setVisible(type == dtVarChar);
    charCase_->setVisible(type == dtVarChar || type == dtLongVarChar);
    decimals_->setVisible(type == dtCurrency);
    minimum_->setVisible(isNumeric(type));
    maximum_->setVisible(isNumeric(type));
    grid_->setVisible(type == dtVarChar);
}

void TPropertyEditor::load(const UserField &field, const QStringList &lockedCodes)
{
    const UserFieldEntry &entry = field.entry;
    length_->setValue(entry.length);
    charCase_->SetValueInt(entry.charCase);
    decimals_->setValue(entry.decimals);
    minimum_->SetValue(double(entry.minimum));
    maximum_->SetValue(double(entry.maximum));
    values_->cancelEditor();
    values_->load(entry.values, lockedCodes);
    for (QWidget *edit : std::initializer_list<QWidget *>{length_, charCase_, decimals_, minimum_, maximum_})
        edit->setEnabled(field.isNew());
    showRowsOf(entry.type);
}

void TPropertyEditor::clear()
{
    load({}, {});
    showRowsOf(dtUnknownType);
}

void TPropertyEditor::store(UserFieldEntry &entry)
{
    values_->commitEditor();
    entry.length = length_->value();
    entry.charCase = TroDicoCharCase(charCase_->ValueInt());
    entry.decimals = decimals_->value();
    entry.minimum = qRound(minimum_->AsFloat());
    entry.maximum = qRound(maximum_->AsFloat());
    entry.values = values_->values();
}

bool TPropertyEditor::valuesAreTouched() const
{
    return values_->edited || values_->isEditing();
}

void TPropertyEditor::checkRow(int row)
{
    UserFieldEntry entry;
    store(entry);
    try {
        if (row < entry.values.size())
            UserFieldChanges::checkValue(entry, row);
    } catch (const UserFieldError &error) {
        goTo(error);
        showError(error.message());
    }
}

void TPropertyEditor::goTo(const UserFieldError &error)
{
    if (error.place == UserFieldError::Minimum)
        return minimum_->setFocus();
    const QScopedValueRollback moving(movingFocus_, true);
    values_->SetFocusedNode(values_->Item(error.row));
    values_->SetFocusedColumn(error.place == UserFieldError::ValueCode ? values_->code
                                                                       : values_->description);
    grid_->setFocus();
}
