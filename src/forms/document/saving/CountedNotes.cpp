#include "forms/document/saving/CountedNotes.h"

#include "catalog/OwnQueries.h"
#include "forms/document/commands/OneStore.h"
#include "posting/DocumentStamp.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// A row of a count keeps in NoteParts when it was compared, and this if it took goods without an invoice into account.
constexpr QChar followsNotes = u'*';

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
    if (header.ExecSQL(sql("Select FactorId,IsNull(KnownSince,UserDate+UserTime) From Factor Where %c", document)) == 0)
        return;
    m_id = header.text(0);
    m_savedAt = header.text(1);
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

// Whoever deletes a note to type it again changes its customer, its day or some of its goods, seldom all of them.
void CountedNotes::findDeleted(qint64 newId) {
    m_savedAt = companyQuery().ExecSQLScaler(
        sql("Select Top 1 IsNull(d.KnownSince,d.UserDate+d.UserTime) As Since From FactorDel d Join Factor n On "
            "n.FactorId=%n And n.SanadYear=d.SanadYear And n.SType=d.SType And n.AType=d.AType Where "
            "(d.SubjectCode=n.SubjectCode Or d.FactorDate=n.FactorDate) And (n.AType<>11 Or d.F2=n.F2) And "
            "Exists (Select r.FacCode From FactorRowDel r Join FactorRow o On o.MaterialCode=r.MaterialCode Where "
            "r.FactorId=d.FactorId And o.FactorId=n.FactorId) And Not Exists (Select f.FactorId From Factor f Where "
            "f.KnownSince=IsNull(d.KnownSince,d.UserDate+d.UserTime)) Order By d.FactorId Desc",
            newId),
        "Since");
    if (m_savedAt.isEmpty()) return;
    m_id = QString::number(newId);
    companyQuery().RunSQL(sql("Update Factor Set KnownSince=%s Where FactorId=%n", m_savedAt, m_id));
}

// Also those that answered that all invoices are there: a count before them may find something else now.
bool CountedNotes::changeCounts(const QString& item, const Changes& noted) const {
    TZyQuery counts = companyQuery();
    counts.ExecSQL(sql(
        "Select FactorId,AnbarColCode,FactorDate,FC1,NoteParts From FactorRow Where MaterialCode=%s And SanadYear=%n And "
        "SType=1 And AType=122 And VType=1 And FC7<>'' And NoteParts>=%s Order By Replace(NoteParts,'*',''),FactorId",
        item, session().ActiveYear, m_savedAt));
    Changes found;  // what earlier counts of them moved, and move no more
    for (; !counts.atEnd(); counts.next()) {
        const QString store = counts.text(u"AnbarColCode").trimmed(), date = counts.text(u"FactorDate");
        const bool countsAll = counts.text(u"FC1") == u"no";
        const auto sumOf = [&](const Changes& changes) {
            Amount sum;
            for (const Change& change : changes)
                if (change.date <= date && (change.store == store || (countsAll && change.store != customersStore)))
                    sum += change.amount;
            return sum;
        };
        const Amount beside = counts.text(u"NoteParts").endsWith(followsNotes) ? sumOf(noted) : Amount(),
                     inBooks = sumOf(found);
        if (beside.isZero() && inBooks.isZero()) continue;
        // Nothing else that has moved since is compared anew.
        companyQuery().RunSQL(sql(
            "Update FactorRow Set SCount=Round(IsNull(SCount,0)+(%n),6),FC4=Round(FC4+(%n),6),RFCount=IsNull((Select "
            "Round(Sum(s.FCountSign),6) From FactorRow s Where (s.AnbarColCode=FactorRow.AnbarColCode Or "
            "(FactorRow.FC1='no' And IsNull(s.AnbarColCode,'')<>%s)) And s.MaterialCode=FactorRow.MaterialCode And "
            "s.FactorDate<=FactorRow.FactorDate And s.FactorId<>FactorRow.FactorId),0)-FC4-(%n) Where FactorId=%n And "
            "MaterialCode=%s",
            beside.toDouble(), inBooks.toDouble(), customersStore, inBooks.toDouble(), counts.text(u"FactorId"), item));
        TZyQuery books = companyQuery();
        stampDocuments(books, counts.text(u"FactorId"));
        found.push_back({store, date, -(beside + inBooks)});
    }
    return !found.empty();
}

void CountedNotes::follow(qint64 newId) {
    if (m_id.isEmpty() && newId != 0 && m_direction != 0) findDeleted(newId);
    if (m_id.isEmpty()) return;
    Goods differences = goods();
    for (const auto& [place, amount] : m_before) differences[place] -= amount;
    std::map<QString, Changes> noted;  // by item
    for (const auto& [place, difference] : differences)
        if (!difference.isZero()) noted[place.item].push_back({place.store, place.date, difference});
    bool haveChanged = false;
    for (const auto& [item, changes] : noted) haveChanged |= changeCounts(item, changes);
    if (haveChanged) companyQuery().RunSQL(sql("Exec BookCounts %n", session().ActiveYear));
}
