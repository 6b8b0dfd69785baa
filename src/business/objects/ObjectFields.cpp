#include "business/objects/ObjectFields.h"

#include "business/objects/BusinessObject.h"
#include "foundation/tools/ToolBox.h"

namespace {

bool isNumeric(VarType type)
{
    return (type >= varSmallint && type <= varCurrency) || type == varByte || type == varInt64;
}

} // namespace

TAppObjField::TAppObjField(TAppObjData &object, QString name, TAppObjFieldKind kind)
    : object_(object), name_(std::move(name)), kind_(kind), readOnly_(kind == fkLookup)
{
}

void TAppObjField::SetKind(TAppObjFieldKind kind)
{
    if (std::exchange(kind_, kind) == kind)
        return;
    object_.GetFields().kindChanged();
    SetReadOnly(kind == fkLookup);
}

VarType TAppObjField::GetDataType() const
{
    return dataType_ == varUnknown ? varType(value_) : dataType_;
}

void TAppObjField::SetDataType(VarType type)
{
    if (type == varOleStr)
        type = varString;
    if (std::exchange(dataType_, type) == type || !object_.hasOption(ooZeroDefaults))
        return;
    if (isNumeric(type) || type == varBoolean)
        DefaultValue = *convertValue(QVariant(0), type);
}

QString TAppObjField::GetAsStorageText() const
{
    return VarToStorageText(value_);
}

QString TAppObjField::GetDisplayText() const
{
    return FormatVariant(value_, DisplayFormat);
}

void TAppObjField::SetAsStorageText(const QString &text)
{
    setValue(StorageTextToVar(text, value_, GetDataType()));
}

std::optional<QVariant> TAppObjField::fitted(const QVariant &value) const
{
    const VarType given = varType(value), wanted = GetDataType();
    const bool blankNumber =
        given == varString && (isNumeric(wanted) || wanted == varBoolean) && value.toString().isEmpty();
    if (given <= varNull || blankNumber)
        return Nullable ? nullValue() : DefaultValue;

    const bool untyped = wanted <= varNull || wanted == varUnknown;
    const auto converted =
        untyped || (given == wanted && given != varDate) ? value : convertValue(value, wanted);
    return converted && wanted == varString ? fittedText(converted->toString()) : converted;
}

QVariant TAppObjField::fittedText(QString text) const
{
    if (object_.hasOption(ooTrimText) && !Secret)
        text = std::move(text).trimmed();
    if (text.isEmpty())
        return nullValue();
    if (CharCase != ecNormal)
        text = CharCase == ecUpperCase ? UpperNoAccents(text) : text.toLower();
    if (Size > 0 && text.size() > Size)
        text.truncate(text.at(Size - 1).isHighSurrogate() ? Size - 1 : Size);
    return text;
}

void TAppObjField::setValue(const QVariant &value)
{
    auto result = fitted(value);
    if (!result)
        return RefreshControls();
    if (object_.isBusy(bfLoading | bfCancelling))
        return reset(*result);
    if (sameValue(*result, value_))
        return;

    const bool derived = kind_ == fkCalculated && object_.isBusy(bfCalculating);
    const bool change = object_.holdsRecord() && !derived;
    if (change) {
        SetModified(true);
        if (!modified_)
            return;
    }
    previousValue_ = std::exchange(value_, *std::move(result));
    if (change && object_.GetUpdateCount() == 0) {
        if (kind_ != fkLookup)
            object_.FieldChanged(this);
        RefreshControls();
    }
}

void TAppObjField::assign(const QVariant &value)
{
    const auto result = fitted(value);
    if (!result || sameValue(*result, value_))
        return;
    previousValue_ = std::exchange(value_, *result);
    if (object_.GetUpdateCount() == 0)
        RefreshControls();
}

void TAppObjField::reset(const QVariant &value)
{
    value_ = value;
    loadedValue_ = value_;
    previousValue_ = value_;
}

void TAppObjField::SetModified(bool modified)
{
    if (modified == modified_)
        return;
    if (modified)
        object_.SetModified(true);
    modified_ = modified && object_.IsModified();
}

bool TAppObjField::GetReadOnly() const
{
    return readOnly_ || object_.IsReadOnly();
}

void TAppObjField::SetReadOnly(bool readOnly)
{
    if (std::exchange(readOnly_, readOnly) == readOnly)
        return;
    governsControls_ = true;
    RefreshControls();
}

void TAppObjField::RefreshControls()
{
    object_.showInControls(this);
}

void TAppObjField::SetMinValue(int value)
{
    if (value < maxValue_)
        minValue_ = value;
}

void TAppObjField::SetMaxValue(int value)
{
    if (value > minValue_)
        maxValue_ = value;
}

void TAppObjField::setLookup(const Lookup &lookup)
{
    lookup_ = lookup;
    lookedUp_.reset();
}

TAppObjField &TAppObjFields::AddField(const QString &name, VarType type, TAppObjFieldKind kind)
{
    TAppObjField &field = *owned_.emplace_back(std::make_unique<TAppObjField>(object_, name, kind));
    field.SetDataType(type);
    all_ << &field;
    classify(field);
    if (!FindField(name)) {
        byName_.insert(name, &field);
        byName_.insert(name.toLower(), &field);
    }
    return field;
}

TAppObjField &TAppObjFields::AddLookupField(const QString &name, const Lookup &lookup, VarType type)
{
    TAppObjField &field = AddField(name, type, fkLookup);
    field.setLookup(lookup);
    return field;
}

TAppObjField *TAppObjFields::FindField(const QString &name) const
{
    TAppObjField *field = byName_.value(name);
    return field ? field : byName_.value(name.toLower());
}

void TAppObjFields::classify(TAppObjField &field)
{
    if (field.Kind() == fkStored)
        stored_ << &field;
    else if (field.Kind() == fkLookup)
        lookups_ << &field;
}

void TAppObjFields::kindChanged()
{
    stored_.clear();
    lookups_.clear();
    for (TAppObjField *field : std::as_const(all_))
        classify(*field);
}

void TAppObjFields::CommitValues()
{
    for (TAppObjField *field : std::as_const(all_)) {
        field->reset(field->Value());
        field->SetModified(false);
    }
}
