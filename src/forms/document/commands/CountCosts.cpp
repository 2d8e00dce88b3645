// Commands for the sheet of a stock count. They read what the books have of each item on the day of the count, ask what
// only the person who counted knows, and work out what the differences are worth.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "catalog/DocumentKinds.h"
#include "dialogs/details/CountQuestions.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/saving/StockSums.h"
#include "posting/costing/StockValue.h"

namespace {

struct Stock {
    ItemSums books, unbilled;
};

// Rows of a stock count. The procedure BookCounts explains most of their columns.
struct CountedRows {
    CountedRows(DocumentCall& call, const QString& counts)
        : grid(call.grid()),
          stored(call.state.storedRows),
          date(call.header(u"FactorDate")),
          ofStore(counts.trimmed()),
          sheet(QString::number(CleanTextToInt64(call.header(u"FactorId")))),
          storedDay(companyQuery().ExecSQLScaler(sql("Select FactorDate From Factor Where FactorId=%n", sheet),
                                                 "FactorDate")) {}

    Column column(QStringView field) const { return Column::byField(grid, field); }

    // Whether the row's count was compared with the stock of this store on the sheet's date.
    bool isCompared(int row) const { return day.text(row) == date && isOfItemAndStore(row); }
    bool wasCounted(int row) const { return !day.text(row).isEmpty() && isOfItemAndStore(row); }
    // Whether the row's stock was read for this store and for the sheet's date. True also for stock of an earlier date
    // if the sheet is stored, since a stored sheet can get a later date.
    bool isOfSheet(int row) const {
        const QString known = wasCounted(row) ? day.text(row) : sheetDay.text(row);
        return isOfItemAndStore(row) && (known == date || (!known.isEmpty() && !storedDay.isEmpty() && known < date));
    }
    // Whether the row's figures were read for this store and for the item that the row has now. The user may have typed
    // another item over the former one.
    bool isOfItemAndStore(int row) const {
        const QString readFor = itemBefore.text(row);
        return store.text(row) == ofStore &&
               (readFor.isEmpty() ? stored.storedItem(grid, row) : readFor) == item.text(row);
    }
    Amount difference(int row) const { return counted.amount(row) - inBooks.amount(row) - unbilled.amount(row); }
    bool isNew(int row) const {
        return !isCompared(row) || magnitude(difference(row) - surplus.amount(row)) > Amount(0.0005);
    }

    // Sum of the column `moved` for each item of these rows, in the counted store. A shop with a single store counts
    // the goods of all stores that its papers name, except what customers have on consignment.
    ItemSums inStore(const std::vector<int>& rows, const QString& moved, const QString& source) const {
        ItemSums sums;
        for (const bool countsAll : {false, true}) {
            QStringList items;
            for (const int row : rows) {
                const QString stores = store.text(row) == ofStore ? several.text(row) : QString();
                if (countsAll == (stores.isEmpty() ? optionIs(u"MultiAnbar", u"no") : stores == u"no"))
                    items += sql("%s", item.text(row));
            }
            if (items.isEmpty()) continue;
            const QString place =
                countsAll ? sql("IsNull(AnbarColCode,'')<>%s", customersStore) : sql("AnbarColCode=%s", ofStore);
            sums.insert(
                sumsByItem(sql("Select MaterialCode,Sum(%c) From %c And %c And MaterialCode In (%c) "
                               "Group By MaterialCode",
                               moved, source, place, items.join(u','))));
        }
        return sums;
    }
    Stock stockOf(const std::vector<int>& rows, const QString& when) const {
        return {inStore(rows, "FCountSign", sql("FactorRow Where FactorId<>%n And %c", sheet, when)),
                hasUnbilledGoods() && unbilled.exists()
                    ? inStore(rows, "Moved", sql("UnbilledGoods Where SanadYear=%n And %c", session().ActiveYear, when))
                    : ItemSums()};
    }
    // Stock by the papers of these days. Papers are left out if the user has said that their goods moved only after the
    // count.
    Stock stockUntil(const std::vector<int>& rows, const QString& days) const {
        return stockOf(rows,
                       sql("%c And FactorId Not In (Select FactorId From Factor Where SanadYear=%n And MovedAfter>=%s)",
                           days, session().ActiveYear, date));
    }
    Stock onEvening(const std::vector<int>& rows) const { return stockUntil(rows, sql("FactorDate<=%s", date)); }
    Stock onMorning(const std::vector<int>& rows) const { return stockUntil(rows, sql("FactorDate<%s", date)); }
    // Goods on papers of a later date than the sheet's, entered since the sheet was stored. Whoever finishes the sheet
    // on a later day counts what is on the shelf by then.
    Stock movedSince(const std::vector<int>& rows) const {
        return storedDay.isEmpty() || storedDay > date
                   ? Stock()
                   : stockOf(rows, sql("FactorDate>%s And FactorId>%n", date, sheet));
    }

