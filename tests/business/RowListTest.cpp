#include "business/objects/DetailRows.h"
#include "foundation/dictionary/Dictionary.h"
#include "tests/support/Test.h"

namespace {

struct Watcher : RowListView {
    QStringList events;
    QString take() { return std::exchange(events, {}).join(' '); }

    void rowInserting(RowNode *, int index) override { events << QString("+%1").arg(index); }
    void rowsRemoving(RowNode *, int first, int last) override
    {
        events << QString("-%1..%2").arg(first).arg(last);
    }
    void rowsReordered() override { events << "order"; }
    void rowChanged(RowNode *node) override { events << (node ? "cell" : "cells"); }
    void focusChanged() override { events << "focus"; }
    void listClosing() override { events << "end"; }
};

RowNode *add(RowList &list, const QString &name, RowNode *parent = nullptr)
{
    RowNode *node = list.Add(parent);
    node->SetValue(list.ColumnByName("name"), name);
    return node;
}

/// In tree order, with a dot for each level.
QString names(const RowList &list)
{
    QStringList found;
    for (const RowNode *node = list.Item(0); node; node = node->GetNext())
        found << QString(node->Level(), '.') + node->GetAsString(list.ColumnByName("name"));
    return found.join(' ');
}

} // namespace

Q_DECLARE_METATYPE(ColumnClass)

class RowListTest : public QObject {
    Q_OBJECT

private slots:
    void cellsHoldValues_data()
    {
        QTest::addColumn<ColumnClass>("type");
        QTest::addColumn<QVariant>("given");
        QTest::addColumn<QVariant>("read");
        QTest::addColumn<QString>("shown");
        const auto row = [](const char *title, ColumnClass type, const QVariant &given, const QVariant &read,
                            const QString &shown) { QTest::newRow(title) << type << given << read << shown; };
        const auto money = columnClass<TECurrencyColumn>(), check = columnClass<TECheckColumn>(),
                   date = columnClass<TreeDateColumn>();
        row("money", money, "1234,5", toValue("1234.5"_eur), "1.234,50");
        row("zero", money, 0, toValue(Currency()), "");
        row("no money", money, "mucho", toValue(Currency()), "");
        row("double", columnClass<TEDoubleColumn>(), 0.125, 0.125, "0,13");
        row("integer", columnClass<TEIntColumn>(), "7", 7, "7,00");
        row("ticked text", check, "TRUE", true, "");
        row("ticked number", check, -1, true, "");
        row("grey", check, nullValue(), false, "");
        row("date", date, "5/3/2024", toValue(QDate(2024, 3, 5)), "05/03/2024");
        row("day zero", date, "30/12/1899", nullValue(), "");
        row("no date", date, "ayer", nullValue(), "ayer");
        row("rich text", columnClass<TEdxTreeListRTFColumn>(), "{\\rtf1 Hola}", "{\\rtf1 Hola}", "Hola");
    }
    void cellsHoldValues()
    {
        QFETCH(ColumnClass, type);
        QFETCH(QVariant, given);
        const auto list = create<TTreeListCom>();
        TreeColumn *column = list->AddColumn("cell", type);
        if (auto *money = dynamic_cast<TECurrencyColumn *>(column))
            money->SetDisplayFormat("#,##0.00");
        TNodeCom *node = list->Add();
        node->SetValue(column, given);
        QTEST(node->GetValue(column), "read");
        QTEST(list->look(*node, *column).text, "shown");
    }

    void columnsTakeTheirFormatsFromTheDictionary()
    {
        const auto dictionary = create<TroDictionary>();
        dictionary->Tables()
            .Add("T")
            ->Columns()
            .AddColumn("amount", "Importe", dtCurrency)
            ->SetDisplayFormat("#,##0.00");
        const auto list = create<TTreeListCom>();
        const auto addColumn = [&](const QString &name, ColumnClass type) {
            return static_cast<TECurrencyColumn *>(
                AddDictionaryColumn(*list, {name, type, "T"}, *dictionary));
        };
        QVERIFY(!addColumn("missing", columnClass<TEIntColumn>()));
        const TECurrencyColumn *whole = addColumn("amount", columnClass<TEIntColumn>());
        QVERIFY(whole->EditFormat() == "0" && whole->Decimals() == 0);
        TECurrencyColumn *money = addColumn("amount", columnClass<TECurrencyColumn>());
        QVERIFY(money->EditFormat() == "0.00" && money->Decimals() == 2 && money->Caption == "Importe");
        QCOMPARE(list->columns().size(), 1);

        TNodeCom *special = list->Add(), *usual = list->Add();
        special->SetValue(money, 1.5);
        special->SetDecimals(money, 3);
        QCOMPARE(list->look(*special, *money).text, "1,500");
        QVERIFY(list->CanShowEditor(*special, *money) && money->DecimalPlaces == 3);
        QVERIFY(list->CanShowEditor(*usual, *money) && money->DecimalPlaces == 2);
    }

