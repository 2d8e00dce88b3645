// Every field, tick and output of the lists' filters on a year of business, against statements on the plain tables.
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "forms/frame/FormFrame.h"
#include "reports/PrintCapture.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QProcess>
#include <QRadioButton>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

// One case: the list to open, what to fill in, and two views of the same rows that must agree,
// read from the grid by columns and from the tables by statement. Rows are compared as text with "
// | " between the cells, so columns has to keep the order of the statement's Select.
struct Filtered {
    QString persian, english;  // the menu's entry
    // Blanks part the answers, so a value can't hold one itself. The number of a tick counts from
    // 0.
    QString answers;           // "SubjectCode=103005 +1": a field by its name, the second tick
    QString columns, statement;
    // They are dropped before the comparison, while a row that only the statement has still fails
    // the case.
    bool hasOthers = false;  // rows that the statement doesn't tell
};

// The condition comes last, so it may end in a Group By, or the caller may add one behind the
// result. A condition that joins parts with Or needs its own brackets, since And binds tighter and
// would tie the year to the first part alone.
QString from(const char* columns, const char* table, const QString& condition) {
    // A single arg() call fills all three places in one pass. In a chain of calls, the %1 that
    // stock() and trial() leave in their columns would be replaced by the table's name.
    return QString("Select %1 From %2 Where SanadYear=1405 And %3").arg(columns, table, condition);
}
QString sales(const QString& condition) {
    return from("FactorNum,SubjectCode,Cast(C1 As bigint)", "Factor", "AType=9 And " + condition);
}
QString purchases(const QString& condition) {
    return from("FactorNum,SubjectCode,Cast(C1 As bigint)", "Factor", "AType=11 And " + condition);
}
// Dates are text such as 1405/03/12, whose first seven characters, 1405/03, are the month.
QString months(const QString& condition) {
    return from("Left(FactorDate,7),Count(*)", "Factor", "AType=9 And " + condition) + " Group By Left(FactorDate,7)";
}
// With the cheques that bounced: the book has none that was paid afterwards.
QString debts(const QString& people, const QString& days) {
    // The first half nets each person's account, and Abs makes debtors and creditors alike
    // positive. The second adds the debits on 104002 for the person in F4. With 1000 debit, 400
    // credit and a cheque of 250, Owed is 600 and 250, together 850. Only days limits the cheques,
    // not people, so a case for one person appends a condition on Party, which lands in the outer
    // Having.
    return QString(
               "Select Party,Cast(Sum(Owed) As bigint) From (%1 Group By SubjectCode Union All %2) t Group By Party "
               "Having Sum(Owed)<>0")
        .arg(from("SubjectCode As Party,Abs(Sum(Bedehkar-Bestankar)) As Owed", "Documents", people + " And " + days),
             from("F4,Bedehkar", "Documents", "SubjectCode='104002' And " + days));
}
// A cheque counts as in hand while no row of AType 5 has the same number in F8. The condition's
// unqualified names belong to d, the only table of the outer Select.
QString inHand(const QString& condition) {
    return from(
        "F8,F10,Cast(Bedehkar As bigint)", "Documents d",
        "SType=3 And AType=1 And Bedehkar>0 And Not Exists (Select DocCode From Documents n Where n.SType=3 And "
        "n.AType=5 And n.F8=d.F8) And " +
            condition);
}
// The mirror image of inHand(): the amount is on the credit side, and a row of AType 20 with the
// same F8 takes the cheque off the list.
QString payable(const QString& condition) {
    return from("F8,F10,Cast(Bestankar As bigint)", "Documents d",
                "SType=5 And AType=18 And Bestankar>0 And Not Exists (Select DocCode From Documents n Where n.SType=5 "
                "And n.AType=20 And n.F8=d.F8) And " +
                    condition);
}
// The item is fixed here, so each case that uses this must also answer MaterialCode=200001. A
// ledger that begins on a later day opens with a row for all that went before, which its case adds
// with a Union All: the first day, no number, and the earlier sum.
QString moves(const QString& condition) {
    return from("FactorDate,FactorNum,Cast(FCountSign As int)", "FactorRow",
                "FCountSign<>0 And MaterialCode='200001' And " + condition);
}
// The sign is empty or a minus. Goods that go out have a negative FCountSign, so sales of 3 and 4
// sum to -7 and the minus turns them into the 7 that the profit list shows. Its place, %1, is
// filled only after from() has run, so a condition mustn't contain %1. Items whose sum is 0 are
// left out.
QString stock(const char* sign, const QString& condition) {
    return from("MaterialCode,Cast(%1Sum(FCountSign) As int)", "FactorRow", "MaterialCode<>'' And " + condition)
               .arg(sign) +
           " Group By MaterialCode Having Sum(FCountSign)<>0";
}
// As with moves(), a ledger from a later day needs a further row with the balance before it, here
// with both of its first cells empty.
QString lines(const QString& condition) {
    return from("SanadNum,SubjectCode,Cast(Bedehkar-Bestankar As bigint)", "Documents", condition);
}
// Debit and credit of a month, and the balance behind it.
QString trial(const QString& code, const QString& condition = "1=1") {
    // The rows reach back before the month, but the two Case sums count only its own. With a debit
    // of 500 in month 02, then a debit of 200 and a credit of 50 in month 03, the row is 200, 50
    // and 650. The Group By stands at the very end, so a caller can append a Having. Passing
    // inMonth as the condition limits the balance to the month too.
    return from(
               "%1,Cast(Sum(Case When SanadDate>='1405/03/01' Then Bedehkar Else 0 End) As bigint),Cast(Sum(Case When "
               "SanadDate>='1405/03/01' Then Bestankar Else 0 End) As bigint),Cast(Abs(Sum(Bedehkar-Bestankar)) As "
               "bigint)",
               "Documents", "SanadDate<='1405/03/31' And %2 Group By %1")
        .arg(code, condition);
}
// The first is typed into the filter, the second goes into statements. Both must name the same
// month as the dates written out in trial(). Comparing dates as text works because year, month and
// day have fixed widths.
const QString month = "FarFromSanadDate=1405/03/01 FarToSanadDate=1405/03/31",
              inMonth = "SanadDate Between '1405/03/01' And '1405/03/31'";
