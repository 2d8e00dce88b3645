// Commands that check the row being typed: its quantity against the stock, its price against bounds, and whether
// another row has its item. Most of them only warn, unless an option that reads "no" makes them refuse.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/Options.h"
#include "catalog/codes/ServiceCodes.h"
#include "forms/document/commands/LookUps.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// outOfBand takes both bounds and enteredBefore the row of the twin. belowCost has no placeholder:
// checkLeastPrice puts the figure behind it in brackets.
constexpr Phrase belowOrderLevel{u"با ثبت تعداد فوق موجودی از حد سفارش کمتر می شود",
                                 u"This quantity takes the stock below the order level",
                                 u"بهذه الكمية يقل الرصيد عن حد الطلب"},
    outOfBand{u" محدوده فـی کـالا بین [%1 , %2] می باشد ", u"The item's price must lie within [%1 , %2]",
              u"يجب أن يكون سعر الصنف بين [%1 , %2]"},
    belowCost{u"فی فروش از فی خرید کمتر می باشد فی خرید برابر است با ",
              u"The price is below the purchase price, which is", u"سعر البيع أقل من سعر الشراء وهو"},
    enteredBefore{u"کالای فوق قبلاً در برگه ثبت شده است \n\rشماره ردیف%1",
                  u"This item is in the document already\nRow %1", u"هذا الصنف مسجل في المستند\nالسطر %1"};

// Condition for the stored rows of the document, by its id. If the header has no field for an id, by the keys of
// `rows`; "": nothing is stored.
QString storedRecords(const DocumentCall& call, const std::vector<int>& rows) {
    // A header with an id field decides alone: id 0 means a document not saved yet, and the keys
    // of the rows are not tried.
    if (call.hasHeader(u"FactorId")) {
        const QString kinds = kindCondition(call.form.SType, call.form.AType, call.form.VType);
        const qint64 id = CleanTextToInt64(call.header(u"FactorId"));
        return id == 0 ? QString() : sql("FactorId=%n And %c", id, kinds);
    }
    // A row whose key is zero has no stored record and is left out. If that goes for all of them,
    // the caller has nothing to give back.
    const Column key = Column::byField(call.grid(), u"FacCode");
    QStringList keys;
    for (const int row : rows)
        if (!key.amount(row).isZero()) keys << sql("%n", key.text(row));
    return keys.isEmpty() ? QString() : sql("FacCode In (%c)", keys.join(u','));
}

// Stock that other rows leave for the current one. What the stored document took counts as available again.
// `commonStore`: name of the value with the store of all rows; "": each row has its own.
Amount availableStock(const DocumentCall& call, const QString& commonStore = {}) {
    // If call.p2 says 10, another row has 3 of the same item and the saved document took 5, then
    // 10 - 3 + 5 = 12 are left for the current row. Its own new quantity is not subtracted; the
    // callers compare that with the result.
    GridTable& grid = call.grid();
    const Column item = Column::byField(grid, u"MaterialCode"), store = Column::byField(grid, u"AnbarColCode"),
                 count = Column::byField(grid, call.p1);
    const int current = grid.currentRow();
    const bool ownStores = commonStore.isEmpty();
    const QString code = item.text(current), place = ownStores ? store.text(current) : call.value(commonStore);
    Amount stock = amountOf(call, call.p2);
    // The current row is in the list from the start, since the quantity stored for it is given
    // back as well.
    std::vector<int> rows{current};
    for (const int row : grid.dataRows()) {
        if (row == current || code.isEmpty() || item.text(row) != code) continue;
        // With a store for each row, only rows of the same store compete for the stock. With a
        // common store, all rows with the item do.
        if (ownStores && store.text(row) != place) continue;
        stock -= count.amount(row);
        rows.push_back(row);
    }
    QString stored = storedRecords(call, rows);
    if (stored.isEmpty()) return stock;
    if (!code.isEmpty()) stored += sql(" And MaterialCode=%s", code);
    // IsNull makes stored rows without a store comparable to an empty one. The condition is
    // dropped if the grid has no store column and no common store was named.
    if (store.exists() || !ownStores) stored += sql(" And IsNull(AnbarColCode,'')=%s", place);
    TZyQuery taken = companyRecords(sql("Select Sum(%c) From FactorRow Where %c", call.p1, stored));
    return stock + amountOrZero(taken.text(0));
}

