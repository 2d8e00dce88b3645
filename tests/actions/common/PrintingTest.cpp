/*
 * Checks how a print command becomes paper, from the parameters to the counter in the database.
 * Two steps are tested by themselves: chooseReport() reads report, preview and rows per page from
 * the first two parameters, and printKey() reads condition and account from the third. The other
 * tests run printWindow() as a whole. They compare the stored PrintNo, the window's fields, the
 * messages and the printouts that PrintCapture collects.
 */
#include "actions/common/Printing.h"

#include "reports/PrintCapture.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"

#include <gtest/gtest.h>

// The window stands for an open invoice whose fields match the one row in Factor, so a key read
// from the window finds that row.
class PrintRoutine : public testing::Test, public OpenCompany {
protected:
    static constexpr PrintRule document{
        .condition = PrintCondition::KeyOrExpression, .choosesReport = true, .keepsPrintNo = true};

    void SetUp() override {
        run("Insert Into Factor (FactorNum,PrintNo,C1) Values (7,4,100)");
        // Takes the id from Factor, so the invoice must be inserted first.
        run("Insert Into FactorRow (FactorId,MaterialName) Select FactorId,'pen' From Factor");
        window.FormInfo.BaseTable = "Factor";
        window.FormInfo.Caption = "فاکتور";
        const QString id = stored("FactorId");
        for (const auto& [field, value] : {std::pair<QString, QString>{"FactorId", id},
                                           {"PrintNo", "4"},
                                           {"SubjectCode", "103001"},
                                           {"Note", "x' Or 1=1"}})
            window.FormInfo.MasterColumn.AddItem(field, field, value, EtText).DisplayName = field;
        window.FormInfo.MasterColumn.columnsChanged();
        // Comes last, so the window counts as unchanged when a test begins; CountsWhatWasPrinted
        // checks that printing leaves it so.
        window.FormInfo.MasterColumn.Modify = false;
    }
    void run(const QString& statement) { companyQuery().RunSQL(statement); }
    QString stored(const QString& field) { return companyQuery().ExecSQLScaler("Select * From Factor", field); }
    Call call(const QString& p1, const QString& p2 = {}, const QString& p3 = {}) {
        return {window, window.FormInfo, p1, p2, p3, result};
    }
    void print(const PrintRule& rule, const QString& p1, const QString& p2, const QString& p3 = "Master.FactorId") {
        Call step = call(p1, p2, p3);
        printWindow(step, rule);
    }

    PrintCapture paper;
    CommandWindow window;
    QString result;
};

TEST_F(PrintRoutine, ReadsTheReportsName) {
    run("Insert Into Dictionary (DicCode,DicName,DicValue2) Values "
        "(9001,'One','First'),(9002,'Two','Second'),(9003,'Off','Third')");
    // Of the options in a list that begins with "?", the starred one names the report, here Two
    // with "Second". Where none has a star, the first is taken: "First".
    local.SetOption("One", "");
    local.SetOption("Two", "*");
    local.SetOption("Off", "");
    // One report is ticked and one isn't, so "ctrlchk" must find D and not B.
    run("Insert Into TChap (FieldName1,FieldName2,Tik) Values ('A','B',0),(' Print','',1),('C','D',1)");
    window.FormInfo.PrintNameM = "Ticked";
    GlobalVariables().AddItem("VarPaper", "Named&5");
    struct Case {
        const char *p1, *p2, *report;
        bool preview, counted;
        int rows;
    };
    // "-copy" prints without counting, and a number after & sets the rows per page, where -3 gives
    // 0. [Variable.VarPaper] is replaced before that is read, so "Named&5" gives both a name and 5
    // rows.
    for (const Case& each : {Case{"Plain", " PRINT ", "Plain", false, true, 0},
                             {"Plain-copy&10", "", "Plain", true, false, 10},
                             {"Plain&-3", "", "Plain", true, true, 0},
                             {"[Variable.VarPaper]", "", "Named", true, true, 5},
                             {"?-[One]-[Two]-[Off]", "", "Second", true, true, 0},
                             {"?-[One]-[Off]&8", "", "First", true, true, 8},
                             {"Plain", "ctrlchk", "D", true, true, 0},
                             {"Plain", "CtrlTik", "Ticked", true, true, 0}}) {
        const ReportChoice choice = chooseReport(call(each.p1, each.p2));
        EXPECT_EQ(choice.report, each.report);
        EXPECT_EQ(std::tie(choice.preview, choice.counted, choice.rowsPerPage),
                  std::tie(each.preview, each.counted, each.rows))
            << each.p1;
    }
    // With nothing ticked, "ctrltik" falls back to the report in the first parameter and gives no
    // preview.
    run("Update TChap Set Tik=0");
    EXPECT_FALSE(chooseReport(call("Plain", "ctrltik")).preview);
    EXPECT_EQ(chooseReport(call("Plain", "ctrltik")).report, "Plain");
    EXPECT_ANY_THROW(chooseReport(call("Plain&ten")));
}

