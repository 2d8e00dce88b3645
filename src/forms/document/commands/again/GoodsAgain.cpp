// Goods that another paper has moved the same way: a storekeeper's paper and the invoice, or a paper that two people
// have typed.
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
    QStringList codes = {};              // item codes in row order, each once; only of the document in the window
    QHash<QString, QString> names = {};  // names by item code; only of the document in the window
    QHash<QString, Amount> counts = {};
    Amount sum = {};
};

struct Paper {
    qint64 id = 0;
    int kind = 0;
    QString day = {}, number = {}, kindText = {}, note = {}, centre = {};
    Goods goods = {};

    QString name() const { return kindWord(kind, kindText) + u' ' + number; }
    bool isLaterThan(const Paper& other) const { return std::tie(day, id) > std::tie(other.day, other.id); }
};

// Pieces whose numbers stand in the rows are left out, but for their price: the numbers tell where they are.
Goods goodsOnShow(const DocumentCall& call) {
    const Column code = Column::byField(call.grid(), u"MaterialCode"), count = Column::byField(call.grid(), u"FCount"),
                 price = Column::byField(call.grid(), u"Price"), name = Column::byField(call.grid(), u"MaterialName"),
                 piece = Column::byField(call.grid(), u"FC9");
    Goods goods;
    for (const int row : call.grid().dataRows()) {
        goods.sum += price.amount(row);
        if (code.text(row).isEmpty() || !piece.text(row).isEmpty()) continue;
        if (!goods.counts.contains(code.text(row))) goods.codes << code.text(row);
        goods.names[code.text(row)] = name.text(row);
        goods.counts[code.text(row)] += count.amount(row);
    }
    return goods;
}

bool isSuppliersBill(const DocumentCall& call) {
    return isInvoice(call.form, purchaseKind);
}

// The papers among `ids`, newest first, each with its quantities of these items. What a purchase brings has no serial
// numbers yet, so pieces that were moved by theirs are none of it.
std::vector<Paper> papersAmong(const DocumentCall& call, const QString& ids, const QStringList& codes) {
    TZyQuery rows = companyRecords(
        sql("Select f.FactorId,f.AType,f.FactorDate,f.FactorNum,f.ATypeText,f.FactorNote,f.SubjectFreeCode,f.SumFactor,"
            "r.MaterialCode,r.FCount From Factor f "
            "Left Join FactorRow r On r.FactorId=f.FactorId And r.MaterialCode In (%c)%c "
            "Where f.FactorId In (%c) Order By f.FactorDate Desc,f.FactorId Desc",
            quotedList(codes), isSuppliersBill(call) ? " And IsNull(r.FC9,'')=''" : "", ids));
    std::vector<Paper> papers;
    for (; !rows.atEnd(); rows.next()) {
        const qint64 id = rows.text(0).toLongLong();
        if (papers.empty() || papers.back().id != id)
            papers.push_back({id,
                              rows.integer(u"AType"),
                              rows.text(2),
                              rows.text(3),
                              rows.text(4),
                              rows.text(5).trimmed(),
                              rows.text(6).trimmed(),
                              {.sum = amountOrZero(rows.text(u"SumFactor"))}});
        if (!rows.isNull(u"MaterialCode"))
            papers.back().goods.counts[rows.text(u"MaterialCode").trimmed()] += amountOrZero(rows.text(u"FCount"));
    }
    return papers;
}

// The party's latest papers of these kinds, with the document itself if it was stored for this party. `ofOwnKind`: SQL
// condition for those of the document's own kind.
std::vector<Paper> papersOfParty(const DocumentCall& call, const QStringList& kinds, const QStringList& codes,
                                 const QString& ofOwnKind = QStringLiteral("1=1")) {
    const QString ofParty =
        sql("SubjectCode=%s And SanadYear=%n And SType=1", call.header(u"SubjectCode"), session().ActiveYear);
    QString ids = sql("Select FactorId From Factor Where %c And FactorId=%n", ofParty, call.header(u"FactorId"));
    for (const QString& kind : kinds)
        ids += sql(
            " Union Select FactorId From (Select Top %n FactorId,SumFactor From Factor Where %c And AType=%n "
            "Order By FactorDate Desc,FactorId Desc) k%n Where %c",
            papersSearched, ofParty, kind, kind, kind.toInt() == call.form.AType ? ofOwnKind : QStringLiteral("1=1"));
    return papersAmong(call, ids, codes);
}

