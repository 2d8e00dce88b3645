/*
 * Brings a report's lines in TmpRep up to date by replaying movements item by item. In one
 * transaction, writeLedger() lets dropStaleLines() remove what no longer holds, reads all rows or
 * only the marked ones, feeds them through book() into an ItemCard and has LedgerLines store the
 * card's state after each. The card is carried from row to row, so the costs depend on the order
 * by item and date. The marks flagch and flagchRep are shared by the reports, which is why
 * clearMarks() comes last.
 */
#include "actions/engines/stock/CostLedger.h"

#include "actions/Parameters.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "posting/costing/ItemCard.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase invalidCode{
    u" کد حساب غیر معتبر میباشد ، پس از رفع خطا اقدام به گزارش گیری نمایید    : %1\n%2/شماره فاکتور : %3",
    u"An item code is not valid. Correct it, then run the report again: %1\n%2, invoice %3",
    u"رمز الصنف غير صالح. صححه ثم أعد التقرير: %1\n%2، الفاتورة %3"};

// The columns of readMovements().
enum Field { Key, Item, Name, Date, Kind, Unit, Number, Registered, Count, Signed, SignedSecond, Price, Total, Guess };

struct Row {
    const sqlserver::ResultSet& rows;
    int index;

    QString text(Field field) const { return rows.text(index, field); }
    Amount amount(Field field) const { return amountOrZero(rows.text(index, field)); }
    int integer(Field field) const { return int(rows.number(index, field)); }
};

// A row that stands only in the fourth list, or is let in by NoeSabt alone, reaches the card with
// comesBack, isBought and isSold all false.
bool takesPart(const Row& row, const LedgerRun& run) {
    const int kind = row.integer(Kind);
    return run.purchases.contains(kind) || run.returns.contains(kind) || run.sales.contains(kind) ||
           run.further.contains(kind) || (run.takesUnregistered && row.integer(Registered) != 1);
}

void book(ItemCard& item, const Row& row, const LedgerRun& run, const LedgerRule& rule) {
    const int kind = row.integer(Kind);
    const Amount count = row.amount(Count), signedCount = row.amount(Signed);
    const bool isCosted = !rule.costsOnlyFurtherKinds || run.further.contains(kind);
    // FCountSign gives the direction if it has the size of FCount, else FCountSignG does: for a
    // count of 5, -5 is taken as it is, while 0 hands over to the second column.
    item.book({.stock = item.stock + (magnitude(signedCount) == count ? signedCount : row.amount(SignedSecond)),
               .count = magnitude(count),
               .price = row.amount(Price),
               .total = row.amount(Total),
               .comesBack = run.returns.contains(kind),
               .isBought = isCosted && run.purchases.contains(kind),
               .isSold = isCosted && run.sales.contains(kind)});
}

// Written many at a time: each statement is a way to the server and back.
class LedgerLines {
public:
    LedgerLines(TZyQuery& books, QString name) : m_books(books), m_name(std::move(name)) {}

    void add(const Row& row, const ItemCard& item) {
        constexpr qsizetype linesPerStatement = 200;
        const QString sold = item.sold.text(), unitCost = item.unitCost.text();
        // The values follow the column list in write() one by one; sold and unitCost fill two
        // columns each.
        m_lines +=
            sql("(%n,%u,%n,%s,%n,%u,%u,%s,%u,%s,%s,0,%s,%s,%s,%s,%s,%s,%s,%s,0)", row.text(Key), m_name,
                session().ActiveYear, row.text(Date), row.text(Kind), row.text(Item), row.text(Name), sold,
                row.text(Unit), item.stock.text(), unitCost, row.amount(Price).text(), item.sales.text(), sold,
                item.average.text(), item.bought.text(), unitCost, row.amount(Count).text(), item.priceOfRest.text());
        if (m_lines.size() == linesPerStatement) write();
    }

    // Must be called once more after the last add(): 450 lines go out as 200, 200 and 50, the last
    // of them by that call.
    void write() {
        if (m_lines.isEmpty()) return;
        m_books.RunSQL(
            sql("Insert Into TmpRep(faccode,spname,SanadYear,FactorDate,Atype,MaterialCode,MaterialName,T1,M1,mojodi,"
                "K1fifo,K1fifot,fi,Sell,SellCnt,Buy,BuyCnt,Buyfifo,fcount,fifo2,flagchRep) Values%c",
                std::exchange(m_lines, {}).join(u',')));
    }

private:
    TZyQuery& m_books;
    QString m_name;
    QStringList m_lines;
};

// The marks of change don't tell years apart, so a ledger holds one year. True: lines of this year were there.
bool dropStaleLines(TZyQuery& books, const QString& name) {
    const QString year = session().ActiveYear;
    const bool hadLines =
        books.ExecSQL(sql("Select Top 1 id From TmpRep Where spname=%u And SanadYear=%n", name, year));
    // Lines go if they are of another year, if their item has no unmarked row, or if one of its
    // rows is marked.
    books.RunSQL(
        sql("Delete From TmpRep Where spname=%u And (SanadYear<>%n Or Not Exists(Select FacCode From FactorRow r "
            "Where r.MaterialCode=TmpRep.MaterialCode And r.flagch=0) "
            "Or MaterialCode In (Select MaterialCode From FactorRow Where flagch=1))",
            name, year));
    // The lines that stay are up to date for this report, and clearMarks() learns it from
    // flagchRep.
    books.RunSQL(sql("Update TmpRep Set flagchRep=0 Where flagchRep=1 And spname=%u", name));
    return hadLines;
}

