// What a list from a spreadsheet proposes to be, without a window: where its columns go, and which lines are rows.
#include "toolkit/SampleGrids.h"
#include "toolkit/table/ListProposal.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

// Rows of an invoice, of a voucher, and of a receipt.
const std::vector<SampleColumn> goods = {{"MaterialCode", "Item", 90, EtText, taCenter},
                                         {"MaterialName", "Item name", 90, EtText, taCenter},
                                         {"FCount", "Quantity", 90, EtDecimal, taCenter},
                                         {"Fi", "Unit price", 90, EtCurency, taCenter},
                                         {"Price", "Amount", 90, EtCurency, taCenter},
                                         {"FC3", "Note", 90, EtText, taCenter}},
                                people = {{"SubjectCode", "Account", 90, EtText, taCenter},
                                          {"SubjectName", "Name", 90, EtText, taCenter},
                                          {"DocNote", "Description", 90, EtText, taCenter},
                                          {"Bedehkar", "Debit", 90, EtCurency, taCenter},
                                          {"Bestankar", "Credit", 90, EtCurency, taCenter}},
                                fees = {{"SubjectCode", "Payer", 90, EtText, taCenter},
                                        {"SubjectName", "Name", 90, EtText, taCenter},
                                        {"Bestankar", "Amount", 90, EtCurency, taCenter},
                                        {"DocNote", "Note", 90, EtText, taCenter}},
                                texts = {{"SubjectCode", "Account", 90, EtText, taCenter},
                                         {"DocNote", "Description", 90, EtText, taCenter},
                                         {"FC3", "Note", 90, EtText, taCenter}};

// Item 100002 is named 6204, so a cell that looks like a figure can be an article. 201 and 202 are
// codes that flat numbers may meet by chance.
const QMap<QString, QString> names{{"100001", "lamp"}, {"100002", "6204"},   {"103002", "Sara"},
                                   {"103003", "Reza"}, {"201", "furniture"}, {"202", "vehicles"}};

// Gives the same whole book whatever column and cells it is asked about. Telling flat 201 from
// account 201 is thus left to the proposal: beside it stands Sara, where the books say furniture.
KnownTexts inBooks(const TZyColumn*, const QStringList&) {
    KnownTexts known{.areCodes = true, .names = {names.begin(), names.end()}};
    // Enters the code under itself and under the bare name, so "201" and the bare form of
    // "furniture" both lead to "201". Of two equal bare names the later code would win.
    for (const auto& [code, name] : names.asKeyValueRange()) known.codes[bareName(name)] = known.codes[code] = code;
    return known;
}

// "Item Quantity - ?": what the list's columns become; "?" asks.
std::string proposedFor(const std::vector<SampleColumn>& columns, const char* list, int vat = 0) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, columns);
    // A field the window lacks comes back null and is skipped, so one list serves the four
    // windows. In fees the name becomes read-only while Amount, there Bestankar, stays writable.
    for (const char* field : {"MaterialName", "SubjectName", "Price"})
        if (TZyColumn* column = table.ColumnByField(QString(field))) column->ReadOnly = true;
    for (const char* field : {"MaterialCode", "SubjectCode", "DocNote", "FCount"})
        if (TZyColumn* column = table.ColumnByField(QString(field))) column->IsNull = false;
    if (TZyColumn* price = table.ColumnByField(u"Fi")) price->OnExit.EventName = "Functions";  // works the amount out
    // The count includes the heading, so this leaves one empty row for the cursor.
    table.setRowCount(2);
    table.placeCursor(1, 1);
    // Bars become tabs. "103002 |  |  | 500" turns into four cells with the middle two empty, and
    // a line ending in "500 | " needs its last blank, or the bar would stay as text.
    const ListProposal proposal(table, {QString(list).replace(" | ", "\t")}, {.inBooks = inBooks, .vat = Amount(vat)});
    QStringList places;
    // The first line sets the width. A place above zero is a field of the grid, Open still asks,
    // and anything else goes nowhere.
    for (int across = 0; across < int(proposal.lines().all.front().size()); ++across)
        places << (proposal.placeOf(across) > 0                     ? proposal.titleOf(proposal.placeOf(across))
                   : proposal.placeOf(across) == ListProposal::Open ? "?"
                                                                    : "-");
    // The number of rows tells which lines were taken: of the bill's five, the title, heading,
    // units and total drop out and 1 remains.
    return QStringLiteral("%1, %2%3")
        .arg(places.join(u' '))
        .arg(proposal.rows().size())
        .arg(proposal.includesVat() ? " with VAT" : "")
        .toStdString();
}

