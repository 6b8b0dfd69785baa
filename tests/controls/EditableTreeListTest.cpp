#include "controls/grids/EditableTreeList.h"
#include "controls/edits/CheckList.h"
#include "controls/grids/FieldTree.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "platform/files/Files.h"
#include "platform/office_formats/Rtf.h"
#include "tests/business/SampleObjects.h"
#include "tests/controls/Dragging.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/Look.h"

#include <QAction>
#include <QLineEdit>
#include <QVBoxLayout>

namespace {

class Lines : public TTreeListCom {
public:
    using TTreeListCom::TTreeListCom;

    int exits = 0;
    void DoExit() override { ++exits; }
    CellHeight DoCalcRowLineHeight(const RowNode &, const TreeColumn &column) const override
    {
        return column.kind() == ColumnKind::Rtf ? CellHeight::RichText : CellHeight::OneLine;
    }
};

/// Three empty lines between two edits, with the focus on the first cell.
struct Invoice : QWidget {
    Invoice()
    {
        code->CharCase = ecUpperCase;
        code->SetWidth(90);
        price->SetDisplayFormat("#,##0.00");
        total->DisableEditor = true;
        unit->Items = QStringList{"ud.", "kg"};
        unit->SetWidth(70);
        vat->Values = QStringList{"G", "R"};
        vat->Descriptions = QStringList{"General", "Reducido"};
        vat->ImageIndexes = {Picture::Table, Picture::FieldDate};
        RowListOptions options = lines->Options();
        options.multiSelect = true;
        lines->SetOptions(options);
        for (int line = 0; line < 3; ++line)
            lines->Add();
        tree->setRows(lines.get());
        auto *layout = new QVBoxLayout(this);
        for (QWidget *widget : std::initializer_list<QWidget *>{before, tree, after})
            layout->addWidget(widget);
        resize(1040, 330);
        activate(*this);
        tree->setFocus();
    }

    QString place() const
    {
        if (before->hasFocus() || after->hasFocus())
            return before->hasFocus() ? "before" : "after";
        return QString::number(lines->FocusedNode()->Index()) + lines->FocusedColumn()->Name() +
               (tree->isEditing() ? "*" : "");
    }
    void focus(int line, TreeColumn *column) const
    {
        lines->SetFocusedNode(lines->Item(line));
        lines->SetFocusedColumn(column);
    }
    QString cell(int line, const TreeColumn *column) const { return lines->Item(line)->GetAsString(column); }
    QPoint middle(int line, const TreeColumn *column) const
    {
        return tree->cellRect(line, column->Index()).center();
    }

    std::unique_ptr<Lines> lines = ::create<Lines>();
    TEdxTreeListButtonColumn *code = lines->AddColumn<TEdxTreeListButtonColumn>("code", "Artículo");
    TreeColumn *label = lines->AddColumn<TEdxTreeListRTFColumn>("label", "Descripción");
    TECurrencyColumn *price = lines->AddColumn<TECurrencyColumn>("price", "Precio");
    TreeColumn *total = lines->AddColumn<TECurrencyColumn>("total", "Importe");
    TETreeListPickColumn *unit = lines->AddColumn<TETreeListPickColumn>("unit", "Unidad");
    TETreeListImageColumn *vat = lines->AddColumn<TETreeListImageColumn>("vat", "IVA");
    TreeColumn *gift = lines->AddColumn<TECheckColumn>("gift", "Regalo");
    TreeColumn *day = lines->AddColumn<TreeDateColumn>("day", "Entrega");

    QLineEdit *before = new QLineEdit(this);
    TEdxTreeList *tree = new TEdxTreeList(this);
    QLineEdit *after = new QLineEdit(this);
};

void keys(const QString &sequence)
{
    for (const QString &name : sequence.split(' ')) {
        const QKeyCombination key = QKeySequence(name)[0];
        press(key.key(), key.keyboardModifiers());
    }
}

} // namespace

class EditableTreeListTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        applyLook();
        sample::registerRooms();
    }
    void cleanup() { QCOMPARE(scriptedPrompts().takeShown(), QStringList()); }

    void keysMove_data()
    {
        QTest::addColumn<QString>("pressed");
        QTest::addColumn<QString>("place"); // line, column, and * for an open editor
        const char *const rows[][2] = {
            {"Down", "1code"},
            {"Down Down Down", "after"},
            {"Up", "before"},
            {"Left", "before"},
            {"End Right", "1code"},
            {"Down Left", "0day"},
            {"PgDown End Right", "after"},
            {"Ctrl+End End Return", "after"},
            {"Tab", "after"},
            {"Return", "0code*"},
            {"Return Esc", "0code"},
            {"Return Down", "1code"},
            {"Return Up", "before"},
            {"Return Tab Tab Tab", "0unit*"},
            {"Return Tab Tab Tab Backtab", "0price*"},
            {"Right Right Return Right", "0total"},
            {"Right Right F2 Left", "0price*"},
            {"End Return Return", "1code*"},
            {"PgDown End F2 Return", "after"},
        };
        for (const auto &row : rows)
            QTest::newRow(row[0]) << row[0] << row[1];
    }
    void keysMove()
    {
        QFETCH(QString, pressed);
        const Invoice form;
        keys(pressed);
        QTEST(form.place(), "place");
        QCOMPARE(form.lines->exits, form.tree->hasFocus() || form.tree->isEditing() ? 0 : 1);
    }

    void aNoticeGoesWithItsList()
    {
        Invoice form;
        const auto others = ::create<Lines>();
        form.tree->showNotice(*form.lines->Item(1), "5 missing");
        const auto *notice = form.tree->findChild<QLabel *>("notice");
        QVERIFY(notice->isVisible());
        form.tree->setRows(others.get());
        QVERIFY(!notice->isVisible());
        form.lines.reset();
        QTest::qWait(0);
        QVERIFY(!notice->isVisible());
    }

    void aLineIsTypedWithEnterAlone()
    {
        Invoice form;
        type("tor8");
        keys("Return");
        type("Tornillo de acero");
        keys("Ctrl+Return");
        type("Caja de 100");
        keys("Up Down");
        QCOMPARE(form.place(), "0label*");
        keepPicture(form, "tree-list-note");
        keys("Return");
        type("1234.5");
        keys("Return");
        type("kg");
        keys("Return");
        type("r");
        keys("Return Space Return");
        type("050324");
        keys("Return");

        QCOMPARE(form.place(), "1code*");
        QStringList cells;
        for (const TreeColumn *column : form.lines->columns())
            cells << form.lines->look(*form.lines->Item(0), *column).text;
        QCOMPARE(cells.join('|'), "TOR8|Tornillo de acero\r\nCaja de 100|1.234,50||kg|Reducido||05/03/2024");
        QVERIFY(form.lines->Item(0)->GetAsBoolean(form.gift));
        QVERIFY(form.tree->cellRect(0, 0).height() > form.tree->cellRect(1, 0).height());
        type("clavo");
        keepPicture(form, "tree-list");

        form.after->setFocus();
        QCOMPARE(form.cell(1, form.code), "CLAVO");
    }

    void aWithdrawnTextComesBackWithTheKeyboard()
    {
        const Invoice form;
        type("tor");
        QCOMPARE(form.tree->withdrawText(), "TOR");
        form.after->setFocus();
        QCOMPARE(form.cell(0, form.code), "");
        form.tree->setFocus();
        type("8");
        keys("Return");
        QCOMPARE(form.cell(0, form.code), "TOR8");

        // Nor is it lost where the keyboard doesn't come back, or where another value has been picked.
        form.focus(1, form.code);
        type("cla");
        form.tree->withdrawText();
        form.after->setFocus();
        form.tree->commitEditor();
        QCOMPARE(form.cell(1, form.code), "CLA");
        form.focus(2, form.code);
        type("ang");
        form.tree->withdrawText();
        form.after->setFocus();
        form.tree->cancelEditor();
        form.tree->setFocus();
        QCOMPARE(form.place() + form.cell(2, form.code), "2code");
    }

    void escAsksBeforeMoreThanALineIsLost()
    {
        const Invoice form;
        form.focus(0, form.label);
        type("Tornillo");
        keys("Esc");
        QCOMPARE(form.place(), "0label");
        type("Tornillo");
        keys("Ctrl+Return");
        type("de acero");
        keys("Esc");
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        type("!");
        keys("Return");
        QCOMPARE(RtfToPlainText(form.cell(0, form.label)), "Tornillo\r\nde acero!");
        keys("Left Return Esc");
        QVERIFY(!form.tree->isEditing());
    }

    void amountsStayWithinLimits_data()
    {
        QTest::addColumn<double>("maximum");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<Currency>("stored");
        QTest::newRow("too large") << 0.0 << "20000000000"
                                   << "123.4567"_eur;
        QTest::newRow("too small") << 0.0 << "-20000000000"
                                   << "123.4567"_eur;
        QTest::newRow("above the maximum") << 100.0 << "150"
                                           << "100"_eur;
        QTest::newRow("below the minimum") << 100.0 << "-5"
                                           << "0"_eur;
        QTest::newRow("no limits") << 0.0 << "150,25"
                                   << "150.25"_eur;
        QTest::newRow("untouched") << 100.0 << ""
                                   << "123.4567"_eur;
    }
    void amountsStayWithinLimits()
    {
        QFETCH(double, maximum);
        QFETCH(QString, typed);
        const Invoice form;
        form.price->MaxValue = maximum;
        form.lines->Item(0)->SetValue(form.price, "123.4567"_eur);
        form.focus(0, form.price);
        keys("Return");
        type(typed);
        keys("Down");
        QTEST(form.lines->Item(0)->GetAsCurrency(form.price), "stored");
    }

    void buttonsChecksAndChoicesNeedOneStep()
    {
        const Invoice form;
        QStringList clicks;
        form.code->OnButtonClick = [&](int) {
            form.tree->commitEditor();
            clicks << form.cell(0, form.code);
        };
        type("to");
        keys("F4 Ctrl+Return");
        QCOMPARE(clicks, QStringList({"TO", "TO"}));

        QTest::mouseClick(form.tree->viewport(), Qt::LeftButton, {}, form.middle(1, form.gift));
        QVERIFY(form.lines->Item(1)->GetAsBoolean(form.gift));
        keys("Left Left F4 Down Return");
        QCOMPARE(form.cell(1, form.unit), "kg");
        keys("Return F4 Down Return");
        QVERIFY(!form.cell(1, form.vat).isEmpty());
        QCOMPARE(form.place(), "1vat");
    }

    void aChoiceIsFoundByItsFirstLetters()
    {
        const Invoice form;
        form.vat->Values = QStringList{"B", "R", "T"};
        form.vat->Descriptions = QStringList{"Transferencia", "Recibo", "Tarjeta"};
        form.focus(0, form.vat);
        type("ta");
        keys("Return");
        QCOMPARE(form.cell(0, form.vat), "T");
        QCOMPARE(form.place(), "0gift");
    }

    void tabTakesAnItemOfTheOpenListAndGoesOn()
    {
        const Invoice form;
        form.focus(0, form.unit);
        keys("F4 End Tab");
        QCOMPARE(form.cell(0, form.unit), "kg");
        QCOMPARE(form.place(), "0vat*");
        keys("F4 End Tab");
        QCOMPARE(form.cell(0, form.vat), "R");
        QCOMPARE(form.place(), "0gift");
    }

    void theOwnerActsWhileACellIsEdited()
    {
        Invoice form;
        form.tree->OnKeyDown = [&](const QKeyEvent &key) {
            if (key.key() == Qt::Key_Down && form.lines->FocusedNode() == form.lines->GetLastNode())
                form.lines->Add();
            return false;
        };
        form.addAction("", Qt::CTRL | Qt::Key_Delete, [&] { form.lines->Delete(form.lines->FocusedNode()); });
        form.focus(2, form.code);
        type("a");
        keys("Down");
        QCOMPARE(form.place(), "3code");
        type("b");
        keys("Ctrl+Del");
        QCOMPARE(form.place(), "2code");
        QCOMPARE(form.cell(2, form.code), "A");

        QVERIFY(form.lines->selectedNodes() == QList<RowNode *>{form.lines->Item(2)});

        type("x");
        form.tree->setFocus(Qt::MouseFocusReason);
        keys("Backspace");
        type("c");
        form.lines->FireChangeNode();
        QCOMPARE(form.cell(2, form.code), "C");
        type("d");
        form.lines.reset();
        QCOMPARE(form.tree->lineCount(), 0);
        keys("Return");
    }

    void nothingIsTypedIntoALockedRecord()
    {
        const TestCompany company;
        const auto saved = sample::appended<sample::Terms>("30D");
        saved->add(30);
        QVERIFY(saved->Post());
        struct Refusing : sample::Terms {
            bool BeforeEdit() override { return false; }
        };
        const auto terms = sample::loaded<Refusing>("30D");
        TEdxTreeList tree;
        tree.setRows(&terms->lines());
        activate(tree);
        type("6");
        keys("Return F2 Del");
        QVERIFY(!tree.isEditing());
        QCOMPARE(terms->lines().Item(0)->GetAsInteger(terms->days), 30);
        QCOMPARE(terms->State(), osBrowse);
    }

    void rowsAreDraggedWithinAndBetweenLists()
    {
        Invoice form;
        const auto otherLines = create<Lines>();
        otherLines->AddColumn("code");
        otherLines->Add();
        auto *other = new TEdxTreeList;
        other->setRows(otherLines.get());
        form.layout()->addWidget(other);
        QApplication::processEvents();

        QStringList drops;
        otherLines->OnDropNodes =
            form.lines->OnDropNodes = [&](auto &copy, TNodeCom &target, auto modifiers) {
                drops << QString("%1 onto %2%3")
                             .arg(copy.Count())
                             .arg(target.Index())
                             .arg(modifiers ? " copied" : "");
            };
        form.tree->Draggable = true;
        const auto drag = [&](TEdxTreeList &to, int line, const std::function<void()> &onTheWay = {}) {
            form.tree->setFocus();
            keys("Ctrl+Home Shift+Down");
            dragMouse(*form.tree->viewport(), form.middle(0, form.price), *to.viewport(),
                      to.cellRect(line, 0).center(), onTheWay);
        };
        drag(*form.tree, 2);
        drag(*form.tree, 2, [] { keys("Esc"); });
        drag(*other, 0);
        otherLines->DragOptions = dragFromOtherLists;
        drag(*other, 0);
        QCOMPARE(drops, QStringList({"2 onto 2", "2 onto 0 copied"}));
        QVERIFY(!form.tree->isEditing() && !QApplication::overrideCursor());
    }

    void theLayoutThatTheUserMakesComesBack()
    {
        Invoice form;
        QWidget &header = *form.tree->findChildren<QHeaderView *>()[1]->viewport();
        const auto over = [&](const TreeColumn *column, int x = 0) {
            return QPoint(form.middle(0, column).x() - header.parentWidget()->x() + x, 8);
        };
        dragMouse(header, over(form.price), header, over(form.code, -20));
        dragMouse(header, over(form.code, 44), header, over(form.code, 74));
        form.tree->ColumnsCustomizing();
        auto *box = form.findChild<TECheckListBox *>();
        const QRect item = box->visualItemRect(box->item(form.vat->Index()));
        QTest::mouseClick(box->viewport(), Qt::LeftButton, {}, item.center());
        QVERIFY(form.vat->Visible());
        QTest::mouseClick(box->viewport(), Qt::LeftButton, {}, QPoint(8, item.center().y()));
        keepPicture(*box->window(), "tree-list-columns");
        form.tree->SaveToIniFile("mine.cfc", "Lines");

        const Invoice next;
        next.tree->LoadFromIniFile("mine.cfc", "Lines");
        QCOMPARE(next.price->Index(), 0);
        QCOMPARE(next.code->Width(), 120);
        QVERIFY(next.code->HasUserWidth() && !next.price->HasUserWidth());
        QVERIFY(!next.vat->Visible() && next.unit->Visible());
        writeFile("damaged.cfc", "?");
        QVERIFY(!errorOf([&] { next.tree->LoadFromIniFile("damaged.cfc", "Lines"); }).isEmpty());
    }

    void aCheckListCyclesThroughGrey()
    {
        TECheckListBox box;
        box.AllowGrayed = true;
        box.setCurrentRow(box.AddItem("Ventas"));
        QList<Qt::CheckState> states;
        box.OnClickCheck = [&](int index) { states << box.GetState(index); };
        activate(box);
        keys("Space Space Space");
        QCOMPARE(states, QList({Qt::PartiallyChecked, Qt::Checked, Qt::Unchecked}));
    }

    void theDictionaryTreeLoadsBranchesOnDemand()
    {
        const TestCompany company;
        TEdxTreeListDico tree;
        tree.SetTable("Client");
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        QCOMPARE(tree.lineCount(), 0);

        tree.SetDictionary(&company.db().GetDictionary());
        tree.SetTable("Utilisat");
        QCOMPARE(tree.GetFocusedPath(), "\\UTILISAT");
        QVERIFY(!tree.FindNode("\\Utilisat"));
        RowNode *branch = tree.FindNode("\\utilisat.utugID\\UtilGrou");
        QVERIFY(branch && branch->HasChildren() && branch->Count() == 0);
        RowNode *name = tree.FindNode("\\Utilisat.utugID\\UtilGrou.ugNom");
        QCOMPARE(tree.GetNodeTableName(name) + '.' + tree.GetNodeFieldName(name), "UtilGrou.ugNom");

        tree.SetNodeSelected(true, name);
        tree.resize(380, 420);
        activate(tree);
        keys("End Right");
        QVERIFY(branch->Expanded());
        QCOMPARE(name->Parent(), branch);
        keepPicture(tree, "tree-list-dictionary");
    }
};

TARVOS_TEST(EditableTreeListTest)
#include "EditableTreeListTest.moc"
