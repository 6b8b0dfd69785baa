#include "foundation/rights/ProductRights.h"
#include "tests/support/Test.h"

class UserRightsTest : public QObject {
    Q_OBJECT

private slots:
    void checks_data()
    {
        QTest::addColumn<QString>("code");
        QTest::addColumn<QString>("stored");
        QTest::addColumn<int>("right");
        QTest::addColumn<int>("mask");
        QTest::addColumn<bool>("granted");
        QTest::newRow("by default") << "ANA"
                                    << "" << 224 << RightBit::Delete << true;
        QTest::newRow("may only view") << "ANA"
                                       << "224=64" << 224 << RightBit::Delete << false;
        QTest::newRow("one bit is enough") << "ANA"
                                           << "224=64" << 224 << (RightBit::View | RightBit::Modify) << true;
        QTest::newRow("1 passes everything") << "ANA"
                                             << "224=1" << 224 << RightBit::Print << true;
        QTest::newRow("no value is 0") << "ANA"
                                       << "999=3\r\n0=\r\n"
                                       << 0 << RightBit::Access << false;
        QTest::newRow("declared twice") << "ANA"
                                        << "2=0" << 2 << RightBit::Access << false;
        QTest::newRow("administrator") << "adm"
                                       << "224=0" << 224 << RightBit::View << true;
        QTest::newRow("undeclared") << "ANA"
                                    << "803=0" << 803 << RightBit::Access << true;
        QTest::newRow("none asked") << "ANA"
                                    << "-1=0" << -1 << RightBit::Access << true;
    }

    void checks()
    {
        QFETCH(const QString, code);
        QFETCH(const QString, stored);
        QFETCH(const int, right);
        QFETCH(const int, mask);
        QFETCH(const bool, granted);
        const auto user = create<TAppUserVy>();
        user->UserCode = code;
        user->SetRightsText(stored);
        QCOMPARE(user->CheckRight(right, mask, true), granted);
        QCOMPARE(user->CheckRight(right, mask, false), granted);
        QCOMPARE(scriptedPrompts().takeShown().filter(code).size(), granted ? 0 : 1);
    }

    void catalogueShowsEachRightOnce()
    {
        const auto user = create<TAppUserVy>();
        QSet<int> ids;
        QSet<QString> captions;
        for (const TAppUserRight *right : user->Rights().all()) {
            QVERIFY2(!captions.contains(right->Caption), qPrintable(right->Caption));
            QVERIFY(right->ID == Right::None ? right->SubRights.Count() > 0 : !ids.contains(right->ID));
            ids << right->ID;
            captions << right->Caption;
        }
        QCOMPARE(ids.size() - 1, 45);
    }

    void rightsWithoutCaptionsStayApart()
    {
        TAppUserRights rights;
        rights.AddRight(1, "", 1);
        rights.AddRight(2, "", 246);
        QCOMPARE(rights.GetValueByID(1), 1);
    }

    void storedTextReplacesAllRights()
    {
        const auto user = create<TAppUserVy>();
        user->SetRightsText("224=64\n201=246\n0=0");
        QCOMPARE(user->GetRightsText(), QStringList({"0=0", "224=64"}));
        QVERIFY(!errorOf([&] { user->SetRightsText("201=2\n224=all"); }).isEmpty());
        QCOMPARE(user->GetRightsText(), QStringList({"0=0", "224=64"}));
        user->SetRightsText("201=2");
        QCOMPARE(user->GetRightsText(), QStringList{"201=2"});
    }

    void impliedAndLinkedRightsFollow()
    {
        const auto user = create<TAppUserVy>();
        user->SetRightsText("224=2\n203=0");
        user->SetLinkedRights(224, RightBit::Create, {RightBit::View, RightBit::View}, {203, 999});
        QList<int> changed;
        user->OnRightChange = [&](const TAppUserRight &right) { changed << right.ID; };
        QVERIFY(user->ApplyImpliedRights(224, false));
        QCOMPARE(user->GetRightsText(), QStringList({"203=0", "224=66"}));
        QVERIFY(!user->ApplyImpliedRights(224, true));
        QCOMPARE(user->GetRightsText(), QStringList({"203=64", "224=66"}));
        QCOMPARE(changed, QList{203});
        QCOMPARE(user->IndexOfRightName("IMPRIMIR"),
                 TAppUser::RightBitIndex(RightBit::Print | RightBit::View));
        QCOMPARE(user->IndexOfRightName("Duplicar"), TAppUser::RightBitIndex(RightBit::Duplicate));
    }

    void oldestOpenDatabaseAnswers()
    {
        const int first = 0;
        const int second = 0;
        RegisterUserRightCheck([](int id, int, bool) { return id == 1; }, &first);
        RegisterUserRightCheck([](int id, int, bool) { return id == 2; }, &second);
        QVERIFY(CheckUserRight(1, 1, true) && !CheckUserRight(2, 1, true));
        UnregisterUserRightCheck(&first);
        QVERIFY(!CheckUserRight(1, 1, true) && CheckUserRight(2, 1, true));
        UnregisterUserRightCheck(&second);
        QVERIFY(CheckUserRight(3, 1, true));
    }
};

TARVOS_TEST(UserRightsTest)
#include "UserRightsTest.moc"
