// What is done all day must not slow down as the books grow: the same keys in a book of a million lines and in one of
// ten thousand. A save sums all movements of its goods, and the walk-in customer's invoices his many lines.
#include "Lists.h"
#include "catalog/OwnQueries.h"

#include "catalog/DmHesab.h"
#include "forms/document/DocumentWindow.h"
#include "session/Services.h"
#include "support/Marks.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"

namespace {

// Does the same work in two books through real windows and key presses, and sets the large book's
// times against the small one's. `work` opens a book, picks a customer and goods, reads lists,
// looks for an item and saves invoices, which fills the stopwatches of a `Day`. `days` goes
// through this once, when the first mark asks for it, and the marks after that read the same
// times. Typing row 300 against row 5 stands apart: it needs just the large book and opens that
// itself.
constexpr int customerLines = 200, invoiceRows = 50;
const int turns = scaled(6), rounds = scaled(3);
const QString walkIn = QStringLiteral("103001");

// Both steps are queued before `ShowObject`, since the windows open inside that call. The invoice
// stands first in the queue because the picker opens out of it, while `work` is still typing.
void inSaleInvoice(const std::function<void(FormFrame&)>& work, const ModalAnswers::Step& inPicker = {}) {
    ModalAnswers windows;
    windows.then("the invoice", [&](QWidget& window) {
        work(formIn(window));
        dynamic_cast<DocumentWindow&>(window).markSaved();  // leaves without a question
        window.close();
    });
    if (inPicker) windows.then("the picker", inPicker);
    ShowObject("SaleInvoice");
}

// From all over the range, as on a real invoice.
QStringList goodsInStock(int count) {
    TZyQuery goods = companyQuery();
    const int found = goods.ExecSQL(
        "Select MaterialCode From MaterialMojodi Where Len(MaterialCode)=6 And Mojodi>30 Order By MaterialCode");
    require(found >= count, "too few goods are in stock");
    QStringList codes;
    // Spread evenly: with 1,000 found and 50 wanted it takes rows 0, 20, 40 and so on up to 980.
    // As `found` is at least `count`, no row comes twice.
    for (int index = 0; index < count; ++index) codes << goods.rows().text(index * found / count, 0);
    return codes;
}

void typeHeader(const QString& customer) {
    enter(customer);
    enter({});
}

// An item, one unit of it and the price; nothing is typed into the fourth field.
void typeRow(const QString& item) {
    for (const QString& cell : {item, QString("1"), QString("125000"), QString()}) enter(cell);
}

int rowsWithPrice(FormFrame& invoice) {
    int count = 0;
    const GridTable& rows = invoice.grid().table();
    // Row 0 holds the titles. Counting by the price leaves out a row that is still empty.
    for (int row = 1; row < rows.rowCount(); ++row) count += rows.GetByField(u"Price", row) == u"125000";
    return count;
}

struct InvoiceTimes {
    Stopwatch saving, savingAgain, opening, bareSum;
};

// Saves a new invoice, opens it again and saves it with a discount. The second window depends on
// the first: it goes to the last invoice, which is the one just saved. The checks stay outside the
// stopwatches.
void timeInvoice(InvoiceTimes& times, Office& office, const QString& customer, const QStringList& goods) {
    const auto save = [] { typeKey(Qt::Key_S, Qt::ControlModifier); };
    const auto posted = [&](FormFrame& invoice) {
        return office.value(sql("Select Max(Bedehkar) From Documents Where RasidNum=%n",
                                invoice.FormInfo.GetValue(u"Master.RasidNum")));
    };
    inSaleInvoice([&](FormFrame& invoice) {
        typeHeader(customer);
        for (const QString& item : goods) typeRow(item);
        times.saving.time(save);
        // 50 rows at 125,000 make 6,250,000, and a tenth on top gives 6,875,000. `posted` reads it
        // back from the database, so a save that failed can't pass for a quick one.
        require(posted(invoice) == u"6875000", "the invoice wasn't posted");
    });
    // Starts ahead of the window and stops after Ctrl+End, so it covers both opening the form and
    // loading the invoice.
    times.opening.start();
    inSaleInvoice([&](FormFrame& invoice) {
        typeKey(Qt::Key_End, Qt::ControlModifier);
        times.opening.stop();
        require(rowsWithPrice(invoice) == invoiceRows, "the invoice wasn't loaded");
        typeKey(Qt::Key_F8);
        enter("250000");
        times.savingAgain.time(save);
        // The discount comes off before the tenth is added: 6,250,000 less 250,000 is 6,000,000,
        // and with a tenth 6,600,000.
        require(posted(invoice) == u"6600000", "the discount wasn't posted");
    });
    // What `walkInGrowthOf` takes off later. It is measured after the saves, so the new invoice is
    // among the lines that it sums.
    times.bareSum.time([&] {
        office.value(sql("Select Sum(Bedehkar),Sum(Bestankar) From Documents Where SubjectCode=%s", customer));
    });
}

// Several goods have the word in their name, so the picker opens; Enter takes its first.
void timeFinding(Stopwatch& watch) {
    const auto search = [&](FormFrame& invoice) {
        typeHeader(walkIn);
        typeText(QStringLiteral("کوهسار"));
        // The picker opens during this key press and is answered there, so the time runs from
        // Enter to the item in the row.
        watch.time([] { typeKey(Qt::Key_Return); });
        require(invoice.grid().table().GetByField(u"MaterialName", 1).contains(u"کوهسار"), "no item was found");
    };
    inSaleInvoice(search, [](QWidget&) { typeKey(Qt::Key_Return); });
}

struct Day {
    Stopwatch start, ledger, bankLines, finding;
    InvoiceTimes regular, walkIn;
};

void work(Day& day, int voucherLines) {
    Office office(voucherLines, &day.start);
    const QString customer = office.customerWith(customerLines);
    const QStringList goods = goodsInStock(invoiceRows);
    const RowCheck hasAll = [](GridTable& rows) {
        require(rows.rowCount() - 1 == customerLines, "the list has other lines");
    };
    // The lists come before the invoices: `hasAll` wants exactly 200 lines, and an invoice saved
    // for this customer adds to them.
    for (int round = 0; round < rounds; ++round) {
        timeLedger(day.ledger, customer, hasAll);
        timeBankLines(day.bankLines, customer, hasAll);
    }
    // More rounds: on a busy machine the picker's timer reads stock figures before Enter comes.
    for (int round = 0; round < scaled(12); ++round) timeFinding(day.finding);
    for (int round = 0; round < rounds; ++round) timeInvoice(day.regular, office, customer, goods);
    for (int round = 0; round < rounds; ++round) timeInvoice(day.walkIn, office, walkIn, goods);
}

struct Days {
    Days() {
        for (int turn = 0; turn < turns; ++turn) {  // in turns, so that a busy spell doesn't hit one book alone
            work(small, smallBook);
            work(large, largeBook);
        }
    }
    Day small, large;
};

const Days& days() {
    static const Days measured;
    return measured;
}

// The member pointer picks the same stopwatch out of both days, so a mark has to name just the
// step.
double growthOf(const std::string& what, Stopwatch Day::* time) {
    return compared(what, days().large.*time, days().small.*time);
}

double growthOf(const std::string& what, Stopwatch InvoiceTimes::* time) {
    return compared(what, days().large.regular.*time, days().small.regular.*time);
}

double walkInGrowthOf(const std::string& what, Stopwatch InvoiceTimes::* time) {
    const InvoiceTimes &large = days().large.walkIn, &small = days().small.walkIn;
    const double whole = compared(what + ", walk-in customer", large.*time, small.*time);
    std::printf("  one sum of his lines: %.1f ms\n", large.bareSum.milliseconds());
    // The sum grows with his lines whatever the program does, so its share is taken off the ratio.
    // With 100 ms in the small book, 180 in the large one and 60 for the sum: 1.8 - 0.6 = 1.2,
    // which keeps a mark of 1.5.
    return whole - large.bareSum.milliseconds() / (small.*time).milliseconds();
}

double lastRowAgainstFifth() {
    constexpr int earlyRow = 5, lateRow = 300, neighbours = 2;
    Office office(largeBook);
    const QStringList goods = goodsInStock(lateRow + neighbours);
    Stopwatch early, late, other;
    for (int round = 0; round < rounds; ++round) {
        inSaleInvoice([&](FormFrame& invoice) {
            typeHeader(walkIn);
            for (int row = 1; row <= goods.size(); ++row) {
                // Two rows on either side count too: rows 3 to 7 go to `early`, 298 to 302 to
                // `late`, the rest to `other`. That is why 302 goods are needed.
                const auto near = [&](int wanted) { return std::abs(row - wanted) <= neighbours; };
                (near(earlyRow) ? early : near(lateRow) ? late : other).time([&] { typeRow(goods[row - 1]); });
            }
            require(rowsWithPrice(invoice) == goods.size(), "rows are missing");
        });
    }
    return compared("typing row 300 and row 5", late, early);
}

const Mark marks[] = {
    {"opening the company, large book / small", 1.5, [] { return growthOf("start", &Day::start); }},
    {"ledger of 200 lines, large book / small", 1.5, [] { return growthOf("short ledger", &Day::ledger); }},
    {"the same beside a bank statement, large book / small", 1.5,
     [] { return growthOf("bank lines", &Day::bankLines); }},
    {"opening an invoice of 50 rows, large book / small", 1.5,
     [] { return growthOf("opening", &InvoiceTimes::opening); }},
    {"  the walk-in customer's less one sum, large book / small", 1.5,
     [] { return walkInGrowthOf("opening", &InvoiceTimes::opening); }},
    {"saving and posting it, large book / small", 2.5, [] { return growthOf("saving", &InvoiceTimes::saving); }},
    {"  the walk-in customer's less one sum, large book / small", 2.5,
     [] { return walkInGrowthOf("saving", &InvoiceTimes::saving); }},
    {"saving it again after a change, large book / small", 2.5,
     [] { return growthOf("saving again", &InvoiceTimes::savingAgain); }},
    {"  the walk-in customer's less one sum, large book / small", 2.5,
     [] { return walkInGrowthOf("saving again", &InvoiceTimes::savingAgain); }},
    {"finding an item by part of its name, large book / small", 1.5, [] { return growthOf("finding", &Day::finding); }},
    {"typing row 300 of an invoice / row 5", 1.25, lastRowAgainstFifth},
};

}  // namespace
