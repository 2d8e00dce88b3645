// Who finds a list too slow ends it with Esc.
#include "journey/driver/Bookkeeper.h"
#include "support/ImpatientUser.h"

#include <QApplication>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

// Makes reading slow on purpose, lets an ImpatientUser break it off, and checks what the
// bookkeeper is left with: the earlier list, no window at all, an empty grid or a notice. An
// ImpatientUser is made with a piece of the SQL just before the slow step and reset after it. Both
// are done inside looks, in turn with the bookkeeper's own steps.
TEST(Impatience, EscKeepsTheListThatWasThere) {
    QApplication::setDoubleClickInterval(1500);  // on a busy machine, too, she presses Esc twice running
    Bookkeeper::works({}, [](Bookkeeper& she) {
        std::unique_ptr<ImpatientUser> impatient;
        she.isInMainWindow().books(
            "Insert Into Factor (SanadYear,SType,AType,VType,FactorNum,FactorDate,SubjectName,C1) "
            "Values (1405,1,9,1,7,'1405/01/20',N'رضا',500),(1405,1,9,1,8,'1405/01/21',N'سارا',900)");
        she.chooses("فهرست فروش").isIn("فهرست").presses("Ctrl+Enter").isIn("فهرست");
        she.seesRows("FactorNum | C1", {"7 | 500", "8 | 900"}).presses("Down");
        // Counting four copies of Subject multiplied with each other takes long, yet the condition
        // holds for both invoices. The view gives the same rows as before, only slowly.
        she.books(
            "Alter View FactorHeads9 As Select * From FactorHeads0 Where SType=1 And AType=9 "
            "And (Select Count(*) From Subject a, Subject b, Subject c, Subject d)>0");
        she.looks([&] { impatient = std::make_unique<ImpatientUser>("FactorHeads9"); });
        she.presses("Ctrl+F").isIn("فهرست").enters({"1405/01/21"}).presses("Ctrl+Enter");
        she.isIn("فهرست").notices("فهرست همان است که بود");
        she.presses("Esc").isIn("فهرست").picture("given-up");  // pressed twice, it closes nothing
        she.seesRows("FactorNum | C1", {"7 | 500", "8 | 900"});
        // Waits 1550 ms, longer than the double-click interval, so that the next Esc stands for
        // itself and closes the list.
        she.looks([] { QThread::msleep(unsigned(QApplication::doubleClickInterval()) + 50); });
        she.presses("Esc").isInMainWindow();
        she.looks([&] { impatient.reset(); });
        she.looks([&] { impatient = std::make_unique<ImpatientUser>("FactorHeads9"); });
        // This time no earlier list is there to return to, so giving up leads to the main window.
        she.chooses("فهرست فروش").isIn("فهرست").presses("Ctrl+Enter");
        she.isInMainWindow().notices("فهرست باز نشد");
        she.looks([&] { impatient.reset(); });
    });
}

// Rows that nothing was worked out for could be saved as they are.
TEST(Impatience, EscAlsoEndsWhatIsDoneWithTheRecords) {
    // The setting and the invoice line are stored by a first program, so that the second one
    // starts with both.
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName='UseSettling'");
        she.books(
            "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,SType,AType,MadrakNo,Bedehkar,Bestankar) "
            "Values (1405,1,'1405/01/20','103001',1,9,7,500,0)");
    });
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        std::unique_ptr<ImpatientUser> impatient;
        she.opens("تسویه فاکتورها").looks([&] { impatient = std::make_unique<ImpatientUser>("[PaperNum],[DocNote]"); });
        she.enters({"103001"}).notices("خواندن متوقف شد").seesRows("PaperNum", {});
        she.looks([&] { impatient.reset(); });
        // After the interrupted reading Ctrl+S brings the missing row instead of saving an empty
        // grid.
        she.presses("Ctrl+S").seesRows("PaperNum | Tick1", {"7 | باز"}).presses("Esc").isInMainWindow();
    });
}

TEST(Impatience, EscEndsACheckOfTheBooks) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        std::unique_ptr<ImpatientUser> impatient;
        // The 60000 lines have 0 in both amounts, so none meets the condition the ImpatientUser is
        // given, and the search has to go through them without a find.
        she.isInMainWindow().books(
            "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar) "
            "Select Top 60000 1405,1,'1405/01/20','101',0,0 From Subject a,Subject b,Subject c");
        she.looks([&] { impatient = std::make_unique<ImpatientUser>("d.Bedehkar<>0 And d.Bestankar<>0"); });
        she.chooses("برگه‌ها، حساب‌ها و تاریخ‌ها")
            .isInMainWindow()
            .notices("خواندن متوقف شد");
        she.looks([&] { impatient.reset(); });
    });
}
