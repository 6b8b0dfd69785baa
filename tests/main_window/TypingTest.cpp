// What is typed is what is stored: every edit and cell of every record form, as the first change of a stored
// record.

#include "business/objects/ControlLinks.h"
#include "business/objects/ObjectRegistry.h"
#include "business/rows/RowList.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/rich_text/RichEdit.h"
#include "documents/articles/SupplierTariffs.h"
#include "foundation/company/Database.h"
#include "main_window/Program.h"
#include "platform/office_formats/Rtf.h"
#include "screens/ScreenIds.h"
#include "screens/windows/RecordForm.h"
#include "tests/documents/TradeShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/editing/Refusals.h"

#include <QClipboard>

namespace {

enum class Way {
    Saving,   ///< begins with a dead key, and saves without leaving the edit
    Leaving,  ///< just after a colleague has saved the record, so that the first key reloads it; then Tab
    Amending, ///< likewise, but replaces only the first character
};

/// Counter-values, totals and margins are derived again from what they change, and a VAT cell shows a label.
bool holdsSomethingElse(const QString &name)
{
    static const QRegularExpression derived("(Frf|^ar.*F|lMontHT|MontHTNet|MontTTC|MargeHT|Marque|lTVA)$");
    return name.contains(derived);
}

/// A value as the keys that give it.
QString asKeys(const QVariant &value)
{
    const QString text = valueAs<QString>(value);
    return text.startsWith("{\\rtf") ? RtfToPlainText(text).trimmed() : text;
}

/// A field or a cell.
struct Target {
    QString name;
    TEditCharCase charCase;
    int length;
    std::function<QVariant()> value;
};

/// Suits the kind of edit. Empty for what takes no typing.
QString keysFor(const QWidget *edit, Way way, bool whole = false)
{
    const bool saves = way == Way::Saving;
    const auto *number = qobject_cast<const TECurrencyEdit *>(edit);
    if (number && number->DecimalPlaces() > 0 && !whole)
        return asHere(saves ? "0,7" : "1,4");
    if (number || qobject_cast<const TESpinEdit *>(edit))
        return saves ? "03" : "02";
    if (qobject_cast<const TEDateEdit *>(edit))
        return asHere(saves ? "07/04/2010" : "21/03/2010");
    if (qobject_cast<const TEEdit *>(edit) || qobject_cast<const TEMemo *>(edit) ||
        qobject_cast<const TERichEdit *>(edit))
        return saves ? "Íñigo d'Or" : "Añó 1,5 €";
    return {};
}

class Typist {
public:
    Typist(Desk &desk, TfrmNDForm &form) : desk_(desk), form_(form), object_(form.objectAs()) {}

    QStringList faults;

    void fillEverything(Way way)
    {
        way_ = way;
        startAfresh();
        const TCtrlLinks &links = object_.GetCtrlLinks();
        for (int index = 0; index < links.Count(); ++index) {
            auto *edit = qobject_cast<QWidget *>(links.GetItem(index).Control());
            const TAppObjField &field = *links.GetItem(index).GetField();
            if (!keysFor(edit, way).isEmpty() && !field.GetReadOnly() &&
                !holdsSomethingElse(field.GetFieldName()) && enter(*edit))
                fillField(*edit, field);
        }
        for (TEdxTreeList *grid : form_.findChildren<TEdxTreeList *>()) {
            for (TreeColumn *column : QList(grid->rows().columns())) {
                if (grid->rows().Count() > 0 && column->Visible() && !holdsSomethingElse(column->Name()) &&
                    way != Way::Amending && enter(*grid))
                    fillCell(*grid, *column);
            }
        }
    }

private:
    bool enter(QWidget &control)
    {
        form_.focusControl(control);
        desk_.settle();
        return control.hasFocus() && control.isVisible() && !control.property("readOnly").toBool();
    }

