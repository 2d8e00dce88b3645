#include "posting/costing/OpenBatches.h"

#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace {

// Batches of one item in one store. They leave one after the other, the lowest number first. A batch's number is its
// place in `all`.
class BatchShelf {
public:
    explicit BatchShelf(std::vector<OpenBatch>& all) : m_all(all) {}

    // Takes in a new batch. Units that the store gave out before they came are taken from it at once.
    void receive(size_t batch) {
        m_there.insert(batch);
        issue(std::exchange(m_owed, {}));
    }

    void issue(Amount count) {
        while (count > Amount() && !m_there.empty()) {
            const size_t batch = *m_there.begin();
            const Amount taken = std::min(count, m_all[batch].left);
            count -= taken;
            m_all[batch].left -= taken;
            m_gone.emplace_back(batch, taken);
            if (m_all[batch].left <= Amount()) m_there.erase(batch);
        }
        m_owed += count;
    }

    // Returned units settle what the store gave out beyond its stock, then go back into the batches that gave units
    // last. Units stay a batch of their own if these books don't know that they ever left, for example because they
    // were sold last year.
    void takeBack(size_t arrival) {
        Amount count = m_all[arrival].left;
        const Amount owed = std::min(count, m_owed);
        count -= owed;
        m_owed -= owed;
        while (count > Amount() && !m_gone.empty()) {
            auto& [batch, taken] = m_gone.back();
            const Amount back = std::min(count, taken);
            count -= back;
            taken -= back;
            m_all[batch].left += back;
            m_there.insert(batch);
            if (taken <= Amount()) m_gone.pop_back();
        }
        m_all[arrival].left = count;
        if (count > Amount()) m_there.insert(arrival);
    }

    Amount owed() const { return m_owed; }

private:
    std::vector<OpenBatch>& m_all;
    std::set<size_t> m_there;
    std::vector<std::pair<size_t, Amount>> m_gone;
    Amount m_owed;
};

enum class BatchStep { Comes, Leaves, ComesBack };  // order of movements on one day

struct BatchMove {
    QString day;
    BatchStep step;
    size_t batch;  // number of the batch that comes in
    QString item, store;
    Amount count = {};      // units that leave
    QString purchase = {};  // number of the purchase whose goods go back to the supplier
    int line = 0;
};
using ItemKey = std::pair<QString, QString>;

struct BatchYear {
    std::vector<OpenBatch> batches;
    std::vector<BatchMove> movements;
    std::set<QString> moved;  // items that were moved between stores
    // Places of bought batches in `batches`, by item and purchase, then by the purchase's line.
    std::map<ItemKey, std::multimap<int, size_t>> bought;
};

BatchYear movementsOfYear() {
    BatchYear year;
    for (TZyQuery rows = companyRecords(
             sql("Select b.FacCode,b.MaterialCode,b.AnbarColCode,b.FactorDate,b.FactorNum,b.AType,b.FCountSign,"
                 "b.BatchNo,b.FC17,r.FC17 As Purchase,r.LineTaken,r.LineId,h.AType As HeadAType From BatchLine b "
                 "Join FactorRow r On r.FacCode=b.FacCode Left Join Factor h On h.FactorId=r.FactorId "
                 "Where b.SanadYear=%n And (b.FCountSign>0 Or b.AType=%n) Order By b.Turn,b.FC17,b.FacCode",
                 session().ActiveYear, purchaseReturnKind));
         !rows.atEnd(); rows.next()) {
        const auto text = [&](QStringView field) { return rows.text(field).trimmed(); };
        const QString item = text(u"MaterialCode"), store = text(u"AnbarColCode"), day = text(u"FactorDate");
        const int kind = rows.integer(u"AType");
        const Amount count = amountOrZero(text(u"FCountSign"));
        if (kind == transferInKind) {
            year.moved.insert(item);
        } else if (kind == purchaseReturnKind) {
            year.movements.push_back(
                {day, BatchStep::Leaves, 0, item, store, -count, text(u"Purchase"), rows.integer(u"LineTaken")});
        } else {
            const bool comesBack = kind == saleReturnKind || rows.integer(u"HeadAType") == stockCountKind;
            if (kind == purchaseKind)
                year.bought[{item, text(u"FactorNum")}].emplace(rows.integer(u"LineId"), year.batches.size());
            year.movements.push_back(
                {day, comesBack ? BatchStep::ComesBack : BatchStep::Comes, year.batches.size(), item, store});
            year.batches.push_back({text(u"FacCode"), item, text(u"BatchNo"), text(expiryDay), store, count});
        }
    }
    // Issues such as sales are read as one sum for each item, store and day, since they are many.
    for (TZyQuery rows = companyRecords(
             sql("Select MaterialCode,AnbarColCode,FactorDate,Round(Sum(FCountSign),6) As Gone From FactorRow Where "
                 "SanadYear=%n And FCountSign<0 And AType Not In (%n,%n) And MaterialCode In (Select MaterialCode From "
                 "FactorRow Where FC8>'') Group By MaterialCode,AnbarColCode,FactorDate",
                 session().ActiveYear, purchaseReturnKind, transferOutKind));
         !rows.atEnd(); rows.next())
        year.movements.push_back({rows.text(2).trimmed(), BatchStep::Leaves, 0, rows.text(0).trimmed(),
                                  rows.text(1).trimmed(), -amountOrZero(rows.text(3))});
    return year;
}

// Takes `count` units out of a batch, or as many as it has. `count` keeps those that were missing.
void takeOutOf(Amount& count, OpenBatch& batch) {
    const Amount taken = std::min(count, batch.left);
    count -= taken;
    batch.left -= taken;
}

}  // namespace

std::vector<OpenBatch> openBatches() {
    BatchYear year = movementsOfYear();
    // Units that went back to the supplier are taken from the line of the purchase that the return names. In a second
    // round any line of the purchase will do: a return names none if there was only one line with the item.
    for (const bool isNamed : {true, false})
        for (BatchMove& movement : year.movements)
            if (!movement.purchase.isEmpty())
                for (const auto& [line, batch] : year.bought[{movement.item, movement.purchase}])
                    if (!isNamed || line == movement.line) takeOutOf(movement.count, year.batches[batch]);

    std::ranges::stable_sort(year.movements, {}, [](const BatchMove& one) { return std::pair(one.day, one.step); });
    std::map<ItemKey, BatchShelf> shelves;
    for (const BatchMove& movement : year.movements) {
        // Transfers between stores don't tell which batch they moved, so all stores count as one for a moved item.
        const ItemKey place{movement.item, year.moved.contains(movement.item) ? QString() : movement.store};
        BatchShelf& shelf = shelves.try_emplace(place, year.batches).first->second;
        if (movement.step == BatchStep::Comes) shelf.receive(movement.batch);
        if (movement.step == BatchStep::Leaves) shelf.issue(movement.count);
        if (movement.step == BatchStep::ComesBack) shelf.takeBack(movement.batch);
    }

    // Units of each item that stores gave out beyond their own stock. They are taken from batches of other stores, for
    // shops that had several stores and go on with one.
    std::map<QString, Amount> owed;
    for (const auto& [place, shelf] : shelves) owed[place.first] += shelf.owed();
    for (OpenBatch& batch : year.batches) takeOutOf(owed[batch.item], batch);
    return year.batches;
}
