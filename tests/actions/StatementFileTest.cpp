// Files of statements, which a text case can't bring along.
#include "actions/library/Library.h"
#include "session/Markers.h"
#include "support/OpenCompany.h"

#include <QDir>
#include <QFile>

#include <gtest/gtest.h>

TEST(StatementFile, RunsBatchByBatchAndLeavesTheCatalogAsItWas) {
    OpenCompany company;
    QFile file(mappedPath("steps.sql"));
    QDir().mkpath(QFileInfo(file).path());
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    // The separator comes in both cases, with blanks and with different line ends, while 'go' in a
    // string must not split the batch. The Persian word shows that the file is read as UTF-8.
    file.write(
        "Create Table Work(Note nvarchar(9))\r\n GO \r\nInsert Into Work Values('go'),(N'چای')\r\ngo\r\nUse VOK");
    file.close();
    CommandWindow none;
    QString result;
    RunAction(none, "RunSQLLoad", "steps.sql", {}, {}, result);
    // Work is found without naming a catalog, although the file ended with Use.
    EXPECT_EQ(companyQuery().ExecSQL("Select * From Work Where Note In ('go',N'چای')"), 2);
    EXPECT_EQ(company.windows.waitBoxes, 0);
}