// Each of these matches the column order of its helpers: invoice that of sales() and purchases(),
// cheque that of inHand() and payable(), balance that of trial(), line that of lines(), move that
// of moves().
const QString invoice = "FactorNum | SubjectCode | C1", cheque = "FC16 | FC14 | Price",
              balance = "AccCode | SumBed | SumBes | BedRest+BesRest",
              line = "SanadNum | SubjectCode | Bedehkar-Bestankar",
              move = "FactorDate | FactorNum | Bedehkar-Bestankar";

// The first case of an entry is also the one that is previewed and printed. A sales table up to
// the month starting 1405/05/01 includes that whole month, hence 1405/05/31 in its statement. The
// trial balance of all levels joins with Union, not Union All: an account of three digits, such as
// 803, comes from both SubjectCode and Left(SubjectCode,3), and must count once.
const Filtered filters[] = {
    {"فهرست فروش", "Sales list", "", invoice, sales("1=1")},
    {"فهرست فروش", "Sales list", "FarFromFactorDate=1405/03/01 FarToFactorDate=1405/04/15", invoice,
     sales("FactorDate Between '1405/03/01' And '1405/04/15'")},
    {"فهرست فروش", "Sales list", "FarFromFactorNum=9 FarToFactorNum=20", invoice, sales("FactorNum Between 9 And 20")},
    {"فهرست فروش", "Sales list", "SubjectCode=103005", invoice, sales("SubjectCode='103005'")},
    {"فهرست خرید", "Purchases list", "FarFromFactorDate=1405/03/01 SubjectCode=301", invoice,
     purchases("FactorDate>='1405/03/01'")},
    {"فهرست خرید", "Purchases list", "FarToFactorNum=4", invoice, purchases("FactorNum<=4")},
    {"همه برگه‌ها", "All documents", "SubjectCode=103005 FarFromFactorDate=1405/02/01",
     "FactorNum | FactorDate",
     from("FactorNum,FactorDate", "Factor", "SubjectCode='103005' And FactorDate>='1405/02/01'")},
    {"جدول فروش", "Sales table", "", "SaleMonth | Invoices", months("1=1")},
    {"جدول فروش", "Sales table", "FarFromMonthStart=1405/03/01 FarToMonthStart=1405/05/01", "SaleMonth | Invoices",
     months("FactorDate Between '1405/03/01' And '1405/05/31'")},
    {"آخرین خرید مشتریان", "Last sale to each customer", "SubjectCode=103005", "SubjectCode | LastSale",
     from("SubjectCode,Max(FactorDate)", "Factor", "AType=9 And SubjectCode='103005' Group By SubjectCode")},
    {"سن بدهی‌ها", "Aging of debts", "SubjectCode=103005", "SubjectCode | Balance",
     debts("SubjectCode='103005'", "1=1") + " And Party='103005'"},
    {"مانده اشخاص", "Debtors and creditors", "SubjectCode=103", "SubjectCode | BedRest+BesRest+Bounced",
     debts("SubjectCode Like '103%'", "1=1")},
    {"مانده اشخاص", "Debtors and creditors", "FarToSanadDate=1405/04/10", "SubjectCode | BedRest+BesRest+Bounced",
     debts("(SubjectCode Like '103%' Or SubjectCode Like '301%')", "SanadDate<='1405/04/10'")},

    {"چک‌های در دست", "Cheques in hand", "FarFromFC14=1405/12/15 FarToFC14=1406/01/15", cheque,
     inHand("F10 Between '1405/12/15' And '1406/01/15'")},
    {"چک‌های در دست", "Cheques in hand", "FC16=3", cheque, inHand("F8 Like '%3%'")},
    {"چک‌های در دست", "Cheques in hand", "SubjectCode=احمدی", cheque,
     inHand("F4 In (Select SubjectCode From Subject Where SubjectName Like N'%احمدی%')")},
    {"چک‌های پرداختنی", "Cheques payable", "FarFromFC14=1405/12/20", cheque,
     payable("F10>='1405/12/20'")},
    {"چک‌های پرداختنی", "Cheques payable", "FC16=2", cheque, payable("F8 Like '%2%'")},
    {"چک‌های پرداختنی", "Cheques payable", "SubjectCode=شرکت", cheque,
     payable("F4 In (Select SubjectCode From Subject Where SubjectName Like N'%شرکت%')")},

    {"گردش کالا", "Item ledger", "MaterialCode=200001 FarToFactorDate=1405/06/01", move,
     moves("FactorDate<='1405/06/01'")},
    {"گردش کالا", "Item ledger", "MaterialCode=200001 FarFromFactorDate=1405/06/01", move,
     moves("FactorDate>='1405/06/01'") + " Union All " +
         from("'1405/06/01','',Cast(Sum(FCountSign) As int)", "FactorRow",
              "MaterialCode='200001' And FactorDate<'1405/06/01'")},
    {"گردش کالا", "Item ledger", "MaterialCode=200001 AnbarColCodeF=102", move, moves("AnbarColCode='102'")},
    {"ارزش موجودی", "Stock value", "FarToFactorDate=1405/05/20", "MaterialCode | Mojodi",
     stock("", "FactorDate<='1405/05/20'")},
    {"ارزش موجودی", "Stock value", "MaterialCode=20 AnbarColCodeF=101", "MaterialCode | Mojodi",
     stock("", "MaterialCode Like '20%' And AnbarColCode='101'")},
    {"سود کالاها", "Profit by item", "FarFromFactorDate=1405/04/01 FarToFactorDate=1405/06/31", "MaterialCode | T1",
     stock("-", "AType In (9,10) And FactorDate Between '1405/04/01' And '1405/06/31'")},
    {"سود کالاها", "Profit by item", "MaterialCode=21", "MaterialCode | T1",
     stock("-", "AType In (9,10) And MaterialCode Like '21%'")},

    {"دفتر حساب", "Account ledger", "SubjectCode=103 FarToSanadDate=1405/02/10", line,
     lines("SubjectCode Like '103%' And SanadDate<='1405/02/10'")},
    {"دفتر حساب", "Account ledger", "SubjectCode=103005 FarFromSanadDate=1405/06/01", line,
     lines("SubjectCode='103005' And SanadDate>='1405/06/01'") + " Union All " +
         from("'','',Cast(Sum(Bedehkar-Bestankar) As bigint)", "Documents",
              "SubjectCode='103005' And SanadDate<'1405/06/01'")},
    {"دفتر حساب", "Account ledger", "DocNote=کارت", line, lines("DocNote Like N'%کارت%'")},
    {"دفتر حساب", "Account ledger", "SubjectFreeCode=11", line, lines("SubjectFreeCode='11'")},
    {"فهرست اسناد", "Vouchers list", "FarFromSanadDate=1405/02/01 FarToSanadDate=1405/02/20", "SanadNum | SanadDate",
     from("SanadNum,SanadDate", "Sanads", "SanadDate Between '1405/02/01' And '1405/02/20'")},
    {"فهرست اسناد", "Vouchers list", "FarFromSanadNum=7 FarToSanadNum=11", "SanadNum | SanadDate",
     from("SanadNum,SanadDate", "Sanads", "SanadNum Between 7 And 11")},
    {"فهرست اسناد", "Vouchers list", "SanadNote=ویژه", "SanadNum | SanadDate",
     from("SanadNum,SanadDate", "Sanads", "SanadNum=3")},

    {"گروه", "Groups", month, balance, trial("Left(SubjectCode,1)")},
    {"کل", "General", month, balance, trial("Left(SubjectCode,3)")},
    {"معین", "Subsidiary", month, balance, trial("SubjectCode")},
    {"تفصیلی", "Detail", month + " AccCode=103", balance, trial("SubjectCode", "SubjectCode Like '103%'")},
    {"تفصیلی", "Detail", month + " SubjectFreeCode=11", balance, trial("SubjectCode", "SubjectFreeCode='11'")},
    // Accounts without a balance share a row, so that debits and credits stay equal.
    {"تفصیلی", "Detail", month + " +0", balance, trial("SubjectCode") + " Having Sum(Bedehkar-Bestankar)<>0", true},
    {"تفصیلی", "Detail", month + " +1", balance, trial("SubjectCode", inMonth)},
    {"تراز آزمایشی همه سطوح", "Trial balance, all levels", month, "SubjectCode | SumBed | SumBes | BedRest+BesRest",
     trial("SubjectCode") + " Union " + trial("Left(SubjectCode,1)") + " Union " + trial("Left(SubjectCode,3)")},
    {"مانده مراکز هزینه", "Balances of cost centres", month + " SubjectCode=803", "AccCode | SumBed",
     from("SubjectFreeCode,Cast(Sum(Bedehkar) As bigint)", "Documents",
          "SubjectFreeCode<>'' And SubjectCode='803' And " + inMonth + " Group By SubjectFreeCode")},
    {"سود و زیان", "Profit and loss", month, "Line | Mondeh",
     from("1,Cast(Sum(Bestankar-Bedehkar) As bigint)", "Documents", "SubjectCode='601' And " + inMonth), true},
    {"تطبیق با صورت‌حساب بانک", "Match a bank statement", "SubjectCode=102002 " + month,
     "SanadDate | Bedehkar-Bestankar",
     from("SanadDate,Cast(Bedehkar-Bestankar As bigint)", "Documents", "SubjectCode='102002' And " + inMonth)},
};

