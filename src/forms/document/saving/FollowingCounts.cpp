#include "forms/document/saving/FollowingCounts.h"

#include "actions/engines/stock/OneStore.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "posting/costing/StockValue.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

// Last character of NoteParts in a count's row, behind the time when the row was compared with the books. It says that
// the count took goods without an invoice into account.
constexpr QChar followsNotes = u'*';

bool movesGoods(const DocumentCall& call) {
    return sameName(call.form.TableName, u"FactorRow") && (call.form.SType == 1 || isOpeningStock(call.form));
}

// Direction in which a note moves goods without an invoice, as in the view UnbilledGoods: 1 in, -1 out, 0 no such note.
int signOfNote(const DocumentCall& call) {
    static const QHash<int, int> signs{
        {goodsReceivedKind, 1}, {consignmentInKind, 1}, {deliveryNoteKind, -1}, {consignmentReturnKind, -1}};
    return movesGoods(call) ? signs.value(call.form.AType) : 0;
}

void bookCounts() {
    companyQuery().RunSQL(sql("Exec BookCounts %n", session().ActiveYear));
}

// Works out anew what the missing or surplus goods of a count cost, as the count's own window does.
void costCount(qint64 count, const QString& item) {
    const QString row = sql("FactorId=%n And MaterialCode=%s", count, item);
    TZyQuery found = companyRecords(sql("Select AType,FactorDate,FCount From FactorRow Where %c And FCount>0", row));
    if (found.atEnd()) return;
    const double cost =
        costOfIssue(item, found.text(1), amountOrZero(found.text(2)), found.integer(u"AType"), {}, count);
    companyQuery().RunSQL(
        sql("Update FactorRow Set FiKharid=%n,Price=Round(FCount*%n,(Select InDocuments From AmountDecimals)) Where %c",
            Amount(cost).rounded(6).toDouble(), cost, row));
}

QString momentOf(QString noteParts) {
    return noteParts.remove(followsNotes);
}

// Quantity that an invoice moves itself: what goes beyond the goods that notes or consignments had moved before.
Amount restBeyond(Amount movedBefore, Amount all) {
    return all < Amount() ? std::min(all + movedBefore, Amount()) : std::max(all - movedBefore, Amount());
}

}  // namespace

FollowingCounts::FollowingCounts(const DocumentCall& call, const QString& document)
    : m_call(call),
      m_kind(!movesGoods(call)                   ? Kind::Other
             : signOfNote(call) != 0             ? Kind::Note
             : call.form.AType == stockCountKind ? Kind::Count
                                                 : Kind::Goods) {
    if (m_kind == Kind::Other) return;
    QString firstDay = call.header(u"FactorDate");
    if (!document.isEmpty()) {
        TZyQuery header = companyQuery();
        header.ExecSQL(sql("Select FactorId,UserDate+UserTime,FactorDate,MovedAfter From Factor Where %c", document));
        m_before.at = m_now.at = {header.text(2), header.text(1), header.text(0).toLongLong()};
        if (!header.isNull(u"MovedAfter")) m_movedAfter = header.text(3);
        firstDay = std::min(firstDay, m_before.at.day);
    }
    const auto isCountedSince = [&] {
        return companyQuery().ExecSQL(
                   sql("Select Top 1 FactorId From Factor Where SanadYear=%n And SType=1 And AType=%n And "
                       "FactorId<>%n And FactorDate>=%s",
                       session().ActiveYear, stockCountKind, m_before.at.document, firstDay)) > 0;
    };
    // A new note changes no count: its goods are taken to move now, whatever day it has. Papers that aren't notes
    // change none if nobody has counted since their day.
    const bool isNew = m_before.at.document == 0;
    if (m_kind == Kind::Note ? isNew : !isCountedSince())
        m_kind = Kind::Other;
    else if (!isNew)
        readMoves(m_before);
}