// Warns of any quantity above the stock, but refuses it only if LimitFroosh reads "no". A quantity
// equal to the stock passes.
bool refusesByOption(DocumentCall& call, Amount count, Amount stock) {
    if (count <= stock) return false;
    warn(call, messageText(messages::beyondStock));
    return optionIs(u"LimitFroosh", u"no");
}

// Refuses beyond the stock if the third parameter is "Lock", or if AlarmNeed and LimitFroosh both
// read "no". What gets past that is measured against CurrentRemainA when LimitFroosh reads
// "anbarno".
bool refusesByLockOrAlarm(DocumentCall& call, Amount count, Amount stock) {
    const bool alarmsRefuse = optionIs(u"AlarmNeed", u"no");
    if (count > stock) {
        const bool hasStock = !isService(currentCell(call, u"MaterialCode"));
        if (hasStock) warn(call, messageText(messages::beyondStock));
        if (call.p3 == u"Lock" || (alarmsRefuse && optionIs(u"LimitFroosh", u"no"))) return true;
    }
    // Subtracting the stock parameter again leaves just what availableStock changed: 12 - 10 = 2
    // in its example. The header's figure gets the same correction, so 20 becomes 22.
    const Amount ownRows = stock - amountOf(call, call.p2),
                 inStore = amountOrZero(call.header(u"CurrentRemainA")) + ownRows;
    if (!alarmsRefuse || !optionIs(u"LimitFroosh", u"anbarno") || count <= inStore) return false;
    warn(call, messageText(messages::beyondStock));
    return true;
}

// What sets the ControlCount commands apart: which test refuses, and whether a refused quantity is
// wiped.
struct CountRule {
    bool (*refuses)(DocumentCall&, Amount count, Amount stock) = refusesByOption;
    bool clearsRefusedCount = false;
};

// The order matters: a missing quantity is dealt with first, then the stock, and the order level
// last, for quantities that were not refused.
void checkCount(DocumentCall& call, const CountRule& rule) {
    call.result = call.value(call.p1);
    const Amount count = amountOrZero(call.result);
    if (count.isZero() && optionIs(u"ZeroCount", u"no")) {
        // Leaves without a warning and without holding the cursor, though the quantity is still
        // zero.
        if (wasClickedPast()) return;
        warn(call, countMissing);
        if (rule.clearsRefusedCount) call.result = "0";
        return holdCursorAndStop(call);
    }
    // Without a stock parameter, only the check for a missing quantity applies.
    if (call.p2.isEmpty()) return;
    const Amount stock = availableStock(call), orderLevel = amountOf(call, call.p3);
    if (rule.refuses(call, count, stock)) {
        // Cell and result are emptied together, so the script doesn't go on with a quantity that
        // the row no longer has.
        if (rule.clearsRefusedCount) {
            call.setValue(call.p1, {});
            call.result.clear();
        }
        return holdCursorAndStop(call);
    }
    // With 12 in stock, a quantity of 5 and an order level of 8, the remaining 7 bring the
    // warning. It never refuses, and a level of zero turns it off.
    if (!orderLevel.isZero() && stock - count < orderLevel) warn(call, belowOrderLevel);
}

// Passes the store's name on only if all rows share one; otherwise availableStock goes by the
// store of each row.
void checkCountInStore(DocumentCall& call) {
    call.result = call.value(call.p1);
    // In older forms the third parameter may be something else than a store.
    const bool hasCommonStore = call.p3.startsWith(u"Master.");
    if (amountOrZero(call.result) <= availableStock(call, hasCommonStore ? call.p3 : QString())) return;
    warn(call, beyondStore);
    if (optionIs(u"LimitFrooshAnbar", u"no")) holdCursorAndStop(call);
}

struct BandRule {
    bool clearsPrice = true;
};

// The bounds themselves are allowed: within [100 , 200] both 100 and 200 pass, and 99 doesn't. If
// either bound is zero or negative, no price is checked.
void checkBand(Call& call, Amount lowest, Amount highest, const BandRule& rule) {
    call.result = call.value(call.p1);
    const Amount price = amountOrZero(call.result);
    if (lowest <= Amount() || highest <= Amount() || (lowest <= price && price <= highest)) return;
    warn(call, outOfBand.text().arg(FormatThousands(lowest.text()), FormatThousands(highest.text())));
    if (!rule.clearsPrice) return;
    call.setValue(call.p1, {});
    call.result = "***";
}

