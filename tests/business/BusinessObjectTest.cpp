#include "business/objects/ControlLinks.h"
#include "business/objects/ObjectRegistry.h"
#include "platform/values/Clock.h"
#include "tests/support/Test.h"

namespace {

/// A record whose store is a few members.
class Note : public TAppObjData {
public:
    using TAppObjData::TAppObjData;
    static constexpr int NavigatorType = 900;

    QVariantHash stored{{"id", 1}, {"name", "Ana"}, {"count", 12}, {"version", 0}};
    TAppErrors problems;
    bool locked = false;
    bool lockedElsewhere = false;
    bool editable = true;
    bool writable = true;
    int writes = 0;

    bool LockRecord() override { return locked = !lockedElsewhere; }
    bool UnlockRecord() override { return std::exchange(locked, false); }

    void savedElsewhere(const QString &name, const QVariant &value)
    {
        stored[name] = value;
        stored["version"] = stored["version"].toInt() + 1;
    }

protected:
    void BindTable() override
    {
        KeyFields = "id";
        EditCounterField = "version";
    }
    void DeclareFields() override
    {
        const std::pair<const char *, VarType> declared[] = {
            {"id", varInteger},    {"version", varInteger}, {"name", varString}, {"code", varString},
            {"count", varInteger}, {"price", varCurrency},  {"date", varDate},   {"paid", varBoolean},
            {"rich", varString},   {"plain", varString}};
        for (const auto &[name, type] : declared)
            GetFields().AddField(name, type, fkStored);
        GetFields().AddField("twice", varInteger);
        field("code").CharCase = ecUpperCase;
        field("code").Size = 4;
        field("paid").Nullable = false;
        field("paid").DefaultValue = false;
        field("rich").IsRtf = true;
        field("rich").PlainTextField = "plain";
    }
    bool DoLoad() override
    {
        if (!sameValue(GetKeyValue(), stored["id"]))
            return false;
        for (TAppObjField *field : GetFields().stored())
            field->SetValue(stored.value(field->GetFieldName()));
        return true;
    }
    bool DoWrite() override
    {
        if (!writable)
            return false;
        for (const TAppObjField *field : GetFields().stored())
            stored[field->GetFieldName()] = field->Value();
        return ++writes;
    }
    void DoCalcFields() override { field("twice").SetAsInteger(2 * field("count").GetAsInteger()); }
    int GetEditCount() const override { return field("version").GetAsInteger(); }
    int GetStoredEditCount() override { return valueAs<int>(stored["version"]); }
    bool BeforeEdit() override { return editable; }
    bool DoValidate() override { return (GetErrors() = problems).isEmpty(); }
};

class Rival : public TAppObjData {
public:
    using TAppObjData::TAppObjData;
    static constexpr int NavigatorType = Note::NavigatorType;
};

/// Like a real edit, it tells of every change, whoever made it.
class Box : public QObject, public IENumericControl {
public:
    QVariant value;
    QPoint caret;
    NumberFormat format;
    NotifyEvent onChange, onExit;
    bool commits = false;
    bool readOnly = false;

    void type(const QVariant &text)
    {
        caret = {3, 0};
        value = text;
        onChange(this);
    }
    QVariant GetValue() override { return value; }
    void SetValue(const QVariant &shown) override
    {
        value = shown;
        caret = {};
        if (onChange)
            onChange(this);
    }
    QPoint GetCaretPos() const override { return caret; }
    void SetCaretPos(QPoint position) override { caret = position; }
    void SetReadOnly(bool on) override { readOnly = on; }
    NotifyEvent GetOnChange() const override { return onChange; }
    void SetOnChange(NotifyEvent event) override { onChange = event; }
    NotifyEvent GetOnExit() const override { return onExit; }
    void SetOnExit(NotifyEvent event) override { onExit = event; }
    bool ChangeCommitsValue() const override { return commits; }
    void SetNumberFormat(const NumberFormat &given) override { format = given; }
};

} // namespace

class BusinessObjectTest : public QObject {
    Q_OBJECT

    std::unique_ptr<Note> note;

    void link(Box &box, const QString &field)
    {
        note->GetCtrlLinks().AddLink(&box, field);
        note->RefreshControls();
    }

private slots:
    void init()
    {
        scriptedPrompts().reset();
        note = create<Note>();
        note->SetKeyValue(1);
        QVERIFY(note->Refresh());
    }

