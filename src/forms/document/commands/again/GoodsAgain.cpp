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
#include "catalog/codes/ServiceCodes.h"
#include "forms/document/DocumentCall.h"
#include "forms/document/commands/again/BillNumber.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

namespace {

// So much of an item is sold to a regular customer twice a day, comes back from a job, or turns up on a shelf.
constexpr int few = 5;

struct Goods {
    Amount sum = {}, services = {};      // 0 in a storekeeper's paper; services: their share of the sum
    QHash<QString, Amount> counts = {};  // by item code

    bool operator==(const Goods&) const = default;

    void add(const QString& item, const Amount& count, const Amount& price) {
        counts[item] += count;
        if (isService(item)) services += price;
    }
    // Several goods without freight and fees, which one bill of an order has and another one hasn't. Beside a single
    // item these count: who orders it often buys as much of it at the counter, too.
    Goods withoutServices() const {
        Goods goods{sum - services, {}, counts};
        goods.counts.removeIf([](const auto& item) { return isService(item.key()); });
        return goods.counts.size() > 1 ? goods : *this;
    }
};

// What goods were fetched from. Neither: they were typed by hand.
struct Source {
    bool isDocument = false, isNotes = false;  // document: an order, or the invoice of what comes back

    Source() = default;
    Source(const QString& document, const QString& notes)
        : isDocument(CleanTextToInt64(document) > 0), isNotes(!notes.isEmpty()) {}
    bool operator==(const Source&) const = default;
};

struct Paper {
    qint64 id = 0;
    int kind = 0;
    QString day = {}, number = {}, kindText = {}, note = {}, centre = {};
    Goods all = {}, fetched = {};           // fetched: those that weren't typed by hand
    Source source = {};                     // of the fetched goods
    QMultiHash<QString, Amount> rows = {};  // quantities by item code

    bool isFetched() const { return source != Source(); }

    void add(const QString& item, const Amount& count, const Amount& price, Source from) {
        rows.insert(item, count);
        all.add(item, count, price);
        if (from == Source()) return;
        source = from;
        fetched.add(item, count, price);
        fetched.sum += price;
    }
    QString name() const { return kindWord(kind, kindText) + u' ' + number; }
};
using Papers = std::vector<Paper>;  // newest first

// `tolerance`: how much the quantities may differ, as a part of the paper's.
bool areAlike(const Amount& count, const Amount& inPaper, const Amount& tolerance) {
    return std::max(count, inPaper) - std::min(count, inPaper) <= inPaper * tolerance;
}

// Whether the notes say that these are two: "bill 4711" and "bill 4712", "branch A" and "branch B", but not "bill 4711"
// and "urgent".
bool areToldApart(const Paper& one, const Paper& other) {
    const bool haveNotes = std::min(one.note.size(), other.note.size()) > 0,
               areOfOneSort = BillNumber(one.note).isEmpty() == BillNumber(other.note).isEmpty();
    return haveNotes && areOfOneSort && comparableText(one.note) != comparableText(other.note);
}

// The goods on show, and what other papers have of them.
class GoodsAgain {
public:
    explicit GoodsAgain(const DocumentCall& call) : m_call(call) {
        const auto column = [&](QStringView field) { return Column::byField(call.grid(), field); };
        const Column item = column(u"MaterialCode"), name = column(u"MaterialName"), count = column(u"FCount"),
                     price = column(m_isPriced ? u"Price" : u""), piece = column(u"FC9"),
                     notes = column(goodsFrom::papers), source = column(u"TakenFrom");
        m_shown = {.id = CleanTextToInt64(call.header(u"FactorId")),
                   .kind = call.form.AType,
                   .day = call.header(u"FactorDate"),
                   .note = call.header(u"FactorNote"),
                   .centre = call.header(u"SubjectFreeCode")};
        for (const int row : call.grid().dataRows()) {
            m_shown.all.sum += price.amount(row);
            // Numbers of pieces tell where these are.
            if (item.text(row).isEmpty() || !piece.text(row).isEmpty()) continue;
            m_items << item.text(row);
            m_names[item.text(row)] = name.text(row);
            const QString ids = source.text(row) + u'-' + notes.text(row);
            m_shown.add(item.text(row), count.amount(row), price.amount(row),
                        Source(source.text(row), notes.text(row)));
            for (const QString& id : ids.split(u'-', Qt::SkipEmptyParts))
                m_firstSource = std::min(m_firstSource, CleanTextToInt64(id));
        }
        m_items.removeDuplicates();
    }

