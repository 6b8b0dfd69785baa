#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "platform/values/Regional.h"
#include "tests/support/Test.h"

class ValuesTest : public QObject {
    Q_OBJECT

private slots:
    void moneyIsExactAndRoundsOnce()
    {
        const struct {
            Currency result;
            const char *expected;
        } rows[] = {
            {"0.1"_eur + "0.2"_eur - "0.3"_eur, "0"},
            {"2.345"_eur.rounded(2), "2.35"},
            {"-2.345"_eur.rounded(2), "-2.35"},
            {"-2.341"_eur.rounded(2, Rounding::AwayFromZero), "-2.35"},
            {"2.349"_eur.rounded(2, Rounding::TowardZero), "2.34"},
            {"900000000000000.5"_eur.rounded(0), "900000000000001"},
            {"0.9999"_eur.times("0.005"_eur, 2), "0"}, // 0.0049995, not 0.0050 and then 0.01
            {"90000000000"_eur.times("1000.5"_eur), "90045000000000"},
            {"0.50"_eur.percent(21, 2), "0.11"},
            {"10.05"_eur.times(0.7, 2), "7.04"}, // 0.7 is a little less as a double
            {"121"_eur.dividedBy(1.21), "100"},
            {"-10"_eur.dividedBy(3, 2), "-3.33"},
            {"1000"_eur.share(100, 300, 2), "333.33"},
            {Currency::fromDouble(1.005, 2), "1.01"},
            {Currency::fromDouble(99999999999.9999), "99999999999.9999"},
            {"1.23455"_eur, "1.2346"},
            {"-25E-3"_eur, "-0.025"},
            {"1.5E3"_eur, "1500"},
        };
        for (const auto &row : rows)
            QCOMPARE(row.result.toString(), row.expected);
        QCOMPARE(split(10, {100. / 3, 100. / 3, 100. / 3}, 2), QList({"3.33"_eur, "3.33"_eur, "3.34"_eur}));
    }

    void moneyThatDoesNotFitIsAnError()
    {
        const Currency huge = "900000000000000"_eur;
        QVERIFY_THROWS_EXCEPTION(Error, huge + huge);
        QVERIFY_THROWS_EXCEPTION(Error, huge * 2);
        QVERIFY_THROWS_EXCEPTION(Error, huge.times(huge));
        QVERIFY_THROWS_EXCEPTION(Error, huge.times(1.5));
        QVERIFY_THROWS_EXCEPTION(Error, huge.dividedBy(0));
        QVERIFY_THROWS_EXCEPTION(Error, Currency::fromDouble(qQNaN()));
        for (const QString text :
             {"", ".", "-", "1,5", "1.2.3", "1E", "1E15", "99999999999999999999999999999999999999999"})
            QVERIFY2(!Currency::fromString(text), qPrintable(text));
    }