    void theWidgetFollowsAndTheUserKeepsHisPlace()
    {
        Watcher watcher;
        auto list = create<RowList>();
        TreeColumn *name = list->AddColumn("name");
        list->setView(&watcher);
        QStringList moves;
        list->OnChangeNode = [&](RowList &, RowNode *from, RowNode *to) {
            moves << (from ? from->GetAsString(name) : "") + '>' + (to ? to->GetAsString(name) : "");
        };
        const auto refill = [&] {
            list->Clear();
            for (const char *text : {"c", "b", "a"})
                add(*list, text);
        };

        list->updating(refill);
        QCOMPARE(watcher.take(), "+0 +1 +2 cells");
        list->SetFocusedNode(list->Item(1));
        list->updating(refill);
        QCOMPARE(watcher.take(), "focus -0..2 +0 +1 +2 cells focus");
        list->Delete(list->FocusedNode());
        list->Delete(list->FocusedNode());
        list->SetFocusedNode(add(*list, "Á"));
        QCOMPARE(moves.join(' '), ">b >b >a >c c>Á");

        watcher.take();
        name->Sorted = ColumnSort::Ascending;
        list->Sort();
        list->Sort();
        QCOMPARE(names(*list), "Á c");
        list.reset();
        QCOMPARE(watcher.take(), "order end");
    }

    void rowsFormATree()
    {
        const auto list = create<TTreeListCom>();
        list->AddColumn("name");
        RowNode *a = add(*list, "a"), *b = add(*list, "b"), *c = add(*list, "c", b);
        add(*list, "d", c);
        list->Move(*a, nullptr, b);
        QCOMPARE(names(*list), "b .c ..d .a");
        QCOMPARE(list->GetLastNode(), a);
        QCOMPARE(a->GetPrev(), c->Item(0));
        QVERIFY(!errorOf([&] { list->Move(*b, nullptr, c); }).isEmpty());

        for (RowNode *node : {a, c})
            static_cast<TNodeCom *>(node)->SetId(5);
        list->Delete(b);
        QCOMPARE(list->DeletedNodes().size(), 1);
        QVERIFY(list->DeletedNodes().FindId(5));
    }

    void copiesGoByColumnName()
    {
        const auto source = create<TTreeListCom>(), target = create<TTreeListCom>();
        source->SetOptions({.multiSelect = true});
        source->AddColumn("name");
        source->AddColumn("dropped");
        const TreeColumn *amount = source->AddColumn<TECurrencyColumn>("amount");
        const TreeColumn *targetAmount = target->AddColumn<TECurrencyColumn>("amount");
        target->AddColumn("name");
        RowNode *a = add(*source, "a"), *child = add(*source, "b", a);
        add(*source, "c");
        RowNode *d = add(*source, "d");
        source->Item(0)->SetId(4);
        source->Item(0)->SetDecimals(amount, 3);
        a->SetValue(amount, "2.5"_eur);

        target->AssignTreeList(source.get());
        QCOMPARE(names(*target), "a .b c d");
        QCOMPARE(target->look(*target->Item(0), *targetAmount).text, "2,500");
        QCOMPARE(target->Item(0)->GetId(), TNodeCom::NoId);

        for (RowNode *node : {d, child, a})
            node->SetSelected(true);
        const auto copy = source->CopySelectionTo(true);
        QCOMPARE(names(*copy), "a .b d");
        QCOMPARE(copy->Item(0)->GetValue(copy->ColumnByName("amount")), toValue("2.5"_eur));
        QCOMPARE(copy->Item(1)->SourceNode(), d);
        source->Delete(d);
        QVERIFY(!copy->Item(1)->SourceNode());
    }
};

TARVOS_TEST(RowListTest)
#include "RowListTest.moc"