    bool hasGoods() const { return !m_items.isEmpty(); }

    // Papers of the party, or of nobody where this one names none: those of the document's own kind, and of `kinds`.
    QStringList ofSameParty(const QList<int>& kinds) const {
        return newIn(papersOf(sql("SubjectCode=%s", m_call.header(u"SubjectCode")), kinds),
                     [&](const Paper& shown, const Papers& papers) {
                         return typedBefore(shown, papers) + movedBefore(shown, papers, kinds, Amount());
                     });
    }

    // Papers of `kinds` within some days, one of which has no party: the document on show, or each of them. The
    // header's kind is asked, too: counts of the stock are stored as receipts and issues, row by row.
    QStringList withoutParty(const QList<int>& kinds) const {
        const QString days = sql("Between %s And %s", dayAfter(m_shown.day, -daysToFollow),
                                 dayAfter(m_shown.day, daysToFollow)),
                      whose = sql(
                          "(AType=%n Or %s='' Or IsNull(SubjectCode,'')='') And FactorId In (Select r.FactorId From "
                          "FactorRow r Where r.SanadYear=%n And r.MaterialCode In (%c) And r.AType In (%n%c) And "
                          "r.FactorDate %c)",
                          m_shown.kind, m_call.header(u"SubjectCode"), session().ActiveYear, quotedList(m_items),
                          m_shown.kind, listed(kinds), days);
        return newIn(papersOf(whose, kinds), [&](const Paper& shown, const Papers& papers) {
            return movedBefore(shown, papers, kinds, Amount(few));
        });
    }

private:
    static QString listed(const QList<int>& kinds) {
        QString list;
        for (const int kind : kinds) list += sql(",%n", kind);
        return list;
    }

    // What `find` tells of the document on show. Of a stored one it is only what it didn't have in common with other
    // papers before.
    template <class Find>
    QStringList newIn(Papers papers, const Find& find) const {
        const auto own = std::ranges::find(papers, m_shown.id, &Paper::id);
        if (own == papers.end()) return find(m_shown, papers);
        const Paper stored = *own;
        papers.erase(own);
        QStringList lines = find(m_shown, papers);
        const QStringList before = find(stored, papers);
        lines.removeIf([&](const QString& line) { return before.contains(line); });
        return lines;
    }

    // The latest papers, with the document itself if it is among them. Most parties have none of the other kinds. Of
    // the document's own kind only those with the same sum are read then, but all where a supplier's bill is sought by
    // its number, and all since the order that goods come from. The document that the user has made this one of isn't
    // meant.
    Papers papersOf(const QString& whose, const QList<int>& kinds) const {
        const QString ofYear = sql("SanadYear=%n And SType=1 And FactorId<>%n And %c", session().ActiveYear,
                                   m_call.state.begunFrom, whose);
        QString latest =
            sql("Select FactorId,FactorDate From (Select Top %n FactorId,FactorDate,SumFactor From Factor Where "
                "%c And AType=%n Order By FactorDate Desc,FactorId Desc) own Where %n=%n Or %c=%n Or FactorId>%n Or "
                "Exists (Select FactorId From Factor Where %c And AType In (0%c))",
                papersSearched, ofYear, m_shown.kind, m_shown.kind, purchaseKind, m_sumField, m_shown.all.sum.text(),
                m_firstSource, ofYear, listed(kinds));
        for (const int kind : kinds)
            latest += sql(
                " Union Select FactorId,FactorDate From (Select Top %n FactorId,FactorDate From Factor Where %c And "
                "AType=%n Order By FactorDate Desc,FactorId Desc) k%n",
                papersSearched, ofYear, kind, kind);
        return read(
            sql("Select FactorId From Factor Where %c And FactorId=%n Union Select FactorId From (Select Top %n "
                "FactorId From (%c) every Order By FactorDate Desc,FactorId Desc) latest",
                ofYear, m_shown.id, papersSearched, latest));
    }

