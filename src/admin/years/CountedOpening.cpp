#include "admin/years/CountedOpening.h"

#include "admin/years/CarriedStock.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/CustomersStore.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr char besideBooks[] = "Select MaterialCode,AnbarColCode,Moved From UnbilledGoods Where SanadYear=%n And ";

// Surplus or shortage of an item that a stock count has found.
struct CountedItem {
    QString sheet, item, store;
    bool countsAllStores, knowsNotes;
    Amount surplus;

    bool covers(const QString& other) const { return other == store || (countsAllStores && other != customersStore); }
    Amount sumOf(Quantities& quantities) const {
        Amount sum;
        for (const auto& [other, quantity] : quantities[item])
            if (covers(other)) sum += quantity;
        return sum;
    }
    // Tells by the quantities whether the count had already found the goods by which the opening stock changes late:
    // its surplus or shortage must not grow when `change` is taken off.
    bool hadFound(Amount change) const { return !change.isZero() && magnitude(surplus - change) <= magnitude(surplus); }
};

std::vector<CountedItem> differencesOfCounts(const NextYear& next) {
    std::vector<CountedItem> found;
    TZyQuery rows(&next.books);
    for (rows.ExecSQL(
             sql("Select FactorId,MaterialCode,AnbarColCode,CountsAllStores,KnowsNotes,Surplus From StoredCounts "
                 "Where SanadYear=%n And Surplus<>0 Order By FactorDate,ComparedAt,FactorId",
                 next.year));
         !rows.atEnd(); rows.next())
        found.push_back({rows.text(0), rows.text(1).trimmed(), rows.text(2).trimmed(), rows.text(3) == u"1",
                         rows.text(4) == u"1", amountOrZero(rows.text(5))});
    return found;
}

// Adds up quantities by item and store, from rows of item, store and quantity.
Quantities sumsOf(TZyQuery rows) {
    Quantities sums;
    for (; !rows.atEnd(); rows.next())
        sums[rows.text(0).trimmed()][rows.text(1).trimmed()] += amountOrZero(rows.text(2));
    return sums;
}

Quantities inNewBooks(const NextYear& next, const QString& select) {
    TZyQuery rows(&next.books);
    rows.ExecSQL(select);
    return sumsOf(std::move(rows));
}

Quantities openingStock(const NextYear& next) {
    return inNewBooks(next, sql("Select MaterialCode,AnbarColCode,FCountSign From FactorRow Where FactorId In (Select "
                                "FactorId From Factor Where %c)",
                                isCarriedStock(next.year)));
}

void subtract(Quantities& quantities, const Quantities& others) {
    for (const auto& [item, stores] : others)
        for (const auto& [store, quantity] : stores) quantities[item][store] -= quantity;
}

// How much the new year's unbilled goods will change when those of the old year are carried next. Delivery and
// goods-received notes that users have deleted or corrected in the new year don't count, since they aren't carried
// again.
Quantities newlyBeside(const NextYear& next, const CarriedCodes& codes) {
    const QString id = "Cast(FactorId As nvarchar(50))",  // as text, like the codes in CarriedCode
        books = next.books.catalog(),
                  carried = sql("From %i.dbo.CarriedCode Where CodeTable='Factor' And NewCode", books),
                  untouched = sql("(Select %c From %i.dbo.Factor Where IsNull(UserIdEdit,0)=0)", id, books);
    Quantities changes;
    for (const auto& [item, stores] :
         sumsOf(companyRecords(sql(besideBooks, session().ActiveYear) +
                               sql("%c Not In (Select OldCode %c Not In %c)", id, carried, untouched))))
        for (const auto& [store, quantity] : stores)
            changes[codes.now("Material", item)][codes.now("AnbarCol", store)] += quantity;
    subtract(changes,
             inNewBooks(next, sql(besideBooks, next.year) +
                                  sql("(FactorId=0 Or %c In (Select NewCode %c In %c))", id, carried, untouched)));
    return changes;
}

}  // namespace

CountedOpening::CountedOpening(const NextYear& next) : m_next(next), m_before(openingStock(next)) {}

void CountedOpening::tellCounts(const CarriedCodes& codes) {
    const std::vector<CountedItem> counts = differencesOfCounts(m_next);
    if (counts.empty()) return;
    Quantities changes = openingStock(m_next), beside = newlyBeside(m_next, codes);
    subtract(changes, m_before);
    bool haveLearned = false;
    for (const CountedItem& count : counts) {
        // A delivery that is billed late changes the opening stock, and the unbilled goods by the opposite. For a count
        // that took no unbilled goods into account, their change is added only if the opening stock hasn't changed.
        Amount change = count.sumOf(changes);
        if (change.isZero() || count.knowsNotes) change += count.sumOf(beside);
        if (!count.hadFound(change)) continue;
        // FC7 is empty in rows of the sheet that nobody has counted.
        m_next.books.run(
            sql("Update FactorRow Set FC4=Round(FC4+(%n),6) Where FactorId=%n And MaterialCode=%s And FC7<>''",
                change.toDouble(), count.sheet, count.item));
        for (Quantities* known : {&changes, &beside})
            std::erase_if((*known)[count.item], [&](const auto& ofStore) { return count.covers(ofStore.first); });
        haveLearned = true;
    }
    if (haveLearned) m_next.books.run(sql("Exec BookCounts %n", m_next.year));
}