// In many cases the figures decide. With 10 percent VAT, 5 lamps at 100 make 500 and the listed
// 550 is that with VAT, so the proposal says so. For net 500 and total 550 without a price, the
// net becomes the amount at 10 percent and the total does at 0. Where 5 times 110 should be 550
// but the list says 440, its amount goes nowhere.
TEST(ListProposal, WhereColumnsGo) {
    struct {
        const std::vector<SampleColumn>& window;
        const char *list, *proposed;
        int vat = 0;
    } const lists[] = {
        {goods, "100001 | lamp | 5 | 110", "Item - Quantity Unit price, 1"},
        {goods, "100001 | 5 | 110 | 550 | 55 | 605", "Item Quantity Unit price ? ? ?, 1"},
        {goods, "1 | lamp | 5 | 110\n2 | 6204 | 7 | 60", "- Item Quantity Unit price, 2"},
        {goods, "Price | Qty | Article | Text\n110 | 5 | 100001 | lamp\n60 | 7 | 100002 | 6204",
         "Unit price Quantity Item -, 2"},
        {goods,
         "Mehr, bill 7 |  |  | \nItem | Qty | Price | Amount\n | pcs | EUR | EUR\nlamp | 5 | 110 | 500\nTotal | 5 |  | 500",
         "Item Quantity Unit price Amount, 1"},
        {goods, "Item | Qty | Net | VAT | Total\nlamp | 5 | 500 | 50 | 550", "Item Quantity Amount - -, 1", 10},
        {goods, "Item | Qty | Net | VAT | Total\nlamp | 5 | 500 | 50 | 550", "Item Quantity - - Amount, 1"},
        {goods, "Item | Qty | Price | Total\nlamp | 5 | 100 | 550", "Item Quantity Unit price Amount, 1 with VAT", 10},
        {goods, "Item | Item name | Quantity | Unit price | Amount\n100001 | lamp | 5 | 110 | 440",
         "Item - Quantity Unit price -, 1"},
        {people, "Flat | Tenant | Debit\n201 | Sara | 50\n202 | Reza | 60", "? Account Debit, 2"},
        {people, "Konto | Name | Debit\n103002 | Sara | 50\n103003 | Reza | 60", "Account - Debit, 2"},
        {people, "103002 | Sara | 5 lamps | 500 | \n103003 | Reza | 2 lamps |  | 500",
         "Account - Description Debit Credit, 2"},
        {people, "103002 | Sara | 5 lamps | 500\n103003 | Reza | 2 lamps | 400", "Account - Description Debit, 2"},
        {people, "103002 |  |  | 500", "Account - - Debit, 1"},
        {texts, "Account | Note\n103002 | rent", "Account Note, 1"},
        {people, "Text | Withdrawal | Deposit | Rest\nSara | 500 |  | 500\nReza | 100 | 400 | -300",
         "Account Debit Credit -, 2"},
        {people, "Account | Before | Debit | Credit | Now\nSara | 100 | 500 |  | 600", "Account ? ? Credit ?, 1"},
        {fees, "201 | Sara | 500 | 50 | 450\n202 | Reza | 500 | 0 | 500", "? Payer ? ? ?, 2"},
        {fees, "Name | Fee | Reduction | To pay\nSara | 500 | 50 | 450\nReza | 500 | 0 | 500", "Payer - - Amount, 2"},
        {fees, "Name | Fee | Paid | Rest\nSara | 500 | 50 | 450\nReza | 500 | 0 | 500", "Payer ? ? ?, 2"},
        {fees, "Name | Month 4 | Month 5\nSara | 500 | 60\nReza | 500 | 70", "Payer ? ?, 2"},
        {goods, "Item | Weight | Unit price | Price\nlamp | 5 | 110 | 550\n6204 | 7 | 60 | 420",
         "Item Quantity Unit price Amount, 2"},
        {goods, "Item | Qty | Price | Amount | Discount\nlamp | 5 | 110 | 550 | 50",
         "Item Quantity Unit price Amount ?, 1"},
        {fees, "Name | Fee | Rebate | Receipt\nSara | 500 | 50 | 9001\nReza | 420 | 0 | 9002", "Payer Amount ? -, 2"},
        {goods, "Item | Qty | Price | VAT | Amount\nlamp | 5 | 110 | 10% | 550", "Item Quantity Unit price - Amount, 1",
         10},
        {people, "Name | Debit | Credit | Debit | Credit\nSara | 900 | 100 | 800 | ", "Account - - Debit Credit, 1"},
        {goods, "Item | Item name | Quantity | Unit price | Amount | Shelf\n100001 | lamp | 5 | 110 | 440 | B",
         "Item - Quantity Unit price - -, 1"},
        {people, "Type | Day | Name | Debit\nrent | 1405/01/10 | Sara | 50", "Description - Account Debit, 1"},
        {people, "Day | Name | Balance | Side\n1405/01/10 | Sara | 50 | Cr\n1405/01/12 | Reza | 60 | Dr",
         "Description Account Debit Credit, 2"},
        {people, "Name | Debt\nSara | 50", "Account ?, 1"},
    };
    for (const auto& [window, list, proposed, vat] : lists) EXPECT_EQ(proposedFor(window, list, vat), proposed) << list;
}

