// Goods that the party's papers have already: a storekeeper's paper and the invoice, or a bill that two people have
// typed.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/saving/Holdings.h"
#include "catalog/BookLanguage.h"
#include "catalog/OwnQueries.h"
#include "forms/document/commands/again/CountsTwice.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

// Number of papers that are searched for each kind, so that nobody waits long for a frequent customer.
constexpr int newest = 100;

struct Goods {
    QStringList codes = {};              // item codes in the order of the rows
    QHash<QString, QString> names = {};  // names by item code
    QHash<QString, Amount> counts = {};
    Amount sum = {};
};

struct Paper {
    qint64 id;
    int kind;
    QString day, number, kindText, note;
    Goods goods;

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

// The party's papers of these kinds, newest first, with their quantities of the goods on show. The stored state of the
// document itself is among them. Pieces with serial numbers are left out, since their numbers tell where they are.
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
                              rows.text(5),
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

// "bill 4711" and "4711" name the same bill; "urgent" names none.
QString billNumber(const QString& note) {
    QString number;
    for (const QChar letter : note)
        if (letter.isDigit())
            number += QChar(u'0' + letter.digitValue());
        else if (!number.isEmpty() && !number.endsWith(u' '))
            number += u' ';
    return number.trimmed();
}

// Numbers below 100 in a note mostly count sacks or shifts, unless two digits end the note: "bill 88".
bool namesOneBill(const QString& note) {
    static const QRegularExpression number(QStringLiteral(R"(\d{3}|\d{2}\s*$)"),
                                           QRegularExpression::UseUnicodePropertiesOption);
    return note.contains(number);
}

// Finds a bill that may have been typed before: the same goods and sum on the same day, or the same bill number and sum
// on any day. A number that several bills have is that of a contract. A party that got the same goods twice on some day
// gets them regularly.
QStringList billedBefore(const DocumentCall& call, const Goods& goods, const std::vector<Paper>& papers) {
    const QString day = call.header(u"FactorDate"), number = billNumber(call.header(u"FactorNote"));
    const Paper *ofDay = nullptr, *ofNumber = nullptr;
    QHash<QString, int> days;
    int numbered = 0;
    for (const Paper& paper : papers) {
        if (paper.kind != call.form.AType) continue;
        const QString itsNumber = billNumber(paper.note);
        const bool isNumbered = !number.isEmpty() && itsNumber == number;
        numbered += isNumbered;
        if (paper.goods.sum != goods.sum || paper.id == call.state.begunFrom) continue;
        if (isNumbered) ofNumber = &paper;
        if (goods.codes.size() < 2 || paper.goods.counts != goods.counts) continue;
        ++days[paper.day];
        if (paper.day == day && (number.isEmpty() || itsNumber.isEmpty() || isNumbered)) ofDay = &paper;
    }
    if (numbered != 1 || !namesOneBill(call.header(u"FactorNote"))) ofNumber = nullptr;
    if (std::ranges::any_of(days, [](int papersOfDay) { return papersOfDay > 1; })) ofDay = nullptr;
    const Paper* found = ofNumber ? ofNumber : ofDay;
    if (!found || goods.sum.isZero()) return {};
    return {standsIn(call.header(u"SubjectName"), goods.sum, found->name())};
}

// Finds papers of other kinds that have moved the same goods. A later paper of the document's own kind settles such a
// paper, so only the newest can still wait for its invoice.
QStringList movedBefore(const DocumentCall& call, const Goods& goods, const std::vector<Paper>& papers,
                        const Goods& stored) {
    const QString kind = QString::number(call.form.AType);
    std::optional<std::vector<Paper>> ofKind;
    QStringList lines;
    for (const QString& code : goods.codes) {
        const Amount count = goods.counts[code];
        const auto found = std::ranges::find_if(papers, [&](const Paper& paper) {
            const Amount inPaper = paper.goods.counts.value(code);
            const bool wasAsked = isAboutAsMuch(stored.counts.value(code), inPaper);
            return paper.kind != call.form.AType && isAboutAsMuch(count, inPaper) && !wasAsked;
        });
        if (found == papers.end()) continue;
        if (!ofKind) ofKind = papersOfParty(call, {kind}, goods.codes);
        const bool isSettled = std::ranges::any_of(*ofKind, [&](const Paper& paper) {
            return paper.id != call.header(u"FactorId").toLongLong() && paper.isLaterThan(*found) &&
                   isAboutAsMuch(paper.goods.counts.value(code), found->goods.counts.value(code));
        });
        const bool isOld = ofKind->size() >= newest && ofKind->back().isLaterThan(*found);
        if (!isSettled && !isOld) lines << standsIn(goods.names[code], found->goods.counts.value(code), found->name());
    }
    return lines;
}

// A stored document is asked about only where its new quantities or party fit another paper.
void askGoodsAgain(DocumentCall& call) {
    const Goods goods = goodsOnShow(call);
    if (goods.codes.isEmpty() || call.header(u"SubjectCode").isEmpty() || isOfWalkIn(call)) return;
    std::vector<Paper> papers = papersOfParty(call, call.p1.split(u','), goods.codes);
    const auto own = std::ranges::find(papers, CleanTextToInt64(call.header(u"FactorId")), &Paper::id);
    const bool isStored = own != papers.end();
    Goods stored;
    if (isStored) {
        stored = own->goods;
        papers.erase(own);
    }
    askAboutTwice(call, (isStored ? QStringList() : billedBefore(call, goods, papers)) +
                            movedBefore(call, goods, papers, stored));
}

}  // namespace

extern const Commands documentGoodsAgainCommands = {
    {"AskGoodsAgain", In::Documents, "kind[,kind…]",
     "Asks before a save counts goods that the party's papers of these kinds have already, up to a tenth more or less. With "
     "the document's own kind also before a bill that was typed before: the same goods and sum on one day, or the same "
     "number and sum",
     askGoodsAgain},
};
