#include "platform/Create.h"
#include "platform/messages/Broadcast.h"
#include "platform/messages/SingleInstance.h"
#include "tests/support/Test.h"

#include <QProcess>

namespace {

QStringList events;

class Shape;
struct ShapeClass : ClassInfo {
    template <class T>
    explicit ShapeClass(Type<T> type) : ClassInfo(type), corners(T::Corners), create(type)
    {
    }
    int corners;
    Factory<Shape, QString> create;
};

class Shape : public QObject, public Creatable {
public:
    using Class = ShapeClass;
    static constexpr int Corners = 0;
    explicit Shape(QString name) : name(std::move(name)) {}
    ~Shape() override { events << "gone " + name; }
    const QString name;

protected:
    void opening() override { events << "open " + ClassName(); }
    void closing() override { events << "close " + name; }
};

class Square : public Shape {
public:
    static constexpr int Corners = 4;
    using Shape::Shape;
    ~Square() override { events << "square gone"; }

protected:
    void opening() override
    {
        Shape::opening();
        own(create<Shape>("older"));
        own(create<Shape>("newer"));
        if (name == "broken")
            throw Error("no");
    }
};

} // namespace

class LifeTest : public QObject {
    Q_OBJECT

public:
    static int child(const QStringList &arguments)
    {
        const SingleInstance instance("LifeTest");
        if (!instance.isFirst())
            return instance.handOver(arguments) ? 0 : 1;
        std::puts("first");
        std::fflush(stdout);
        return QCoreApplication::exec();
    }

private slots:
    void init()
    {
        events.clear();
        scriptedPrompts().reset();
    }

    void hooksReachTheRealClassAlsoWhenOpeningFails()
    {
        for (const QString name : {"sound", "broken"}) {
            errorOf([&] { QCOMPARE(classOf(*classOf<Square>().create(name)).corners, 4); });
            QCOMPARE(std::exchange(events, {}),
                     QStringList({"open Square", "open Shape", "open Shape", "close " + name, "close newer",
                                  "gone newer", "close older", "gone older", "square gone", "gone " + name}));
        }
    }

    void aBroadcastSurvivesWindowsThatCloseOrFail()
    {
        auto first = std::make_unique<Mailbox>(), second = std::make_unique<Mailbox>();
        Mailbox third, fourth;
        first->on<WM_DATACHANGED>([&](auto &) { first.reset(), second.reset(), events << "first"; });
        second->on<WM_DATACHANGED>([](auto &) { events << "second"; });
        third.on<WM_DATACHANGED>([](auto &) { throw Error("third"); });
        fourth.on<WM_OPTIONSCHANGED>([](auto &) { events << "other message"; });
        fourth.on<WM_DATACHANGED>([](auto &message) { events << QString::number(message.dataType); });
        SendMessageToAllForms(WM_DATACHANGED{.dataType = 11});
        QCOMPARE(events, QStringList({"first", "11"}));
        QCOMPARE(scriptedPrompts().shown, QStringList{"third"});
    }

    void nobodyIsDisturbedDuringAnUninterruptedPeriod()
    {
        auto closed = std::make_unique<QObject>();
        {
            const Uninterrupted period;
            showWarning("later");
            whenFree(this, [] { events << "refresh"; });
            whenFree(closed.get(), [] { events << "refresh of a closed window"; });
            closed.reset();
            QVERIFY_THROWS_EXCEPTION(BrokenInvariant, confirm("now?"));
            QCoreApplication::processEvents();
            QVERIFY(scriptedPrompts().shown.isEmpty() && events.isEmpty());
        }
        QCOMPARE(scriptedPrompts().shown, QStringList{"later"});
        QTRY_COMPARE(events, QStringList{"refresh"});
    }

    void aSecondInstanceHandsOverAndADeadOneBlocksNobody()
    {
        auto killed = startChild({});
        QVERIFY(killed->waitForReadyRead(-1));
        QVERIFY(!SingleInstance("LifeTest").isFirst());
        killed.reset();

        SingleInstance instance("LifeTest");
        QVERIFY(instance.isFirst());
        instance.onHandOver = [](const QStringList &arguments) { events = arguments; };
        const auto second = startChild({"/BACKUP", "-File=a \"b\""});
        QTRY_COMPARE_WITH_TIMEOUT(second->state(), QProcess::NotRunning, 60000);
        QCOMPARE(second->exitCode(), 0);
        QCOMPARE(events, QStringList({"/BACKUP", "-File=a \"b\""}));
    }
};

TARVOS_TEST(LifeTest)
#include "LifeTest.moc"