void FollowingCounts::readMoves(Paper& paper) const {
    const bool isGoods = m_kind == Kind::Goods, isNote = m_kind == Kind::Note;
    const Amount sign(isNote ? signOfNote(m_call) : 1);
    QString statement = sql("Select AnbarColCode,MaterialCode,FactorDate,NoteParts,%c From FactorRow Where FactorId=%n",
                            isNote ? "FCount" : "FCountSign", paper.at.document);
    if (isGoods)
        statement +=
            sql(" Union All Select AnbarColCode,MaterialCode,FactorDate,'',Moved From ConsignedMoves Where AType=%n "
                "And FactorId=%n",
                consignmentInKind, paper.at.document);
    for (TZyQuery rows = companyRecords(statement); !rows.atEnd(); rows.next()) {
        const QString notes = rows.text(3);
        paper.at.day = rows.text(2);
        // By the user's answer, the goods had moved before the counts of this day: without a time, the paper comes
        // before them.
        if (m_movedAfter && *m_movedAfter < paper.at.day) paper.at.typed.clear();
        Move move{paper.at, rows.text(0).trimmed(), sign * amountOrZero(rows.text(4))};
        // An invoice row's NoteParts ends with the quantity that notes have moved before, in 16 characters.
        if (isGoods) move.amount = restBeyond(amountOrZero(notes.right(16)), move.amount);
        if (m_kind == Kind::Count) move.at.typed = momentOf(notes);
        paper.moves[rows.text(1).trimmed()].push_back(move);
    }
}

// This year's counts of the changed items, for each item in the order of time.
std::vector<FollowingCounts::Count> FollowingCounts::countsOfChangedItems() const {
    QStringList items;
    for (const auto& [item, moves] : m_now.moves)
        if (const auto before = m_before.moves.find(item); before == m_before.moves.end() || before->second != moves)
            items << sql("%s", item);
    for (const auto& [item, moves] : m_before.moves)
        if (!m_now.moves.contains(item)) items << sql("%s", item);
    std::vector<Count> counts;
    if (items.isEmpty()) return counts;
    TZyQuery rows = companyRecords(sql(
        "Select FactorDate,ComparedAt,FactorId,MaterialCode,AnbarColCode,CountsAllStores,KnowsNotes,Surplus From StoredCounts "
        "Where MaterialCode In (%c) And SanadYear=%n And FactorId<>%n Order By MaterialCode,FactorDate,ComparedAt,FactorId",
        items.join(u','), session().ActiveYear, m_now.at.document));
    for (; !rows.atEnd(); rows.next())
        counts.push_back({{rows.text(0), rows.text(1), rows.text(2).toLongLong()},
                          rows.text(3).trimmed(),
                          rows.text(4).trimmed(),
                          rows.text(5) == u"1",
                          rows.text(6) == u"1",
                          amountOrZero(rows.text(7))});
    return counts;
}

Amount FollowingCounts::Count::sumOf(const MovesByItem& moves) const {
    const auto ofItem = moves.find(item);
    Amount sum;
    if (ofItem == moves.end()) return sum;
    for (const Move& move : ofItem->second)
        if (move.at < at && (move.store == store || (countsAllStores && move.store != customersStore)))
            sum += move.amount;
    return sum;
}

// Whether the count took the paper's former state into account.
bool FollowingCounts::wasKnownTo(const Count& count) const {
    const bool cameLate = !count.at.typed.isEmpty() && m_before.at.typed > count.at.typed;
    if (m_kind == Kind::Note) return !cameLate && count.hasNotes;
    if (m_before.moves.empty() || !(m_before.at < count.at)) return false;
    return m_movedAfter ? *m_movedAfter < count.at.day : !cameLate;
}

FollowingCounts::Follows FollowingCounts::followsGoods(const Count& count, Amount had, Amount change) const {
    const bool knew = wasKnownTo(count);
    // The paper comes after the count by now, so there is nothing to ask: only a count that knew the paper must change.
    if (!(m_now.at < count.at)) return knew ? Follows::Yes : Follows::No;
    // A count that never knew the paper stays as it is if the paper moves less than before.
    const bool isLess = change < Amount() ? had > Amount() : had < Amount();
    return isLess && !knew ? Follows::No : Follows::IfUserSaysSo;
}