    void fillField(const QWidget &edit, const TAppObjField &field)
    {
        const Target target{field.GetFieldName(), field.CharCase, field.Size, [&] { return field.Value(); }};
        if (way_ != Way::Amending) {
            desk_.press(Qt::Key_A, Qt::ControlModifier);
            const QString keys = keysFor(&edit, way_, field.GetDataType() == varInteger);
            typeAndCheck(target, keys, keys);
        } else if (const QString former = asKeys(field.Value()); !former.isEmpty()) {
            // The day may begin with a 1, but not every month or year.
            const bool yearOrMonthFirst = varType(field.Value()) == varDate && asHere("7/1").front() != '7';
            const QString first = yearOrMonthFirst ? former.first(1) : "1";
            desk_.press(Qt::Key_Home);
            typeAndCheck(target, first, first + former.mid(1));
        }
    }

    void fillCell(TEdxTreeList &grid, TreeColumn &column)
    {
        RowList &rows = grid.rows();
        const auto goToCell = [&] {
            rows.SetFocusedNode(rows.Item(0));
            rows.SetFocusedColumn(&column);
        };
        // A look at the cell's editor; the typing begins without one.
        goToCell();
        const QString keys = grid.ShowEditor() ? keysFor(grid.InplaceEditor(), way_) : QString();
        startAfresh();
        goToCell();
        const auto value = [&] { return rows.Count() > 0 ? rows.Item(0)->cell(&column) : QVariant(); };
        if (!keys.isEmpty())
            typeAndCheck({column.Name(), column.CharCase, column.MaxLength, value}, keys, keys);
    }

    void typeAndCheck(const Target &target, const QString &keys, QString expected)
    {
        const QString &counter = object_.EditCounterField;
        if (way_ != Way::Saving && !counter.isEmpty())
            GetAppDatabase().execute(
                QString("UPDATE %1 SET %2=COALESCE(%2,0)+1").arg(object_.TableName, counter));
        if (way_ == Way::Amending)
            desk_.press(Qt::Key_Delete);
        const bool deadKey = way_ == Way::Saving && keys.front().isLetter();
        if (deadKey) {
            QInputMethodEvent letter;
            letter.setCommitString(keys.front());
            QApplication::sendEvent(QApplication::focusWidget(), &letter);
        }
        desk_.type(keys.mid(deadKey));
        if (way_ == Way::Saving)
            save();
        else
            desk_.press(Qt::Key_Tab);

        if (target.charCase != ecNormal)
            expected = target.charCase == ecUpperCase ? expected.toUpper() : expected.toLower();
        expected = (target.length > 0 ? expected.left(target.length) : expected).trimmed();
        if (expected == "02" || expected == "03")
            expected.remove(0, 1);
        // What is refused must be explained, and must stop the save.
        const bool explained = !scriptedPrompts().shown.isEmpty() || !refusedEntries(form_).isEmpty();
        const bool refused = explained && form_.IsModified();
        if (const QString held = asKeys(target.value()); held != expected && !refused)
            faults << QString("%1 holds «%2» instead of «%3»").arg(target.name, held, expected);
        startAfresh();
    }

    /// As by its key, which leaves the focus in the edit.
    void save()
    {
        form_.findChild<QAction *>("actPost")->trigger();
        desk_.settle();
        if (!form_.IsModified())
            object_.Reload();
    }

    void startAfresh()
    {
        if (QWidget *droppedDown = QApplication::activePopupWidget())
            droppedDown->close();
        for (TEdxTreeList *grid : form_.findChildren<TEdxTreeList *>())
            grid->cancelEditor();
        object_.Cancel();
        // A deposit opens the form of its payment.
        scriptedPrompts().answers = {Answer::No};
        closeNavigators(form_.Handle());
        desk_.settle();
        scriptedPrompts().reset();
    }

