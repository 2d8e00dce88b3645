// Goods that the party's papers have already: a storekeeper's paper and the invoice, or a bill that two people have
// typed.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/saving/Holdings.h"
#include "catalog/BookLanguage.h"
#include "catalog/OwnQueries.h"
#include "forms/document/commands/again/BillNumber.h"
#include "forms/document/commands/again/CountsTwice.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// Number of papers that are searched for each kind, so that nobody waits long for a frequent customer.
constexpr int newest = 100;

struct Goods {
    QStringList codes = {};              // item codes in row order, each once; empty if read from the books
    QHash<QString, QString> names = {};  // names by item code; only of the document in the window
    QHash<QString, Amount> counts = {};
    Amount sum = {};
};

struct Paper {
    qint64 id = 0;
    int kind = 0;
    QString day = {}, number = {}, kindText = {};
    BillNumber bill = {};  // number of the supplier's bill, from the note
    Goods goods = {};

    QString name() const { return kindWord(kind, kindText) + u' ' + number; }
    bool isLaterThan(const Paper& other) const { return std::tie(day, id) > std::tie(other.day, other.id); }
};

Goods goodsOnShow(const DocumentCall& call) {
    const Column code = Column::byField(call.grid(), u"MaterialCode"), count = Column::byField(call.grid(), u"FCount"),
                 price = Column::byField(call.grid(), u"Price"), name = Column::byField(call.grid(), u"MaterialName");
    Goods goods;
    for (const int row : call.grid().dataRows()) {
        if (code.text(row).isEmpty()) continue;
        if (!goods.counts.contains(code.text(row))) goods.codes << code.text(row);
        goods.names[code.text(row)] = name.text(row);
        goods.counts[code.text(row)] += count.amount(row);
        goods.sum += price.amount(row);
    }
    return goods;
}

// The party's latest papers of these kinds, newest first, with the document itself if it was stored for this party.
// Each has its quantities of the goods on show, but not of goods with serial numbers: these tell where each piece is.
std::vector<Paper> papersOfParty(const DocumentCall& call, const QStringList& kinds, const QStringList& codes) {
    const QString ofParty =
        sql("SubjectCode=%s And SanadYear=%n And SType=1", call.header(u"SubjectCode"), session().ActiveYear);
    QString ids = sql("Select FactorId From Factor Where %c And FactorId=%n", ofParty, call.header(u"FactorId"));
    for (const QString& kind : kinds)
        ids +=
            sql(" Union Select FactorId From (Select Top %n FactorId From Factor Where %c And AType=%n "
                "Order By FactorDate Desc,FactorId Desc) k%n",
                newest, ofParty, kind, kind);
    TZyQuery rows = companyRecords(
        sql("Select f.FactorId,f.AType,f.FactorDate,f.FactorNum,f.ATypeText,f.FactorNote,f.SumFactor,r.MaterialCode,"
            "r.FCount From Factor f Left Join FactorRow r On r.FactorId=f.FactorId And r.MaterialCode In (%c) And "
            "r.MaterialCode Not In (Select s.MaterialCode From Serial s Where s.MaterialCode In (%c)) "
            "Where f.FactorId In (%c) Order By f.FactorDate Desc,f.FactorId Desc",
            quotedList(codes), quotedList(codes), ids));
    std::vector<Paper> papers;
    for (; !rows.atEnd(); rows.next()) {
        const qint64 id = rows.text(0).toLongLong();
        if (papers.empty() || papers.back().id != id)
            papers.push_back({id,
                              rows.integer(u"AType"),
                              rows.text(2),
                              rows.text(3),
                              rows.text(4),
                              BillNumber(rows.text(5)),
                              {.sum = amountOrZero(rows.text(6))}});
        if (!rows.isNull(u"MaterialCode"))
            papers.back().goods.counts[rows.text(7).trimmed()] += amountOrZero(rows.text(8));
    }
    return papers;
}

// Quantities may differ by a tenth, since a bill may leave out crates or damaged goods that a stock receipt has
// weighed.
bool isAboutAsMuch(Amount count, Amount inPaper) {
    const Amount difference = std::max(count, inPaper) - std::min(count, inPaper);
    return !count.isZero() && difference <= inPaper / Amount(10);
}

// Finds a bill that may have been typed before: with the same bill number and sum, or, unless the numbers differ, with
// the same sum and the same goods, at least two, on the same day. The number proves nothing if several bills have it,
// as that of a contract. Equal goods prove nothing if the party got them twice on some day.
QStringList billedBefore(const DocumentCall& call, const Paper& shown, const std::vector<Paper>& papers) {
    const Paper *ofDay = nullptr, *ofNumber = nullptr;
    QHash<QString, int> days;
    int numbered = 0;
    for (const Paper& paper : papers) {
        if (paper.kind != shown.kind) continue;
        const bool isNumbered = shown.bill.isSameAs(paper.bill);
        numbered += isNumbered;
        if (paper.goods.sum != shown.goods.sum || paper.id == call.state.begunFrom) continue;
        if (isNumbered) ofNumber = &paper;
        if (shown.goods.counts.size() < 2 || paper.goods.counts != shown.goods.counts) continue;
        ++days[paper.day];
        if (paper.day == shown.day && (shown.bill.isEmpty() || paper.bill.isEmpty() || isNumbered)) ofDay = &paper;
    }
    if (numbered != 1 || !shown.bill.namesOneBill()) ofNumber = nullptr;
    if (std::ranges::any_of(days, [](int papersOfDay) { return papersOfDay > 1; })) ofDay = nullptr;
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
        const bool isOld = m_papers->size() >= newest && m_papers->back().isLaterThan(moved);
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

// For a stored document, the user is only asked about what it didn't have in common with other papers before.
void askGoodsAgain(DocumentCall& call) {
    const Goods goods = goodsOnShow(call);
    if (goods.codes.isEmpty() || call.header(u"SubjectCode").isEmpty() || isOfWalkIn(call)) return;
    std::vector<Paper> papers = papersOfParty(call, call.p1.split(u','), goods.codes);
    const auto own = std::ranges::find(papers, CleanTextToInt64(call.header(u"FactorId")), &Paper::id);
    Paper stored{};
    if (own != papers.end()) {
        stored = *own;
        papers.erase(own);
    }
    const Paper shown{.kind = call.form.AType,
                      .day = call.header(u"FactorDate"),
                      .bill = BillNumber(call.header(u"FactorNote")),
                      .goods = goods};
    QStringList lines = billedBefore(call, shown, papers);
    for (const QString& line : billedBefore(call, stored, papers)) lines.removeAll(line);
    askAboutTwice(call, lines + movedBefore(call, goods, papers, stored.goods));
}

}  // namespace

extern const Commands documentGoodsAgainCommands = {
    {"AskGoodsAgain", In::Documents, "kind[,kind…]",
     "Asks before a save counts goods that the party's papers of these kinds have already, up to a tenth more or less. With "
     "the document's own kind also before a bill that was typed before: the same goods and sum on one day, or the same "
     "number and sum",
     askGoodsAgain},
};
