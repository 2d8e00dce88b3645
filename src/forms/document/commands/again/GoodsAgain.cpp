// Goods that the party has in another paper already, or that have come in without a party. CountsTwice.h has the table.
#include "actions/Command.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/messages/CountsTwice.h"
#include "actions/engines/payments/PaidBefore.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/saving/Holdings.h"
#include "catalog/BookLanguage.h"
#include "catalog/DocumentKinds.h"
#include "catalog/LongAgo.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "forms/document/DocumentCall.h"
#include "forms/document/commands/again/BillNumber.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

namespace {

// So much of an item is sold to a regular customer twice a day, comes back from a job, or turns up on a shelf.
constexpr int few = 5;

struct Paper {
    qint64 id = 0;
    int kind = 0;
    QString day = {}, number = {}, kindText = {}, note = {}, centre = {};
    Amount sum = {};
    bool isFetched = false;                 // its goods come from an order, notes or an invoice
    bool isSinceOrder = false;              // it isn't older than the papers that those on show come from
    QMultiHash<QString, Amount> rows = {};  // quantities by item code
    QHash<QString, Amount> counts = {};     // their sums

    void add(const QString& item, const Amount& count) {
        rows.insert(item, count);
        counts[item] += count;
    }
    QString name() const { return kindWord(kind, kindText) + u' ' + number; }
};
using Papers = std::vector<Paper>;  // newest first

// Quantities may differ by a tenth, since a bill may leave out crates or damaged goods that a stock receipt has
// weighed.
bool isAboutAsMuch(const Amount& count, const Amount& inPaper) {
    const Amount difference = std::max(count, inPaper) - std::min(count, inPaper);
    return !count.isZero() && difference <= inPaper / Amount(10);
}

// Whether the notes say that these are two: "bill 4711" and "bill 4712", "branch A" and "branch B".
bool areToldApart(const Paper& one, const Paper& other) {
    const BillNumber number(one.note), otherNumber(other.note);
    if (number.isEmpty() != otherNumber.isEmpty() || one.note.isEmpty() || other.note.isEmpty()) return false;
    return number.isEmpty() ? comparableText(one.note) != comparableText(other.note) : !number.isSameAs(otherNumber);
}

bool isConsigned(int kind) {
    return kind == consignmentOutKind || kind == consignmentInKind;
}

// The goods on show, and where else they stand.
class GoodsAgain {
public:
    explicit GoodsAgain(const DocumentCall& call) : m_call(call) {
        const auto column = [&](QStringView field) { return Column::byField(call.grid(), field); };
        const Column item = column(u"MaterialCode"), name = column(u"MaterialName"), count = column(u"FCount"),
                     price = column(u"Price"), piece = column(u"FC9"), order = column(goodsFrom::order),
                     notes = column(goodsFrom::papers), source = column(u"TakenFrom");
        m_shown = {.id = CleanTextToInt64(call.header(u"FactorId")),
                   .kind = call.form.AType,
                   .day = call.header(u"FactorDate"),
                   .note = call.header(u"FactorNote"),
                   .centre = call.header(u"SubjectFreeCode").trimmed()};
        for (const int row : call.grid().dataRows()) {
            if (isPriced()) m_shown.sum += price.amount(row);
            // Numbers of pieces tell where these are.
            if (item.text(row).isEmpty() || !piece.text(row).isEmpty()) continue;
            if (!m_names.contains(item.text(row))) m_items << item.text(row);
            m_names[item.text(row)] = name.text(row);
            m_shown.add(item.text(row), count.amount(row));
            m_shown.isFetched |= !order.text(row).isEmpty() || !notes.text(row).isEmpty();
            const QStringList papers = notes.text(row).split(u'-') + QStringList{source.text(row)};
            for (const QString& id : papers) m_sources << sql("%n", CleanTextToInt64(id));
        }
        m_sources.removeDuplicates();
    }

    bool hasGoods() const { return !m_items.isEmpty(); }