// "BedRest+BesRest" is a sum, "Bedehkar-Bestankar" a difference.
QStringList cellsOnTop(const QString& columns) {
    GridTable& grid = gridOnTop();
    QStringList rows;
    for (const int row : grid.dataRows()) {
        // Without the thousands separators, "1,250" becomes 1250, which toLongLong() can read and
        // which looks like the statement's number.
        const auto cell = [&](const QString& field) { return grid.GetByField(field, row).remove(u',').trimmed(); };
        QStringList cells;
        for (const QString& column : columns.split(" | ")) {
            // Turning each minus into "+-" lets one split serve both signs: "Bedehkar-Bestankar"
            // gives "Bedehkar" and "-Bestankar". With 500 and 120 in the cells, the sum is 380. An
            // empty cell counts as 0.
            const QStringList parts = QString(column).replace('-', "+-").split('+');
            qint64 sum = 0;
            for (const QString& part : parts)
                sum += part.startsWith('-') ? -cell(part.mid(1)).toLongLong() : cell(part).toLongLong();
            // A lone column keeps its text, since dates and codes aren't numbers to be summed.
            cells << (parts.size() == 1 ? cell(column) : QString::number(sum));
        }
        rows << cells.join(" | ");
    }
    // The statements promise no order, so both sides are sorted as text, and the order on the
    // screen isn't tested.
    rows.sort();
    return rows;
}

