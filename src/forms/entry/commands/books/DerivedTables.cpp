// Tables that are written anew from other data, each in one transaction: the lines of a printed receipt, the share
// documents of a register, the choices of a list.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/saving/WriteRows.h"
#include "forms/entry/EntryCall.h"
#include "session/Session.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

using sqlserver::withPersianLetters;

// One printed line: the amount goes to Price and into the total of the receipt, the words go to
// Sharh.
struct ReceiptLine {
    Amount amount;
    QString words;
};

// All cash in one line, then a line for each card payment, cheque and transfer.
std::vector<ReceiptLine> receiptLines(const Call& call, const QString& account) {
    // Places of the words in P3, which is split at dashes: in "a-b-c" a is cash, b cheque and c
    // card. The last two may be left out, so they are read with value() and not by index.
    // Reordering the enum changes what existing scripts mean.
    enum Means { Cash, Cheque, Card, SecondCheque, Transfer };
    GridTable& grid = call.grid();
    const Items target = itemsOf(call.p1, u"-"), names = itemsOf(call.p2, u"-"),
                kinds = itemsOf(withPersianLetters(call.p3), u"-");
    Amount cash;
    std::vector<ReceiptLine> cards, cheques, transfers;
    for (const int row : grid.dataRows()) {
        const auto cell = [&](QStringView name) { return Column::byName(grid, name).text(row); };
        // An empty account takes the rows of all accounts. The test for it must come first,
        // because P2 may then hold nothing but the kind column and names[1] wouldn't exist.
        if (!account.isEmpty() && cell(names[1]) != account) continue;
        // The words of P3 went through withPersianLetters as well. Both sides need it, since the
        // comparisons below are exact.
        const QString kind = withPersianLetters(cell(names[0]));
        const Amount amount = Column::byName(grid, u"Price").amount(row);
        // Cash is summed ahead of the skip below, so a cash row counts whatever CanSaveRow answers
        // for it.
        if (kind == kinds[Cash]) cash += amount;
        // A row without a kind must not get further: the optional words of P3 may be missing, and
        // an empty kind could then match one of them.
        if (amount.isZero() || kind.isEmpty() || !grid.CanSaveRow(row)) continue;
        // With P1 as "table-a-b" the details are the cells of a and b with a space between them.
        // With the table alone they come from the column that the caller names as its substitute.
        const auto details = [&](QStringView otherwise) {
            return target.size() > 1 ? cell(target[1]) + u' ' + cell(target.value(2)) : cell(otherwise);
        };
        // A grid that has the column BedF9 describes the bank by BedF7 and the account number in
        // BedF9; otherwise the common details are used, with BedF21 as substitute. Only the cheque
        // lines use this text.
        const QString bank = grid.nameIndex(u"BedF9") >= 0
                                 ? QStringLiteral("%1 شماره حساب %2").arg(cell(u"BedF7"), cell(u"BedF9"))
                                 : details(u"BedF21");
        if (kind == kinds[Card]) cards.push_back({amount, QStringLiteral("کارت خوان ") + details(u"BedName")});
        if (kind == kinds[Cheque] || kind == kinds.value(SecondCheque))
            cheques.push_back(
                {amount, QStringLiteral("طی چک شماره %1 به تاریخ %2 %3").arg(cell(u"BedF8"), cell(u"BedF10"), bank)});
        if (kind == kinds.value(Transfer))
            transfers.push_back({amount, QStringLiteral("حواله ") + details(u"BedName")});
    }
    // The order here becomes the Radif of the printed lines: cash, cards, cheques, transfers,
    // wherever the rows stand in the grid. Within one kind the order of the rows is kept.
    std::vector<ReceiptLine> lines;
    if (!cash.isZero()) lines.push_back({cash, QStringLiteral("بصورت ") + kinds[Cash]});
    for (const auto* part : {&cards, &cheques, &transfers}) lines.insert(lines.end(), part->begin(), part->end());
    return lines;
}

// The lines and their sum are worked out before the table is touched, because every inserted line
// carries the sum of all. Cash rows of 100 and 50 and a card row of 200 give two lines, 150 and
// 200, both with a SumPrice of 350.
void writeReceipt(EntryCall& call) {
    const QString table = itemsOf(call.p1, u"-")[0];
    const Items names = itemsOf(call.p2, u"-");
    // The second name of P2 serves twice: here as the name of a value, in receiptLines as the
    // column whose cells are compared with it. When it yields an account, P2 needs a third name
    // too, since SubjectName is then read from there.
    const QString account = names.size() > 1 ? call.value(names[1]).trimmed() : QString();
    // Fields that are the same on all lines are taken from the first row of the grid.
    const auto ofHeader = [&](QStringView name) { return call.grid().GetByName(name, 1); };
    const std::vector<ReceiptLine> lines = receiptLines(call, account);
    Amount total;
    for (const ReceiptLine& line : lines) total += line.amount;
    TZyQuery books = call.books();
    sqlserver::Transaction transaction(*books.connection());
    // There is no condition, so the table holds one receipt at a time. Without any lines it is
    // left empty.
    books.RunSQL(sql("Delete From %c", table));
    int number = 0;
    for (const ReceiptLine& line : lines)
        books.RunSQL(sql(
            "Insert Into %c (Radif,Price,Sharh,SubjectCode,SubjectName,F25,F34,Tozihat,Resid,SumPrice) Values (%s,%n,%u,%u,%u,%u,%u,%u,%u,%n)",
            table, ++number, line.amount.text(), line.words, account.isEmpty() ? ofHeader(u"BesCode") : account,
            account.isEmpty() ? ofHeader(u"BesName") : call.value(names[2]), ofHeader(u"BedF25"), ofHeader(u"BedF34"),
            ofHeader(u"BedF6"), ofHeader(u"BedF31"), total.text()));
    transaction.commit();
}

