#include "business/objects/BusinessObject.h"
#include "business/objects/ControlLinks.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "platform/values/Clock.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/Look.h"

namespace {

class Record : public TAppObjData {
public:
    using TAppObjData::TAppObjData;

    bool lockedElsewhere = false;

protected:
    void DeclareFields() override
    {
        GetFields().AddField("Code", varString, fkStored).CharCase = ecUpperCase;
        GetFields().AddField("Price", varCurrency, fkStored).DisplayFormat = "#,##0.00";
        GetFields().AddField("Date", varDate, fkStored);
        GetFields().AddField("Notes", varString, fkStored);
        GetFields().AddField("Active", varBoolean, fkStored);
        GetFields().AddField("Unit", varString, fkStored).Values = "K;L;";
        GetFields().AddField("Kind", varInteger, fkStored);
    }
    bool DoLoad() override
    {
        field("Code").SetValue("A1");
        field("Price").SetValue("1234.5678"_eur);
        field("Date").SetValue(wallTime({2024, 3, 5}, {9, 30}));
        field("Notes").SetValue("uno\r\ndos");
        field("Active").SetValue(false);
        field("Unit").SetValue("K");
        field("Kind").SetValue(1);
        return true;
    }
    bool BeforeEdit() override { return !lockedElsewhere; }
};

struct Form : QWidget {
    Form()
    {
        setLayout(new QVBoxLayout);
        add(new TEEdit, "Code");
        add(new TECurrencyEdit, "Price");
        add(new TEDateEdit, "Date");
        add(new TEMemo, "Notes");
        add(new TECheckBox, "Active");
        add(new TEImageEdit, "Unit");
        auto *kinds = new TERadioManager(this);
        for (const char *kind : {"1", "2"})
            layout()->addWidget(kinds->addChoice(kind, kind));
        record->GetCtrlLinks().AddLink(kinds, "Kind");
        record->Refresh();
        activate(*this);
    }

    void add(QWidget *control, const QString &field)
    {
        layout()->addWidget(control);
        record->GetCtrlLinks().AddLink(control, field);
    }

    void typeInEach(const QStringList &texts)
    {
        for (const QString &text : texts) {
            type(text);
            press(Qt::Key_Return);
        }
    }

    /// As the fields have them; each control must show the same.
    QStringList values() const
    {
        QStringList texts;
        for (int index = 0; index < record->GetCtrlLinks().Count(); ++index) {
            const TCtrlLink &link = record->GetCtrlLinks().GetItem(index);
            const QVariant shown = dynamic_cast<IEDataControl &>(*link.Control()).GetValue();
            const QVariant stored = link.GetField()->Value();
            texts << (sameValue(shown, stored) ? comparableText(stored) : "shown: " + comparableText(shown));
        }
        return texts;
    }

    const std::unique_ptr<Record> record = ::create<Record>();
};

} // namespace

class BoundControlsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { applyLook(); }

    void passingThroughChangesNothing()
    {
        Form form;
        const QStringList loaded = form.values();
        form.typeInEach(QStringList(7));
        QCOMPARE(form.values(), loaded);
        QCOMPARE(form.record->State(), osBrowse);
    }

    void typingReachesTheFields()
    {
        Form form;
        form.typeInEach({"b2", "19.9", "311224", "cero ", " ", "l"});
        press(Qt::Key_Down);
        QCOMPARE(form.values(),
                 QStringList({"B2", "19.9", "2024-12-31 00:00:00", "cero uno\ndos", "True", "L", "2"}));
        QCOMPARE(form.record->State(), osEdit);
    }

    void refusedEditShowsTheRecordAgain()
    {
        Form form;
        const QStringList loaded = form.values();
        form.record->lockedElsewhere = true;
        form.typeInEach({"b2", "19.9", "311224", "cero ", " ", "l"});
        press(Qt::Key_Down);
        QCOMPARE(form.values(), loaded);
        QCOMPARE(form.record->State(), osBrowse);
    }
};

TARVOS_TEST(BoundControlsTest)
#include "BoundControlsTest.moc"
