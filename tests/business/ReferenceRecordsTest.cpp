#include "business/records/ReferenceRecords.h"
#include "business/objects/ObjectRegistry.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "tests/business/ProductCompany.h"
#include "tests/support/Test.h"

namespace {

template <class T>
std::unique_ptr<T> appended(const QList<std::pair<QString, QVariant>> &values)
{
    auto record = create<T>();
    record->Append();
    for (const auto &[name, value] : values)
        record->field(name).SetValue(value);
    return record;
}

template <class T>
std::unique_ptr<T> loaded(const QVariant &key)
{
    auto record = create<T>();
    record->SetKeyValue(key);
    record->Refresh();
    return record;
}

} // namespace

class ReferenceRecordsTest : public QObject {
    Q_OBJECT

    std::optional<ProductCompany> company;

private slots:
    void init() { company.emplace(); }
    void cleanup() { company.reset(); }

    void everyClassNamesColumnsThatExist()
    {
        for (const int type : {2, 3, 13, 14, 15, 16, 17, 24, 25, 29, 45, 59, 66, 67}) {
            const auto object = FindObjDataClass(type)->create(nullptr);
            auto &record = dynamic_cast<TAppObjDB &>(*object);
            QVERIFY2(record.FieldByName(record.KeyFields), qPrintable(record.ClassName()));
            QVERIFY(record.EditCounterField.isEmpty() || record.FieldByName(record.EditCounterField));
            for (const TCheckDelete &check : record.GetDeleteChecks().checks())
                QVERIFY2(record.GetDictionary().FindColumn(check.Table, check.Column),
                         qPrintable(check.Column));
            QVERIFY(record.Append());
        }
    }

    void aCountryInUseStays()
    {
        auto spain = loaded<TVyPays>("ES");
        QVERIFY(!spain->Delete());
        QCOMPARE(spain->GetErrors().text(), LoadText(TextId{11270}));

        company->insert("Client", {{"clID", "ANA"}, {"clNom", "Ana"}, {"clLivrpaID", "FR"}});
        QVERIFY(!loaded<TVyPays>("FR")->Delete());
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        company->db().execute("DELETE FROM Client");
        QVERIFY(loaded<TVyPays>("FR")->Delete());
        QCOMPARE(company->select("SELECT paID FROM Pays"), "ES");
    }

    void namesAreUnique()
    {
        QVERIFY(!appended<TVyPays>({{"paID", "E"}, {"paPays", "ESPAÑA"}})->Post());
        QVERIFY(!appended<TVyCivilite>({{"ciLibelle", "Sra."}})->Post());
        QVERIFY(appended<TVyCivilite>({{"ciLibelle", "Dra."}})->Post());
        QCOMPARE(company->select("SELECT ciID FROM Civilite WHERE ciLibelle='Dra.'"), "7");
        auto france = loaded<TVyPays>("FR");
        france->field("paPays").SetAsString("FRANCIA");
        QVERIFY(france->Post());
    }

    void aPostCodeNamesAKnownCountry()
    {
        auto code = appended<TVyCP>({{"cpCode", "42001"}, {"cpVille", "Soria"}, {"cppaID", "ZZ"}});
        QVERIFY(code->field("cppaID").IsNull());
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        code->field("cppaID").SetAsString("es");
        QVERIFY(code->Post());
        QCOMPARE(loaded<TVyCP>(code->GetKeyValue())->field("fldLibel").GetAsString(), "España");
    }

    void aNewArticleFamilyTracksStock()
    {
        QVERIFY(appended<TVyFamilleArticle>({})->field("faSuiviStk").GetAsBoolean());
    }

    void onlyOneBankAccountIsTheMainOne()
    {
        auto first = appended<TVyBanque>({{"bqID", "01"}, {"bqPrincipale", true}});
        auto markedMeanwhile = appended<TVyBanque>({{"bqID", "02"}, {"bqPrincipale", true}});
        QVERIFY(first->Post());
        QVERIFY(!markedMeanwhile->Post());

        QVERIFY(!appended<TVyBanque>({{"bqPrincipale", true}})->field("bqPrincipale").GetAsBoolean());
        QCOMPARE(scriptedPrompts().takeShown(), {FormatText(TextId{11268}, QString("01"))});

        auto copy = create<TVyBanque>();
        first->AssignTo(*copy);
        QVERIFY(!copy->field("bqPrincipale").GetAsBoolean());
    }

    void wrongBankDetailsOnlyWarn()
    {
        company->setParameter("cpFillBqWithZeros", true);
        auto bank = appended<TVyBanque>({{"bqID", "01"},
                                         {"bqCompte", "123"},
                                         {"bqAgenceRIB", "2100"},
                                         {"bqGuichetRIB", "0418"},
                                         {"bqCpteRIB", "0200051332"},
                                         {"bqCleRIB", "45"},
                                         {"bqIBAN", "ES9121000418450200051332"}});
        QCOMPARE(bank->field("bqCompte").GetAsString(), "1230000000");
        QVERIFY(bank->Validate());
        bank->field("bqCleRIB").SetAsString("54");
        bank->field("bqIBAN").SetAsString("FR9121000418450200051332");
        QVERIFY(bank->Post());
        QCOMPARE(bank->GetErrors().CountKinds({ekWarning}), 2);
    }
};

TARVOS_TEST(ReferenceRecordsTest)
#include "ReferenceRecordsTest.moc"
