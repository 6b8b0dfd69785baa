#include "documents/base/LineTable.h"

#include "documents/base/Document.h"
#include "documents/base/DocumentVat.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"

namespace {

constexpr TextId LoadingLines{11865};
constexpr TextId SavingLines{11868};

/// Shows how far a long document has got; a short one is done before anybody could see it.
class LineProgress {
public:
    LineProgress(const TVyPce &document, TextId text, qsizetype count) : text_(text), count_(count)
    {
        if (count >= Step && !document.hasOption(ooSilent))
            scope_.emplace();
    }
    void step()
    {
        if (scope_ && done_++ % Step == 0)
            scope_->show({.text = LoadText(text_), .position = done_, .maximum = count_});
    }

private:
    static constexpr int Step = 250;

    TextId text_;
    qsizetype count_;
    qsizetype done_ = 0;
    std::optional<ProgressScope> scope_;
};

QString letterOf(LineType type)
{
    return type == LineType::Blank ? QString() : QString(QChar(char(type)));
}

LineType typeOf(const QString &letter)
{
    for (const LineType type : {LineType::Article, LineType::Text, LineType::Subtotal, LineType::PageBreak}) {
        if (letter == QChar(char(type)))
            return type;
    }
    return LineType::Blank;
}

} // namespace

QVariant turned(const QVariant &number)
{
    if (isNothing(number))
        return number;
    return varType(number) == varCurrency ? toValue(-valueAs<Currency>(number))
                                          : toValue(0 - valueAs<double>(number));
}

/// A value of a line that no column shows.
struct LineTable::Property {
    const char *name;
    QVariant (*get)(const TVyNodePce &);
    void (*set)(TVyNodePce &, const QVariant &);
};

const QList<LineTable::Property> &LineTable::properties()
{
    using Line = TVyNodePce;
    using Value = const QVariant &;
    // clang-format off
    static const QList<Property> all{
        {"plID",        [](const Line &l) { return toValue(l.GetId()); },          [](Line &l, Value v) { l.SetId(valueAs<int>(v)); }},
        {"plType",      [](const Line &l) { return QVariant(letterOf(l.type_)); }, [](Line &l, Value v) { l.type_ = typeOf(valueAs<QString>(v)); }},
        {"plOrdre",     [](const Line &l) { return toValue(l.ordre_); },           [](Line &l, Value v) { l.ordre_ = valueAs<int>(v); }},
        {"plNavigator", [](const Line &l) { return toValue(l.itemType_); },        [](Line &l, Value v) { l.itemType_ = valueAs<int>(v, Line::NoItem); }},
        {"plSuiviStk",  [](const Line &l) { return toValue(l.suiviStk_); },        [](Line &l, Value v) { l.suiviStk_ = valueAs<bool>(v); }},
        {"plsmID",      [](const Line &l) { return toValue(l.stockMoveId_); },     [](Line &l, Value v) { l.stockMoveId_ = valueAs<int>(v, Line::NoMove); }},
        {"pltvID",      [](const Line &l) { return toValue(l.vatCode_); },         [](Line &l, Value v) { l.vatCode_ = valueAs<int>(v); }},
        {"plFraisUnOr", [](const Line &l) { return QVariant(l.fraisUnOr_); },      [](Line &l, Value v) { l.fraisUnOr_ = valueAs<QString>(v); }},
        {"plFraisOr",   [](const Line &l) { return QVariant(l.fraisOr_); },        [](Line &l, Value v) { l.fraisOr_ = valueAs<QString>(v); }},
        {"plPRForce",   [](const Line &l) { return toValue(l.prForce_); },         [](Line &l, Value v) { l.prForce_ = valueAs<bool>(v); }},
    };
    // clang-format on
    return all;
}

LineTable::LineTable(TVyPce &document)
    : document_(document), writer_(document, document.lineTableName(), keyColumn(), findStoredColumns())
{
}

QString LineTable::keyColumn() const
{
    return document_.MapFieldLig("plID");
}

QString LineTable::linkColumn() const
{
    return onSide(document_.GetFamily(), "vlveID");
}