// Takes one list after another through its filter and back to the window where the walk began.
// Widgets are touched only inside looks().
class FilterWalk {
public:
    // The window on top at this moment becomes the one that leave() returns to, so a walk must be
    // made before any list is opened.
    FilterWalk(Bookkeeper& she, bool isPersian) : m_she(she), m_isPersian(isPersian) {
        she.looks([&] { m_start = &topWindow(); });
    }

    void compareRows(const Filtered& filter) {
        openFilter(filter);
        // The text is all that follows the first equals sign. A tick such as +1 has none, so its
        // text is empty.
        for (const QString& one : filter.answers.split(u' ', Qt::SkipEmptyParts))
            answer(one.section(u'=', 0, 0), one.section(u'=', 1));
        m_she.presses("Ctrl+Enter");
        QStringList found, expected = m_she.books(filter.statement);
        expected.sort();
        m_she.looks([&] {
            // If no list has opened, found stays empty and the comparison below fails, instead of
            // a grid being sought in the wrong window.
            if (dynamic_cast<FormFrame*>(&topWindow())) found = cellsOnTop(filter.columns);
        });
        if (filter.hasOthers) found.removeIf([&](const QString& row) { return !expected.contains(row); });
        // Two empty lists would be equal and prove nothing, so each case must name rows that the
        // book really has.
        EXPECT_FALSE(expected.isEmpty());
        EXPECT_EQ(found.join(u'\n').toStdString(), expected.join(u'\n').toStdString());
        leave();
    }

