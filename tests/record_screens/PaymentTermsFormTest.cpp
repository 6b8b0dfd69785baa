#include "record_screens/reference_tables/PaymentTermsForm.h"
#include "controls/grids/EditableTreeList.h"
#include "tests/screens/Desk.h"
#include "tests/settlements/Shop.h"
#include "tests/support/Test.h"

#include "business/rows/RowList.h"
#include "settlements/due_dates/PaymentTerms.h"

namespace {

QString trial(const Desk &desk)
{
    const RowList &list = desk.control<TEdxTreeList>("trial").rows();
    QStringList rows;
    for (const RowNode *row : list.nodes())
        rows << list.look(*row, *list.ColumnByName("ehDate")).text + ' ' +
                    list.look(*row, *list.ColumnByName("ehMontant")).text;
    return rows.join('|');
}

} // namespace

class PaymentTermsFormTest : public QObject {
    Q_OBJECT

private slots:
    void theTrialFollowsTheLinesAndChangesNothing()
    {
        const Shop shop;
        RegisterNavigatorClass<TfrmNDFMdeRClient>();
        Desk desk;
        auto &form = desk.open<TfrmNDForm>(RecordType::PaymentTerms, {.append = true});
        desk.fill({{"mrID", "DOS"}, {"mrLibelle", "En dos plazos"}, {"trialAmount", "200"}});
        QCOMPARE(trial(desk), "15/03/2010 200,00");

        desk.focus("lines");
        desk.type("25\n");
        desk.click("actAdd");
        desk.press(Qt::Key_T, Qt::ControlModifier);
        QCOMPARE(trial(desk).count("150,00"), 1);
        desk.click("actPost");
        QCOMPARE(shop.select("SELECT mePercent FROM ModeRegEch WHERE memrID='DOS' ORDER BY mePercent"),
                 "25|75");

        desk.fill({{"trialDate", "01/06/2010"}});
        QCOMPARE(trial(desk).count("01/06/2010"), 2);
        QCOMPARE(form.state(), osBrowse);
        desk.picture("payment-terms");

        desk.focus("lines");
        desk.press(Qt::Key_Delete, Qt::ControlModifier);
        desk.press(Qt::Key_Delete, Qt::ControlModifier);
        QCOMPARE(trial(desk), "");
        scriptedPrompts().answers = {Answer::No};
    }

    void theTrialGivesWhatTheStoredTermsWill()
    {
        const Shop shop;
        RegisterNavigatorClass<TfrmNDFMdeRClient>();
        Desk desk;
        auto &terms = desk.open<TfrmNDForm>(RecordType::PaymentTerms, {.append = true}).objectAs<TModeReg>();
        desk.fill({{"mrID", "DOS"}, {"mrLibelle", "En dos plazos"}});
        TModeRegList &lines = terms.Lines();
        RowNode *later = lines.Item(0);
        later->SetValue(lines.mePercent, 50);
        later->SetValue(lines.meModePmnt, "NET");
        later->SetValue(lines.meNbrJ, 30);
        desk.click("actAdd");
        lines.FocusedNode()->SetValue(lines.meModePmnt, "NET");
        lines.FocusedNode()->SetValue(lines.meNbrJ, 60);
        desk.click("actPost");
        terms.Reload();
        desk.fill({{"trialAmount", "100,01"}});
        const QString stored = trial(desk);

        lines.SetFocusedNode(lines.Item(1));
        desk.click("actDelete");
        desk.click("actAdd");
        lines.FocusedNode()->SetValue(lines.meModePmnt, "NET");
        lines.FocusedNode()->SetValue(lines.meNbrJ, 60);
        desk.click("actTest");
        QCOMPARE(trial(desk), stored);
        scriptedPrompts().answers = {Answer::No};
    }
};

TARVOS_TEST(PaymentTermsFormTest)
#include "PaymentTermsFormTest.moc"
