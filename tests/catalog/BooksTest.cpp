/*
 * Checks when the books remind of a backup, by the date and time stored in their Dictionary table,
 * and how they come back to their own catalog after a switch to another. The reminder tests share
 * a fixture that rewrites the stored row, calls remindOfBackup and counts the messages that the
 * windows of OpenCompany collected.
 */
#include "support/OpenCompany.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

class BackupReminder : public testing::Test {
protected:
    // Seconds are added to the moment that lies the given days back, so (3, -60) means three days
    // and a minute ago, just past the limit. Messages are emptied first, so the count belongs to
    // this call; alerts are left as they are.
    int remindersAfter(int days, int seconds = 0) {
        const QDateTime last = QDateTime::currentDateTime().addDays(-days).addSecs(seconds);
        companyQuery().RunSQL(sql("Update Dictionary Set DicValue=%s,DicValue2=%s Where DicName='DateBackup'",
                                  last.date().toString(Qt::ISODate), last.time().toString(QStringLiteral("HH:mm:ss"))));
        company.windows.messages.clear();
        company.books.remindOfBackup();
        return int(company.windows.messages.size());
    }
    OpenCompany company;  // its first opening wrote the row
};

TEST_F(BackupReminder, ComesThreeDaysAfterTheLastBackup) {
    EXPECT_TRUE(company.windows.messages.isEmpty());
    EXPECT_EQ(remindersAfter(1), 0);
    EXPECT_EQ(remindersAfter(3, -60), 1);
    EXPECT_EQ(remindersAfter(4), 1);
    EXPECT_EQ(remindersAfter(-300), 1) << "the clock was wrong then";
    setMarker(Marker::NetworkClient);
    EXPECT_EQ(remindersAfter(4), 0);
}

TEST_F(BackupReminder, TellsOfScansThatATimersDiskDidNotTake) {
    const QString today = QDate::currentDate().toString(Qt::ISODate);
    // A third line in the marker holds a count. Without it nothing is told; with 12 in it an alert
    // names the number, although the backup itself is of today and no reminder is due.
    setMarker(Marker::LastBackup, "/stick\n" + today + '\n');
    EXPECT_EQ(remindersAfter(0), 0);
    EXPECT_TRUE(company.windows.alerts.isEmpty());
    setMarker(Marker::LastBackup, "/stick\n" + today + "\n12\n");
    EXPECT_EQ(remindersAfter(0), 0);
    EXPECT_TRUE(company.windows.alerts.join(' ').contains("12"));
}

TEST_F(BackupReminder, StartsAgainFromAnUnreadableDate) {
    companyQuery().RunSQL("Update Dictionary Set DicValue='soon' Where DicName='DateBackup'");
    company.books.remindOfBackup();
    EXPECT_TRUE(company.windows.messages.isEmpty());
    EXPECT_EQ(company.books.DicValue("DateBackup"), QDate::currentDate().toString(Qt::ISODate));
}

TEST(Books, GoBackToTheirCatalogAfterADefinitionOfAnotherOne) {
    OpenCompany company;
    {
        // The switch lasts until the end of this block, so the catalog is compared after it.
        const CatalogSwitch other(company.books, "VOK");
        EXPECT_GT(companyQuery().ExecSQL("Select top 1 * From Objects"), 0);
    }
    EXPECT_EQ(company.books.connection().catalog(), "VOKSimple");
    company.books.CloseDataBase();
    EXPECT_FALSE(company.books.isOpen());
    EXPECT_THROW(company.books.connection(), sqlserver::Error);
}

}  // namespace