    // On the screen, into the preview, or straight to the printer.
    void tryOutputs(const Filtered& filter) {
        // It is optional so that it can be both made and removed inside looks(). One capture spans
        // both outputs, so its printouts add up.
        std::optional<PrintCapture> paper;
        m_she.looks([&] { paper.emplace(); });
        // The number is the position of the radio button, 1 for the preview and 2 for the printer,
        // and also how many printouts there must be by then. Position 0, the screen, is what
        // compareRows() covers.
        for (const int output : {1, 2}) {
            openFilter(filter);
            m_she.looks([&] { topWindow().findChildren<QRadioButton*>().at(output)->click(); });
            m_she.presses("Ctrl+Enter").looks([&] {
                EXPECT_EQ(paper->printouts.size(), size_t(output));
                EXPECT_TRUE(output == 1 ? paper->last().previewed : paper->last().printed);
            });
            leave();
        }
        m_she.looks([&] { paper.reset(); });
    }

private:
    void openFilter(const Filtered& filter) {
        m_she.chooses(m_isPersian ? filter.persian : filter.english).isIn("");
        bool asks = false;
        // Some lists ask for their filter before they open, others show their rows at once and
        // need Ctrl+F to get there.
        m_she.looks([&] { asks = topWindow().objectName() == u"frmFilterView"; });
        if (!asks) m_she.presses("Ctrl+F").isIn("");
        m_she.presses("F4");  // the answers of the last time
    }
    void answer(const QString& field, const QString& text) {
        m_she.looks([&] {
            if (field.startsWith(u'+')) return topWindow().findChildren<QCheckBox*>().at(field.mid(1).toInt())->click();
            auto* edit = topWindow().findChild<QLineEdit*>(field);
            // findChild() gives null for an unknown name. The exception tells which answer of the
            // case is wrong.
            if (!edit) throw std::runtime_error("the filter has no field " + field.toStdString());
            // The keys typed below go to the field that has the focus.
            edit->setFocus();
        });
        m_she.types(text);
    }
    // Looks before each Esc, so none is sent to the starting window. A preview above a list simply
    // takes another round.
    void leave() {
        for (bool isBack = false; !isBack;) {
            m_she.looks([&] { isBack = &topWindow() == m_start; });
            if (!isBack) m_she.isIn("").presses("Esc");
        }
        m_she.isInMainWindow();
    }

