// The count of a store: what the books have of each item on its day, what its differences are worth, and what only the
// person who counted can tell.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "dialogs/details/CountQuestions.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/OneStore.h"
#include "posting/costing/StockValue.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int surplusKind = 122, missingKind = 123;

using Sums = QHash<QString, Amount>;  // by item

Sums sumsOf(TZyQuery found) {
    Sums sums;
    for (; !found.atEnd(); found.next()) sums[found.text(0).trimmed()] = amountOrZero(found.text(1)).rounded(6);
    return sums;
}

// The columns are those that the procedure BookCounts works on.
struct CountedRows {
    CountedRows(DocumentCall& call, const QString& counts)
        : grid(call.grid()),
          date(call.header(u"FactorDate")),
          ofStore(counts.trimmed()),
          sheet(QString::number(CleanTextToInt64(call.header(u"FactorId")))),
          storedItems(companyQuery().ExecSQL(
              sql("Select Distinct MaterialCode From FactorRow Where FactorId=%n", sheet), "MaterialCode")) {}

    Column column(QStringView field) const { return Column::byField(grid, field); }

    // Whether the row was compared with this store on this day, and whether its sheet was made for them.
    bool isCompared(int row) const { return day.text(row) == date && isOfItemAndStore(row); }
    bool isOfSheet(int row) const { return sheetDay.text(row) == date && isOfItemAndStore(row); }
    // What stands in a row may be of an item that another one has taken the place of since.
    bool isOfItemAndStore(int row) const {
        const QString code = item.text(row), readFor = itemBefore.text(row);
        return store.text(row) == ofStore && (readFor.isEmpty() ? storedItems.contains(code) : readFor == code);
    }
    Amount difference(int row) const { return counted.amount(row) - inBooks.amount(row) - unbilled.amount(row); }
    bool isNew(int row) const {
        return !isCompared(row) || magnitude(difference(row) - surplus.amount(row)) > Amount(0.0005);
    }

    // Of what these rows count, on the evening of the day.
    Sums inStore(const std::vector<int>& rows, const QString& moved, const QString& source) const {
        Sums sums;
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
                sumsOf(companyRecords(sql("Select MaterialCode,Sum(%c) From %c And %c And FactorDate<=%s And "
                                          "MaterialCode In (%c) Group By MaterialCode",
                                          moved, source, place, date, items.join(u',')))));
        }
        return sums;
    }
    Sums booksOf(const std::vector<int>& rows) const {
        return inStore(rows, "FCountSign", sql("FactorRow Where FactorId<>%n", sheet));
    }
    Sums unbilledOf(const std::vector<int>& rows) const {
        const bool hasNotes = optionIs(u"UseDocumentLinks", u"yes") || optionIs(u"UseConsignment", u"yes");
        return hasNotes && unbilled.exists()
                   ? inStore(rows, "Moved", sql("UnbilledGoods Where SanadYear=%n", session().ActiveYear))
                   : Sums();
    }

    GridTable& grid;
    const QString date, ofStore, sheet;
    const QStringList storedItems;
    const Column item = column(u"MaterialCode"), name = column(u"MaterialName"), counted = column(u"Eini"),
                 inBooks = column(u"FC4"), unbilled = column(u"SCount"), movedAfter = column(u"RFCount"),
                 surplus = column(u"Ezaf"), day = column(u"FC8"), store = column(u"AnbarCodeD2"),
                 several = column(u"FC1"), notes = column(u"NoteParts"), sheetDay = column(u"FC14"),
                 itemBefore = column(u"MaterialCodeTmp");
};

void fillSheet(DocumentCall& call) {
    const CountedRows sheet(call, call.value(call.p1));
    std::vector<int> rows;
    for (const int row : call.grid().dataRows())
        if (!sheet.item.text(row).isEmpty() && sheet.counted.text(row).isEmpty()) rows.push_back(row);
    const Sums books = sheet.booksOf(rows), unbilled = sheet.unbilledOf(rows);
    for (const int row : rows) {
        sheet.inBooks.set(row, books[sheet.item.text(row)].text());
        sheet.unbilled.set(row, unbilled[sheet.item.text(row)].text());
        sheet.store.set(row, sheet.ofStore);
        sheet.sheetDay.set(row, sheet.date);
        sheet.itemBefore.set(row, sheet.item.text(row));
    }
}

// False: the user went back to his sheet.
bool compare(const CountedRows& sheet, const std::vector<int>& rows) {
    const Sums books = sheet.booksOf(rows), unbilled = sheet.unbilledOf(rows);
    std::vector<int> asked;
    std::vector<CountQuestion> questions;
    for (const int row : rows) {
        const QString item = sheet.item.text(row);
        // A stored count that is corrected moves what it was corrected by: whatever was entered since came after it.
        if (sheet.isCompared(row)) {
            sheet.movedAfter.set(row, (books[item] - sheet.inBooks.amount(row)).text());
            continue;
        }
        CountQuestion question{item, sheet.name.text(row), unbilled[item], {}, {}};
        if (sheet.isOfSheet(row)) {
            question.moved = books[item] - sheet.inBooks.amount(row);
            question.unbilledMoved = unbilled[item] - sheet.unbilled.amount(row);
            // A note that was billed since took nothing more off the shelf.
            if ((question.moved + question.unbilledMoved).isZero()) question.moved = question.unbilledMoved = {};
        }
        asked.push_back(row);
        questions.push_back(question);
    }
    if (sheet.unbilled.exists() && !askCountQuestions(questions)) return false;
    for (size_t index = 0; index < asked.size(); ++index) {
        const CountQuestion& answer = questions[index];
        sheet.unbilled.set(asked[index], (answer.billedLater ? answer.unbilledWhenCounted() : Amount()).text());
        sheet.notes.set(asked[index], answer.billedLater && unbilled.contains(answer.item) ? "*" : "");
        sheet.movedAfter.set(asked[index], (answer.movedAfter ? answer.moved : Amount()).text());
        sheet.day.set(asked[index],
                      QString());  // BookCounts then works it out, also where the difference stays the same
    }
    for (const int row : rows)
        sheet.inBooks.set(row, (books[sheet.item.text(row)] - sheet.movedAfter.amount(row)).text());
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

    // The rows by which a stored sheet moves its items already.
    const Sums own = sumsOf(companyRecords(
        sql("Select MaterialCode,Max(FacCode) From FactorRow Where FactorId=%n And FCount>0 Group By MaterialCode",
            sheet.sheet)));
    const CostingScope readsAhead(items);
    for (const int row : rows) {
        const QString item = sheet.item.text(row);
        const std::optional<int> movingRow =
            own.contains(item) ? std::optional(int(own[item].toDouble())) : std::nullopt;
        const Amount difference = sheet.difference(row);
        const int kind = difference < Amount() ? missingKind : surplusKind;
        cost.set(row, Amount(costOfIssue(item, sheet.date, magnitude(difference), kind, movingRow)).rounded(6).text());
    }
}

}  // namespace

extern const Commands documentCountCostCommands = {
    {"FillCountSheet", In::Documents, "value of the store",
     "Writes what the books have of each item that isn't counted yet, and what lies beside them", fillSheet},
    {"CostCounts", In::Documents, "counted column; cost column; value of the store",
     "Compares new counts with the books, asks what has moved beside them, and writes what a unit of each difference costs "
     "as the stock is valued",
     costDifferences},
};
