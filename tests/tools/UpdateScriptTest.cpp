/*
 * Runs the built "Update DB.sql" on starter companies that were first set back to an older state,
 * and checks what the script adds, converts and leaves alone. Only the first test needs no
 * database: it reads the first line of the script. The others make a fresh StarterData, spoil it
 * with SQL, call runUpdate and then query the same connection. The script runs twice in each of
 * them, since a company may meet it again and must come to no harm.
 */
#include "support/StarterData.h"

#include <QFile>

#include <gtest/gtest.h>

namespace {

// "go" is no SQL statement but a mark between batches, so the script is cut there and each part is
// sent by itself. Only a lower-case "go" alone on its line divides.
void runUpdate(sqlserver::Connection& company) {
    QFile script(QStringLiteral(SUITE_BUILD_DIR "/data/Update DB.sql"));
    ASSERT_TRUE(script.open(QFile::ReadOnly));
    for (const QString& batch : QString::fromUtf8(script.readAll()).split(QStringLiteral("\ngo\n"))) company.run(batch);
}

}  // namespace

// It reads this script, too, and notes what stood there in its time: the moment of the build and two sums.
TEST(UpdateScript, GivesNoNumberToAnEarlierProgramThatStillRuns) {
    QFile script(QStringLiteral(SUITE_BUILD_DIR "/data/Update DB.sql"));
    ASSERT_TRUE(script.open(QFile::ReadOnly));
    const QList<QByteArray> words = script.readLine().split(' ');
    // toInt() gives 0 for a word that is no number, and value() gives an empty one behind the end
    // of the line. So these three may be text, while the next two must be numbers above 0.
    for (const int word : {2, 3, 4}) EXPECT_EQ(words.value(word).toInt(), 0) << words.value(word).toStdString();
    for (const int word : {5, 6}) EXPECT_GT(words.value(word).toInt(), 0) << words.value(word).toStdString();
}

TEST(UpdateScript, AddsWhatAnOlderCompanyLacksAndKeepsItsRows) {
    StarterData data({QStringLiteral("VOKSimple")});
    const auto company = data.connect(QStringLiteral("VOKSimple"));
    // Makes an older company: a view, a table and a trigger are gone, and Warning lacks its column
    // Tik but has a row. Both new FactorRow lines count 3 + 1 = 4 in stock, one of them for the
    // service 99001.
    company->run(QStringLiteral(
        "DROP VIEW AccLine DROP TABLE Tax DROP TABLE Warning "
        "CREATE TABLE Warning (ID int IDENTITY(1,1) PRIMARY KEY, Sharh nvarchar(500)) "
        "INSERT INTO Warning (Sharh) VALUES ('kept') DROP TRIGGER flagchange "
        "INSERT INTO FactorRow (MaterialCode,FCountSign,FCountKSign) VALUES ('99001',3,1),('10001',3,1)"));

    // The second run finds everything that the first one added and must neither stumble over it
    // nor change it again.
    for (int times = 0; times < 2; ++times) runUpdate(*company);

    EXPECT_EQ(company->select(QStringLiteral("SELECT Sharh FROM Warning WHERE Tik IS NULL OR Tik = 0")).text(0, 0),
              QStringLiteral("kept"));
    const auto stock = company->select(QStringLiteral("SELECT FCountSign+FCountKSign FROM FactorRow ORDER BY FacCode"));
    // The service falls from 4 to 0 and the goods keep their 4.
    EXPECT_EQ(stock.text(0, 0) + u' ' + stock.text(1, 0), QStringLiteral("0 4")) << "services are in no stock any more";
    EXPECT_EQ(company->select(QStringLiteral("SELECT * FROM Tax")).columnCount(), 6);
    EXPECT_GE(company->select(QStringLiteral("SELECT * FROM AccLine")).columnIndex(u"CLevel2"), 0);
}

// Codes that begin with 99 are services only where their group is called so.
TEST(UpdateScript, TakesNoGoodsForServices) {
    // 503 is 500 from before the update and 3 from after it, so goods keep both. 0 means that the
    // old row was cleared and that the later one no longer counts, either.
    for (const auto& [group, stock] : {std::pair{"پیچ و مهره", "503"}, {"خدمات فنی", "0"}, {"Services", "0"}}) {
        StarterData data({QStringLiteral("VOKSimple")});
        const auto company = data.connect(QStringLiteral("VOKSimple"));
        // Without the option ServiceGroup the script has only the name of group 99 to go by.
        company->run(QStringLiteral("DELETE FROM Dictionary WHERE DicName='ServiceGroup' "
                                    "UPDATE Material SET MaterialName=N'%1' WHERE MaterialCode='99' "
                                    "INSERT INTO FactorRow (MaterialCode,FCountSign) VALUES ('99001',500)")
                         .arg(QString::fromUtf8(group)));
        for (int times = 0; times < 2; ++times) runUpdate(*company);
        company->run(QStringLiteral("INSERT INTO FactorRow (MaterialCode,FCountSign) VALUES ('99001',3)"));
        EXPECT_EQ(company->select(QStringLiteral("SELECT SUM(FCountSign) FROM FactorRow")).text(0, 0), stock) << group;
    }
}