QStringList LineTable::findStoredColumns()
{
    const TroDicoTable *table = TVyPce::GetDictionary().FindTable(document_.lineTableName());
    CHECK_INVARIANT(table);
    QStringList names{linkColumn()};
    for (const Property &property : properties()) {
        if (const TroDicoColumn *stored = table->ColumnByName(document_.MapFieldLig(property.name))) {
            properties_ << &property;
            names << stored->Name();
        }
    }
    for (const TreeColumn *column : document_.Lines().columns()) {
        if (table->ColumnByName(column->Name())) {
            cells_ << Cell{column, isTurned(*column)};
            names << column->Name();
        }
    }
    return names;
}

/// Quantities, amounts and the margin; prices and discounts keep their sign.
bool LineTable::isTurned(const TreeColumn &column) const
{
    if (!document_.kind().flags.testFlag(kfCredit))
        return false;
    const TroDicoColumn *stored =
        TVyPce::GetDictionary().FindColumn(document_.lineTableName(), column.Name());
    const QString category = stored ? stored->ColumnCategoryName() : QString();
    return sameText(category, u"Quantite") || sameText(category, u"Montant") ||
           &column == document_.pl().Marge || &column == document_.pl().MargeHT;
}

void LineTable::load(const QString &sql, const QVariantList &values)
{
    QList<std::pair<int, const Property *>> properties;
    QList<std::pair<int, Cell>> cells;
    int unitDecimals = -1;
    QList<QVariantList> rows;
    {
        Rows result = GetAppDatabase().query(sql, values);
        for (const Property *property : std::as_const(properties_))
            properties.emplaceBack(result.indexOf(document_.MapFieldLig(property->name)), property);
        for (const TreeColumn *column : document_.Lines().columns()) {
            if (const int position = result.indexOf(column->Name()); position >= 0)
                cells.emplaceBack(position, Cell{column, isTurned(*column)});
        }
        unitDecimals = result.indexOf(u"unDecimal");
        while (result.next())
            rows << result.values();
    }

    const LineColumns &pl = document_.pl();
    LineProgress progress(document_, LoadingLines, rows.size());
    for (const QVariantList &row : std::as_const(rows)) {
        progress.step();
        TVyNodePce &line = *document_.Lines().Add();
        for (const auto &[position, property] : std::as_const(properties))
            property->set(line, row.value(position));
        if (line.Type() != LineType::Blank) {
            for (const auto &[position, cell] : std::as_const(cells))
                line.store(cell.column, cell.turned ? turned(row[position]) : row[position]);
            line.store(pl.TVA, document_.Tva().GetLabel(line.TVA(), true));
        }
        line.ArticleCode = line.GetAsString(pl.arID);
        line.SetQteDecimals(valueAs<int>(row.value(unitDecimals), line.QteDecimals()));
        document_.AfterLoadLine(line);
        document_.Prix().WriteLineCurrency(line);
    }
}

QVariantList LineTable::valuesOf(const TVyNodePce &line) const
{
    QVariantList values;
    values.reserve(properties_.size() + cells_.size() + 2);
    values << document_.key();
    for (const Property *property : properties_)
        values << property->get(line);
    for (const Cell &cell : cells_)
        values << (cell.turned ? turned(line.GetValue(cell.column)) : line.GetValue(cell.column));
    return values;
}

bool LineTable::save()
{
    TVyTreeListPce &lines = document_.Lines();
    for (const auto &deleted : std::as_const(lines.DeletedNodes()))
        writer_.remove(deleted->Id);

    LineProgress progress(document_, SavingLines, lines.Count());
    int order = -1;
    for (TVyNodePce *line : lines.lines()) {
        progress.step();
        // Gaps stay, so that a deletion rewrites no other line.
        order = std::max(order + 1, line->Ordre());
        line->SetOrdre(order);
        if (line->isNew())
            writer_.insert(valuesOf(*line));
        else if (line->Modified() && !writer_.update(line->GetId(), valuesOf(*line)))
            return false;
    }
    return true;
}
