// Two programs at work in one data folder, or in an office: what both save in the same second stands there once, and
// right.
#include "admin/definitions/Design.h"
#include "admin/users/Users.h"
#include "driver/Bookkeeper.h"
#include "driver/Colleague.h"
#include "monkey/Monkey.h"
#include "support/QtPrinters.h"
#include "support/WholeProgram.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

namespace {

// Two programs, one of the owner and one of the user after him, are led through the same steps
// side by side, and the tables are then read to see what their saves left. The constructor chooses
// the folders and books the goods, customer, cheque and second user that the tests build on. A
// test adds its own papers through Bookkeeper, hands its steps to together() and compares rows
// with expect(). Steps are functions that get a Colleague; where the two have different parts, the
// step looks at his user number. The parameter changes only the setup, so the tests read the same
// for all three kinds.
class TwoUsers : public testing::TestWithParam<const char*> {
protected:
    TwoUsers() {
        // In an office the three desks are installations of their own. Otherwise they keep the
        // path they were initialized with, and all programs work in the one temporary folder.
        if (isOffice) {
            m_office.emplace();
            for (QString& desk : m_desks) desk = m_office->newInstallation();
        }
        Bookkeeper::works({folder()}, [&](Bookkeeper& she) {
            // The parameter itself is the value stored, except for "office", which is stored as
            // "network" and differs only by its separate installations.
            she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='SoftwareKind'")
                          .arg(isOffice ? "network" : GetParam()));
            she.books(
                "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103')"
                "Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('991','a',1000,'99')");
            // This leaves cheque 5501 over 500 in the books, which SaveTheSameOneInTheSameSecond
            // has both users collect.
            she.opens("دریافت چک").enters({"103002", "@FC16", "5501", "14050210", "", "", "500"}).presses("Ctrl+S Esc");
            // together() lets the second colleague work as the number after the owner's, so this
            // user has to be there first. He gets the owner's rights, because both must be able to
            // open and save the same forms.
            she.looks([] {
                User user = readUser(0);
                user.name = "sara";
                user.newPassword = "s3cret78";
                user.supervisor = true;
                user.rights = readUser(WholeProgram::owner).rights;
                saveUser(user);
            });
        });
    }

    QString folder() const { return m_desks[0]; }
    QString ownersFolder() const { return m_desks[2]; }  // of a third program

    // Each step of the work begins when both have done the one before.
    void together(std::initializer_list<std::function<void(Colleague&)>> steps) {
        Colleague first(m_desks[0], WholeProgram::owner), second(m_desks[1], WholeProgram::owner + 1);
        for (const auto& step : steps) {
            // Two loops are needed here: in a single one, the first colleague would begin the next
            // step while the second was still busy with the last. Waiting for both first lets a
            // step rely on what either did before it, such as a question left open or a paper
            // already saved.
            for (Colleague* colleague : {&first, &second}) colleague->finishes();
            for (Colleague* colleague : {&first, &second}) step(*colleague);
        }
    }

    void expect(const QString& statement, const QStringList& rows) {
        // A program of its own reads the result from the first desk, so what counts is what was
        // stored and not what a colleague's window shows. Columns come joined by " | ", and the
        // order of rows matters, hence the Order By in statements with several rows.
        Bookkeeper::works({folder()},
                          [&](Bookkeeper& she) { EXPECT_EQ(she.books(statement), rows) << qPrintable(statement); });
    }

private:
    const bool isOffice = QByteArray(GetParam()) == "office";
    const QTemporaryDir m_folder;
    std::optional<NetworkOffice> m_office;
    // Reads m_folder, which therefore has to stay declared above it: members are initialized in
    // the order of their declaration.
    std::array<QString, 3> m_desks{m_folder.path(), m_folder.path(), m_folder.path()};
};

const auto saves = [](Colleague& he) { he.presses("Ctrl+S"); };
const auto leaves = [](Colleague& he) { he.leaves(); };

auto opens(const QString& entry, const QStringList& texts) {
    return [=](Colleague& he) { he.chooses(entry), he.enters(texts); };
}