// Rewrites the documents of one SType and AType from the rows of SahamFree that have the share
// kind. Each holder gives one header in Sahm and one row in SahmRow, tied together by the key
// field.
void writeShareDocuments(EntryCall& call) {
    const Items items = itemsOf(commaItems(call.p1).all().join(u','), u",");
    const QString key = items[1], kind = sql("SType=%n And AType=%n", items[2], items[3]);
    TZyQuery holders = call.source(), books = call.source();
    // Whether documents of this kind exist decides which right the user needs: Edit to replace
    // them, Insert to write the first ones. It has to be asked before anything is deleted.
    const bool replaces = books.ExecSQL(sql("Select Top 1 %c From Sahm Where %c", key, kind)) > 0;
    if (!mayChange(call, replaces ? Right::Edit : Right::Insert)) return;
    sqlserver::Transaction transaction(*books.connection());
    // The date must be read before the delete below, which removes the documents it comes from.
    // Rewriting thus keeps the date of the document with the lowest key; the current date is used
    // when there is none.
    QString date =
        books.ExecSQLScaler(sql("Select FactorDate From Sahm Where %c Order By %c", kind, key), "FactorDate");
    if (date.trimmed().isEmpty()) date = DateToCalendarText(QDate::currentDate());
    // The rows go before their headers. Documents with another SType or AType stay.
    for (const char* table : {"SahmRow", "Sahm"}) books.RunSQL(sql("Delete From %c Where %c", table, kind));
    // The fields that header and row have in common. Both start as copies of this list, so the
    // values of one holder don't pile up in the next.
    TDualList ofKind;
    ofKind.AddItem("SanadYear", session().ActiveYear, ftInteger);
    ofKind.AddItem("FactorNum", "0", ftInteger);
    ofKind.AddItem("SType", items[2], ftInteger);
    ofKind.AddItem("AType", items[3], ftInteger);
    // The holders are read through a query of their own, because books runs the inserts while this
    // one is still being stepped through.
    for (holders.ExecSQL(sql("Select * From SahamFree Where SahamKind=%u", items[0])); !holders.atEnd();
         holders.next()) {
        TDualList header = ofKind, row = ofKind;
        for (const QString field : {"SubjectFreeCode", "SubjectFreeName", "SubjectCode", "SubjectName"})
            header.AddItem(field, holders.text(field));
        header.AddItem("FactorDate", date);
        // The header has to be inserted first: what ProInsert returns for the key field is the
        // number that ties the row to it.
        row.AddItem(key, QString::number(books.ProInsert(session().CharsetText, "Sahm", header, key)), ftInteger);
        row.AddItem("SahamCode", holders.text(u"S30"));
        row.AddItem("SahamName", holders.text(u"S31"));
        row.AddItem("SahamUnit", {});
        // S32 fills both FCount and FCountSign. The separators are taken out because these fields
        // are written as numbers.
        for (const auto& [field, source] :
             {std::pair{"FCount", u"S32"}, {"FCountSign", u"S32"}, {"Fi", u"S33"}, {"Price", u"S34"}})
            row.AddItem(field, StripSeparators(holders.text(source)), ftFloat);
        // Formatted from the stripped values that the loop has just put into the row, so these two
        // lines must follow it.
        row.AddItem("FiWithSlash", FormatThousands(row.ByName(u"Fi")));
        row.AddItem("PriceWithSlash", FormatThousands(row.ByName(u"Price")));
        books.ProInsert(session().CharsetText, "SahmRow", row, {});
    }
    transaction.commit();
}

void listTodaysOrders(EntryCall& call) {
    constexpr int listOfOrders = 183013;
    const Items items = itemsOf(call.p1, u"-");
    const auto cell = [&](const QString& name) { return Column::byName(call.grid(), name).text(call.row()); };
    TZyQuery books = call.books();
    // The fourth item of P1 goes into the Select as it stands, while F44 is what is read from the
    // result. The item must therefore bring a column of that name.
    QStringList orders = books.ExecSQL(
        sql("Select %c From Documents Where SanadDate=%s And AType=0 And SType=205 And F4=%u And F15=%u Order By DocCode",
            items[3], call.value(items[2]).trimmed(), cell(items[0]), cell(items[1])),
        "F44");
    // The first of equal orders is kept, so the order by DocCode survives: A, B, A becomes A, B.
    orders.removeDuplicates();
    sqlserver::Transaction transaction(*books.connection());
    // The old choices go even when the day has no orders; the list is then empty.
    books.RunSQL(sql("Delete From Dictionary Where DicParent=%n", listOfOrders));
    for (const QString& order : std::as_const(orders))
        books.RunSQL(sql("Insert Into Dictionary (DicParent,DicCaption) Values (%n,%u)", listOfOrders, order));
    transaction.commit();
}

}  // namespace

// In the third text semicolons part P1, P2 and P3, and square brackets mark what may be left out.
extern const Commands entryDerivedTableCommands = {
    {"RenderDTarkibi", In::PlainEntries,
     "table[-detail column-detail column]; kind column[-account value-name value]; cash-cheque-card[-cheque[-transfer]]",
     "Fills the table that a receipt of several means of payment is printed from", writeReceipt},
    {"SaveSahmRow", In::Entries, "share kind,key field,SType,AType",
     "One share document for each holder of the register, in place of the kind's old ones", writeShareDocuments},
    {"FillTodayOrder", In::Entry, "column for F4-column for F15-value of the date-fields",
     "The list 183013 offers the F44 of that day's orders", listTodaysOrders},
};