TEST_F(PrintRoutine, ReadsKeyAndAccount) {
    // The part before the minus gives the condition, with the value from the window; the part
    // after it gives the account. Without a second part the account is the window's SubjectCode,
    // and "Null" empties it. Text after ^ is added behind the brackets. The apostrophe in Note is
    // doubled, so the whole value stays one string. A bare field name gives no condition.
    const char* cases[][3] = {{"Master.PrintNo", "(PrintNo=4)", "103001"},
                              {"Master.PrintNo-Null", "(PrintNo=4)", ""},
                              {"Master.PrintNo-Master.PrintNo", "(PrintNo=4)", "4"},
                              {"Master.PrintNo-^And Fi>0", "(PrintNo=4) And Fi>0", ""},
                              {"PrintNo>[Master.PrintNo]", "(PrintNo>4)", "103001"},
                              {"Master.Note", "(Note='x'' Or 1=1')", "103001"},
                              {"PrintNo", "", "103001"}};
    for (const auto& [p3, condition, account] : cases) {
        const PrintKey key = printKey(call("", "", p3));
        EXPECT_EQ(key.condition, condition);
        EXPECT_EQ(key.subjectCode, account) << p3;
    }
}

TEST_F(PrintRoutine, CountsWhatWasPrinted) {
    // Neither a preview nor a copy may raise the counter.
    print(document, "FormChap1", "");
    print(document, "FormChap1-copy", "print");
    EXPECT_EQ(stored("PrintNo"), "4");
    print(document, "FormChap1", "print");
    EXPECT_EQ(stored("PrintNo"), "5");
    // The window shows the new number too, without counting as changed by the user.
    EXPECT_EQ(window.FormInfo.GetValue("Master.PrintNo"), "5");
    EXPECT_FALSE(window.FormInfo.MasterColumn.Modify);
    EXPECT_EQ(window.ReportID, 2467);

    PrintRule asking = document;
    asking.asksCopies = true;
    // Three copies, typed with a Persian digit, raise the counter from 5 to 8. The 0 typed next
    // prints nothing.
    windows.typed << "۳"
                  << "0";
    print(asking, "FormChap1", "print");
    print(asking, "FormChap1", "print");
    EXPECT_EQ(stored("PrintNo"), "8");
    // Preview, copy, print and the three copies, which are one printout.
    EXPECT_EQ(paper.printouts.size(), 4u);
}

TEST_F(PrintRoutine, RefusesOnceAndPrintsAgain) {
    // The condition fails in the database. RunPrint must be false afterwards, as a window where it
    // is set refuses to print.
    EXPECT_ANY_THROW(print(document, "FormChap1", "print", "NoColumn=[Master.PrintNo]"));
    EXPECT_FALSE(window.RunPrint);

    window.RunPrint = true;
    print(document, "FormChap1", "print");
    EXPECT_EQ(windows.messages, QStringList{"توجه|گزارش جهت چاپ ارسال شده است"});
    window.RunPrint = false;

    // Holds back one print of a rule that is suppressible. The same rule prints again at the end
    // of the test.
    printState().PrintModeText = "Print Nashe";
    print({.suppressible = true}, "FormChap1", "print");
    window.FormInfo.SetValue("Master.FactorId", "0");
    print(document, "FormChap1", "print");
    // One message is from RunPrint above, so these two refusals have added only one between them.
    EXPECT_EQ(windows.messages.size(), 2);
    EXPECT_TRUE(paper.printouts.empty());

    print({.suppressible = true}, "FormChap1", "print");
    EXPECT_TRUE(paper.last().printed);
}

TEST_F(PrintRoutine, SpecialPrintShowsHeaderTotals) {
    // Puts both totals into a caption of the report, 2467 being the ReportID of FormChap1, so that
    // they can be read from the paper.
    mainQuery().RunSQL(
        "Update ObjectRows Set RowCaption='[ChapKhas] = [ChapKhas1]' Where ObjectID=2467 And RowName='Note'");
    print({.condition = PrintCondition::Key, .specialTotals = true}, "FormChap1$PrintNo,[PrintNo]+[SubjectCode]$Pish",
          "");
    // The part before the comma is shown with its field's name. The part behind it is worked out
    // from the window: 4 + 103001 = 103005.
    EXPECT_TRUE(paper.last().text().contains("PrintNo: 4 = 103,005")) << paper.last().text().toStdString();
    EXPECT_TRUE(paper.last().text().contains("پیش فاکتور"));
    EXPECT_EQ(window.FormInfo.ChapKhasPF, "0");
}