void checkNamedBand(Call& call, const BandRule& rule) {
    checkBand(call, amountOf(call, call.p2), amountOf(call, call.p3), rule);
}

// The sale kind picks the pair of columns: kind 3 reads frosh3kam and frosh3ziad. Clamping keeps
// the names within 1 to 5, so 0 reads the columns of 1 and 7 those of 5. An item with a bound of
// zero goes unchecked, by the rule in checkBand.
void checkItemBand(Call& call) {
    const qint64 kind = std::clamp<qint64>(CleanTextToInt64(call.value(call.p3).trimmed()), 1, 5);
    TZyQuery band = companyRecords(sql("Select %i,%i From Material Where MaterialCode=%s",
                                       QStringLiteral("frosh%1kam").arg(kind), QStringLiteral("frosh%1ziad").arg(kind),
                                       call.grid().GetByName(call.p2, call.grid().currentRow())));
    checkBand(call, amountOrZero(band.text(0)), amountOrZero(band.text(1)), {});
}

// With `stops` false a refused price still becomes 0 and the cursor stays, but the script isn't
// stopped.
struct LeastPriceRule {
    bool namesCost = false;  // the message speaks of the purchase price; false: of the list price
    bool stops = true;
};

// call.p1 holds the item field and the price field, call.p2 the column to look up and perhaps a
// second part. A price equal to the least one passes.
void checkLeastPrice(DocumentCall& call, const LeastPriceRule& rule) {
    if (lookUpsAreOff()) return;
    const Items fields = itemsOf(call.p1, u"-"), column = itemsOf(call.p2, u"-");
    const Amount least = amountOrZero(codeTableValue(call.p3.trimmed(), column[0], currentCell(call, fields[0])));
    if (least <= amountOrZero(currentCell(call, fields[1]))) return;
    const QString text = rule.namesCost
                             ? belowCost.text()
                             : messageText(messages::belowListPrice) + messageText(messages::belowListPriceEnd);
    const QString figure = FormatThousands(StripSeparators(FormatRoundNumber(WithDecimals, least.toDouble())));
    warn(call, QStringLiteral("%1 [ %2 ]").arg(text, figure));
    // Refusing takes both a second part in call.p2, whatever it says, and FiBKh "no". Otherwise
    // the warning is all, and the price stays.
    if (column.size() == 1 || !optionIs(u"FiBKh", u"no")) return;
    call.grid().SetByField(fields[1], call.grid().currentRow(), "0");
    call.view.keepCursor();
    if (rule.stops) call.stop();
}

// Whether `isTwin` is true for another row than the current one. The user is then told of the first such row.
bool warnOfTwin(const Call& call, const std::function<bool(int row)>& isTwin) {
    const GridTable& grid = call.grid();
    for (const int row : grid.dataRows()) {
        // The current row would always match itself, so it has to be skipped.
        if (row == grid.currentRow() || !isTwin(row)) continue;
        warn(call, enteredBefore.text().arg(row));
        return true;
    }
    return false;
}

// The setting stays with the column until it is changed again, so the checks first allow leaving
// and forbid it only when they refuse. An empty or unknown name does nothing.
void letCursorLeave(const Call& call, const QString& displayName, bool may) {
    if (TZyColumn* column = displayName.isEmpty() ? nullptr : call.grid().ColumnByName(displayName))
        column->IsMove = may;
}

// Without ControlCode "no" a twin only brings the warning, and the result keeps the value named by
// call.p3. With it the result is emptied, the cursor is held in the item column and the script
// stops.
void checkItemOnce(Call& call) {
    call.result = call.value(call.p3);
    letCursorLeave(call, call.p2, true);
    const QString code = call.value(call.p1).trimmed();
    const int column = call.grid().fieldIndex(call.p2);
    if (!warnOfTwin(call, [&](int row) { return call.grid().cell(column, row) == code; })) return;
    if (!optionIs(u"ControlCode", u"no")) return;
    call.result.clear();
    letCursorLeave(call, call.p2, false);
    call.stop();
}