    Bookkeeper& m_she;
    bool m_isPersian;
    // Only compared with the window on top, never dereferenced.
    const QWidget* m_start = nullptr;
};

// The parameter is the language of the program: 1 walks by the Persian menu entries, 2 by the
// English ones.
class Filters : public testing::TestWithParam<int> {};

TEST_P(Filters, ShowAndPrintTheRowsThatTheyName) {
    const QTemporaryDir folder;
    // execute() gives a negative number if the program can't start or crashes, so 0 means that the
    // book was really made. Nothing below makes sense without it.
    ASSERT_EQ(
        QProcess::execute(SUITE_BUILD_DIR "/bin/makedata", {"--data", folder.filePath("databases"), "--book", "2000"}),
        0);
    Bookkeeper::works({.folder = folder.path()}, [](Bookkeeper& she) {
        // Some cases depend on these rows: the free code 11, the store 102, and the note that only
        // voucher 3 gets, which is why that case's statement simply asks for SanadNum=3. They are
        // written in a session of their own, before the one that is tested.
        for (const char* statement :
             {"Update Dictionary Set DicValue='yes' Where DicName='ShowTafsil'",
              "Insert Into SubjectFree (SubjectFreeCode,SubjectFreeName,ParentCode) Values ('11','Shop','10')",
              "Update Documents Set SubjectFreeCode='11' Where SubjectCode In ('803','804') And SanadDate<'1405/09/01'",
              "Update Sanads Set SanadNote=N'سند ویژه' Where SanadNum=3",
              "Insert Into AnbarCol (AnbarColCode,AnbarColName,ParentCode) Values ('102','Depot','10')",
              "Update FactorRow Set AnbarColCode='102' Where AType=9 And FactorDate>'1405/10/01'"})
            she.books(statement);
    });
    Bookkeeper::works({.folder = folder.path(), .language = GetParam()}, [](Bookkeeper& she) {
        FilterWalk walk(she, GetParam() == 1);
        QStringList printed;
        for (const Filtered& filter : filters) {
            SCOPED_TRACE((filter.english + ": " + filter.answers).toStdString());
            walk.compareRows(filter);
            // Outputs are tried once for each entry, not for each case. The bank statement's rows
            // are compared, but it is never printed.
            if (printed.contains(filter.english) || filter.english == "Match a bank statement") continue;
            printed << filter.english;
            walk.tryOutputs(filter);
        }
    });
}

INSTANTIATE_TEST_SUITE_P(Languages, Filters, testing::Values(1, 2));

}  // namespace
