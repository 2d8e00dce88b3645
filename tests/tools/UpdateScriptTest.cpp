#include "support/StarterData.h"

#include <QFile>

#include <gtest/gtest.h>

TEST(UpdateScript, AddsWhatAnOlderCompanyLacksAndKeepsItsRows) {
    StarterData data({QStringLiteral("VOKSimple")});
    const auto company = data.connect(QStringLiteral("VOKSimple"));
    company->run(QStringLiteral(
        "DROP VIEW AccLine DROP TABLE Tax DROP TABLE Warning "
        "CREATE TABLE Warning (ID int IDENTITY(1,1) PRIMARY KEY, Sharh nvarchar(500)) "
        "INSERT INTO Warning (Sharh) VALUES ('kept') DROP TRIGGER flagchange "
        "INSERT INTO FactorRow (MaterialCode,FCountSign,FCountKSign) VALUES ('99001',3,1),('10001',3,1)"));

    QFile script(QStringLiteral(SUITE_BUILD_DIR "/data/Update DB.sql"));
    ASSERT_TRUE(script.open(QFile::ReadOnly));
    const QStringList batches = QString::fromUtf8(script.readAll()).split(QStringLiteral("\ngo\n"));
    for (int times = 0; times < 2; ++times) {
        for (const QString& batch : batches) company->run(batch);
    }

    EXPECT_EQ(company->select(QStringLiteral("SELECT Sharh FROM Warning WHERE Tik IS NULL OR Tik = 0")).text(0, 0),
              QStringLiteral("kept"));
    const auto stock = company->select(QStringLiteral("SELECT FCountSign+FCountKSign FROM FactorRow ORDER BY FacCode"));
    EXPECT_EQ(stock.text(0, 0) + u' ' + stock.text(1, 0), QStringLiteral("0 4")) << "services are in no stock any more";
    EXPECT_EQ(company->select(QStringLiteral("SELECT * FROM Tax")).columnCount(), 5);
    EXPECT_GE(company->select(QStringLiteral("SELECT * FROM AccLine")).columnIndex(u"CLevel2"), 0);
}