    // In papers of the party: of the document's own kind, and of `kinds`.
    QStringList withParty(const QList<int>& kinds) const {
        return newIn(papersOfParty(kinds), [&](const Paper& paper, const Papers& papers) {
            QStringList lines = typedBefore(paper, papers);
            for (const int kind : kinds)
                for (const QString& item : m_items)
                    if (!isConsigned(kind))
                        lines << movedBefore(item, paper, kind, papers, false);
                    else if (const QString line = movedBefore(item, paper, kind, papers, true);
                             !line.isEmpty() && !paper.isFetched && isHeld(item, paper.counts.value(item), kind))
                        lines << line;
            return lines;
        });
    }

    // In papers of `kinds` of which one has no party: the document on show, or each of these.
    QStringList withoutParty(const QList<int>& kinds) const {
        return newIn(papersOfDays(kinds), [&](const Paper& paper, const Papers& papers) {
            QStringList lines;
            for (const int kind : kinds)
                for (const QString& item : m_items)
                    if (paper.counts.value(item) > Amount(few)) lines << movedBefore(item, paper, kind, papers, true);
            return lines;
        });
    }

private:
    // What `find` tells of the document on show. Of a stored one it is only what it didn't have in common with other
    // papers before.
    template <class Find>
    QStringList newIn(Papers papers, const Find& find) const {
        Paper stored;
        if (const auto own = std::ranges::find(papers, m_shown.id, &Paper::id); own != papers.end()) {
            stored = *own;
            papers.erase(own);
        }
        QStringList lines = find(m_shown, papers);
        if (stored.id != 0)
            for (const QString& line : find(stored, papers)) lines.removeAll(line);
        lines.removeAll(QString());
        return lines;
    }

    bool isSuppliersBill() const { return isInvoice(m_call.form, purchaseKind); }
    // A storekeeper's paper has quantities alone: what goods cost is the program's own, and he may not know it.
    bool isPriced() const { return m_call.hasHeader(invoiceMoney::total); }

    // The papers among `ids` with their quantities of the goods on show. A consignment has two records for each row.
    // What a purchase brings has no serial numbers yet, so pieces that were moved by theirs are none of it.
    Papers read(const QString& ids) const {
        TZyQuery rows = companyRecords(
            sql("Select f.FactorId,f.AType,f.FactorDate,f.FactorNum,f.ATypeText,f.FactorNote,f.SubjectFreeCode,"
                "%c As SumFactor,Case When f.FactorDate>=(Select Min(o.FactorDate) From Factor o Where o.FactorId In (%c)) "
                "Then 1 Else 0 End As IsSince,r.MaterialCode,r.FCount,IsNull(r.FC17,'')+IsNull(r.FC20,'') As Origin "
                "From Factor f Left Join FactorRow r On r.FactorId=f.FactorId And r.AType<>%n And r.MaterialCode In "
                "(%c)%c Where f.FactorId In (%c) Order By f.FactorDate Desc,f.FactorId Desc",
                isPriced() ? "f.SumFactor" : "0", m_sources.join(u','), transferInKind, quotedList(m_items),
                isSuppliersBill() ? " And IsNull(r.FC9,'')=''" : "", ids));
        Papers papers;
        for (; !rows.atEnd(); rows.next()) {
            const qint64 id = rows.text(0).toLongLong();
            if (papers.empty() || papers.back().id != id)
                papers.push_back({.id = id,
                                  .kind = rows.integer(u"AType"),
                                  .day = rows.text(2),
                                  .number = rows.text(3),
                                  .kindText = rows.text(4),
                                  .note = rows.text(5).trimmed(),
                                  .centre = rows.text(6).trimmed(),
                                  .sum = amountOrZero(rows.text(u"SumFactor")),
                                  .isSinceOrder = rows.boolean(u"IsSince")});
            if (rows.isNull(u"MaterialCode")) continue;
            papers.back().add(rows.text(u"MaterialCode").trimmed(), amountOrZero(rows.text(u"FCount")));
            papers.back().isFetched |= !rows.text(u"Origin").trimmed().isEmpty();
        }
        return papers;
    }