// What he says of one figure places no other, and a column that has lost its place asks for one.
TEST(ListProposal, OneAnswerPlacesOneColumn) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, people);
    table.setRowCount(2);
    table.placeCursor(1, 1);
    // Neither 5000 + 400 nor 5000 - 400 gives 5100, so the figures do not explain each other, and
    // three of them contend for two money fields. They are expected to start open.
    ListProposal proposal(table, {QString("Sara\t5000\t400\t5100")}, {.inBooks = inBooks});
    const int debit = table.fieldIndex(u"Bedehkar"), credit = table.fieldIndex(u"Bestankar");
    const auto places = [&] { return std::vector{proposal.placeOf(1), proposal.placeOf(2), proposal.placeOf(3)}; };
    const int open = ListProposal::Open;
    EXPECT_EQ(places(), (std::vector{open, open, open}));
    proposal.place(1, debit);
    EXPECT_EQ(places(), (std::vector{debit, open, open}));
    proposal.place(2, debit);  // he passes it on his way to the next one
    // Debit has one holder: giving it to column 2 takes it from column 1, which falls back to open
    // and not to nowhere.
    EXPECT_EQ(places(), (std::vector{open, debit, open}));
    proposal.place(2, credit);
    // Once column 2 moves on to credit, column 1 has debit again without being asked. Both money
    // fields are then taken, so column 3 goes from open to 0, which is nowhere.
    EXPECT_EQ(places(), (std::vector{debit, credit, 0}));
}

// Money without decimals, from a program that writes three of them everywhere.
TEST(ListProposal, FixedDecimalsAreNoThousands) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table, goods);
    table.setRowCount(2);
    // 1250000.000 has seven digits before its dot, which no grouping by thousands would leave, so
    // the dot marks decimals in the whole list and 500.000 is 500. In the second list 1.250.000
    // has two dots, so they part thousands and the same 500.000 is 500000.
    const std::pair<const char*, QStringList> lists[] = {{"500.000\n1250000.000\n70.250", {"500", "1250000", "70.25"}},
                                                         {"500.000\n1.250.000", {"500000", "1250000"}}};
    for (const auto& [figures, stored] : lists) {
        // The figures end in 0, so the replacement puts a lamp behind those followed by a line
        // break. The last figure has none and stays without an item, but is still expected among
        // the rows.
        const ListProposal proposal(table, {QString("Unit price\tItem\n%1").arg(figures).replace("0\n", "0\tlamp\n")},
                                    {});
        QStringList values;
        // rows() gives places in the list, which textFor() takes, not rows of the grid. The -1
        // makes a missing value show up as a difference, and going through an amount turns 70.250
        // into 70.25.
        for (const size_t line : proposal.rows())
            values << amountOrZero(proposal.textFor(line, table.fieldIndex(u"Fi")).value_or("-1")).text();
        EXPECT_EQ(values, stored);
    }
}

}  // namespace
