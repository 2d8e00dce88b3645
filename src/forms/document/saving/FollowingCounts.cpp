#include "forms/document/saving/FollowingCounts.h"

#include "actions/engines/stock/OneStore.h"
#include "catalog/OwnQueries.h"
#include "posting/DocumentStamp.h"
#include "posting/costing/StockValue.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

constexpr int countKind = 126;
// A row of a count keeps in NoteParts when it was compared, and this if it took goods without an invoice into account.
constexpr QChar followsNotes = u'*';

// With the opening stock.
bool movesGoods(const DocumentCall& call) {
    return sameName(call.form.TableName, u"FactorRow") &&
           (call.form.SType == 1 || (call.form.SType == 23 && call.form.AType == 14));
}

// What lies in a store beside its books, as the view UnbilledGoods tells: 1 came, -1 left, 0 is none of that. Invoices
// for such goods only take them into the books: with both together a count finds the same.
int directionOf(const DocumentCall& call) {
    static const QHash<int, int> directions{{40, 1}, {221, 1}, {28, -1}, {21, -1}};
    return movesGoods(call) ? directions.value(call.form.AType) : 0;
}

QString momentOf(QString noteParts) {
    return noteParts.remove(followsNotes);
}

}  // namespace

FollowingCounts::FollowingCounts(const DocumentCall& call, const QString& document)
    : m_direction(directionOf(call)),
      m_kind(!movesGoods(call)              ? Kind::Other
             : m_direction != 0             ? Kind::Note
             : call.form.AType == countKind ? Kind::Count
                                            : Kind::Booked) {
    if (m_kind == Kind::Other) return;
    QString firstDay = call.header(u"FactorDate");
    if (!document.isEmpty()) {
        TZyQuery header = companyQuery();
        header.ExecSQL(sql("Select FactorId,UserDate+UserTime,FactorDate,MovedAfter From Factor Where %c", document));
        m_id = header.text(0).toLongLong();
        m_createdAt = header.text(1);
        m_dayBefore = header.text(2);
        m_movedAfter = header.text(3);
        firstDay = std::min(firstDay, m_dayBefore);
    }
    // Behind most papers there is no count when they are entered.
    if (m_kind == Kind::Note ? m_id == 0 : !isCountedSince(firstDay))
        m_kind = Kind::Other;
    else if (m_id != 0)
        m_before = goods();
}

bool FollowingCounts::isCountedSince(const QString& day) const {
    return companyQuery().ExecSQL(
               sql("Select Top 1 FactorId From Factor Where SanadYear=%n And SType=1 And AType=%n And "
                   "FactorId<>%n And FactorDate>=%s",
                   session().ActiveYear, countKind, m_id, day)) > 0;
}

// What an invoice takes of notes or of others' goods on consignment had moved before. NoteParts ends with how much the
// notes offered.
FollowingCounts::Goods FollowingCounts::goods() const {
    const bool isNote = m_kind == Kind::Note, isCount = m_kind == Kind::Count;
    QString moves = sql("Select AnbarColCode,MaterialCode,FactorDate,NoteParts,%c From FactorRow Where FactorId=%n",
                        isNote ? "FCount" : "FCountSign", m_id);
    if (m_kind == Kind::Booked)
        moves +=
            sql(" Union All Select AnbarColCode,MaterialCode,FactorDate,'',Moved From ConsignedMoves Where AType=221 "
                "And FactorId=%n",
                m_id);
    Goods found;
    for (TZyQuery rows = companyRecords(moves); !rows.atEnd(); rows.next()) {
        const Amount all = Amount(isNote ? m_direction : 1) * amountOrZero(rows.text(4)),
                     offered = m_kind == Kind::Booked ? amountOrZero(rows.text(3).right(16)) : Amount();
        found[{rows.text(0).trimmed(), rows.text(1).trimmed(), rows.text(2),
               isCount ? momentOf(rows.text(3)) : m_createdAt}] +=
            all < Amount() ? std::min(all + offered, Amount()) : std::max(all - offered, Amount());
    }
    return found;
}

// Of the paper as it was before this change.
bool FollowingCounts::knows(const Change& count) const {
    return !m_before.empty() && count.date > m_movedAfter &&
           Change{{}, m_dayBefore, m_createdAt, m_id, {}}.isBefore(count);
}

// Though the paper has changed what the books had before it.
bool FollowingCounts::staysAsItIs(const Change& count, bool isLess) {
    const bool knew = knows(count);
    // A new day behind the count says itself that the goods moved only then.
    if (!Change{{}, m_day, m_createdAt, m_id, {}}.isBefore(count)) return count.date == m_day || !knew;
    // Goods that it never knew can't be missing there, also if they were typed twice or never came.
    if (isLess && !knew) return true;
    m_asked << count.date;
    m_isNews |= !knew;
    return !m_unchanged || count.date <= *m_unchanged;
}