    // The party's latest papers, with the document itself if it was stored for this party. Most parties have none of the
    // other kinds. Of the document's own kind only those with the same sum are read then, but all where a supplier's bill
    // is sought by its number, and where papers have no sum.
    Papers papersOfParty(const QList<int>& kinds) const {
        const QString ofParty =
            sql("SubjectCode=%s And SanadYear=%n And SType=1", m_call.header(u"SubjectCode"), session().ActiveYear);
        QString ids = sql("Select FactorId From Factor Where %c And FactorId=%n", ofParty, m_shown.id),
                isMeant = isSuppliersBill() || !isPriced() ? QStringLiteral("1=1")
                                                        : sql("Abs(SumFactor-%n)<0.005", m_shown.sum.text());
        for (const int kind : kinds)
            isMeant += sql(" Or Exists (Select FactorId From Factor Where %c And AType=%n)", ofParty, kind);
        for (const int kind : QList{m_shown.kind} + kinds)
            ids += sql(" Union Select FactorId From (Select Top %n FactorId,SumFactor From Factor Where %c And AType=%n "
                       "Order By FactorDate Desc,FactorId Desc) k%n Where %c",
                       papersSearched, ofParty, kind, kind, kind == m_shown.kind ? isMeant : QStringLiteral("1=1"));
        return read(ids);
    }

    // Everybody's papers of the document's own kind within some days, and those of `kinds`. The header's kind is asked,
    // too: counts of the stock are stored as receipts and issues, row by row.
    Papers papersOfDays(const QList<int>& kinds) const {
        QString sought = sql("%n", m_shown.kind);
        for (const int kind : kinds) sought += sql(",%n", kind);
        const QString ofNobody = m_call.header(u"SubjectCode").isEmpty()
                                     ? QString()
                                     : sql(" And (f.AType=%n Or IsNull(f.SubjectCode,'')='')", m_shown.kind);
        return read(sql(
            "Select f.FactorId From Factor f Where f.AType In (%c)%c And f.FactorId In (Select r.FactorId From FactorRow r "
            "Where r.SanadYear=%n And r.SType=1 And r.AType In (%c) And r.MaterialCode In (%c) And r.FactorDate Between %s "
            "And %s)",
            sought, ofNobody, session().ActiveYear, sought, quotedList(m_items), dayAfter(m_shown.day, -daysToFollow),
            dayAfter(m_shown.day, daysToFollow)));
    }

    // Whether the goods alone can tell that a paper was typed twice.
    bool areManyGoods(const Paper& paper) const {
        return paper.counts.size() > 1 &&
               (isSuppliersBill() ||
                std::ranges::any_of(paper.counts, [](const Amount& count) { return count > Amount(few); }));
    }

    // The paper of the same kind that may be this one, typed before. Equal goods prove nothing if the party got them
    // twice on some day; nor does a number that several bills have, as that of a contract. The notes of our own papers
    // name a car or an address, which stays the same.
    QStringList typedBefore(const Paper& shown, const Papers& papers) const {
        const Paper *ofGoods = nullptr, *ofNumber = nullptr;
        QHash<QString, int> papersOfDay;
        int numbered = 0;
        const bool areMany = areManyGoods(shown);
        const BillNumber bill = isSuppliersBill() ? BillNumber(shown.note) : BillNumber();
        for (const Paper& paper : papers) {
            if (paper.kind != shown.kind) continue;
            const bool isNumbered = !bill.isEmpty() && bill.isSameAs(BillNumber(paper.note));
            numbered += isNumbered;
            if (paper.sum != shown.sum || paper.id == m_call.state.begunFrom) continue;
            if (isNumbered) ofNumber = &paper;
            const bool mayBeIt = shown.isFetched ? paper.isSinceOrder && !paper.isFetched : areMany;
            if (!mayBeIt || paper.counts != shown.counts || !mayShareCentre(paper.centre, shown.centre)) continue;
            ++papersOfDay[paper.day];
            if (shown.isFetched || (paper.day == shown.day && !areToldApart(shown, paper))) ofGoods = &paper;
        }
        if (numbered != 1 || !bill.namesOneBill()) ofNumber = nullptr;
        if (std::ranges::any_of(papersOfDay, [](int count) { return count > 1; })) ofGoods = nullptr;
        const Paper* found = ofNumber ? ofNumber : ofGoods;
        if (!found) return {};
        return {shown.sum.isZero() ? standsIn(m_names[m_items[0]], shown.counts[m_items[0]], found->name())
                                   : standsIn(m_call.header(u"SubjectName"), shown.sum, found->name())};
    }

