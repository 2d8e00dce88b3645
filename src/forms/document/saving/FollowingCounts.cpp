#include "forms/document/saving/FollowingCounts.h"

#include "catalog/OwnQueries.h"
#include "forms/document/commands/OneStore.h"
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

bool movesGoods(const DocumentCall& call) {
    return sameName(call.form.TableName, u"FactorRow") && call.form.SType == 1;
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
      m_kind(m_direction != 0                                   ? Kind::Note
             : movesGoods(call) && call.form.AType == countKind ? Kind::Count
                                                                : Kind::Other) {
    if (document.isEmpty() || m_kind == Kind::Other) return;
    TZyQuery header = companyQuery();
    if (header.ExecSQL(sql("Select FactorId,UserDate+UserTime From Factor Where %c", document)) == 0) return;
    m_id = header.text(0).toLongLong();
    m_createdAt = header.text(1);
    m_before = goods();
}

FollowingCounts::Goods FollowingCounts::goods() const {
    Goods found;
    TZyQuery rows = companyQuery();
    const bool isNote = m_kind == Kind::Note;
    rows.ExecSQL(sql(
        "Select IsNull(AnbarColCode,''),MaterialCode,FactorDate,%c,Sum(%c) From FactorRow Where FactorId=%n Group By "
        "IsNull(AnbarColCode,''),MaterialCode,FactorDate,%c",
        isNote ? "FactorId" : "NoteParts", isNote ? "FCount" : "FCountSign", m_id, isNote ? "FactorId" : "NoteParts"));
    for (; !rows.atEnd(); rows.next())
        found[{rows.text(0).trimmed(), rows.text(1).trimmed(), rows.text(2),
               isNote ? m_createdAt : momentOf(rows.text(3))}] =
            Amount(isNote ? m_direction : 1) * amountOrZero(rows.text(4));
    return found;
}

// As most are when they are entered.
bool FollowingCounts::isLastCount() const {
    QStringList days;
    for (const Goods& sheet : {m_before, goods()})
        for (const auto& [place, amount] : sheet) days << place.date;
    return days.isEmpty() ||
           companyQuery().ExecSQL(sql("Select Top 1 FactorId From FactorRow Where SanadYear=%n And SType=1 And "
                                      "AType=122 And VType=1 And FC7<>'' And FactorId<>%n And FactorDate>=%s",
                                      session().ActiveYear, m_id, *std::ranges::min_element(days))) == 0;
}

// In the order of their days, since one changes what the next finds. Also those that answered that all invoices are
// there.
bool FollowingCounts::changeCounts(const QString& item, const Changes& own, const QString& unchanged,
                                   QStringList& days) {
    TZyQuery counts = companyRecords(sql(
        "Select FactorId,AnbarColCode,FactorDate,FC1,NoteParts From FactorRow Where MaterialCode=%s And SanadYear=%n And "
        "SType=1 And AType=122 And VType=1 And FC7<>'' And FactorId<>%n Order By FactorDate,Replace(NoteParts,'*',''),FactorId",
        item, session().ActiveYear, m_id));
    const bool isNote = m_kind == Kind::Note;
    Changes moved = isNote ? Changes() : own;  // in the books
    const size_t ofOthers = moved.size();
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
        const Amount beside =
            !isNote || !hasNotes || count.date <= unchanged ? Amount() : sumOf(own, [&](const Change& note) {
                return note.date <= count.date && note.moment <= count.moment;
            });
        const Amount inBooks = sumOf(moved, [&](const Change& earlier) {
            return std::tie(earlier.date, earlier.moment, earlier.document) <
                   std::tie(count.date, count.moment, count.document);
        });
        if (!beside.isZero()) days << count.date;
        if (beside.isZero() && inBooks.isZero()) continue;
        // Nothing else that has moved since is compared anew.
        companyQuery().RunSQL(sql(
            "Update FactorRow Set SCount=Round(IsNull(SCount,0)+(%n),6),FC4=Round(FC4+(%n),6),RFCount=IsNull((Select "
            "Round(Sum(s.FCountSign),6) From FactorRow s Where (s.AnbarColCode=FactorRow.AnbarColCode Or "
            "(FactorRow.FC1='no' And IsNull(s.AnbarColCode,'')<>%s)) And s.MaterialCode=FactorRow.MaterialCode And "
            "s.FactorDate<=FactorRow.FactorDate And s.FactorId<>FactorRow.FactorId),0)-FC4-(%n) Where FactorId=%n And "
            "MaterialCode=%s",
            beside.toDouble(), inBooks.toDouble(), customersStore, inBooks.toDouble(), count.document, item));
        TZyQuery books = companyQuery();
        stampDocuments(books, QString::number(count.document));
        m_changed.push_back({count.document, item});
        moved.push_back(count);
        moved.back().amount = -(beside + inBooks);
    }
    return moved.size() > ofOthers;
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

QStringList FollowingCounts::follow(const std::optional<QString>& unchanged, qint64 newId) {
    if (m_kind == Kind::Other || (m_kind == Kind::Note && m_id == 0)) return {};
    if (m_id == 0) m_id = newId;
    const auto bookCounts = [] { companyQuery().RunSQL(sql("Exec BookCounts %n", session().ActiveYear)); };
    if (m_kind == Kind::Count) {
        if (isLastCount()) return {};
        bookCounts();
    }
    Goods differences = goods();
    for (const auto& [place, amount] : m_before) differences[place] -= amount;
    std::map<QString, Changes> changes;  // by item
    for (const auto& [place, difference] : differences)
        if (!difference.isZero())
            changes[place.item].push_back({place.store, place.date, place.moment, m_id, difference});
    bool haveChanged = false;
    QStringList days;
    for (const auto& [item, own] : changes) haveChanged |= changeCounts(item, own, unchanged.value_or(QString()), days);
    if (!unchanged && !days.isEmpty()) return days;
    if (haveChanged) {
        bookCounts();
        costChanged();
    }
    return {};
}