// A save of the settings knows an option by its number.
TEST(UpdateScript, LeavesNoOptionTheNumberOfANewOne) {
    StarterData data({QStringLiteral("VOKSimple")});
    const auto company = data.connect(QStringLiteral("VOKSimple"));
    // The new option ScaleLabel is missing, and UsePriceLists sits on the number 1719 with a value
    // of its own.
    company->run(
        QStringLiteral("DELETE FROM Dictionary WHERE DicName='ScaleLabel' "
                       "UPDATE Dictionary SET DicCode=1719,DicValue='yes' WHERE DicName='UsePriceLists'"));
    for (int times = 0; times < 2; ++times) runUpdate(*company);
    const auto options = company->select(QStringLiteral(
        "SELECT DicCode,DicValue FROM Dictionary WHERE DicName IN ('ScaleLabel','UsePriceLists') ORDER BY DicName"));
    ASSERT_EQ(options.rowCount(), 2);
    EXPECT_NE(options.text(0, 0), options.text(1, 0));
    // Sorted by name, ScaleLabel comes first: it is back with "no", and UsePriceLists has kept its
    // "yes".
    EXPECT_EQ(options.text(0, 1) + u' ' + options.text(1, 1), QStringLiteral("no yes"));
}

// Rows of before name no line of their order: the one at their price was delivered.
TEST(UpdateScript, LeavesOfAnOrderWhatWasLeftAtEachPrice) {
    StarterData data({QStringLiteral("VOKSimple")});
    const auto company = data.connect(QStringLiteral("VOKSimple"));
    // The order has number 5, with lines of 4 at 100, 6 at 900 and 7 of another material. The
    // delivery names it in FC17: 3 at 900 leave 6 - 3 = 3 of the second line. 1 at 850 fits no
    // price and comes off the first, 4 - 1 = 3. The third keeps its 7.
    company->run(QStringLiteral(
        "INSERT INTO FactorRow (FactorId,SanadYear,SType,AType,FactorNum,MaterialCode,FCount,Fi,FC17) VALUES "
        "(1,1405,1,39,5,'10001',4,100,NULL),(1,1405,1,39,5,'10001',6,900,NULL),(1,1405,1,39,5,'10002',7,900,NULL),"
        "(2,1405,1,9,5,'10001',3,900,'5'),(2,1405,1,9,5,'10001',1,850,'5'),(3,1405,1,10,1,'10001',1,850,'5')"));
    for (int times = 0; times < 2; ++times) runUpdate(*company);
    const auto left = company->select(QStringLiteral("SELECT Rest FROM OpenOrderLines ORDER BY FacCode"));
    ASSERT_EQ(left.rowCount(), 3);
    EXPECT_EQ(left.text(0, 0) + u' ' + left.text(1, 0) + u' ' + left.text(2, 0), QStringLiteral("3 3 7"))
        << "what has another price is taken from the top";
    const auto back = company->select(
        QStringLiteral("SELECT t.Taken FROM LinesTaken t WHERE FactorId=2 AND TakenBy=10 ORDER BY t.FacCode"));
    // The 1 that came back at 850 is set against the delivered row at 850, though the one at 900
    // stands before it.
    EXPECT_EQ(back.text(0, 0) + u' ' + back.text(1, 0), QStringLiteral("0 1")) << "returns, too";
}

TEST(UpdateScript, FillsInOnceWhatAnOlderCompanyDidntWrite) {
    StarterData data({QStringLiteral("VOKSimple")});
    const auto company = data.connect(QStringLiteral("VOKSimple"));
    const auto value = [&](const char* select) { return company->select(QString::fromUtf8(select)).text(0, 0); };
    company->run(QStringLiteral(
        "DROP INDEX Sanads.IX_Sanads_2 ALTER TABLE Sanads DROP COLUMN KindBefore DROP TABLE SheetTax "
        "DELETE FROM Dictionary WHERE DicName='UseCurrencies' DELETE FROM Tax "
        "UPDATE ExchangeBasic SET ExchangeCodeNow=60000 WHERE ExchangeName=N'دالر' "
        "INSERT INTO Sanads (SanadYear,SanadNum,SanadKind) VALUES (1405,1,3),(1405,2,0) "
        "INSERT INTO Tax (ActiveYear,MinRls,MaxRls,Per) VALUES (1405,0,100,10) "
        "INSERT INTO Documents (SanadYear,SType,AType,VType,F27,F31,SubjectCode) VALUES (1405,41,131,1,'1405/02/31','2','1')"));
    runUpdate(*company);
    // Changed only after the update, to tell a rate that was written down from one that is looked
    // up. The document of 1405/02 keeps the 10 of its time, while month 3, which has none, follows
    // the table to 20.
    company->run(QStringLiteral("UPDATE Tax SET Per=20"));
    EXPECT_EQ(value("SELECT Per FROM PayTax WHERE ActiveYear=1405 AND PayMonth=2"), QStringLiteral("10"));
    EXPECT_EQ(value("SELECT Per FROM PayTax WHERE ActiveYear=1405 AND PayMonth=3"), QStringLiteral("20"));
    EXPECT_EQ(value("SELECT COUNT(*) FROM Sanads WHERE KindBefore=-1 AND SanadNum=1"), QStringLiteral("1"));
    EXPECT_EQ(value("SELECT COUNT(*) FROM Sanads WHERE KindBefore IS NULL"), QStringLiteral("1"));
    EXPECT_EQ(value("SELECT DicValue FROM Dictionary WHERE DicName='UseCurrencies'"), QStringLiteral("yes"));

    // Undoes by hand what the first run filled in. The second run must take this for the wish of
    // the shop and leave both rows empty and the option at "no".
    company->run(QStringLiteral(
        "UPDATE Sanads SET KindBefore=NULL UPDATE Dictionary SET DicValue='no' WHERE DicName='UseCurrencies'"));
    runUpdate(*company);
    EXPECT_EQ(value("SELECT COUNT(*) FROM Sanads WHERE KindBefore IS NULL"), QStringLiteral("2"));
    EXPECT_EQ(value("SELECT DicValue FROM Dictionary WHERE DicName='UseCurrencies'"), QStringLiteral("no"));
}