    // The paper of another kind that has moved this item already, or several that did so together. They count since the
    // last paper of the document's own kind that had as much of it.
    QString movedBefore(const QString& item, const Paper& shown, int kind, const Papers& papers, bool isExact) const {
        const Amount count = shown.counts.value(item);
        const auto isSame = [&](const Amount& other) { return isExact ? other == count : isAboutAsMuch(count, other); };
        Amount sum;
        QStringList names;
        int ownPapers = 0;
        bool areLatest = true;
        for (const Paper& paper : papers) {
            const bool isOwn = paper.kind == shown.kind;
            ownPapers += isOwn;
            if (ownPapers == papersSearched) break;
            const Amount all = paper.counts.value(item);
            if ((!isOwn && paper.kind != kind) || all.isZero()) continue;
            const bool isInRow = paper.rows.contains(item, count);
            if (isInRow || isSame(all))
                return isOwn ? QString() : standsIn(m_names[item], isInRow ? count : all, paper.name());
            areLatest = areLatest && !isOwn;
            if (!areLatest) continue;
            sum += all;
            names << paper.name();
            if (isSame(sum)) return standsIn(m_names[item], sum, names.join(QStringLiteral(" + ")));
        }
        return {};
    }

    // Whether so much of the item is on consignment still.
    bool isHeld(const QString& item, const Amount& count, int kind) const {
        return !companyRecords(sql("Select Rest From ConsignedGoods Where SanadYear=%n And AType=%n And SubjectCode=%s And "
                                   "MaterialCode=%s And Rest>%n-0.0005",
                                   session().ActiveYear, kind, m_call.header(u"SubjectCode"), item, count.text()))
                    .atEnd();
    }

    const DocumentCall& m_call;
    Paper m_shown;
    QStringList m_items;              // item codes in row order, each once
    QHash<QString, QString> m_names;  // by item code
    QStringList m_sources;            // ids of the orders, notes or invoices that the goods come from
};

void askGoodsAgain(DocumentCall& call) {
    const GoodsAgain goods(call);
    const QString party = call.header(u"SubjectCode");
    if (!goods.hasGoods() || isManyPeople(party)) return;
    QList<int> kinds;
    for (const QString& kind : call.p1.split(u',', Qt::SkipEmptyParts))
        if (kind.toInt() != call.form.AType) kinds << kind.toInt();
    QStringList lines;
    if (!party.isEmpty()) lines = goods.withParty(kinds);
    // Broken goods are issued without a party, too, so issues prove nothing.
    if (!party.isEmpty() && kinds.contains(stockReceiptKind)) lines += goods.withoutParty({stockReceiptKind});
    if (party.isEmpty() && isInvoice(call.form, stockReceiptKind)) lines += goods.withoutParty(kinds);
    askAboutTwice(call, lines, call.state.mayCountTwice);
}

}  // namespace

extern const Commands documentGoodsAgainCommands = {
    {"AskGoodsAgain", In::Documents, "kind[,kind…]",
     "Asks before a save counts goods that the party has in another paper already: one of this kind, typed twice or by hand "
     "before its order, notes or invoice were fetched; or one of these kinds, up to a tenth more or less, on consignment and "
     "in stock receipts without a party to the piece",
     askGoodsAgain},
};