TEST_P(TwoUsers, SaveNewOnesInTheSameSecond) {
    // Both add a group of the same name, so that only the code can tell the two apart.
    const auto addsAGroup = [](Colleague& he) {
        he.chooses("تعریف کالا");
        he.presses("Ins");
        he.enters({"tea"});
    };
    together({opens("فاکتور فروش", {"@MaterialCode", "991", "1"}), saves, leaves,
              opens("دریافت گروهی", {"@SubjectCode", "103001", "@Price", "500"}), saves, leaves, addsAGroup, saves,
              saves,  // again: the one who came second has another code now
              leaves});
    // Two invoices with two different numbers in both columns; a number given twice would turn a 2
    // into a 1.
    expect("Select Count(*),Count(Distinct FactorNum),Count(Distinct RasidNum) From Factor Where AType=9",
           {"2 | 2 | 2"});
    // Two lines under each of two numbers. Had both papers taken number 1, the result would be the
    // single row "1 | 4".
    expect("Select F31,Count(*) From Documents Where VType=1 And SType=2 Group By F31 Order By F31",
           {"1 | 2", "2 | 2"});
    // Exactly two rows also means that the repeated Ctrl+S added nothing for the one whose first
    // save had succeeded.
    expect("Select MaterialCode From Material Where MaterialName='tea' Order By MaterialCode", {"11", "12"});
}

TEST_P(TwoUsers, SaveTheSameOneInTheSameSecond) {
    const auto changesTheInvoice = [](Colleague& he) {
        he.chooses("فاکتور فروش");
        he.presses("Ctrl+End");
        // The empty text passes over the goods, and the field after them gets his own user number,
        // so the two saves carry different figures for the same invoice.
        he.enters({"@MaterialCode", "", QString::number(he.user)});
    };
    // The invoice has to be stored before the two begin, since both go to it with Ctrl+End.
    Bookkeeper::works({folder()}, [](Bookkeeper& she) {
        she.opens("فاکتور فروش").enters({"103002", "@MaterialCode", "991", "1", "", ""}).presses("Ctrl+S Esc");
    });
    together({opens("وصول چک", {"5501"}), saves, leaves, changesTheInvoice, saves, leaves});
    // The cheque of 500 is collected once, though both saved its collection; twice would give
    // 1000.
    expect("Select Sum(Bedehkar) From Documents Where SubjectCode='102002'", {"500"});
    // Either user's figure may win, so none is named here. The invoice's total must equal the
    // debits of its own voucher, which fails if one user's invoice is left with the other's
    // voucher lines.
    expect(
        "Select Count(*) From Factor f Where AType=9 And FactorNum=1 And "
        "C1=(Select Sum(Bedehkar) From Documents d Where d.RasidNum=f.RasidNum)",
        {"1"});
}

TEST_P(TwoUsers, WhatOneMakesCostsWhatTheOtherAgreesOn) {
    Bookkeeper::works({folder()}, [](Bookkeeper& she) {
        // The last of these rows is the recipe: one table, 100002, takes 2 boards, 100001.
        she.books(
            "Update Dictionary Set DicValue='yes' Where DicName='UseProduction' "
            "Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','board',900,'10'),"
            "('100002','table',5000,'10') "
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('301001','Mehr','301') "
            "Insert Into Analyze (SanadYear,MahsoulCode,MahsoulName,MaterialCode,MaterialName,FCount) Values "
            "(1405,'100002','table','100001','board',2)");
    });
    Bookkeeper::works({folder()}, [](Bookkeeper& she) {
        she.opens("فاکتور خرید").enters({"301001", "@MaterialCode", "100001", "10", "700", ""}).presses("Ctrl+S Esc");
    });
    const auto works = [](Colleague& he) {
        // The owner raises the price of the boards bought from 700 to 900, while the other makes 2
        // tables out of them.
        const bool agreesOnPrice = he.user == WholeProgram::owner;
        he.chooses(agreesOnPrice ? "فاکتور خرید" : "تولید کالا");
        if (agreesOnPrice) {
            he.presses("Ctrl+End");
            he.enters({"@MaterialCode", "@Fi", "900"});
        } else {
            he.enters({"100002", "2"});
            he.presses("F3");
        }
    };
    together({works, saves, leaves});
    // One table costs 2 boards at 900, so 1800, whichever save came first. A cost still taken from
    // the old price would be 2 x 700 = 1400.
    expect("Select Fi From FactorRow Where AType=113", {"1800"});
}

