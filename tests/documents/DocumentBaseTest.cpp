#include "business/company/Parameters.h"
#include "documents/base/DocumentWithStock.h"
#include "foundation/company/Database.h"
#include "tests/documents/StockShop.h"
#include "tests/support/Test.h"

namespace {

/// The base alone under a type code: no third party, no due dates.
template <int Type>
class Bare : public TVyPceWithStock {
public:
    static constexpr int NavigatorType = Type;
    using TVyPceWithStock::TVyPceWithStock;

    bool UseRemiseTiers() const override { return true; }
    bool UseTVADocArt() const override { return true; }

    int totalsComputed = 0;

protected:
    void DoFieldChange(TAppObjField *changed) override { totalsComputed += pe().NetPayer.is(changed); }
    void FillLineFromArticle(TVyNodePce &line, const TVyTreeArticleItem &article) override
    {
        line.store(pl().Marge, article.arMarge);
        line.store(pl().MargeHT, article.arMargeHT);
        line.store(pl().PV, article.arPV);
    }
};
using Invoice = Bare<DocType::SalesInvoice>;

template <class Kind = Invoice>
std::unique_ptr<Kind> begun()
{
    auto document = create<Kind>();
    document->Append();
    document->pe().TiersID.set(QString("ANA"));
    document->pe().Etat.set(0);
    return document;
}

TVyNodePce &add(TVyPce &document, double quantity, Currency price, const QString &article = {})
{
    const LineColumns &pl = document.pl();
    TVyNodePce &line = *document.appendLine();
    line.SetValue(pl.arID, article);
    line.SetValue(pl.PV ? pl.PV : pl.PA, price);
    line.SetValue(pl.Qte, quantity);
    return line;
}

void giveVatCode(TVyNodePce &line, int code)
{
    line.SetText(line.GetPce()->pl().TVA, QString("%1 - any").arg(code));
}

/// "A 20|S 20|T 0": kind and amount of each line.
QString linesOf(const TVyPce &document)
{
    QStringList lines;
    for (const TVyNodePce *line : document.Lines().lines()) {
        if (line->Type() != LineType::Blank)
            lines << QChar(char(line->Type())) + (' ' + line->GetAsCurrency(document.pl().MontHT).toString());
    }
    return lines.join('|');
}

/// Net, VAT and total.
QString totalsOf(const TVyPce &document)
{
    const TpeFields &pe = document.pe();
    return pe.MontHTNet.money().toString() + ' ' + pe.TVA.money().toString() + ' ' +
           pe.MontTTC.money().toString();
}

std::unique_ptr<TTreeListCom> copyOf(TVyPce &document, int first, int last)
{
    document.Lines().ClearSelection();
    for (int index = first; index <= last; ++index)
        document.Lines().Item(index)->SetSelected(true);
    return document.Lines().CopySelectionTo(true);
}

/// Its usual VAT code, 3, is at 21 %.
struct Store : StockShop {
    Store()
    {
        setParameter("tvTaux3", 21);
        setParameter("tvTaux1", 10);
        article("NAIL", {{"arPR", 5}, {"artvID", 3}, {"arPVTTC", 10}});
    }
};

} // namespace

class DocumentBaseTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }

    void theKindsHaveTheirNames()
    {
        const Store store;
        const TStringListNomDoc sales = GetListNomDoc(DocFamily::Sales);
        QCOMPARE(sales.size(), 9);
        QCOMPARE(sales[IndexOfType(sales, DocType::SalesOrderDelivery)].name, "Pedido");
        QCOMPARE(findDocumentKind(DocType::SalesCreditNote)->name(), "Abono");
        QCOMPARE(findDocumentKind(DocType::PurchaseCorrective)->name(), "Factura rectificativa");
        QCOMPARE(IndexOfType(sales, DocType::StockEntry), -1);
        QVERIFY(GetListNomDoc(DocFamily(3)).isEmpty());
    }

    /// The kinds and the company's parameters both say with which number a series begins.
    void eachKindHasItsCounter()
    {
        const Store store;
        for (const DocumentKind &kind : documentKinds()) {
            const TAppObjField *counter =
                GetAppParams().FieldByName("acPiece_" + QString::number(kind.storedType()));
            QVERIFY2(counter, qPrintable(kind.name()));
            QCOMPARE(valueAs<QString>(counter->DefaultValue), LoadText(kind.firstNumber));
        }
    }

    void typingDecidesWhatALineIs()
    {
        const Store store;
        store.insert("Unite", {{"unID", "UD"}, {"unLib", "Unidad"}, {"unDecimal", 0}});
        const auto invoice = begun();
        const LineColumns &pl = invoice->pl();
        TVyNodePce &line = *invoice->Lines().Item(0);
        line.SetText(pl.LibCom, "Montaje");
        QCOMPARE(linesOf(*invoice), "T 0");
        QVERIFY(!invoice->IsColumnEditable(line, *pl.Remise) && invoice->IsColumnEditable(line, *pl.PVFrf));
        line.SetText(pl.LibCom, "");
        QCOMPARE(linesOf(*invoice), "");

        line.SetText(pl.PV, "10");
        line.SetText(pl.Remise, "10");
        line.SetText(pl.Qte, "2,6");
        line.SetText(pl.Unite, "UD");
        QCOMPARE(totalsOf(*invoice), "27 5.67 32.67");
        QCOMPARE(line.GetAsString(pl.TVA), "3 - 21,00");
        QCOMPARE(line.GetAsCurrency(pl.MontHTFrf), Currency(4492));
        QCOMPARE(invoice->Lines().Count(), 41);

        line.SetText(pl.arID, "NONE");
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        QCOMPARE(totalsOf(*invoice), "27 5.67 32.67");

        // 8.26 and its VAT would make 9.99.
        TVyNodePce &nail = *invoice->appendLine();
        nail.SetText(pl.arID, "NAIL");
        QCOMPARE(nail.GetAsCurrency(pl.MontTTC), Currency(10));
    }

    void subtotalsFollowTheirLines()
    {
        const Store store;
        const auto invoice = begun();
        TVyNodePce &first = add(*invoice, 2, 10);
        TVyNodePce &second = add(*invoice, 1, 5);
        invoice->InsertSubtotal(invoice->appendLine());
        TVyNodePce *upper = invoice->InsertSubtotal(&second);
        first.SetValue(invoice->pl().Qte, 3);
        QCOMPARE(linesOf(*invoice), "A 30|S 30|A 5|S 5");
        invoice->DeleteLine(upper);
        QCOMPARE(linesOf(*invoice), "A 30|A 5|S 35");
        invoice->DeleteLine(&first);
        QCOMPARE(linesOf(*invoice), "A 5|S 5");
        QCOMPARE(totalsOf(*invoice), "5 1.05 6.05");
        QVERIFY(invoice->Post());
    }

    void aTypedTotalIsReachedThroughTheDiscount()
    {
        const Store store;
        const auto invoice = begun();
        const TpeFields &pe = invoice->pe();
        add(*invoice, 1, 200);
        giveVatCode(add(*invoice, 1, 100), 1);
        const auto after = [&](const HeaderField &field, Currency value, TotalChange change) {
            field.set(value);
            invoice->Prix().ImposeTotal(change);
            return totalsOf(*invoice);
        };
        QCOMPARE(after(pe.Remise, 10, TotalChange::DiscountRate), "270 46.8 316.8");
        QCOMPARE(after(pe.MontTTC, 176, TotalChange::TotalWithTax), "150 26 176");
        QCOMPARE(after(pe.MontTTC, 0, TotalChange::TotalWithTax), "0 0 0");
        QCOMPARE(after(pe.MontTTC, 176, TotalChange::TotalWithTax), "150 26 176");
        QCOMPARE(pe.Remise.number(), 50);

        pe.DPP.set(3);
        invoice->Prix().RecalcAll(true, TotalChange::EarlyPaymentRate);
        QCOMPARE(after(pe.MontHTNet, 240, TotalChange::NetTotal), "240 41.6 281.6");
        QCOMPARE(pe.RemiseHT.money(), "52.58"_eur);
        QVERIFY(invoice->Post());

        store.db().execute("UPDATE PceVenLig SET vlMontHT=vlMontHT+1");
        QCOMPARE(store.disagreements().size(), 1);
        store.db().execute("UPDATE PceVenLig SET vlMontHT=vlMontHT-1");
    }

    void aSeventhVatCodeIsRefused()
    {
        const Store store;
        const auto invoice = begun();
        for (const int code : {0, 1, 2, 4, 5, 3})
            giveVatCode(add(*invoice, 1, 10), code);
        TVyNodePce &seventh = add(*invoice, 1, 10);
        giveVatCode(seventh, 6);
        QCOMPARE(seventh.TVA(), 3);
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);

        invoice->pe().PortTvID.set(6);
        invoice->pe().PortHT.set(5);
        invoice->Prix().RecalcAll(false, TotalChange::Carriage);
        QVERIFY(!invoice->Post());
        invoice->DeleteLine(invoice->Lines().Item(0));
        QVERIFY(invoice->Post());
    }

    void aDocumentKeepsTheRatesItWasSavedWith()
    {
        const Store store;
        const auto invoice = begun();
        add(*invoice, 1, 100);
        QVERIFY(invoice->Post());
        store.setParameter("tvTaux3", 23);

        QVERIFY(invoice->Refresh());
        add(*invoice, 1, 100);
        QCOMPARE(totalsOf(*invoice), "200 42 242");
        invoice->ApplyTVARates({3}, false, true);
        QCOMPARE(totalsOf(*invoice), "200 46 246");

        QVERIFY(invoice->Cancel());
        QCOMPARE(totalsOf(*invoice), "100 21 121");
        QVERIFY(invoice->Append());
        add(*invoice, 1, 100);
        QCOMPARE(totalsOf(*invoice), "100 23 123");
    }

    void aChangedExchangeRateIsToldAndApplied()
    {
        const Store store;
        const auto invoice = begun();
        add(*invoice, 1, 100);
        QVERIFY(invoice->Post());
        store.setParameter("soCurrRate", 2);
        scriptedPrompts().takeShown();
        QVERIFY(invoice->Refresh());
        QCOMPARE(invoice->pe().MontTTCF.money(), Currency(242));
        QVERIFY(invoice->Cancel());
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
    }

    void aCreditNoteIsTurnedOnlyInWhatIsStored()
    {
        const Store store;
        const auto note = begun<Bare<DocType::SalesCreditNote>>();
        note->setOption(ooSilent);
        add(*note, 2, 50, "NAIL").SetValue(note->pl().Remise, 0);
        QCOMPARE(failEachStatement(store.db(), [&] { return note->Post(); }, {"AppLock", "Societe"}), "");
        QCOMPARE(store.select("SELECT vlQte, vlPV, vlMontHT, veMontTTC FROM PceVenLig, PceVenEnt"),
                 "-2,50,-100,-121");
        QCOMPARE(store.onHand("NAIL"), 2);

        QVERIFY(note->Refresh());
        QCOMPARE(linesOf(*note) + ", " + totalsOf(*note), "A 100, 100 21 121");
        note->Lines().Item(0)->SetValue(note->pl().Qte, 3);
        QVERIFY(note->Post());
        QCOMPARE(store.onHand("NAIL"), 3);
    }

    void anInvoiceMovesOnlyWhatNoNoteHasMoved()
    {
        const Store store;
        const auto invoice = begun();
        add(*invoice, 10, 1, "NAIL").store(invoice->pl().QteBL, 4);
        QVERIFY(invoice->Post());
        QCOMPARE(store.onHand("NAIL"), -6);
    }

    void aPurchaseObeysItsSupplierAndValuesTheStock()
    {
        const Store store;
        const auto typed = [](TVyPce &purchase, double quantity, Answer answer) {
            TVyNodePce &line = *purchase.Lines().Item(0);
            line.store(purchase.pl().MultipReap, 6);
            line.store(purchase.pl().QteMini, 10);
            if (answer != Answer::None)
                scriptedPrompts().answers = {answer};
            line.SetValue(purchase.pl().Qte, quantity);
            return line.GetAsFloat(purchase.pl().Qte);
        };
        const auto order = begun<Bare<DocType::PurchaseOrder>>();
        add(*order, 1, 10, "NAIL");
        QCOMPARE(typed(*order, 13, Answer::Yes), 18);
        QCOMPARE(typed(*order, 13, Answer::No), 13);
        QCOMPARE(typed(*order, 4, Answer::Yes), 10);
        // What has arrived is no longer ordered.
        const auto purchase = begun<Bare<DocType::PurchaseInvoice>>();
        add(*purchase, 1, 10, "NAIL");
        QCOMPARE(typed(*purchase, 13, Answer::None), 13);
        QCOMPARE(typed(*purchase, 10, Answer::None), 10);

        purchase->pe().PortHT.set(20);
        purchase->Prix().RecalcAll(false, TotalChange::Carriage);
        QVERIFY(purchase->Post());
        QCOMPARE(store.stockOf("NAIL"), "10 worth 120 at 12");

        // Another line takes half of the carriage.
        add(*purchase, 1, 100);
        QCOMPARE(purchase->pe().CoutTot.money(), Currency(220));
        QVERIFY(purchase->Post());
        QCOMPARE(store.stockOf("NAIL"), "10 worth 110 at 11");
    }

    void linesAreCopiedAndMoved()
    {
        const Store store;
        const auto from = begun(), to = begun();
        add(*from, 1, 1, "NAIL");
        add(*from, 2, 1, "NAIL");
        add(*from, 3, 1, "NAIL");
        QVERIFY(from->Post());
        from->setOption(ooSilent);
        to->setOption(ooSilent);

        from->PasteLines(copyOf(*from, 0, 1).get(), from->Lines().Item(1), PasteMode::Move);
        QCOMPARE(from->GetErrors().text(), "No se puede pegar una línea sobre sí misma.");
        from->PasteLines(copyOf(*from, 2, 2).get(), from->Lines().Item(0), PasteMode::Move);
        QCOMPARE(linesOf(*from), "A 3|A 1|A 2");

        to->PasteLines(copyOf(*from, 0, 1).get(), to->Lines().Item(0), PasteMode::Copy);
        to->PasteLines(copyOf(*from, 2, 2).get(), to->Lines().Item(1), PasteMode::Move);
        QCOMPARE(linesOf(*to) + ", " + totalsOf(*to), "A 3|A 2|A 1, 6 1.26 7.26");
        QCOMPARE(to->totalsComputed, 2);
        QCOMPARE(totalsOf(*from), "4 0.84 4.84");
        QVERIFY(from->Post() && to->Post());
        QCOMPARE(store.onHand("NAIL"), -10);

        to->totalsComputed = 0;
        QVERIFY(to->Refresh());
        QCOMPARE(to->totalsComputed, 0);
    }

    void aCopyHasTheFiguresButNotTheIdentityOfItsSource()
    {
        const Store store;
        const auto invoice = begun();
        add(*invoice, 2, 50, "NAIL");
        Shop::save(*invoice, {{"veTransCpta", true}});
        store.setParameter("tvTaux3", 23);

        const auto note = create<Bare<DocType::SalesCreditNote>>();
        QVERIFY(TVyPce::CreateFromPce({.source = invoice.get(), .target = note.get()}));
        note->Prix().RecalcAll(true);
        QVERIFY(note->Post());
        QCOMPARE(store.select("SELECT veType, veMontTTC FROM PceVenEnt WHERE veTransCpta=0"), "12,-121");
        QCOMPARE(store.onHand("NAIL"), 0);
    }
};

TARVOS_TEST(DocumentBaseTest)
#include "DocumentBaseTest.moc"