    Desk &desk_;
    TfrmNDForm &form_;
    TAppObjDB &object_;
    Way way_ = Way::Leaving;
};

/// A record for that form: the one that is made for it, or else the last of its table.
QVariant recordFor(TradeShop &shop, int formId)
{
    shop.customer("ANA");
    shop.supplier("ACME");
    shop.article("NAIL", {{"arSuiviStk", false}, {"arPV", 20}, {"arPR", 10}});
    const Items items = {{"NAIL", 3, "20.00"_eur}};

    if (const DocumentKind *kind = findDocumentKind(formId)) {
        if (kind->isDeposit())
            return shop.deposit("ANA", "121.00"_eur, formId).key;
        if (kind->family != DocFamily::Stock)
            return shop.enter(kind->storedType(), kind->family == DocFamily::Sales ? "ANA" : "ACME", items)
                .key;
        const auto document = TVyPce::CreatePceByType(formId);
        document->Append();
        shop.addLine(*document, {shop.article("BOLT"), 4, 2});
        return shop.post(*document).key;
    }
    switch (formId) {
    case RecordType::Article: {
        const auto article = shop.open<TVyArticle>("NAIL");
        article->Edit();
        RowList &tariffs = article->Tariffs();
        tariffs.Item(0)->SetValue(tariffs.ColumnByName("atfoID"), "ACME");
        tariffs.Item(0)->SetValue(tariffs.ColumnByName("atPaPublic"), 10);
        shop.save(*article);
        return "NAIL";
    }
    case RecordType::Prospect: return shop.prospect("PIA");
    case RecordType::Representative: return shop.representative("REP");
    case RecordType::CustomerContact: return shop.contact("Eva", "ANA");
    case RecordType::ProspectContact: return shop.contact<TVyContactProspect>("Eva", shop.prospect("PIA"));
    case RecordType::SupplierContact: return shop.contact<TVyContactFournisseur>("Eva", "ACME");
    case RecordType::CustomerPayment: return shop.pay(shop.invoice("ANA", items), "50.00"_eur);
    case RecordType::SupplierPayment: return shop.pay(shop.purchase("ACME", items), "50.00"_eur);
    case RecordType::Bank: shop.remittingBank("3"); return "3";
    case RecordType::PeriodicInvoice:
        shop.insert("FactPerio", {{"fpID", 1},
                                  {"fpveID", shop.invoice("ANA", items).key},
                                  {"fpTypeFreq", 1},
                                  {"fpNumJour", 10},
                                  {"fpDateDebut", toValue(QDate(2010, 1, 10))}});
        return 1;
    case RecordType::Remittance:
        shop.remittingBank("3");
        return shop.remit(shop.directDebits(shop.debtor("BEA"), {"50.00"_eur}));
    }

    const auto object = FindObjDataClass(formId)->create(nullptr);
    const QString table = static_cast<TAppObjDB &>(*object).TableName;
    const QString lastKey = QString("SELECT MAX(%1) FROM %2").arg(object->KeyFields, table);
    if (isNothing(shop.db().value(lastKey))) {
        FieldValues required = {{object->KeyFields, "1"}};
        for (const TAppObjField *field : object->GetFields().stored()) {
            if (!field->Nullable && field->GetFieldName() != object->KeyFields)
                required.append(
                    {field->GetFieldName(), isNothing(field->DefaultValue) ? "1" : field->DefaultValue});
        }
        shop.insert(table, required);
    }
    return shop.db().value(lastKey);
}

/// The forms of documents differ little, so a few kinds stand for all.
bool isTried(int formId)
{
    using namespace DocType;
    return !findDocumentKind(formId) ||
           QList<int>{SalesInvoice, DepositInvoice, PurchaseOrder, SalesOrderDelivery, StockEntry}.contains(
               formId);
}

} // namespace

class TypingTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { registerProgram(); }

    void whatIsTypedIsStored_data()
    {
        QTest::addColumn<int>("formId");
        for (const NavigatorClass *type : GetNavigatorClassList()) {
            if (type->isRecordForm && type == FindNavigatorClass(type->FormId) && isTried(type->FormId))
                QTest::newRow(qPrintable(type->name)) << type->FormId;
        }
    }

    void whatIsTypedIsStored()
    {
        QFETCH(int, formId);
        TradeShop shop;
        Desk desk;
        Typist typist(desk, desk.open<TfrmNDForm>(formId, {.key = recordFor(shop, formId)}));
        typist.fillEverything(Way::Leaving);
        // A delivery becomes another document when it is saved.
        if (formId != DocType::SalesOrderDelivery)
            typist.fillEverything(Way::Saving);
        typist.fillEverything(Way::Amending);
        QVERIFY2(typist.faults.isEmpty(), qPrintable('\n' + typist.faults.join('\n')));
    }

    void anInvoiceIsNotIssuedToTheFormerCustomerWhenTheNewCodeIsRefused()
    {
        TradeShop shop;
        shop.customer("ANA");
        shop.article("NAIL", {{"arSuiviStk", false}, {"arPV", 20}});
        Desk desk;
        desk.open(DocType::SalesInvoice, {.append = true});
        desk.type("ANA\nNAIL\n");
        desk.focus("veTiersID");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        desk.type("BAE");
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.select("SELECT veTiersID FROM PceVenEnt"), "");
        scriptedPrompts().answers = {Answer::Yes};
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.select("SELECT veTiersID FROM PceVenEnt"), "ANA");
    }

    void aNumberInALineIsStoredAsMeantOrRefused_data()
    {
        QTest::addColumn<QString>("column");
        QTest::addColumn<QString>("keys");
        QTest::addColumn<QString>("stored"); // quantity and price
        const auto row = [](const char *column, const char *keys, const char *stored) {
            QTest::newRow(keys) << column << keys << stored;
        };
        row("vlPV", qUtf8Printable(asHere("1.250,50")), "3,1250.5");
        row("vlPV", "99999999999", "3,20");
        row("vlQte", "1.5", "1.5,20");
        row("vlQte", "1.000", "3,20");
    }
    void aNumberInALineIsStoredAsMeantOrRefused()
    {
        QFETCH(QString, column);
        QFETCH(QString, keys);
        TradeShop shop;
        Desk desk;
        const Doc invoice{DocType::SalesInvoice, valueAs<int>(recordFor(shop, DocType::SalesInvoice))};
        TVyTreeListPce &lines =
            desk.open<TfrmNDForm>(invoice.type, {.key = invoice.key}).objectAs<TVyPce>().Lines();
        lines.SetFocusedColumn(lines.ColumnByName(column));
        desk.type(keys + '\n');
        scriptedPrompts().answers = {Answer::Yes};
        desk.press(Qt::Key_S, Qt::ControlModifier);
        QVERIFY(!desk.front().IsModified());
        QTEST(shop.linesOf(invoice, "vlQte,vlPV"), "stored");
    }

    void aSlipInALineIsAskedAbout_data()
    {
        QTest::addColumn<QString>("column");
        QTest::addColumn<QString>("keys");
        QTest::addColumn<QString>("stored"); // article, quantity, unit and VAT code; empty: asked about
        const auto row = [](const char *column, const char *keys, const char *stored) {
            QTest::newRow(qPrintable(QString("%1 %2").arg(column, keys))) << column << keys << stored;
        };
        row("vltvID", "NAIL", "");
        row("vltvID", "3-25", "");
        row("vltvID", "2l", "");
        row("vltvID", "7", "");
        row("vltvID", "18", "");
        row("vltvID", "\b", "");
        row("vltvID", "10", "NAIL,3,-,2");
        row("vltvID", "1", "NAIL,3,-,1");
        row("vltvID", "0", "NAIL,3,-,0");
        row("vltvID", "", "NAIL,3,-,3");
        row("vlUnite", "palet", "");
        row("vlUnite", "caja", "NAIL,3,CJ,3");
        row("vlarID", "Sustitución de la válvula", "");
        row("vlQte", "0", "NAIL,0,-,3");
    }
    void aSlipInALineIsAskedAbout()
    {
        QFETCH(QString, column);
        QFETCH(QString, keys);
        QFETCH(QString, stored);
        TradeShop shop;
        shop.insert("Unite", {{"unID", "CJ"}, {"unLib", "Caja"}});
        shop.insert("Unite", {{"unID", "PAR"}, {"unLib", "Par"}});
        Desk desk;
        const Doc invoice{DocType::SalesInvoice, valueAs<int>(recordFor(shop, DocType::SalesInvoice))};
        TVyPce &document = desk.open<TfrmNDForm>(invoice.type, {.key = invoice.key}).objectAs<TVyPce>();
        document.Lines().SetFocusedColumn(column == "vltvID" ? document.pl().TVA
                                                             : document.Lines().ColumnByName(column));
        if (keys == "\b")
            desk.press(Qt::Key_Delete);
        else
            desk.type(keys);
        desk.press(Qt::Key_Return);
        document.header("veNotes").set(QString("Changed"));
        scriptedPrompts().takeShown();
        desk.press(Qt::Key_S, Qt::ControlModifier);
        QCOMPARE(desk.front().IsModified(), stored.isEmpty());
        QCOMPARE(scriptedPrompts().takeShown().size(), stored.isEmpty() ? 1 : 0);
        QCOMPARE(shop.linesOf(invoice, "vlarID,vlQte,vlUnite,vltvID"),
                 stored.isEmpty() ? "NAIL,3,-,3" : stored);
    }

    void linesOfAnotherCustomerAreAskedAboutOnceSomethingElseIsCopied()
    {
        TradeShop shop;
        shop.customer("ANA");
        shop.customer("BEA");
        shop.article("NAIL", {{"arSuiviStk", false}});
        Desk desk;
        const auto open = [&](const Doc &document) {
            return &desk.open<TfrmNDForm>(document.type, {.key = document.key});
        };
        const auto press = [&](TfrmNDForm *form, Qt::Key key) {
            form->Show();
            desk.focus("lines");
            desk.press(key, Qt::ControlModifier);
            return form->objectAs<TVyPce>().Lines().articleLines().size();
        };
        const Items items = {{"NAIL", 3, "20.00"_eur}};
        TfrmNDForm *source = open(shop.invoice("ANA", items)), *same = open(shop.quote("ANA", items)),
                   *other = open(shop.quote("BEA", items));
        scriptedPrompts().reset();
        press(source, Qt::Key_C);
        QCOMPARE(press(other, Qt::Key_V), 2);
        QCOMPARE(scriptedPrompts().takeShown(), {});

        QApplication::clipboard()->setText("7\t8");
        QCOMPARE(press(same, Qt::Key_V), 2);
        QCOMPARE(scriptedPrompts().takeShown(), {});
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        QCOMPARE(press(other, Qt::Key_V), 2);
        QVERIFY(scriptedPrompts().takeShown().value(0).contains("ANA"));
        QCOMPARE(press(other, Qt::Key_V), 3);
        scriptedPrompts().takeShown();
        press(source, Qt::Key_C);
        QCOMPARE(press(other, Qt::Key_V), 4);
        QCOMPARE(scriptedPrompts().takeShown(), {});
    }

    void anOptionHasTheQuantityThatIsTyped_data()
    {
        QTest::addColumn<QString>("quantity");
        QTest::addColumn<QString>("stored"); // kind, quantity and price
        QTest::newRow("none typed") << "\n"
                                    << "T,0,0";
        QTest::newRow("0") << "0\n"
                           << "A,0,40";
    }
    void anOptionHasTheQuantityThatIsTyped()
    {
        QFETCH(QString, quantity);
        QFETCH(QString, stored);
        TradeShop shop;
        Desk desk;
        const Doc invoice{DocType::SalesInvoice, valueAs<int>(recordFor(shop, DocType::SalesInvoice))};
        TVyPce &document = desk.open<TfrmNDForm>(invoice.type, {.key = invoice.key}).objectAs<TVyPce>();
        const auto enter = [&](TreeColumn *column, const QString &typed) {
            document.Lines().SetFocusedNode(document.Lines().Item(1));
            document.Lines().SetFocusedColumn(column);
            desk.type(typed);
        };
        enter(document.pl().LibCom, "Opción: montaje\n");
        enter(document.pl().Qte, quantity);
        if (quantity != "\n")
            enter(document.pl().PV, "40\n");
        desk.press(Qt::Key_S, Qt::ControlModifier);
        QCOMPARE(shop.linesOf(invoice, "vlType,vlQte,vlPV").section('|', 1), stored);
    }

    void aRefusedEntryStopsTheCommandThatEndedIt()
    {
        TradeShop shop;
        shop.customer("ANA");
        shop.article("NAIL", {{"arSuiviStk", false}, {"arPV", 20}});
        Desk desk;
        auto &form = desk.open<TfrmNDForm>(DocType::SalesInvoice, {.append = true});
        TVyPce &invoice = form.objectAs<TVyPce>();
        desk.type("ANA\nNAIL\n");
        const std::function<void()> slips[] = {[&] {
                                                   desk.focus("veDate");
                                                   desk.press(Qt::Key_A, Qt::ControlModifier);
                                                   desk.type(asHere("31/02/2010"));
                                               },
                                               [&] {
                                                   form.focusControl(desk.control("lines"));
                                                   invoice.Lines().SetFocusedColumn(invoice.pl().Qte);
                                                   desk.type("1.000");
                                               }};
        const std::function<void()> commands[] = {
            [&] { desk.click("actPost"); }, [&] { desk.press(Qt::Key_S, Qt::ControlModifier); },
            [&] { desk.press(Qt::Key_F8); }, [&] { form.findChild<QAction *>("actValidate")->trigger(); },
            [&] { form.findChild<QAction *>("actSsTotal")->trigger(); }};
        for (const auto &slip : slips) {
            for (const auto &command : commands) {
                slip();
                command();
                QCOMPARE(shop.select("SELECT veID FROM PceVenEnt"), "");
                QCOMPARE(invoice.GetLastLine()->Index(), 0);
            }
        }

        slips[0]();
        scriptedPrompts().answers = {Answer::No};
        desk.click("actCancel");
        QCOMPARE(desk.captions(), QStringList());
    }

    void whatWasRefusedIsAskedAboutBeforeTheRestIsSaved()
    {
        TradeShop shop;
        shop.supplier("ACME");
        shop.article("NAIL", {{"arSuiviStk", false}});
        const Doc invoice = shop.purchase("ACME", {{"NAIL", 100, "0.42"_eur}, {"NAIL", 5, "7.00"_eur}});
        Desk desk;
        auto &form = desk.open<TfrmNDForm>(invoice.type, {.key = invoice.key});
        TVyTreeListPce &lines = form.objectAs<TVyPce>().Lines();
        const LineColumns &pl = form.objectAs<TVyPce>().pl();
        const auto typeIn = [&](TreeColumn *column, int line, const QString &keys) {
            form.focusControl(desk.control("lines"));
            lines.SetFocusedNode(lines.Item(line));
            lines.SetFocusedColumn(column);
            desk.type(keys);
        };
        const auto typePrice = [&](const QString &keys, int line = 0) { typeIn(pl.PA, line, asHere(keys)); };
        const QString work = "Instalación de los estantes\t";
        const auto typeDate = [&](const QString &keys) { desk.fill({{"aeDate", asHere(keys)}}); };
        const auto save = [&] { desk.press(Qt::Key_S, Qt::ControlModifier); };
        const auto drop = [&] {
            scriptedPrompts().answers = {Answer::Yes};
            form.CancelEdit();
            scriptedPrompts().reset();
        };
        const QString price = "«0,125» no se ha aceptado en Precio (línea 1); queda 0,42.\n",
                      date = "«31/02/2010» no se ha aceptado en Fecha; queda 15/03/2010.\n";

        const struct {
            const char *name;
            std::function<void()> steps;
            QString asked;
        } cases[] = {
            {"left with Tab", [&] { typePrice("0,125\t"); }, price},
            {"twice", [&] { typePrice("0,125\t"), typePrice("0,125\t"); }, price},
            {"passed again", [&] { typePrice("0,125\t"), typePrice("\n\t"); }, price},
            {"after it has stopped a save", [&] { typePrice("0,125"), save(); }, price},
            {"a number elsewhere", [&] { typePrice("0,125\t"), typeIn(pl.LibCom, 2, asHere("0,125\t")); },
             price},
            {"two", [&] { typeDate("31/02/2010"), typePrice("0,125\t"); }, date + price},
            {"moved", [&] { typePrice("0,125\t"), desk.press(Qt::Key_Insert, Qt::ControlModifier); },
             QString(price).replace("línea 1", "línea 2")},
            {"corrected", [&] { typePrice("0,125\t"), typePrice("0,12\t"); }, ""},
            {"confirmed by typing", [&] { typePrice("0,125\t"), typePrice("0,42\t"); }, ""},
            {"date corrected", [&] { typeDate("31/02/2010"), typeDate("28/02/2010"); }, ""},
            {"dropped", [&] { typePrice("0,125\t"), drop(), typePrice("8\t", 1); }, ""},
            {"deleted", [&] { typePrice("0,125\t"), desk.press(Qt::Key_Delete, Qt::ControlModifier); }, ""},
            {"typed where it belongs", [&] { typeIn(pl.arID, 2, work), typeIn(pl.LibCom, 2, work); }, ""},
        };
        for (const auto &each : cases) {
            each.steps();
            scriptedPrompts().takeShown();
            save();
            const QString asked = scriptedPrompts().takeShown().value(0);
            const QString expected = each.asked.isEmpty() ? "" : asHere(each.asked) + "¿Quiere guardar así?";
            QVERIFY2(asked == expected, qPrintable(each.name + (": " + asked)));
            QCOMPARE(form.IsModified(), !expected.isEmpty());
            drop();
        }
    }

    void aListThatTabHasOpenedHearsTheKeyThatSaves()
    {
        TradeShop shop;
        const Doc invoice{DocType::SalesInvoice, valueAs<int>(recordFor(shop, DocType::SalesInvoice))};
        Desk desk;
        desk.open(invoice.type, {.key = invoice.key});
        desk.focus("veDate");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        desk.type(asHere("20/03/2010") + '\t');
        QVERIFY(QApplication::activePopupWidget());
        desk.press(Qt::Key_F8);
        QCOMPARE(desk.captions(), QStringList());
        QCOMPARE(shop.headerOf(invoice, "veDate").left(10), "2010-03-20");
    }

    void aRefusedEntryIsGoneBackTo()
    {
        TradeShop shop;
        shop.supplier("ACME");
        shop.article("NAIL", {{"arSuiviStk", false}});
        const Doc invoice = shop.purchase("ACME", {{"NAIL", 100, "0.42"_eur}});
        Desk desk;
        auto &form = desk.open<TfrmNDForm>(invoice.type, {.key = invoice.key});
        form.objectAs<TVyPce>().Lines().SetFocusedColumn(form.objectAs<TVyPce>().pl().PA);
        desk.type(asHere("0,125") + "\t10\t");
        scriptedPrompts().answers = {Answer::Yes, Answer::No};
        desk.click("actCancel");
        QCOMPARE(desk.captions().size(), 1);
        desk.type(asHere("0,13"));
        desk.press(Qt::Key_F8);
        QCOMPARE(desk.captions().size(), 0);
        QCOMPARE(shop.linesOf(invoice, "vlPA"), "0.13");
    }
};

TARVOS_TEST(TypingTest)
#include "TypingTest.moc"