// Two rows are twins if the joined texts of all the named fields are equal. No option softens this
// one: a twin empties the result and stops the script, while the cells keep what was typed.
void checkKeyOnce(Call& call) {
    call.result = currentCell(call, call.p3);
    std::vector<Column> columns;
    for (const QString& field : itemsOf(call.p1, u"-")) columns.push_back(Column::byField(call.grid(), field));
    const auto keyOf = [&](int row) {
        QString key;
        for (const Column& column : columns) key += column.text(row);
        return key;
    };
    const QString key = keyOf(call.grid().currentRow());
    if (!warnOfTwin(call, [&](int row) { return keyOf(row) == key; })) return;
    call.result.clear();
    call.stop();
}

// call.p3 has the parts field, operator, field with the expected value, message and an optional
// fifth. With "<>" the two fields must be equal; with any other operator it is enough that the
// expected value isn't empty.
void checkAgainstField(Call& call) {
    letCursorLeave(call, call.p1, true);
    call.result = currentCell(call, call.p2);
    const Items parts = itemsOf(call.p3, u":");
    const QString text = call.form.ExpandPlainText(parts[3]), expected = currentCell(call, parts[2]);
    if (!expected.isEmpty() && (parts[1] != u"<>" || currentCell(call, parts[0]) == expected)) return;
    ShowDialogBox(messageText(messages::attention), text, BoxIcon::Warning, BoxButtons::One);
    // If the first field has 5 and 7 is expected, it becomes 7 after the message, so the next run
    // passes. A fifth part keeps the 5, and an empty expected value is never copied.
    if (!expected.isEmpty() && parts.size() < 5) call.grid().SetByField(parts[0], call.grid().currentRow(), expected);
    letCursorLeave(call, call.p1, false);
    call.stop();
}

constexpr auto leastPriceForm = "item field-price field; column of the least price[-refuse]; table";

}  // namespace

// One name may stand for several commands, told apart by the kind of form: ControlLimit clears the
// price in Document and only warns in Document2. Members that a rule leaves out keep their
// defaults, so `{}` for ControlCount means refusesByOption and no clearing.
extern const Commands documentRowCheckCommands = {
    {"ControlCount", In::Document, "quantity; stock; order level, or Lock",
     "Warns of a quantity beyond the stock; with \"Lock\", or LimitFroosh and AlarmNeed \"no\", it is cleared",
     with(checkCount, {.refuses = refusesByLockOrAlarm, .clearsRefusedCount = true})},
    {"ControlCount", In::Document2 | In::QuickSale, "quantity; stock; order level",
     "Warns of a quantity beyond the stock; with LimitFroosh \"no\" it is refused", with(checkCount, {})},
    {"ControlCountAnbar", In::FullDocuments, "quantity; stock; Master.field of a store that all rows share",
     "Warns of a quantity beyond the store's stock; with LimitFrooshAnbar \"no\" it is refused", checkCountInStore},
    {"ControlLimit", In::Document, "price; lowest; highest", "Clears a price outside the bounds, and says so",
     with(checkNamedBand, {})},
    {"ControlLimit", In::Document2, "price; lowest; highest", "Warns of a price outside the bounds",
     with(checkNamedBand, {.clearsPrice = false})},
    {"ControlLimitKindSale", In::Document, "price; item column; sale kind",
     "Clears a price outside the item's bounds for the sale kind, and says so", checkItemBand},
    {"ControlFi", In::Document, leastPriceForm, "Warns of a price below the list; with FiBKh \"no\" it may refuse",
     with(checkLeastPrice, {})},
    {"ControlFi", In::Document2, leastPriceForm, "Warns of a price below cost; with FiBKh \"no\" it may refuse",
     with(checkLeastPrice, {.namesCost = true})},
    {"ControlFi", In::QuickSale, leastPriceForm, "Warns of a price below cost; with FiBKh \"no\" it may make it 0",
     with(checkLeastPrice, {.namesCost = true, .stops = false})},
    {"ControlCode", In::Documents, "item; item column; value that is the result",
     "Warns of an item that another row has; with the option ControlCode \"no\" it is refused", checkItemOnce},
    {"ControlMA", In::Documents, "field[-field…]; (unused); field that is the result",
     "Refuses a row that equals another one in these fields", checkKeyOnce},
    {"CompareNullSh", In::Document,
     "column that keeps the cursor; field that is the result; field:<>:field:message[:keep]",
     "Refuses when the second field is empty or the two differ; the first then takes the second's value",
     checkAgainstField},
};
