#include "admin/years/CountedOpening.h"

#include "admin/years/CarriedStock.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/CustomersStore.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

CountedOpening::CountedOpening(sqlserver::Connection& newBooks, const QString& year)
    : m_books(newBooks), m_year(year), m_before(carried()) {}

CountedOpening::Quantities CountedOpening::carried() const {
    Quantities quantities;
    TZyQuery rows(&m_books);
    for (rows.ExecSQL(
             sql("Select MaterialCode,AnbarColCode,FCountSign From FactorRow Where FactorId In (Select FactorId "
                 "From Factor Where %c)",
                 isCarriedStock(m_year)));
         !rows.atEnd(); rows.next())
        quantities[rows.text(0).trimmed()][rows.text(1).trimmed()] += amountOrZero(rows.text(2));
    return quantities;
}

void CountedOpening::tellCounts() {
    Quantities changes = carried();
    for (const auto& [item, stores] : m_before)
        for (const auto& [store, quantity] : stores) changes[item][store] -= quantity;
    TZyQuery counts(&m_books);
    bool haveLearned = false;
    for (counts.ExecSQL(sql("Select FactorId,MaterialCode,AnbarColCode,FC1,Ezaf From FactorRow Where SanadYear=%n And "
                            "SType=1 And AType=122 And VType=1 And FC7<>'' And Ezaf<>0 "
                            "Order By FactorDate,Replace(NoteParts,'*',''),FactorId",
                            m_year));
         !counts.atEnd(); counts.next()) {
        const QString item = counts.text(u"MaterialCode").trimmed(), store = counts.text(u"AnbarColCode").trimmed();
        const bool countsAll = counts.text(u"FC1") == u"no";
        const auto isCounted = [&](const auto& change) {
            return change.first == store || (countsAll && change.first != customersStore);
        };
        std::map<QString, Amount>& ofItem = changes[item];
        Amount change;
        for (const auto& ofStore : ofItem)
            if (isCounted(ofStore)) change += ofStore.second;
        const Amount tooMuch = amountOrZero(counts.text(u"Ezaf"));
        if (change.isZero() || tooMuch.isZero() || (change > Amount()) != (tooMuch > Amount())) continue;
        m_books.run(
            sql("Update FactorRow Set FC4=Round(FC4+(%n),6) Where FactorId=%n And MaterialCode=%s And SType=1 And "
                "AType In (122,123) And VType=1 And FC7<>''",
                change.toDouble(), counts.text(u"FactorId").toLongLong(), item));
        std::erase_if(ofItem, isCounted);
        haveLearned = true;
    }
    if (haveLearned) m_books.run(sql("Exec BookCounts %n", m_year));
}
