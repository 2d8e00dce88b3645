#include "forms/document/saving/CountedNotes.h"

#include "catalog/OwnQueries.h"
#include "forms/document/commands/OneStore.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

const QString followed = QStringLiteral("*");  // marks rows of counts, also where nothing is left of the note for now

// What lies in a store beside its books, as the view UnbilledGoods tells: 1 came, -1 left, 0 is none of that. Purchases
// of others' goods that we had name them in F2.
int directionOf(const DocumentCall& call) {
    if (!sameName(call.form.TableName, u"FactorRow") || call.form.SType != 1) return 0;
    switch (call.form.AType) {
        case 40:
        case 221:
            return 1;
        case 28:
        case 21:
            return -1;
        case 11:
            return call.header(u"F2") == u"*" ? -1 : 0;
        default:
            return 0;
    }
}

}  // namespace

CountedNotes::CountedNotes(const DocumentCall& call, const QString& document) : m_direction(directionOf(call)) {
    if (document.isEmpty() || m_direction == 0) return;
    TZyQuery header = companyQuery();
    if (header.ExecSQL(sql("Select FactorId,UserDate,UserTime From Factor Where %c", document)) == 0) return;
    m_id = header.text(0);
    m_savedAt = header.text(1) + header.text(2);
    m_before = goods();
}

CountedNotes::Goods CountedNotes::goods() const {
    Goods found;
    TZyQuery rows = companyQuery();
    rows.ExecSQL(sql(
        "Select IsNull(AnbarColCode,''),MaterialCode,FactorDate,Sum(FCount) From FactorRow Where FactorId=%n Group By "
        "IsNull(AnbarColCode,''),MaterialCode,FactorDate",
        m_id));
    for (; !rows.atEnd(); rows.next())
        found[{rows.text(0).trimmed(), rows.text(1).trimmed(), rows.text(2)}] =
            Amount(m_direction) * amountOrZero(rows.text(3));
    return found;
}

// Counts of that day and later ones that took such goods into account, and were saved when the note was there already.
void CountedNotes::addCounts(const Place& place, Amount difference, std::map<QString, Amount>& changes) const {
    const QString ofStore =
        sql("(r.AnbarColCode=%s Or r.FC1='no' And %s<>%s)", place.store, place.store, customersStore);
    const QStringList rows = companyQuery().ExecSQL(
        sql("Select r.FacCode From FactorRow r Join Factor h On h.FactorId=r.FactorId Where r.MaterialCode=%s And "
            "r.SanadYear=%n And r.SType=1 And r.AType In (122,123) And r.VType=1 And r.FC7<>'' And (r.SCount<>0 Or r.NoteParts=%s) And "
            "r.FactorDate>=%s And %c And IsNull(NullIf(h.DateEdit,'')+h.TimeEdit,h.UserDate+h.UserTime)>=%s",
            place.item, session().ActiveYear, followed, place.date, ofStore, m_savedAt),
        "FacCode");
    for (const QString& row : rows) changes[row] += difference;
}

void CountedNotes::follow() const {
    if (m_id.isEmpty()) return;
    Goods differences = goods();
    for (const auto& [place, amount] : m_before) differences[place] -= amount;
    std::map<QString, Amount> changes;  // by row of a count
    for (const auto& [place, difference] : differences)
        if (!difference.isZero()) addCounts(place, difference, changes);
    std::erase_if(changes, [](const auto& change) { return change.second.isZero(); });
    if (changes.empty()) return;
    // Nothing else that has moved since is compared anew.
    for (const auto& [row, difference] : changes)
        companyQuery().RunSQL(sql(
            "Update FactorRow Set SCount=Round(SCount+(%n),6),NoteParts=%s,RFCount=IsNull((Select Round(Sum(s.FCountSign),6) From "
            "FactorRow s Where (s.AnbarColCode=FactorRow.AnbarColCode Or (FactorRow.FC1='no' And "
            "IsNull(s.AnbarColCode,'')<>%s)) And s.MaterialCode=FactorRow.MaterialCode And "
            "s.FactorDate<=FactorRow.FactorDate And s.FactorId<>FactorRow.FactorId),0)-FC4 Where FacCode=%n",
            difference.toDouble(), followed, customersStore, row));
    companyQuery().RunSQL(sql("Exec BookCounts %n", session().ActiveYear));
}
