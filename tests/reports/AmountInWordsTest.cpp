#include "reports/script/AmountInWords.h"
#include "tests/support/Test.h"

class AmountInWordsTest : public QObject {
    Q_OBJECT

private slots:
    void numbers_data()
    {
        QTest::addColumn<int>("number");
        QTest::addColumn<QString>("spanish");
        QTest::addColumn<QString>("french");
        const auto row = [](int number, const QString &spanish, const QString &french) {
            QTest::addRow("%d", number) << number << spanish << french;
        };
        row(0, "Cero", "zéro");
        row(11, "once", "onze");
        row(16, "dieciseis", "seize");
        row(20, "veinte", "vingt");
        row(21, "veintiuno", "vingt et un");
        row(70, "setenta", "soixante-dix");
        row(71, "setenta y uno", "soixante et onze");
        row(81, "ochenta y uno", "quatre-vingt-un");
        row(91, "noventa y uno", "quatre-vingt-onze");
        row(100, "cien", "cent");
        row(101, "ciento uno", "cent un");
        row(200, "doscientos ", "deux cents");
        row(580, "quinientos ochenta", "cinq cent quatre-vingts");
        row(1000, " mil ", "mille");
        row(21'000, "veintiun mil ", "vingt et un mille");
        row(31'900, "treinta y un mil novecientos ", "trente et un mille neuf cents");
        row(100'000, "cien mil ", "cent mille");
        row(200'000, "doscientos  mil ", "deux cent mille");
        row(201'000, "doscientos un mil ", "deux cent un mille");
        row(1'000'000, "un millon ", "un million");
        row(21'101'715, "veintiuno millones ciento un mil setecientos quince",
            "vingt et un millions cent un mille sept cent quinze");
    }
    void numbers()
    {
        QFETCH(int, number);
        QTEST(TNumWordsEspanolEx(33).NumberToWords(number), "spanish");
        QTEST(TNumWordsFrancais(33).NumberToWords(number), "french");
    }

    void amounts()
    {
        const TConvNumToWords &words = GetNumToWords();
        QCOMPARE(words.ToWords("1234.56"_eur),
                 " mil doscientos treinta y cuatro Euros con cincuenta y seis ");
        QCOMPARE(words.ToWords("-0.995"_eur), "uno Euro");
        QCOMPARE(words.ToWordsIso("eur", "0.005"_eur), "Cero Euros con uno ");
        QCOMPARE(words.ToWordsIso("USD", "2.5"_eur), "dos coma con cincuenta ");
        const TConvNumToWords french(true, TConvNumToWords::French);
        QCOMPARE(french.ToWords("80.80"_eur), "quatre-vingts Euros et quatre-vingts Cents");
        QCOMPARE(french.ToWords(1'000'000'000), "un milliard Euros");
    }

    void refusals()
    {
        QVERIFY(errorOf([] { GetNumToWords().ToWords(1'000'000'000); }).contains("solo un entero"));
        QVERIFY_THROWS_EXCEPTION(EConvertError, GetNumToWords().ToWords(4'294'967'297));
        QVERIFY_THROWS_EXCEPTION(EConvertError, TNumWordsFrancais(34));
        QVERIFY(TConvNumToWords(true, 7).ToWords(1).contains("idioma"));
    }
};

TARVOS_TEST(AmountInWordsTest)
#include "AmountInWordsTest.moc"