// Quantities may differ by a tenth, since a bill may leave out crates or damaged goods that a stock receipt has
// weighed.
bool isAboutAsMuch(Amount count, Amount inPaper) {
    const Amount difference = std::max(count, inPaper) - std::min(count, inPaper);
    return !count.isZero() && difference <= inPaper / Amount(10);
}

// Whether the notes say that these are two: "bill 4711" and "bill 4712", "branch A" and "branch B".
bool areToldApart(const Paper& one, const Paper& other) {
    const BillNumber number(one.note), otherNumber(other.note);
    if (number.isEmpty() != otherNumber.isEmpty() || one.note.isEmpty() || other.note.isEmpty()) return false;
    return number.isEmpty() ? comparableText(one.note) != comparableText(other.note) : !number.isSameAs(otherNumber);
}

// Whether the goods alone can tell that a paper was typed twice.
bool areManyGoods(const DocumentCall& call, const Goods& goods) {
    return goods.counts.size() > 1 &&
           (isSuppliersBill(call) ||
            std::ranges::any_of(goods.counts, [](const Amount& count) { return count > Amount(few); }));
}

// Goods that have come back since they were sold or bought. They don't count as such any more, and may be billed anew.
class ComeBack {
public:
    ComeBack(const DocumentCall& call, const QStringList& codes) : m_call(call), m_codes(codes) {}

    // True: all of the paper's goods are among them. They stand for no other paper then.
    bool take(const Paper& paper) {
        if (paper.kind != saleKind && paper.kind != purchaseKind) return false;
        const int returns = paper.kind + 1;
        if (!m_returns) m_returns = papersOfParty(m_call, {QString::number(returns)}, m_codes);
        QHash<QString, Amount> back;
        for (const Paper& other : *m_returns)
            if (other.kind == returns && other.isLaterThan(paper))
                for (const auto& [code, count] : other.goods.counts.asKeyValueRange()) back[code] += count;
        for (const auto& [code, count] : paper.goods.counts.asKeyValueRange())
            if (back.value(code) - m_taken.value(code) < count) return false;
        for (const auto& [code, count] : paper.goods.counts.asKeyValueRange()) m_taken[code] += count;
        return true;
    }

private:
    const DocumentCall& m_call;
    const QStringList& m_codes;
    std::optional<std::vector<Paper>> m_returns;  // read when first asked for, since few saves need them
    QHash<QString, Amount> m_taken;
};

// Finds a paper that may have been typed before: one with the same sum and the same goods, several of them, on the same
// day, unless their notes or cost centres tell them apart, or the goods have come back. Equal goods prove nothing if
// the party got them twice on some day. A supplier's bill is also known by its number and sum, on any day; but not by a
// number that several bills have, as that of a contract. The notes of our own papers name a car or an address, which
// stays the same.
QStringList typedBefore(const DocumentCall& call, const Paper& shown, const std::vector<Paper>& papers) {
    const Paper *ofDay = nullptr, *ofNumber = nullptr;
    QHash<QString, int> papersOfDay;
    int numbered = 0;
    ComeBack comeBack(call, shown.goods.codes);
    const bool hasManyGoods = areManyGoods(call, shown.goods);
    const BillNumber bill = isSuppliersBill(call) ? BillNumber(shown.note) : BillNumber();
    for (const Paper& paper : papers) {
        if (paper.kind != shown.kind) continue;
        const bool isNumbered = !bill.isEmpty() && bill.isSameAs(BillNumber(paper.note));
        numbered += isNumbered;
        if (paper.goods.sum != shown.goods.sum || paper.id == call.state.begunFrom) continue;
        const bool hasItsGoods = paper.goods.counts == shown.goods.counts,
                   isLikeIt = hasManyGoods && hasItsGoods && mayShareCentre(paper.centre, shown.centre);
        if (!(isNumbered || isLikeIt) || (hasItsGoods && comeBack.take(paper))) continue;
        if (isNumbered) ofNumber = &paper;
        if (!isLikeIt) continue;
        ++papersOfDay[paper.day];
        if (paper.day == shown.day && !areToldApart(shown, paper)) ofDay = &paper;
    }
    if (numbered != 1 || !bill.namesOneBill()) ofNumber = nullptr;
    if (std::ranges::any_of(papersOfDay, [](int count) { return count > 1; })) ofDay = nullptr;
    const Paper* found = ofNumber ? ofNumber : ofDay;
    if (!found || shown.goods.sum.isZero()) return {};
    return {standsIn(call.header(u"SubjectName"), shown.goods.sum, found->name())};
}

