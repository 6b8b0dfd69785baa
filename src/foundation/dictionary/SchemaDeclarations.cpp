#include "foundation/dictionary/SchemaDeclarations.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Regional.h"

namespace schema {

namespace {

constexpr int MoneyDecimals = 4;

QString text(int number)
{
    return number == NoCaption ? QString() : LoadText(TextId{number});
}

QString defaultExpression(const QString &declared)
{
    return declared == "True" || declared == "False" ? SQLBoolToStr(declared == "True") : declared;
}

QString withUserSeparators(const QString &characters)
{
    QString result;
    for (QChar character : characters) {
        if (character == '.')
            result += regional().decimalSeparator;
        else
            result += character == '/' ? regional().dateSeparator : character;
    }
    return result;
}

QString endingNumber(const QString &name)
{
    qsizetype start = name.size();
    while (start > 0 && name[start - 1].isDigit())
        --start;
    return name.mid(start);
}

void setChoices(TroBaseDicoColumn &column, const Choices &choices)
{
    QString captions = text(choices.captions);
    for (int caption : choices.captionEach)
        captions += text(caption) + ';';
    column.SetValues(choices.valuesText ? text(choices.valuesText) : choices.values);
    column.SetDisplayValues(captions);
    column.SetImages(choices.images);
}

/// Carries out the rows of one table.
struct TableWriter {
    TroDicoTable &table;

    void operator()(const Column &row) const
    {
        const QString name = named(row.name);
        QString caption = text(row.caption);
        if (row.flags & Numbered)
            caption += ' ' + endingNumber(name);
        TroDicoColumn *column =
            row.type.category ? table.Columns().AddColCat(name, caption, row.type.category)
                              : table.Columns().AddColumn(name, caption, row.type.dataType, row.type.size);
        if (row.flags & NotNull)
            column->SetNullable(false);
        column->SetAutoUnique(row.flags & AutoUnique);
        column->SetPrimary(row.flags & Primary);
        column->SetVisible(!(row.flags & Hidden));
        column->SetSecret(row.flags & Secret);
        if (row.flags & RichText) {
            column->SetTypeRtf(true);
            column->SetFieldNameRtfAsClear(name + "C");
        }
        if (*row.byDefault)
            column->SetDefaultExpression(defaultExpression(row.byDefault));
        if (row.choices)
            setChoices(*column, *row.choices);
    }

    void operator()(const PrimaryIndex &row) const { addIndex(row.name, row.columns)->SetPrimary(true); }
    void operator()(const Index &row) const { addIndex(row.name, row.columns); }
    void operator()(const UniqueIndex &row) const { addIndex(row.name, row.columns)->SetUnique(true); }

    void operator()(const SpeedIndex &row) const
    {
        addIndex(SpeedIndexPrefix + QString(row.columns).replace(' ', '_'), row.columns);
    }

    void operator()(const Key &row) const
    {
        TroDicoKey *key = table.Keys().Add();
        key->SetRelatedTableName(row.relatedTable);
        key->Columns().Add(named(row.column))->SetRelatedColumnName(row.relatedColumn);
    }

    void operator()(const Step &row) const { row.run(table); }

    QString named(QString pattern) const { return pattern.replace('*', table.Prefix()); }

    TroDicoIndex *addIndex(const QString &name, const QString &columns) const
    {
        TroDicoIndex *index = table.Indexes().Add(named(name));
        for (const QString &column : named(columns).split(' '))
            index->Columns().Add(column);
        return index;
    }
};

} // namespace

void declare(TroCustomDictionary &dictionary, std::span<const Category> categories)
{
    for (const Category &row : categories) {
        TroDicoColumnCategory *category = dictionary.ColumnCategories().Add(row.name);
        category->SetDataType(row.type.dataType);
        category->SetSize(row.type.size);
        category->SetNullable(!(row.flags & NotNull));
        category->SetSecret(row.flags & Secret);
        category->SetCharCase(row.flags & UpperCase ? ccUpperCase : ccNormal);
        category->SetAlignment(row.flags & RightAligned ? taRightJustify : taLeftJustify);
        category->SetCurrency(row.flags & Money);
        category->SetPrecision(row.flags & Money ? MoneyDecimals : 0);
        category->SetDefaultExpression(defaultExpression(row.byDefault));
        category->SetValidChars(withUserSeparators(row.validChars));
        category->SetDisplayFormat(row.displayFormat);
        category->SetEditFormat(row.editFormat);
        category->SetMinValue(row.min);
        category->SetMaxValue(row.max);
        if (row.flags & OwnDefault)
            category->SetOptions(category->Options().setFlag(coDefaultExpression, false));
        if (row.choices)
            setChoices(*category, *row.choices);
    }
}

void declare(TroCustomDictionary &dictionary, std::span<const Table> tables)
{
    for (const Table &row : tables) {
        TroDicoTable *table = dictionary.Tables().Add(row.name);
        table->SetDescription(text(row.caption));
        table->SetPrefix(row.prefix);
        table->SetOptions(row.options);
        declare(*table, row.rows);
    }
}

void declare(TroDicoTable &table, Rows rows)
{
    for (const Row &row : rows)
        std::visit(TableWriter{table}, row);
}

} // namespace schema
