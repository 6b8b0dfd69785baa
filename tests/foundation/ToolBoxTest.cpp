#include "foundation/tools/ToolBox.h"
#include "foundation/installation/VersionInfo.h"
#include "platform/values/Clock.h"
#include "platform/values/Regional.h"
#include "tests/support/Test.h"

class ToolBoxTest : public QObject {
    Q_OBJECT

private slots:
    void storageTextsIgnoreTheRegionalSettings()
    {
        const struct {
            QVariant value;
            const char *text;
        } rows[] = {
            {-12, "-12"},
            {1234.5, "1234.5"},
            {0.00001, "0.00001"},
            {0.000001, "1E-6"},
            {1.5e20, "1.5E20"},
            {toValue("-0.25"_eur), "-0.25"},
            {true, "1"},
            {" a;b ", " a;b "},
            {wallTime({2024, 3, 5}, {14, 7, 9}), "03/05/2024 14:07:09"},
        };
        for (const QLocale &locale : {QLocale("de_DE"), QLocale("en_US"), QLocale("es_ES")}) {
            setRegional(locale);
            for (const auto &row : rows) {
                QCOMPARE(VarToStorageText(row.value), row.text);
                QCOMPARE(StorageTextToVar(row.text, {}, varType(row.value)), row.value);
            }
            QCOMPARE(DateToStorageText({2024, 3, 5}), "05/03/2024");
            QCOMPARE(StorageTextToDateTime("03/05/2024"), wallTime({2024, 3, 5}));
        }
    }

    void whatDoesNotConvertGivesTheDefault()
    {
        for (const char *text : {"", "12 ", "1.5", "2147483648"})
            QCOMPARE(StorageTextToInt(text, 7), 7);
        QCOMPARE(StorageTextToFloat("1,5", 7), 7.0);
        QCOMPARE(TextToCurrDef("1.5", 7), Currency(7));
        QCOMPARE(StorageTextToVar("x", 3, varCurrency), toValue(Currency(3)));
        QVERIFY(isNull(StorageTextToVar("1", 3, varByte)));
        QVERIFY(StorageTextToBool("oui") && StorageTextToBool("no", true) &&
                !StorageTextToBool("false", true));
        QVERIFY_THROWS_EXCEPTION(EConvertError, LocalDateToStorageText("31/02/2024", true));
    }

    void rounding()
    {
        QCOMPARE(RoundCurrency("-2.345"_eur, 2), "-2.35"_eur);
        QCOMPARE(RoundCurrency("2.341"_eur, 2, true), "2.35"_eur);
        QCOMPARE(RoundFloat(-2.5, 0), -3.0);
        QCOMPARE(RoundFloat(1.005, 2), 1.0);
        QCOMPARE(RoundFloat(-2.341, 2, true), -2.35);
        QCOMPARE(RoundFloat(0.1 + 0.2, 2, true), 0.3);
        QCOMPARE(RoundFloat(0.29, 2, true), 0.29); // 28.999… when scaled
    }

    void codesAreCountedUpAndDown()
    {
        const struct {
            QString code;
            int step, maxLength;
            QString next; ///< empty: refused
        } rows[] = {
            {"FA0099", 1, 20, "FA0100"},
            {"ABC", 1, 20, "ABC1"},
            {"", 1, 20, "1"},
            {"95", 10, 20, "105"},
            {"FA9999", 1, 6, "F10000"},
            {"9999", 1, 4, ""},
            {"A9223372036854775807", 1, 30, ""},
            {"2500000001", -1, 20, "2500000000"},
            {"FA0100", -1, 20, "FA0099"},
            {"FA0", -1, 20, ""},
        };
        for (const auto &row : rows) {
            QString code = row.code;
            QCOMPARE(row.step > 0 ? IncrementNumericSuffix(code, row.step, true, row.maxLength)
                                  : DecrementNumericSuffix(code, -row.step),
                     !row.next.isEmpty());
            QCOMPARE(code, row.next.isEmpty() ? row.code : row.next);
        }
    }

    void texts()
    {
        const QString rows[][2] = {
            {ListToStrings("a; b ;;c").join('|'), "a|b||c"},
            {PadLeft("1234567", 5, '0'), "12345"},
            {FoldAccents("Ñandú"), "nandu"},
            {UpperNoAccents("Ñandú õ"), "ÑANDU õ"},
            {UpperNoAccents("ｆＡ－０１９"), "FA-019"},
            {EscapeXml("a<é & \"€\"\x01😀\n"), "a&lt;&#xE9; &amp; &quot;&#x20AC;&quot;&#x1F600;\n"},
            {UrlEncode("a b-é%20", true), "a+b%2D%E9%2520"},
            {UrlEncodeUtf8("é "), "%C3%A9%20"},
            {CleanNumberText(" 1.234,5 "), "1,2345"},
            {CleanNumberText("1e-3"), "1E-3"},
            {CleanNumberText("-", "0"), "0"},
            {ConvertNumberBase("ff", 16, 2), "11111111"},
            {GroupedNumberFormat("#,##0.", 0), "#,##0"},
            {ProgressBarText(3, 10, 10), "|||       "},
            {GetVersionCode({7, 1}), "0701"},
        };
        for (const auto &row : rows)
            QCOMPARE(row[0], row[1]);
    }

    void passwords()
    {
        QCOMPARE(UnscrambleText(ScrambleText(" contraseña larga")), "contraseña");
        QCOMPARE(UnscrambleText(ScrambleText("")), "");
        QCOMPARE(EncodeLongPassword("abc", "ANA"), EncodeLongPassword("abc", "LUIS"));
        QVERIFY(EncodeShortPassword("abc", "ANA") != EncodeShortPassword("abc", "LUIS"));
        // Companies hold this form: it must never change.
        QCOMPARE(ScrambleText("secreto123"), "p;h t-qghf");
    }
};

TARVOS_TEST(ToolBoxTest)
#include "ToolBoxTest.moc"