// The party's papers of the document's own kind. A later one may have settled what a paper of another kind moved, such
// as a delivery that was billed since. They are read when first asked for, since few saves need them.
class OwnKind {
public:
    OwnKind(const DocumentCall& call, const QStringList& codes) : m_call(call), m_codes(codes) {}

    template <class Settles>
    bool settles(const Paper& moved, const QString& code, const Settles& isEnough) {
        if (!m_papers) m_papers = papersOfParty(m_call, {QString::number(m_call.form.AType)}, m_codes);
        const qint64 own = CleanTextToInt64(m_call.header(u"FactorId"));
        const bool isOld = m_papers->size() >= papersSearched && m_papers->back().isLaterThan(moved);
        return isOld || std::ranges::any_of(*m_papers, [&](const Paper& paper) {
                   return paper.id != own && paper.isLaterThan(moved) && isEnough(paper.goods.counts.value(code));
               });
    }

private:
    const DocumentCall& m_call;
    const QStringList& m_codes;
    std::optional<std::vector<Paper>> m_papers;
};

// Finds goods that papers of other kinds have moved already, such as the delivery for which this is the invoice. That
// is the newest paper with about the same quantity, or else all deliveries since the last invoice if their sum is about
// the same.
QStringList movedBefore(const DocumentCall& call, const Goods& goods, const std::vector<Paper>& papers,
                        const Goods& stored) {
    struct Moved {
        Amount count;
        const Paper* paper;
    };
    OwnKind ownKind(call, goods.codes);
    QStringList lines;
    for (const QString& code : goods.codes) {
        const auto isAsked = [&](const Amount& count) {
            return isAboutAsMuch(goods.counts[code], count) && !isAboutAsMuch(stored.counts.value(code), count);
        };
        std::vector<Moved> moved;
        for (const Paper& paper : papers)
            if (const Amount count = paper.goods.counts.value(code); paper.kind != call.form.AType && !count.isZero())
                moved.push_back({count, &paper});
        if (const auto found = std::ranges::find_if(moved, isAsked, &Moved::count); found != moved.end()) {
            const auto isAsMuch = [&](const Amount& count) { return isAboutAsMuch(count, found->count); };
            if (!ownKind.settles(*found->paper, code, isAsMuch))
                lines << standsIn(goods.names[code], found->count, found->paper->name());
            continue;
        }
        Amount sum;
        QStringList names;
        auto next = moved.begin();
        for (; next != moved.end() && !isAsked(sum); ++next) {
            sum += next->count;
            names << next->paper->name();
        }
        const auto isAny = [](const Amount& count) { return !count.isZero(); };
        if (isAsked(sum) && !ownKind.settles(*std::prev(next)->paper, code, isAny) &&
            (next == moved.end() || ownKind.settles(*next->paper, code, isAny)))
            lines << standsIn(goods.names[code], sum, names.join(QStringLiteral(" + ")));
    }
    return lines;
}