FollowingCounts::ChangesOfItems FollowingCounts::byItems(const Goods& goods) const {
    ChangesOfItems changes;
    for (const auto& [place, amount] : goods)
        if (!amount.isZero()) changes[place.item].push_back({place.store, place.date, place.moment, m_id, amount});
    return changes;
}

// In the order of their days, since one changes what the next finds. Also those that answered that all invoices are
// there.
bool FollowingCounts::changeCounts(const QString& item, const Changes& own, const Changes& before) {
    TZyQuery counts = companyRecords(sql(
        "Select FactorId,AnbarColCode,FactorDate,FC1,NoteParts From FactorRow Where MaterialCode=%s And SanadYear=%n And "
        "SType=1 And AType=122 And VType=1 And FC7<>'' And FactorId<>%n Order By FactorDate,Replace(NoteParts,'*',''),FactorId",
        item, session().ActiveYear, m_id));
    const bool isNote = m_kind == Kind::Note;
    Changes moved;  // by counts
    for (; !counts.atEnd(); counts.next()) {
        const Change count{counts.text(u"AnbarColCode").trimmed(),
                           counts.text(u"FactorDate"),
                           momentOf(counts.text(u"NoteParts")),
                           counts.text(u"FactorId").toLongLong(),
                           {}};
        const bool countsAll = counts.text(u"FC1") == u"no",
                   hasNotes = counts.text(u"NoteParts").endsWith(followsNotes);
        const auto sumOf = [&](const Changes& changes, const auto& isKnown) {
            Amount sum;
            for (const Change& change : changes)
                if (isKnown(change) && (change.store == count.store || (countsAll && change.store != customersStore)))
                    sum += change.amount;
            return sum;
        };
        const Amount beside = !isNote || !hasNotes || count.date <= m_unchanged.value_or(QString())
                                  ? Amount()
                                  : sumOf(own, [&](const Change& note) {
                                        return note.date <= count.date && note.moment <= count.moment;
                                    });
        const auto isEarlier = [&](const Change& change) { return change.isBefore(count); };
        Amount inBooks = sumOf(moved, isEarlier);
        if (const Amount change = isNote ? Amount() : sumOf(own, isEarlier), had = sumOf(before, isEarlier);
            !change.isZero() &&
            !(m_kind == Kind::Booked && staysAsItIs(count, change < Amount() ? had > Amount() : had < Amount())))
            inBooks += change;
        if (!beside.isZero()) m_asked << count.date;
        if (beside.isZero() && inBooks.isZero()) continue;
        companyQuery().RunSQL(sql(
            "Update FactorRow Set SCount=Round(IsNull(SCount,0)+(%n),6),FC4=Round(FC4+(%n),6) Where FactorId=%n And "
            "MaterialCode=%s",
            beside.toDouble(), inBooks.toDouble(), count.document, item));
        TZyQuery books = companyQuery();
        stampDocuments(books, QString::number(count.document));
        m_changed.push_back({count.document, item});
        moved.push_back(count);
        moved.back().amount = -(beside + inBooks);
    }
    return !moved.empty();
}

// What they find now costs what the stock's value loses by it, as in their window.
void FollowingCounts::costChanged() const {
    for (const auto& [document, item] : m_changed) {
        TZyQuery row = companyRecords(
            sql("Select AType,FactorDate,FCount From FactorRow Where FactorId=%n And MaterialCode=%s And FCount>0",
                document, item));
        if (row.atEnd()) continue;
        const double cost =
            costOfIssue(item, row.text(1), amountOrZero(row.text(2)), row.integer(u"AType"), {}, document);
        companyQuery().RunSQL(sql(
            "Update FactorRow Set FiKharid=%n,Price=Round(FCount*%n,(Select InDocuments From AmountDecimals)) Where "
            "FactorId=%n And MaterialCode=%s",
            Amount(cost).rounded(6).toDouble(), cost, document, item));
    }
}

ChangeAnswer FollowingCounts::follow(const std::optional<QString>& unchanged, qint64 newId) {
    if (m_kind == Kind::Other) return {};
    if (m_id == 0) m_id = newId;
    m_unchanged = unchanged;
    const auto bookCounts = [] { companyQuery().RunSQL(sql("Exec BookCounts %n", session().ActiveYear)); };
    if (m_kind == Kind::Count) bookCounts();
    Goods differences = goods();
    m_day = differences.empty() ? QString() : differences.begin()->first.date;
    for (const auto& [place, amount] : m_before) differences[place] -= amount;
    ChangesOfItems before = byItems(m_before);
    bool haveChanged = false;
    for (const auto& [item, own] : byItems(differences)) haveChanged |= changeCounts(item, own, before[item]);
    if (!unchanged && !m_asked.isEmpty())
        return {m_kind == Kind::Note ? Outcome::Counted : Outcome::CountedLater, m_asked};
    if (m_isNews) companyQuery().RunSQL(sql("Update Factor Set MovedAfter=%s Where FactorId=%n", *unchanged, m_id));
    if (haveChanged) {
        bookCounts();
        costChanged();
    }
    return {};
}