    // The papers among `ids` with their quantities of the goods on show, and, since the order that goods come from, of
    // services. A consignment has two records for each row. What a purchase brings has no serial numbers yet, so pieces
    // that were moved by theirs are none of it.
    Papers read(const QString& ids) const {
        TZyQuery rows = companyRecords(sql(
            "Select f.FactorId,f.AType,f.FactorDate,f.FactorNum,f.ATypeText,f.FactorNote,f.SubjectFreeCode,%c As Total,"
            "r.MaterialCode,r.FCount,r.Price*%n As Price,r.TakenFrom,r.FC20 "
            "From Factor f Left Join FactorRow r On r.FactorId=f.FactorId And r.AType<>%n And (r.MaterialCode In (%c) Or "
            "(f.FactorId>%n And Exists (Select s.Codes From Services s Where r.MaterialCode Like s.Codes))) And (%n<>%n Or "
            "IsNull(r.FC9,'')='') Where f.FactorId In (%c) Order By f.FactorDate Desc,f.FactorId Desc",
            m_sumField, int(m_isPriced), transferInKind, quotedList(m_items), m_firstSource, m_shown.kind, purchaseKind,
            ids));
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
                                  .all = {.sum = amountOrZero(rows.text(u"Total"))}});
            if (rows.isNull(u"MaterialCode")) continue;
            papers.back().add(rows.text(u"MaterialCode").trimmed(), amountOrZero(rows.text(u"FCount")),
                              amountOrZero(rows.text(u"Price")), Source(rows.text(u"TakenFrom"), rows.text(u"FC20")));
        }
        return papers;
    }

    // Whether the goods alone can tell that a paper was typed twice.
    bool areManyGoods(const Paper& paper) const {
        const auto isMuch = [&](const Amount& count) { return paper.kind == purchaseKind || count > Amount(few); };
        return paper.all.counts.size() > 1 && std::ranges::any_of(paper.all.counts, isMuch);
    }

    // Whether a paper has billed the goods that were fetched into the one on show, since these were ordered or
    // delivered: it was typed by hand, or fetched from their notes in place of their order. Something more is often
    // typed below fetched goods. In the other paper it would prove too little: who orders also buys the same goods at
    // the counter, and others with them.
    bool hasFetched(const Paper& paper, const Paper& shown) const {
        return paper.id > m_firstSource && paper.source != shown.source &&
               (paper.all == shown.all || paper.all.withoutServices() == shown.fetched.withoutServices());
    }

    // The paper of the same kind that may be this one, typed before. Equal goods prove nothing if the party got them
    // twice on some day; nor does a number that several bills have, as that of a contract. The notes of our own papers
    // name a car or an address, which stays the same.
    QStringList typedBefore(const Paper& shown, const Papers& papers) const {
        const Paper *ofGoods = nullptr, *ofNumber = nullptr;
        QHash<QString, int> papersOfDay;
        int numbered = 0;
        bool isUsual = false;
        const BillNumber bill(shown.kind == purchaseKind ? shown.note : QString());
        for (const Paper& paper : papers) {
            if (paper.kind != shown.kind) continue;
            const bool isNumbered = bill.isSameAs(BillNumber(paper.note));
            numbered += isNumbered;
            if (isNumbered && paper.all.sum == shown.all.sum) ofNumber = &paper;
            const bool hasAll =
                shown.isFetched() ? hasFetched(paper, shown) : areManyGoods(shown) && paper.all == shown.all;
            if (!hasAll || !mayShareCentre(paper.centre, shown.centre)) continue;
            isUsual |= ++papersOfDay[paper.day] > 1;
            if (shown.isFetched() || (paper.day == shown.day && !areToldApart(shown, paper))) ofGoods = &paper;
        }
        const bool isBill = ofNumber && numbered == 1 && bill.namesOneBill();
        const Paper* found = isBill ? ofNumber : isUsual ? nullptr : ofGoods;
        if (!found) return {};
        const Amount& sum = found->all.sum;
        return {sum.isZero() ? standsIn(m_names[m_items[0]], shown.all.counts[m_items[0]], found->name())
                             : standsIn(m_call.header(u"SubjectName"), sum, found->name())};
    }

    // Items of which papers of other kinds have moved as much. `little`: so much of an item proves nothing.
    QStringList movedBefore(const Paper& shown, const Papers& papers, const QList<int>& kinds,
                            const Amount& little) const {
        QStringList lines;
        for (const int kind : kinds)
            for (const QString& item : m_items)
                if (shown.all.counts.value(item) > little)
                    lines << movedBy(kind, item, shown, papers, !little.isZero());
        lines.removeAll(QString());
        return lines;
    }

    // The paper of the kind that has moved the item already, or several that did so together. They count since the last
    // paper of the document's own kind that had as much of it.
    QString movedBy(int kind, const QString& item, const Paper& shown, const Papers& papers, bool isOfNobody) const {
        const Amount count = shown.all.counts.value(item);
        const bool isConsigned = kind == consignmentOutKind || kind == consignmentInKind,
                   isExact = isConsigned || isOfNobody;
        // A bill may leave out crates or damaged goods that a stock receipt has weighed.
        const Amount tolerance(isExact ? 0 : 0.1);
        Amount sum;
        QStringList names;
        bool addsUp = !isExact;
        for (const Paper& paper : papers) {
            const bool isOwn = paper.kind == shown.kind;
            const Amount all = paper.all.counts.value(item), found = paper.rows.contains(item, count) ? count : all;
            if ((!isOwn && paper.kind != kind) || all.isZero()) continue;
            if (areAlike(count, found, tolerance))
                return isOwn || (isConsigned && !isHeld(kind, item, count))
                           ? QString()
                           : standsIn(m_names[item], found, paper.name());
            addsUp &= !isOwn;
            sum += all;
            names << paper.name();
            if (addsUp && areAlike(count, sum, tolerance))
                return standsIn(m_names[item], sum, names.join(QStringLiteral(" + ")));
        }
        return {};
    }

    // Whether the party has so much of the item on consignment still.
    bool isHeld(int kind, const QString& item, const Amount& count) const {
        return !companyRecords(
                    sql("Select Rest From ConsignedGoods Where SanadYear=%n And AType=%n And SubjectCode=%s And "
                        "MaterialCode=%s And Rest>%n-0.0005",
                        session().ActiveYear, kind, m_call.header(u"SubjectCode"), item, count.text()))
                    .atEnd();
    }

    const DocumentCall& m_call;
    // A storekeeper's paper has quantities alone: what goods cost is the program's own, and he may not know it.
    const bool m_isPriced = m_call.hasHeader(invoiceMoney::total);
    const QString m_sumField = sql("IsNull(SumFactor,0)*%n", int(m_isPriced));
    Paper m_shown;
    QStringList m_items;              // item codes in row order, each once
    QHash<QString, QString> m_names;  // by item code
    // Id of the oldest order, note or invoice that the goods come from.
    qint64 m_firstSource = std::numeric_limits<qint64>::max();
};

void askGoodsAgain(DocumentCall& call) {
    const GoodsAgain goods(call);
    const QString party = call.header(u"SubjectCode");
    if (!goods.hasGoods() || isManyPeople(party)) return;
    QList<int> kinds;
    for (const QString& kind : call.p1.split(u',', Qt::SkipEmptyParts)) kinds << kind.toInt();
    kinds.removeAll(call.form.AType);
    QStringList lines = goods.ofSameParty(kinds);
    // Broken goods are issued without a party, too, so issues prove nothing.
    if (kinds.contains(stockReceiptKind)) lines += goods.withoutParty({stockReceiptKind});
    if (party.isEmpty() && isInvoice(call.form, stockReceiptKind)) lines += goods.withoutParty(kinds);
    askAboutTwice(call, lines, call.state.mayCountTwice);
}

}  // namespace

extern const Commands documentGoodsAgainCommands = {
    {"AskGoodsAgain", In::Documents, "kind[,kind…]",
     "Asks before a save counts goods that the party has in another paper already: one of this kind, typed twice, by hand "
     "before its order, notes or invoice were fetched, or fetched from notes and from their order; or one of these kinds, up "
     "to a tenth more or less, on consignment and in stock receipts without a party to the piece",
     askGoodsAgain},
};