// Finds deliveries that were taken in without a party, where the cursor stands, for their bill; and the bill for such a
// delivery. Only the very same quantity tells that they belong together, unless another paper of the document's kind
// has followed that had it, too.
QStringList takenInWithoutParty(const DocumentCall& call, const QStringList& kinds, const Goods& goods,
                                const Goods& stored) {
    QString sought = sql("%n", call.form.AType);
    for (const QString& kind : kinds) sought += sql(",%n", kind);
    const QString day = call.header(u"FactorDate"),
                  ofNobody = call.header(u"SubjectCode").isEmpty()
                                 ? QString()
                                 : sql(" And (f.AType=%n Or IsNull(f.SubjectCode,'')='')", call.form.AType);
    // The header's kind is asked, too: counts of the stock are stored as receipts and issues, row by row.
    const std::vector<Paper> papers = papersAmong(
        call,
        sql("Select f.FactorId From Factor f Where f.AType In (%c)%c And f.FactorId In (Select r.FactorId From FactorRow "
            "r Where r.SanadYear=%n And r.SType=1 And r.AType In (%c) And r.MaterialCode In (%c) And r.FactorDate Between "
            "%s And %s)",
            sought, ofNobody, session().ActiveYear, sought, quotedList(goods.codes), dayAfter(day, -daysToFollow),
            dayAfter(day, daysToFollow)),
        goods.codes);
    const qint64 own = CleanTextToInt64(call.header(u"FactorId"));
    QStringList lines;
    for (const QString& code : goods.codes) {
        const Amount count = goods.counts[code];
        if (count <= Amount(few) || stored.counts.value(code) == count) continue;
        const auto hasAsMany = [&](const Paper& paper) { return paper.goods.counts.value(code) == count; };
        const auto moved = std::ranges::find_if(
            papers, [&](const Paper& paper) { return paper.kind != call.form.AType && hasAsMany(paper); });
        if (moved != papers.end() && std::ranges::none_of(papers, [&](const Paper& paper) {
                return paper.kind == call.form.AType && paper.id != own && paper.id > moved->id && hasAsMany(paper);
            }))
            lines << standsIn(goods.names[code], count, moved->name());
    }
    return lines;
}

// For a stored document, the user is only asked about what it didn't have in common with other papers before.
void askGoodsAgain(DocumentCall& call) {
    const Goods goods = goodsOnShow(call);
    const QStringList kinds = call.p1.split(u',');
    const bool hasParty = !call.header(u"SubjectCode").isEmpty();
    // Kinds whose papers may belong to this one, though one of the two has no party. Broken goods are issued without
    // one, too, so issues prove nothing.
    QStringList withoutParty;
    if (!hasParty && isInvoice(call.form, stockReceiptKind)) withoutParty = kinds;
    if (hasParty && kinds.contains(QString::number(stockReceiptKind)))
        withoutParty << QString::number(stockReceiptKind);
    if (goods.codes.isEmpty() || isManyPeople(call.header(u"SubjectCode")) || (!hasParty && withoutParty.isEmpty()))
        return;
    // A bill's number is sought among all others, and goods only where the sum is the same.
    const QString ofOwnKind =
        isSuppliersBill(call) ? QStringLiteral("1=1") : sql("Abs(SumFactor-%n)<0.005", goods.sum.text());
    std::vector<Paper> papers = papersOfParty(call, hasParty ? kinds : QStringList(), goods.codes, ofOwnKind);
    const auto own = std::ranges::find(papers, CleanTextToInt64(call.header(u"FactorId")), &Paper::id);
    Paper stored{};
    if (own != papers.end()) {
        stored = *own;
        stored.goods.codes = goods.codes;
        papers.erase(own);
    }
    const Paper shown{.kind = call.form.AType,
                      .day = call.header(u"FactorDate"),
                      .note = call.header(u"FactorNote"),
                      .centre = call.header(u"SubjectFreeCode").trimmed(),
                      .goods = goods};
    QStringList lines = typedBefore(call, shown, papers);
    for (const QString& line : typedBefore(call, stored, papers)) lines.removeAll(line);
    lines += movedBefore(call, goods, papers, stored.goods);
    if (!withoutParty.isEmpty()) lines += takenInWithoutParty(call, withoutParty, goods, stored.goods);
    askAboutTwice(call, lines, call.state.mayCountTwice);
}

}  // namespace

extern const Commands documentGoodsAgainCommands = {
    {"AskGoodsAgain", In::Documents, "kind[,kind…]",
     "Asks before a save counts goods that the party's papers of these kinds have already, up to a tenth more or less, or a "
     "stock receipt without a party to the piece. With the document's own kind also before a paper that was typed before: "
     "the same goods and sum on one day, or a supplier's bill with the same number and sum",
     askGoodsAgain},
};