sqlserver::ResultSet readMovements(const LedgerRun& run, const QString& items) {
    const int openingKind = run.name == u"TmpRep" ? 14 : 114;
    // Row reads by position, so the select list must keep the order of Field. Within a day higher
    // kinds come first, then the lower FacCode, which decides what stock a movement finds.
    return DmHesab().connection().select(sql(
        "Select FacCode,MaterialCode,%c,FactorDate,AType,MaterialUnit,FactorNum,NoeSabt,FCount,FCountSign,"
        "FCountSignG,Fi,IsNull(PriceNet,Price),MS5 From FactorRow Where %c And Not(AType=%n And FCount<=0) "
        "And SanadYear=%n And MaterialCode<>'' And MaterialCode<>'0' Order By MaterialCode,FactorDate,-AType,FacCode",
        run.nameColumn, items, openingKind, session().ActiveYear));
}

// The marks serve all reports: the last one to catch up clears them.
void clearMarks(TZyQuery& books) {
    // While a report still has marked lines it needs flagch to find the changed rows.
    if (books.ExecSQL("Select Top 1 id From TmpRep Where flagchRep=1") > 0) return;
    if (books.ExecSQL("Select Top 1 FacCode From FactorRow Where flagch=1") == 0) return;
    // The trigger is off during the update so that clearing the marks doesn't fire it.
    books.RunSQL(
        "ALTER TABLE FactorRow DISABLE TRIGGER flagchange Update FactorRow Set flagch=0 Where flagch=1 "
        "ALTER TABLE FactorRow ENABLE TRIGGER flagchange");
}

// Answers what the user must be told once the transaction is over.
QString writeLedger(const LedgerRun& run, const LedgerRule& rule) {
    TZyQuery books = companyQuery();
    sqlserver::Transaction transaction(DmHesab().connection());
    const sqlserver::ResultSet rows = readMovements(run, dropStaleLines(books, run.name) ? "flagch=1" : "1=1");
    services().waiting->startRows(rows.rowCount());
    LedgerLines lines(books, run.name);
    QString complaint, previous;
    ItemCard item;
    for (Row row{rows, 0}; row.index < rows.rowCount(); ++row.index) {
        services().waiting->stepRows(row.index + 1);
        if (!takesPart(row, run)) continue;
        const QString code = row.text(Item).trimmed();
        if (code == u"." && complaint.isEmpty()) {
            complaint = invalidCode.text().arg(code, row.text(Name), row.text(Number));
            if (rule.invalidCodeStops) return complaint;
        }
        // Rows come sorted by item, so another code means that the previous item is done and the
        // card starts empty.
        const bool isFirst = std::exchange(previous, code) != code;
        if (isFirst) item = {};
        book(item, row, run, rule);
        // If the first row leaves either value at zero, both start from MS5, even the one that
        // wasn't zero. This stands between book() and add() so that the first line shows it as
        // well.
        if (isFirst && (item.average.isZero() || item.unitCost.isZero()))
            item.average = item.unitCost = row.amount(Guess);
        lines.add(row, item);
    }
    lines.write();
    clearMarks(books);
    transaction.commit();
    return complaint;
}

}  // namespace

LedgerRun::LedgerRun(const QString& parameter) {
    const Items items = commaItems(parameter);
    name = items[4].trimmed();
    purchases = KindList(items[0]);
    returns = KindList(items[1]);
    sales = KindList(items[2]);
    further = KindList(items[3]);
    // The sixth item may be absent or hold just "-noesabt"; the names then come from MaterialName.
    const Items column = itemsOf(items.value(5), u"-");
    nameColumn = column[0].isEmpty() ? QStringLiteral("MaterialName") : column[0];
    takesUnregistered = column.value(1) == u"noesabt";
}

void updateCostLedger(const LedgerRun& run, const LedgerRule& rule) {
    if (const QString complaint = writeLedger(run, rule); !complaint.isEmpty()) ShowInfoBox(complaint);
}

// Relies on id growing in the order of writing, which is by date within an item. An item without a
// line up to the date is left out.
TZyQuery lastLedgerLines(const QString& name, const QString& upToDate) {
    TZyQuery lines = companyRecords(
        sql("Select * From TmpRep Where id In (Select Max(id) From TmpRep Where spname=%u And FactorDate<=%s "
            "And SanadYear=%n Group By MaterialCode) Order By MaterialCode",
            name, upToDate, session().ActiveYear));
    return lines;
}

QString reportDate(FilterAnswer& filter) {
    QString& date = filter.FilterDateTo;
    if (date.trimmed().isEmpty()) date = QStringLiteral("2999/12/31");
    return date;
}
