// The columns that users add to a dictionary, as the ini text that a company keeps in `AppInfo`.

#include "foundation/dictionary/Dictionary.h"
#include "platform/files/IniFile.h"

#include <QRegularExpression>

namespace {

constexpr char ColumnSection[] = "C";

QString sectionName(int number)
{
    return "OBJ" + QString::number(number);
}

/// The name goes into statements as it stands.
bool isIdentifier(const QString &name)
{
    static const QRegularExpression identifier(R"(\A\p{L}[\p{L}0-9_]{0,127}\z)");
    return identifier.match(name).hasMatch();
}

/// Calls `visit(key, getter, setter, default)` for each stored attribute in the stored order; an
/// enumeration also gives its last value.
template <class Visitor>
void forEachAttribute(Visitor visit)
{
    using C = TroBaseDicoColumn;
    const QString none;
    // clang-format off
    visit("Alignment",         &C::Alignment,         &C::SetAlignment,         taLeftJustify, taCenter);
    visit("AutoUnique",        &C::AutoUnique,        &C::SetAutoUnique,        false);
    visit("CharCase",          &C::CharCase,          &C::SetCharCase,          ccNormal, ccLowerCase);
    visit("Currency",          &C::Currency,          &C::SetCurrency,          false);
    visit("CustomConstraint",  &C::CustomConstraint,  &C::SetCustomConstraint,  none);
    visit("DataType",          &C::DataType,          &C::SetDataType,          dtUnknownType, dtWChar);
    visit("DefaultExpression", &C::DefaultExpression, &C::SetDefaultExpression, none);
    visit("Description",       &C::Description,       &C::SetDescription,       none);
    visit("DisplayFormat",     &C::DisplayFormat,     &C::SetDisplayFormat,     none);
    visit("DisplayLabel",      &C::DisplayLabel,      &C::SetDisplayLabel,      none);
    visit("DisplayValues",     &C::DisplayValues,     &C::SetDisplayValues,     none);
    visit("DisplayWidth",      &C::DisplayWidth,      &C::SetDisplayWidth,      0);
    visit("EditFormat",        &C::EditFormat,        &C::SetEditFormat,        none);
    visit("EditMask",          &C::EditMask,          &C::SetEditMask,          none);
    visit("Images",            &C::Images,            &C::SetImages,            none);
    visit("MaxValue",          &C::MaxValue,          &C::SetMaxValue,          none);
    visit("MinValue",          &C::MinValue,          &C::SetMinValue,          none);
    visit("Nullable",          &C::Nullable,          &C::SetNullable,          true);
    visit("Precision",         &C::Precision,         &C::SetPrecision,         0);
    visit("Primary",           &C::Primary,           &C::SetPrimary,           false);
    visit("ReadOnly",          &C::ReadOnly,          &C::SetReadOnly,          false);
    visit("Required",          &C::Required,          &C::SetRequired,          false);
    visit("Size",              &C::Size,              &C::SetSize,              0);
    visit("Unique",            &C::Unique,            &C::SetUnique,            false);
    visit("ValidChars",        &C::ValidChars,        &C::SetValidChars,        none);
    visit("Values",            &C::Values,            &C::SetValues,            none);
    visit("Visible",           &C::Visible,           &C::SetVisible,           true);
    // clang-format on
}

struct Writer {
    IniFile &ini;
    QString section;

    void write(const char *key, int value) const { ini.setInteger(section, key, value); }
    void write(const char *key, bool value) const { ini.setBoolean(section, key, value); }
    void write(const char *key, QString value) const
    {
        // An ini value is one line.
        ini.setValue(section, key, value.replace('\r', ' ').replace('\n', ' '));
    }
};

struct Reader {
    const IniFile &ini;
    QString section;

    int read(const char *key, int fallback) const { return ini.integer(section, key, fallback); }
    bool read(const char *key, bool fallback) const { return ini.boolean(section, key, fallback); }
    QString read(const char *key, const QString &fallback) const { return ini.value(section, key, fallback); }

    template <class Enum>
    Enum read(const char *key, Enum fallback, Enum last) const
    {
        const int number = ini.integer(section, key, fallback);
        return number >= 0 && number <= last ? static_cast<Enum>(number) : fallback;
    }
};

void writeColumn(const Writer &writer, const TroDicoColumn &column)
{
    writer.write("Type", QString(ColumnSection));
    writer.write("Parent", column.GetTable()->Name());
    writer.write("Name", column.Name());
    forEachAttribute([&](const char *key, auto get, auto...) { writer.write(key, (column.*get)()); });
}

void readColumn(const Reader &reader, TroDicoColumn &column)
{
    forEachAttribute(
        [&](const char *key, auto, auto set, auto... limits) { (column.*set)(reader.read(key, limits...)); });
}

} // namespace

void TroCustomDictionary::SaveUserColumns(IniFile &ini) const
{
    int number = 0;
    for (const TroDicoTable *table : tables_) {
        for (const TroDicoColumn *column : table->Columns()) {
            if (column->IsUserColumn())
                writeColumn({ini, sectionName(++number)}, *column);
        }
    }
}

QString TroCustomDictionary::GetUserColumnsText() const
{
    IniFile ini;
    SaveUserColumns(ini);
    // In the stored form an empty line follows each section.
    QString text = ini.toText();
    return text.isEmpty() ? text : text.replace("\r\n[", "\r\n\r\n[") + "\r\n";
}

void TroCustomDictionary::LoadUserColumns(const IniFile &ini)
{
    for (int number = 1; ini.hasSection(sectionName(number)); ++number) {
        const QString section = sectionName(number);
        const QString name = ini.value(section, "Name");
        TroDicoTable *table = FindTable(ini.value(section, "Parent"));
        if (ini.value(section, "Type") != ColumnSection || !table || !IsUserColumnName(name) ||
            !isIdentifier(name))
            continue;
        TroDicoColumn *column = table->ColumnByName(name);
        readColumn({ini, section}, column ? *column : *table->Columns().Add(name));
    }
}

void TroCustomDictionary::LoadUserColumnsText(const QString &text)
{
    LoadUserColumns(IniFile::fromText(text));
}