    GridTable& grid;
    const StoredRows& stored;
    const QString date, ofStore, sheet, storedDay;
    const Column item = column(u"MaterialCode"), name = column(u"MaterialName"), counted = column(u"Eini"),
                 inBooks = column(u"FC4"), unbilled = column(u"SCount"), surplus = column(u"Ezaf"),
                 day = column(u"FC8"), store = column(u"AnbarCodeD2"), several = column(u"FC1"),
                 notes = column(u"NoteParts"), sheetDay = column(u"FC14"), itemBefore = column(u"MaterialCodeTmp");
};

void fillSheet(DocumentCall& call) {
    const CountedRows sheet(call, call.value(call.p1));
    QSet<QString> listed;
    keepRows(call.grid(), [&](int row) {
        const QString item = sheet.item.text(row);
        const bool isListed = listed.contains(item);
        if (!item.isEmpty()) listed += item;
        return !isListed || !sheet.counted.text(row).isEmpty();
    });
    std::vector<int> rows;
    for (const int row : call.grid().dataRows())
        if (!sheet.item.text(row).isEmpty() && sheet.counted.text(row).isEmpty() && !sheet.isOfSheet(row))
            rows.push_back(row);
    const Stock stock = sheet.onEvening(rows);
    for (const int row : rows) {
        sheet.inBooks.set(row, stock.books[sheet.item.text(row)].text());
        sheet.unbilled.set(row, stock.unbilled[sheet.item.text(row)].text());
        sheet.store.set(row, sheet.ofStore);
        sheet.sheetDay.set(row, sheet.date);
        sheet.itemBefore.set(row, sheet.item.text(row));
    }
    // The counts of the next hundred goods are typed down from its own first row, also if one above was left out.
    int next = rows.empty() ? 1 : rows.front();
    while (next < call.grid().rowCount() - 1 && !sheet.counted.text(next).isEmpty()) ++next;
    call.grid().RowMove(next);
}

// The row's goods that the user is asked about: those without an invoice yet, and those that have moved since the sheet
// was made.
CountQuestion questionOf(const CountedRows& sheet, int row, const Stock& stock, const Stock& since) {
    const QString item = sheet.item.text(row);
    CountQuestion question{item, sheet.name.text(row), stock.unbilled[item], {}, {}};
    if (sheet.isOfSheet(row)) {
        question.moved = stock.books[item] - sheet.inBooks.amount(row);
        question.unbilledMoved = stock.unbilled[item] - sheet.unbilled.amount(row);
    }
    if (!sheet.wasCounted(row)) {
        question.unbilled += since.unbilled[item];
        question.moved += since.books[item];
        question.unbilledMoved += since.unbilled[item];
    }
    // A note that was billed since the sheet was made is in both sums, with opposite signs: no goods have moved.
    if ((question.moved + question.unbilledMoved).isZero()) question.moved = question.unbilledMoved = {};
    return question;
}

// Writes the stock that the counted quantities are compared with. False: the user was asked what has moved, and went
// back to his sheet.
bool compare(const CountedRows& sheet, const std::vector<int>& counted) {
    std::vector<int> rows;  // rows not compared yet: a corrected count keeps the stock that it was compared with
    std::ranges::remove_copy_if(counted, std::back_inserter(rows), [&](int row) { return sheet.isCompared(row); });
    Stock stock = sheet.onEvening(rows);
    const Stock since = sheet.movedSince(rows);
    std::vector<CountQuestion> questions;
    for (const int row : rows) questions.push_back(questionOf(sheet, row, stock, since));
    if (sheet.unbilled.exists() && std::ranges::any_of(questions, &CountQuestion::isOpen)) {
        // Other users may enter papers while the question is on screen. Papers of an earlier day change the stock that
        // was there to count. Papers of the day itself are taken as later than the count.
        const Stock before = sheet.onMorning(rows);
        if (!askCountQuestions(questions)) return false;
        const Stock now = sheet.onMorning(rows);
        for (CountQuestion& answer : questions) {
            stock.books[answer.item] += now.books[answer.item] - before.books[answer.item];
            answer.unbilled += now.unbilled[answer.item] - before.unbilled[answer.item];
        }
    }
    for (size_t index = 0; index < rows.size(); ++index) {
        const int row = rows[index];
        const CountQuestion& answer = questions[index];
        Amount known = stock.books[answer.item] - (answer.movedAfter ? answer.moved : Amount());
        if (!sheet.wasCounted(row)) known += since.books[answer.item];
        sheet.inBooks.set(row, known.text());
        sheet.itemBefore.set(row, answer.item);
        sheet.unbilled.set(row, (answer.billedLater ? answer.unbilledWhenCounted() : Amount()).text());
        sheet.notes.set(row, answer.billedLater && stock.unbilled.contains(answer.item) ? "*" : "");
        // An empty day makes BookCounts work the row out anew, even if its difference stays the same.
        sheet.day.set(row, QString());
    }
    return true;
}

void costDifferences(DocumentCall& call) {
    const CountedRows sheet(call, call.value(call.p3));
    const Column counted = sheet.column(call.p1), cost = sheet.column(call.p2);
    std::vector<int> rows;
    QStringList items;
    for (const int row : call.grid().dataRows()) {
        if (sheet.item.text(row).isEmpty() || counted.text(row).isEmpty() || !sheet.isNew(row)) continue;
        rows.push_back(row);
        items += sheet.item.text(row);
    }
    if (rows.empty()) return;
    if (!compare(sheet, rows)) return call.stop();

    const CostingScope readsAhead(items);
    for (const int row : rows) {
        const QString item = sheet.item.text(row);
        const Amount difference = sheet.difference(row);
        const int kind = difference < Amount() ? stockIssueKind : stockReceiptKind;
        const double unit = costOfIssue(item, sheet.date, magnitude(difference), kind, {}, sheet.sheet.toLongLong());
        cost.set(row, Amount(unit).rounded(6).text());
    }
}

}  // namespace

extern const Commands documentCountCostCommands = {
    {"FillCountSheet", In::Documents, "value of the store",
     "Drops goods that the sheet has already, and writes what the books have of the others, and what lies beside them. The "
     "cursor goes to the first of these, or else to the first row that nobody has counted",
     fillSheet},
    {"CostCounts", In::Documents, "counted column; cost column; value of the store",
     "Compares new counts with the books, asks what has moved beside them, and writes what a unit of each difference costs "
     "as the stock is valued",
     costDifferences},
};