// He is asked whether to delete it, she goes on with it meanwhile, and he says yes.
TEST_P(TwoUsers, WhatOneContinuesTheOtherCantDelete) {
    Bookkeeper::works({folder()}, [](Bookkeeper& she) {
        she.isInMainWindow().books(
            "Update Dictionary Set DicValue='yes' Where DicName In ('UseDocumentLinks','UseConsignment','SerialQue')");
        she.books("Insert Into Material (MaterialCode,MaterialName,M2,M3,ParentCode) Values ('101','pen',5,10,'10')");
        she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('301001','Mehr','301')");
    });
    Bookkeeper::works({folder()}, [](Bookkeeper& she) {
        // The 20 pens bought cover all that follows, and the serial number SN-1 ties a later sale
        // to this very invoice.
        she.opens("فاکتور خرید").enters({"301001", "@MaterialCode", "101", "20", ""}).presses("Ctrl+S");
        she.goesTo("MaterialCode", "101").presses("Ctrl+U").isIn("سریال").enters({"SN-1"}).presses("Ctrl+S Esc");
        she.isIn("فاکتور خرید").presses("Esc").isInMainWindow();
        // What he gets differs, or the order's invoice would be asked about, since a note's has the same goods.
        int count = 2;
        // The counts come out as 2 for the delivery note, 3 for the consignment and 4 for the
        // order.
        for (const char* paper : {"حواله تحویل", "امانی به مشتری", "سفارش فروش"})
            she.opens(paper)
                .enters({"103002", "@MaterialCode", "101", QString::number(count++), ""})
                .presses("Ctrl+S Esc")
                .isInMainWindow();
    });
    const auto isFirst = [](const Colleague& he) { return he.user == WholeProgram::owner; };
    // Only the second user acts, and he stops at the question whether to delete. It stays open
    // while the owner works in the next step.
    const auto looksAt = [=](const char* paper) {
        return [=](Colleague& he) {
            if (isFirst(he)) return;
            he.chooses(paper);
            he.presses("Ctrl+End Shift+Del");
        };
    };
    const auto continues = [=](const char* paper, const QStringList& texts, const char* keys) {
        return [=](Colleague& he) {
            if (!isFirst(he)) return;
            he.chooses(paper);
            he.enters(texts);
            he.presses(keys);
        };
    };
    // By now the owner's paper is saved, so the "Y" answers a question that was asked when the
    // paper could still be deleted. The owner only closes her window.
    const auto deletes = [=](Colleague& he) { isFirst(he) ? he.leaves() : he.answers("Y"); };
    // Four rounds of the same shape: a note invoiced, a consignment returned, a purchase whose
    // SN-1 is sold, and an order invoiced. In each, the question must be open before the owner
    // continues, and her save done before he answers.
    together({looksAt("حواله تحویل"),
              continues("فاکتور از حواله‌ها", {"103002"}, "F3 Ctrl+A Enter Ctrl+S"), deletes, leaves,
              looksAt("امانی به مشتری"), continues("برگشت امانی از مشتری", {"103002"}, "F3 Ctrl+S"), deletes, leaves,
              looksAt("فاکتور خرید"), continues("فاکتور فروش", {"103002", "@MaterialCode", "SN-1"}, "Ctrl+S"), deletes,
              leaves, looksAt("سفارش فروش"),
              [=](Colleague& he) {
                  if (!isFirst(he)) return;
                  he.chooses("فاکتور از سفارش");
                  he.presses("F3");
                  he.enters({"1"});
                  he.presses("Ctrl+S");
              },
              deletes, leaves});
    // Nothing is gone: three sales invoices, from the note, the serial number and the order, and
    // one each of the purchase, note, consignment, its return and the order. A deletion that went
    // through would lower a count or drop a row.
    expect("Select AType,Count(*) From Factor Where SType=1 Group By AType Order By AType",
           {"9 | 3", "11 | 1", "28 | 1", "39 | 1", "41 | 1", "42 | 1"});
    expect("Select Count(*) From ConsignedGoods", {"0"});
}

