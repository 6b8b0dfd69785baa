#include "platform/files/ObjectText.h"
#include "platform/values/Clock.h"
#include "platform/values/Value.h"
#include "tests/support/Test.h"

#include <QColor>

namespace Days {
Q_NAMESPACE
enum Day { abdMonday = 1, abdTuesday = 2, abdFriday = 4 };
Q_ENUM_NS(Day)
Q_DECLARE_FLAGS(DaySet, Day)
Q_FLAG_NS(DaySet)
} // namespace Days
using namespace Days;

struct Pen {
    Q_GADGET
    Q_PROPERTY(int Width MEMBER width)
    Q_PROPERTY(QColor Color MEMBER color)
    Q_CLASSINFO("default:Color", "clNone")
public:
    int width = 1;
    QColor color;
    bool operator==(const Pen &) const = default;
};

class Sample : public QObject, public ObjectTextHooks, public ObjectCollection {
    Q_OBJECT
    Q_PROPERTY(QString Text MEMBER text)
    Q_PROPERTY(int Size MEMBER size)
    Q_CLASSINFO("default:Size", "8")
    Q_PROPERTY(DaySet BackupDays MEMBER days)
    Q_CLASSINFO("default:BackupDays", "[]")
    Q_PROPERTY(Day First MEMBER first)
    Q_CLASSINFO("default:First", "abdMonday")
    Q_PROPERTY(QStringList Lines MEMBER lines)
    Q_PROPERTY(QByteArray Data MEMBER data)
    Q_PROPERTY(QDate Since MEMBER since)
    Q_PROPERTY(QVariant Any MEMBER any)
    Q_PROPERTY(Pen Line MEMBER pen)
    Q_PROPERTY(QList<Pen> Pens MEMBER pens)
    Q_CLASSINFO("default:Pens", "<>")
    Q_PROPERTY(ObjectCollection *Items READ collection)
    Q_CLASSINFO("default:Items", "<>")

public:
    QString text;
    int size = 8;
    DaySet days;
    Day first = abdMonday;
    QStringList lines;
    QByteArray data;
    QDate since;
    QVariant any;
    Pen pen;
    QList<Pen> pens;
    std::vector<std::unique_ptr<Sample>> items;

    ObjectCollection *collection() { return this; }
    int itemCount() const override { return int(items.size()); }
    QObject *itemAt(int index) const override { return items[index].get(); }
    QObject *addItem() override { return items.emplace_back(new Sample).get(); }
    void clearItems() override { items.clear(); }

    bool isStored(QByteArrayView property) const override { return property != "Line" || pen != Pen(); }
    QList<QObject *> nestedObjects() const override { return children(); }
    bool adoptNested(std::unique_ptr<QObject> object) override
    {
        object.release()->setParent(this);
        return true;
    }
};

class ObjectTextTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { registerObjectClass<Sample>(); }

    void everyKindOfValueComesBackByteForByte()
    {
        const QString text = QString(R"(object Top: Sample
  Text = 'It'#39's €'#13#10
  Size = -3
  BackupDays = [abdMonday, abdFriday]
  First = abdTuesday
  Lines.Strings = (
    'one'
    '')
  Data = {
    00FF10}
  Since = '2024-03-05'
  Any = 12.5c
  Line.Width = 2
  Line.Color = 255
  Pens = <
    item
      Width = 3
    end>
  Items = <
    item
      Text =@
        '0123456789012345678901234567890123456789012345678901234567890123' +
        '4'
    end
    item
    end>
  object Sample
    Any = Null
  end
end
)")
                                 .replace('@', ' ')
                                 .replace("\n", "\r\n");
        const auto object = readObjectText(text);
        const auto &sample = dynamic_cast<Sample &>(*object);
        QCOMPARE(sample.text, "It's €\r\n");
        QCOMPARE(sample.days, DaySet({abdMonday, abdFriday}));
        QCOMPARE(sample.pen.color, QColor(Qt::red));
        QCOMPARE(sample.any, toValue("12.5"_eur));
        QCOMPARE(sample.items[0]->text.size(), 65);
        QCOMPARE(writeObjectText(sample), text);
    }

    void awkwardValuesSurviveAFile()
    {
        const QVariantList values{QString(63, 'a') + "😀'" + QChar(0xD800) + QChar(0),
                                  0.1 + 0.2,
                                  1e20,
                                  true,
                                  wallTime({2024, 3, 5}, {14, 7, 9}),
                                  5'000'000'000LL,
                                  QString()};
        for (const QVariant &value : values) {
            Sample written, read;
            written.setObjectName("two words");
            written.any = value;
            saveObjectFile("sample.txt", written);
            loadObjectFile("sample.txt", read);
            QCOMPARE(read.any, value);
        }
    }

    void faultsNameTheirLine()
    {
        const struct {
            QString body;
            const char *message;
        } rows[] = {
            {"Size = 1\nColour = 2\nend", "Línea 3: la propiedad «Colour» no existe."},
            {"Size = 'secret'\nend", "Línea 2: el valor de la propiedad «Size» no es válido."},
            {"Size = 3000000000\nend", "Línea 2: el valor de la propiedad «Size» no es válido."},
            {"First = 77\nend", "Línea 2: el valor de la propiedad «First» no es válido."},
            {"\nobject TOther\nend\nend", "Línea 3: la clase «TOther» no existe."},
            {"Text = 'open\nend", "Línea 2: el texto está dañado o incompleto."},
            {"Size = 1\n", "Línea 3: el texto está dañado o incompleto."},
            {"Any = " + QString(100000, '('), "Línea 2: el texto está dañado o incompleto."},
        };
        for (const auto &row : rows)
            QCOMPARE(errorOf([&] { readObjectText("object Sample\n" + row.body); }), row.message);
    }

    void aDamagedTextChangesNothing()
    {
        Sample sample;
        QVERIFY_THROWS_EXCEPTION(Error, readObjectText("object Sample\nSize = 1\nText = 'a", sample));
        QCOMPARE(sample.size, 8);
    }
};

TARVOS_TEST(ObjectTextTest)
#include "ObjectTextTest.moc"
