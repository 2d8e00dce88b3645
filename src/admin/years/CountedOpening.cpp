#include "admin/years/CountedOpening.h"

#include "admin/years/CarriedStock.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/CustomersStore.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr char besideBooks[] = "Select MaterialCode,AnbarColCode,Moved From UnbilledGoods Where SanadYear=%n";

}  // namespace

CountedOpening::CountedOpening(const NextYear& next)
    : m_books(next.books), m_year(next.year), m_before(carriedStock()) {}

CountedOpening::Quantities CountedOpening::sums(const QString& ofItemsAndStores) const {
    Quantities quantities;
    TZyQuery rows(&m_books);
    for (rows.ExecSQL(ofItemsAndStores); !rows.atEnd(); rows.next())
        quantities[rows.text(0).trimmed()][rows.text(1).trimmed()] += amountOrZero(rows.text(2));
    return quantities;
}

CountedOpening::Quantities CountedOpening::carriedStock() const {
    return sums(
        sql("Select MaterialCode,AnbarColCode,FCountSign From FactorRow Where FactorId In (Select FactorId From "
            "Factor Where %c)",
            isCarriedStock(m_year)));
}

// What the old year has beside its books now, less what has come over of that.
CountedOpening::Quantities CountedOpening::newlyBeside(const CarriedCodes& codes) const {
    Quantities changes;
    for (TZyQuery rows = companyRecords(sql(besideBooks, session().ActiveYear)); !rows.atEnd(); rows.next())
        changes[codes.now("Material", rows.text(0).trimmed())][codes.now("AnbarCol", rows.text(1).trimmed())] +=
            amountOrZero(rows.text(2));
    const QString cameOver =
        " And (FactorId=0 Or FactorId In (Select NewCode From CarriedCode Where CodeTable='Factor'))";
    for (const auto& [item, stores] : sums(sql(besideBooks, m_year) + cameOver))
        for (const auto& [store, quantity] : stores) changes[item][store] -= quantity;
    return changes;
}

void CountedOpening::tellCounts(const CarriedCodes& codes) {
    TZyQuery counts(&m_books);
    counts.ExecSQL(sql(
        "Select FactorId,MaterialCode,AnbarColCode,FC1,NoteParts,Ezaf From FactorRow Where SanadYear=%n And SType=1 "
        "And AType=122 And VType=1 And FC7<>'' And Ezaf<>0 Order By FactorDate,Replace(NoteParts,'*',''),FactorId",
        m_year));
    if (counts.atEnd()) return;
    Quantities changes = carriedStock();
    const Quantities beside = newlyBeside(codes);
    for (const auto& [item, stores] : m_before)
        for (const auto& [store, quantity] : stores) changes[item][store] -= quantity;
    bool haveLearned = false;
    for (; !counts.atEnd(); counts.next()) {
        const QString item = counts.text(u"MaterialCode").trimmed(), store = counts.text(u"AnbarColCode").trimmed();
        const bool countsAll = counts.text(u"FC1") == u"no", knowsNotes = counts.text(u"NoteParts").endsWith(u'*');
        const auto isCounted = [&](const auto& change) {
            return change.first == store || (countsAll && change.first != customersStore);
        };
        const auto sumOf = [&](const Quantities& quantities) {
            Amount sum;
            if (const auto ofItem = quantities.find(item); ofItem != quantities.end())
                for (const auto& ofStore : ofItem->second)
                    if (isCounted(ofStore)) sum += ofStore.second;
            return sum;
        };
        Amount change = sumOf(changes);
        if (!change.isZero() && knowsNotes) change += sumOf(beside);
        const Amount tooMuch = amountOrZero(counts.text(u"Ezaf"));
        if (change.isZero() || (change > Amount()) != (tooMuch > Amount())) continue;
        m_books.run(
            sql("Update FactorRow Set FC4=Round(FC4+(%n),6) Where FactorId=%n And MaterialCode=%s And SType=1 And "
                "AType In (122,123) And VType=1 And FC7<>''",
                change.toDouble(), counts.text(u"FactorId").toLongLong(), item));
        std::erase_if(changes[item], isCounted);
        haveLearned = true;
    }
    if (haveLearned) m_books.run(sql("Exec BookCounts %n", m_year));
}