// In a shop that goes on selling. What he is asked is a note's goods; meanwhile she sells 5, and enters a sale of 3
// that somebody had forgotten.
TEST_P(TwoUsers, WhileOneReadsWhatHisCountIsComparedWithTheOtherGoesOn) {
    Bookkeeper::works({folder()}, [](Bookkeeper& she) {
        she.isInMainWindow().books(
            "Update Dictionary Set DicValue='yes' Where DicName In ('UseDocumentLinks','UseStockCount')");
        she.books("Insert Into Material (MaterialCode,MaterialName,M2,M3,ParentCode) Values ('101','pen',5,10,'10')");
        she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('301001','Mehr','301')");
    });
    Bookkeeper::works({folder()}, [](Bookkeeper& she) {
        // "Up" goes from the customer or supplier back to the date, so that the paper can be given
        // a day of its own.
        she.opens("فاکتور خرید").presses("Up").enters({"1405/01/05", "301001", "@MaterialCode", "101", "100", ""});
        she.presses("Ctrl+S Esc").isInMainWindow();
        she.opens("حواله تحویل").enters({"103002", "@MaterialCode", "101", "2", ""}).presses("Ctrl+S Esc");
    });
    // He counts 95 and saves, which leaves him at a question until the step "answers"; both sales
    // are entered in between.
    const auto counts = [](Colleague& he) {
        if (he.user == WholeProgram::owner) return;
        he.chooses("انبارگردانی");
        he.enters({"@MaterialCode", "101", "@Eini", "95"});
        he.presses("Ctrl+S");
    };
    const auto sells = [](const char* day, const char* count) {
        return [=](Colleague& he) {
            if (he.user != WholeProgram::owner) return;
            he.chooses("فاکتور فروش");
            he.presses("Up");
            he.enters({day, "103002", "@MaterialCode", "101", count, ""});
            he.presses("Ctrl+S Esc");
        };
    };
    const auto answers = [](Colleague& he) {
        if (he.user != WholeProgram::owner) he.presses("Enter");
    };
    together({counts, sells("1405/01/31", "5"), sells("1405/01/20", "3"), answers, leaves});
    // The books are taken at 100 - 3 = 97: the forgotten sale of 01/20 is in, the 5 sold on 01/31
    // are not. The difference is 95 - 97 = -2, as many as the note took.
    expect("Select FC4,SCount,Eini From FactorRow Where AType=122", {"97 | -2 | 95"});
    // 100 less the sales of 5 and 3 is 92, so the 2 that were missing at the count lower this sum
    // no further.
    expect("Select Sum(FCountSign) From FactorRow Where MaterialCode='101'", {"92"});
}

void changeSales() {
    Design sale = *loadDesign("SaleInvoice");
    // Changes only records whose column holds exactly the old value. If none does, nothing is
    // reported here, and it shows only in the rows the test expects.
    const auto change = [](std::vector<TDualList>& records, const char* column, const char* from, const char* to) {
        for (TDualList& record : records)
            if (record.ByName(QString(column)) == from) setValue(record, column, to);
    };
    // Three changes that can be told apart later: the account the sale is booked to, the key that
    // saves, and the text a new invoice's note begins with.
    change(sale.rules, "SubjectCode", "Master.F41", "609");
    change(sale.menus, "ShortCut", "Ctrl+S", "Ctrl+W");
    for (TDualList& field : sale.rows)
        if (field.ByName(u"FieldName") == u"FactorNote") setValue(field, "DefaultRow", "new");
    storeDesign(sale);
}

// Both have the window open, and end their work in it as they began it.
TEST_P(TwoUsers, HaveTheFormsThatTheOwnerChangesInTheirNextWindow) {
    // An empty begin chooses the form from the menu and so opens a window; otherwise the keys,
    // here Ctrl+N, start another invoice in the window that is already open.
    const auto sells = [](const char* begin, const char* save) {
        return [=](Colleague& he) {
            *begin ? he.presses(begin) : he.chooses("فاکتور فروش");
            he.enters({"@Master.SubjectCode", "103002", "@MaterialCode", "991", "1"});  // "@": behind any message
            he.presses(save);
        };
    };
    // Runs in a third program while both colleagues still have their invoice windows open, and is
    // over before their next step begins.
    const auto ownerChangesIt = [&](Colleague& he) {
        if (he.user != WholeProgram::owner) return;
        Bookkeeper::works({ownersFolder()}, [](Bookkeeper& she) {
            she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('609','Other sales','6')");
            she.looks(changeSales);
        });
    };
    // The second sale still uses Ctrl+S, as its window was opened before the change. Only after
    // leaving does a new window bring Ctrl+W.
    together({sells("", "Ctrl+S"), ownerChangesIt, sells("Ctrl+N", "Ctrl+S"), leaves, sells("", "Ctrl+W"), leaves});
    // Two users with two sales each in the old window make 4 on 601, and one each in the new
    // window makes 2 on 609. The same 2 carry the new note.
    expect("Select SubjectCode,Count(*) From Documents Where AType=9 And Bestankar>0 Group By SubjectCode Order By 1",
           {"601 | 4", "609 | 2"});
    expect("Select Count(*) From Factor Where AType=9 And FactorNote='new'", {"2"});
}

// The parameter also becomes the end of the test's name, so a new kind may hold only letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(, TwoUsers, testing::Values("single", "network", "office"),
                         [](const auto& kind) { return std::string(kind.param); });

}  // namespace