// By how much the paper's change alters the stock with which the count is compared. If only the user can say that, the
// count's day is noted in m_asked.
Amount FollowingCounts::changeIn(const Count& count, const std::optional<QString>& unchanged) {
    const Amount had = count.sumOf(m_before.moves), change = count.sumOf(m_now.moves) - had;
    if (change.isZero()) return {};
    const Follows follows = m_kind == Kind::Count   ? Follows::Yes
                            : m_kind == Kind::Goods ? followsGoods(count, had, change)
                            : wasKnownTo(count)     ? Follows::IfUserSaysSo
                                                    : Follows::No;
    if (follows != Follows::IfUserSaysSo) return follows == Follows::Yes ? change : Amount();
    m_asked[count.at.day] += magnitude(count.surplus) - magnitude(count.surplus - change);
    m_isNews |= !wasKnownTo(count);
    return unchanged && count.at.day > *unchanged ? change : Amount();
}

// The question to the user. "Yes, the goods moved only after the count" is proposed if he said so before, or if a new
// paper would make the count's difference larger. Opening stock was there before any count.
ChangeAnswer FollowingCounts::question() const {
    ChangeAnswer answer{m_kind == Kind::Note ? Outcome::Counted : Outcome::CountedLater};
    for (const auto& [day, explained] : m_asked) {
        answer.about << day;
        const bool isNewsToCount = m_before.moves.empty() && explained < Amount() && !isOpeningStock(m_call.form);
        if (m_movedAfter ? day <= *m_movedAfter : isNewsToCount) answer.usuallyYes << day;
    }
    return answer;
}

ChangeAnswer FollowingCounts::follow(const std::optional<QString>& unchanged, qint64 newId) {
    if (m_kind == Kind::Other) return {};
    if (m_kind == Kind::Count) bookCounts();
    m_now.at = {{}, m_now.at.typed, std::max(m_now.at.document, newId)};
    readMoves(m_now);

    std::vector<Count> changed;
    MovesByItem ofCounts;
    QStringList statements;
    for (const Count& count : countsOfChangedItems()) {
        const Amount change = changeIn(count, unchanged), beside = m_kind == Kind::Note ? change : Amount(),
                     inBooks = change - beside + count.sumOf(ofCounts);
        if (beside.isZero() && inBooks.isZero()) continue;
        statements << sql(
            "Update FactorRow Set SCount=Round(IsNull(SCount,0)+(%n),6),FC4=Round(FC4+(%n),6) Where FactorId=%n And "
            "MaterialCode=%s",
            beside.toDouble(), inBooks.toDouble(), count.at.document, count.item);
        ofCounts[count.item].push_back({count.at, count.store, -(beside + inBooks)});
        changed.push_back(count);
    }
    if (!unchanged && !m_asked.empty()) return question();
    if (m_isNews)
        companyQuery().RunSQL(sql("Update Factor Set MovedAfter=%s Where FactorId=%n", *unchanged, m_now.at.document));
    if (changed.empty()) return {};
    companyQuery().RunSQL(statements.join(u'\n'));
    bookCounts();
    for (const Count& count : changed) costCount(count.at.document, count.item);
    return {};
}

void keepWhatFollowed(const DocumentCall& call, qint64 document, std::vector<TDualList>& rows) {
    if (!movesGoods(call) || call.form.AType != stockCountKind) return;
    std::map<std::pair<QString, QString>, TDualList> stored;
    TZyQuery counts = companyRecords(
        sql("Select MaterialCode,NoteParts,Eini,FC4,SCount,FiKharid From FactorRow Where NoteParts<>'' And FacCode In "
            "(Select FacCode From StoredCounts Where FactorId=%n)",
            document));
    for (; !counts.atEnd(); counts.next()) stored[{counts.text(0), counts.text(1)}].FillDataBase(counts);
    for (TDualList& row : rows) {
        // NoteParts says when a row was compared with the books. Rows that are still to be compared have no time there,
        // and take nothing from the stored ones.
        const auto count = stored.find({row.ByName(u"MaterialCode"), row.ByName(u"NoteParts")});
        if (count == stored.end()) continue;
        const bool isCorrected = amountOrZero(row.ByName(u"Eini")) != amountOrZero(count->second.ByName(u"Eini"));
        for (const QStringView column : {u"FC4", u"SCount", u"FiKharid"})
            if (column != u"FiKharid" || !isCorrected) row.SetByName(column, count->second.ByName(column));
    }
}