    void valuesAreMadeToFit_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QVariant>("given");
        QTest::addColumn<QVariant>("kept");
        QTest::addColumn<bool>("modified");
        const auto row = [](const char *title, const QString &name, const QVariant &given,
                            const QVariant &kept,
                            bool modified) { QTest::newRow(title) << name << given << kept << modified; };
        row("the same number as text", "count", "12", 12, false);
        row("another number as text", "count", "13", 13, true);
        row("no number", "count", "doce", 12, false);
        row("empty number", "count", "", nullValue(), true);
        row("money as typed", "price", "3,50", toValue("3.5"_eur), true);
        row("Null where none is allowed", "paid", nullValue(), false, false);
        row("empty date", "date", "", nullValue(), false);
        row("date as typed", "date", "05/03/2024", toValue(QDate(2024, 3, 5)), true);
        row("blanks around", "name", " Ana ", "Ana", false);
        row("other case", "name", "ANA", "ANA", true);
        row("only blanks", "name", "  ", nullValue(), true);
        row("case and size", "code", "cáceres", "CACE", true);
    }
    void valuesAreMadeToFit()
    {
        QFETCH(QString, name);
        QFETCH(QVariant, given);
        QFETCH(bool, modified);
        note->field(name).SetValue(given);
        QTEST(note->field(name).Value(), "kept");
        QCOMPARE(note->IsModified(), modified);
        QCOMPARE(note->locked, modified);
        QCOMPARE(note->State(), modified ? osEdit : osBrowse);
    }

    void aChangeIsSavedOrCancelled()
    {
        QCOMPARE(note->Options().toInt(), 0x13BA);
        QCOMPARE(note->field("TWICE").GetAsInteger(), 24);
        note->field("rich").SetAsString("{\\rtf1 Hola \\b mundo}");
        note->writable = false;
        QVERIFY(!note->Post());
        QVERIFY(note->State() == osEdit && note->IsModified() && note->locked);

        note->writable = true;
        QVERIFY(note->Post());
        QVERIFY(note->OperationEnded(bfPosting));
        QVERIFY(note->State() == osBrowse && !note->BusyFlags() && !note->locked);
        QCOMPARE(note->stored["plain"], "Hola mundo");

        note->field("name").SetAsString("Bea");
        QVERIFY(note->Cancel());
        QCOMPARE(note->field("name").GetAsString(), "Ana");
        QVERIFY(note->State() == osBrowse && !note->BusyFlags() && !note->locked);
    }

    void theEditCounterStartsAgain()
    {
        for (const auto &[before, after] :
             {std::pair<QVariant, int>{2147482647, 0}, {nullValue(), 1}, {7, 8}}) {
            note->stored["version"] = before;
            QVERIFY(note->Refresh());
            note->field("count").SetAsInteger(100 + after);
            QVERIFY(note->Post());
            QCOMPARE(note->stored["version"], after);
        }
    }

    void aRefusedEditChangesNothing()
    {
        note->lockedElsewhere = true;
        note->field("name").SetAsString("Bea");
        note->lockedElsewhere = false;
        note->editable = false;
        note->setOption(ooSilent, false);
        note->field("name").SetAsString("Bea");
        QCOMPARE(scriptedPrompts().takeShown(), {"La ficha 1 no se puede modificar."});
        note->editable = true;
        note->SetReadOnly(true);
        note->field("name").SetAsString("Bea");

        QCOMPARE(note->field("name").GetAsString(), "Ana");
        QVERIFY(note->State() == osBrowse && !note->BusyFlags() && !note->locked);
    }

    void aChangeAfterAnEmptySaveIsCheckedAgain()
    {
        QVERIFY(note->Edit() && note->Post());
        QVERIFY(note->State() == osEdit && !note->locked && note->writes == 0);

        note->lockedElsewhere = true;
        note->field("name").SetAsString("Bea");
        QVERIFY(!note->EnsureEditing(false) && !note->IsModified());

        note->lockedElsewhere = false;
        note->savedElsewhere("count", 5);
        note->field("name").SetAsString("Bea");
        QVERIFY(note->locked && note->Reloaded() && note->Post());
        QCOMPARE(note->stored["count"], 5);
        QCOMPARE(note->stored["name"], "Bea");
    }

    void leavingARecordNeverKeepsItLocked()
    {
        note->lockedElsewhere = true;
        QVERIFY(note->Append());
        QVERIFY(note->State() == osInsert && note->field("name").IsNull() && !note->IsModified());
        QVERIFY(note->Cancel());
        QCOMPARE(note->field("name").GetAsString(), "Ana");

        note->stored["id"] = 2;
        note->SetKeyValue(2);
        QVERIFY(note->Refresh());

        note->lockedElsewhere = false;
        note->field("name").SetAsString("Bea");
        QVERIFY(note->Refresh());
        QVERIFY(note->State() == osBrowse && !note->BusyFlags() && !note->locked);
    }

    void messagesDecideTheSave_data()
    {
        QTest::addColumn<bool>("silent");
        QTest::addColumn<int>("kind");
        QTest::addColumn<bool>("accepted");
        QTest::addColumn<bool>("saved");
        QTest::newRow("silent warning") << true << int(ekWarning) << false << true;
        QTest::newRow("silent error") << true << int(ekError) << true << false;
        QTest::newRow("accepted warning") << false << int(ekWarning) << true << true;
        QTest::newRow("declined warning") << false << int(ekWarning) << false << false;
        QTest::newRow("error") << false << int(ekError) << true << false;
    }
    void messagesDecideTheSave()
    {
        QFETCH(bool, silent);
        QFETCH(int, kind);
        QFETCH(bool, accepted);
        note->setOption(ooSilent, silent);
        note->problems.AddError("Ojo", TAppErrorKind(kind));
        scriptedPrompts().answers = {accepted ? Answer::Yes : Answer::No};
        note->field("name").SetAsString("Bea");
        QTEST(note->Post(), "saved");
        QCOMPARE(scriptedPrompts().shown.isEmpty(), silent);
    }

    void anUpdateIsToldOnce()
    {
        QList<TAppObjField *> told;
        note->OnChange = [&](TAppObjData &, TAppObjField *field) { told << field; };
        note->updating([&] {
            note->field("count").SetAsInteger(4);
            note->field("name").SetAsString("Bea");
        });
        QCOMPARE(told, QList<TAppObjField *>{nullptr});
        QCOMPARE(note->field("twice").GetAsInteger(), 8);

        note->OnChange = [](TAppObjData &, TAppObjField *) { throw Error("fallo"); };
        QCOMPARE(errorOf([&] { note->Append(); }), "fallo");
        QVERIFY(!note->isBusy(~BusyFlagSet(bfModified)) && note->GetControlsDisabled() == 0);
    }

    void aKeyMayHaveSeveralFields()
    {
        const auto fresh = create<Note>();
        fresh->KeyFields = "code; id;missing";
        fresh->SetKeyValue(QVariantList{"a", 3, 9, 9});
        QCOMPARE(fresh->GetKeyValue(), QVariant(QVariantList{"A", 3, nullValue()}));
    }

    void classesAreFoundByType()
    {
        RegisterObjDataClass<Note>();
        RegisterObjDataClass<Note>();
        QCOMPARE(GetObjDataClassList().count(&classOf<Note>()), 1);
        QCOMPARE(errorOf(RegisterObjDataClass<Rival>), "Le NavigatorType 900 est déjà utiliser par Note");
        QCOMPARE(FindObjDataClass(900 | 0x8000), &classOf<Note>());
        QCOMPARE(IndexOfObjDataType(900 | 0x8000), -1);

        const auto copy = create<Note>();
        QVERIFY(!LoadObjectByType(900, 7, *copy));
        QVERIFY(scriptedPrompts().takeShown().join("").contains("ficha 7"));
        QVERIFY(LoadObjectByType(900, 1, *copy));
        QVERIFY(copy->State() == osInsert && copy->field("id").IsNull());
        QCOMPARE(copy->field("name").GetAsString(), "Ana");
        UnregisterObjDataClass(classOf<Note>());
    }

    void typingStartsTheEditAndLeavingCommits()
    {
        Box name, paid;
        paid.commits = true;
        link(name, "name");
        link(paid, "paid");
        QVERIFY(name.value == "Ana" && note->State() == osBrowse);
        QCOMPARE(name.format.decimals, 15);

        name.type("Anaïs");
        QVERIFY(note->locked && note->field("name").GetAsString() == "Ana");
        name.onExit(&name);
        QCOMPARE(note->field("name").GetAsString(), "Anaïs");
        paid.type(true);
        QVERIFY(note->field("paid").GetAsBoolean());
    }

    void whatIsStillInAControlIsSaved()
    {
        Box name;
        link(name, "name");
        QVERIFY(note->Edit());
        name.type("Bea");
        QVERIFY(note->Post());
        QCOMPARE(note->stored["name"], "Bea");
    }

    void refusedTypingIsUndone()
    {
        Box name;
        link(name, "name");
        note->lockedElsewhere = true;
        name.type("Bea");
        QCOMPARE(name.value, "Ana");

        note->lockedElsewhere = false;
        note->field("name").SetReadOnly(true);
        name.type("Bea");
        QVERIFY(name.readOnly && name.value == "Ana" && name.caret == QPoint(-1, -1) && !note->locked);
    }

    void typingSurvivesAReloadOfOtherFields()
    {
        Box name, count;
        link(name, "name");
        link(count, "count");
        note->savedElsewhere("count", 5);
        name.type("Anaïs");
        QVERIFY(name.value == "Anaïs" && name.caret == QPoint(3, 0) && count.value == 5);

        note->Cancel();
        note->savedElsewhere("name", "Bea");
        name.type("Anaïs");
        QCOMPARE(name.value, "Bea");

        note->Cancel();
        note->savedElsewhere("name", "Eva");
        name.type("L");
        QCOMPARE(name.value, "L");
    }

    void aLinkEndsWithEitherSide()
    {
        Box lasting;
        int ownChanges = 0;
        lasting.onChange = [&](QObject *) { ++ownChanges; };
        link(lasting, "name");
        link(lasting, "code");
        {
            Box passing;
            link(passing, "name");
            link(passing, "nowhere");
        }
        QCOMPARE(note->GetCtrlLinks().Count(), 2);
        QVERIFY(note->Refresh());
        note.reset();
        lasting.type("x");
        QCOMPARE(ownChanges, 1);
        QVERIFY(!lasting.onExit);
    }
};

TARVOS_TEST(BusinessObjectTest)
#include "BusinessObjectTest.moc"