    void conversionsSayWhenTheyFail()
    {
        const QDateTime moment = wallTime({2024, 3, 5}, {14, 7, 9});
        QCOMPARE(valueAs<Currency>("12,50"), "12.5"_eur);
        QCOMPARE(valueAs<double>("12.5"), 12.5);
        QCOMPARE(valueAs<int>(true), -1);
        QCOMPARE(valueAs<int>(nullValue(), 7), 7);
        QCOMPARE(valueAs<QString>(toValue("1234.5"_eur)), "1234,5");
        QCOMPARE(valueAs<QDateTime>("05/03/2024 14:07:09"), moment);
        QCOMPARE(valueAs<QDateTime>("2024-03-05 14:07:09"), moment);
        QCOMPARE(valueAs<QDateTime>(toDayNumber(moment)), moment);
        QVERIFY(isNull(toValue(QDate())) && !isNull(QVariant()) && !isNull(QString()));
        QVERIFY(!convertValue<int>(3'000'000'000LL));
        QVERIFY(!convertValue<QDate>("31/02/2024"));
        QVERIFY(!convertValue<QDate>(NoDate));
        QVERIFY_THROWS_EXCEPTION(EConvertError, valueAs<double>("1.234,5"));
    }

    void sameValues()
    {
        QVERIFY(sameValue(12, "12") && sameValue(12.5, toValue("12.50"_eur)) && sameValue(nullValue(), ""));
        QVERIFY(sameValue(QDate(2024, 3, 5), wallTime({2024, 3, 5})));
        QVERIFY(!sameValue("a", "A") && !sameValue(0, nullValue()) && !sameValue("012", 12));
        QVERIFY(!sameValue(toValue("1"_eur), toValue("1.0001"_eur)));
        QVERIFY(sameValue(QVariant(), nullValue()) && !sameValue(toValue("0"_eur), nullValue()));
        QVERIFY(sameValue(QDate(2024, 3, 5), "2024-03-05 00:00:00") && !sameValue(QDate(2024, 3, 5), 0));
        QVERIFY(compareValues(9, toValue("10"_eur)) < 0 && compareValues(nullValue(), -5) < 0);
    }

    void textsSortAsInASpanishDirectory()
    {
        const QStringList sorted{"Alba",       "alvarez", "Álvarez", "Azcona", "Nuñez",
                                 "Nuñez S.L.", "Ñandú",   "Oca",     "Zapata"};
        for (qsizetype i = 1; i < sorted.size(); ++i) {
            QVERIFY2(compareForPeople(sorted[i - 1], sorted[i]) < 0, qPrintable(sorted[i]));
            QVERIFY(compareUtf8ForPeople(sorted[i].toStdString(), sorted[i - 1].toStdString()) > 0);
        }
        QCOMPARE(compareUtf8ForPeople("GARCÍA", "García"), 0);
    }

    void numberPatterns()
    {
        const struct {
            double value;
            const char *pattern, *expected;
        } rows[] = {
            {1234567.891, "#,##0.00", "1.234.567,89"},
            {-0.004, "#,##0.00", "0,00"},
            {999.995, "#,##0.00", "1.000,00"},
            {0.005, "0.00", "0,01"},
            {-0.5, "#.##", "-,5"},
            {0, "#", ""},
            {7, "000", "007"},
            {2.5, "0.0## 'kg;'", "2,5 kg;"},
            {21, "0.## %", "21 %"},
            {-12, "0.00;(0.00);-", "(12,00)"},
            {0, "0.00;(0.00);-", "-"},
            {912345678, "000 00 00 00", "912 34 56 78"},
            {12345, "0.00E+00", "1,23E+04"},
            {0.1 + 0.2, "", "0,3"},
        };
        for (const auto &row : rows) {
            QCOMPARE(formatNumber(row.value, row.pattern), row.expected);
            QCOMPARE(formatNumber(Currency::fromDouble(row.value), row.pattern), row.expected);
        }
    }

    void datePatternsAndTypedDates()
    {
        const QDateTime moment = wallTime({2024, 3, 5}, {14, 7, 9});
        QCOMPARE(formatDateTime(moment), "05/03/2024 14:07:09");
        QCOMPARE(formatDateTime(moment, "dddd, d 'de' mmmm yy hh:mm"), "martes, 5 de marzo 24 14:07");
        setClock(moment);
        QCOMPARE(parseDate(u"1/2"), QDate(2024, 2, 1));
        QCOMPARE(parseDate(u"2023/2/1"), QDate(2023, 2, 1));
        QCOMPARE(parseDate(u"1/2/73"), QDate(2073, 2, 1));
        QCOMPARE(parseDate(u"1/2/74"), QDate(1974, 2, 1));
        QVERIFY(!parseDate(u"1/2/") && !parseDateTime(u"1/2/2024 25:00"));
        setClock({});
    }

    void sentences()
    {
        QCOMPARE(Format("%s debe %n (%d%%)", "Ana %s", "1234.5"_eur, 7), "Ana %s debe 1.234,50 (7%)");
        QCOMPARE(Format("%1:s %0:s %s", "a", "b"), "b a b");
        QCOMPARE(Format("[%-4s|%3d|%.4x]", "a", 5, 255), "[a   |  5|00FF]");
        QVERIFY_THROWS_EXCEPTION(EConvertError, Format("%s %s", "a"));
        QVERIFY_THROWS_EXCEPTION(EConvertError, Format("%d", "a"));
    }
};

TARVOS_TEST(ValuesTest)
#include "ValuesTest.moc"
