// Matching, and the statement in the table Verify that leads from our balance over the open items to the bank's.
// Each side's debit and credit are its own: what the bank credits, the books debit.
#include "actions/Command.h"
#include "actions/engines/rows/BulkWrite.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "forms/reconcile/HandMarks.h"
#include "forms/reconcile/Matching.h"
#include "forms/reconcile/ReconcileCall.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <numeric>

namespace {

// In outcome, reconcile fills %1 to %4 in this order, and arg() takes the lowest number that is
// left. A translation that lacks one of them would show the later values in the wrong places.
constexpr Phrase ledgerBalance{u"مانده دفتر:", u"Balance in our books:", u"رصيد الدفتر:"},
    bankBalance{u"مانده بانک:", u"Balance at the bank:", u"رصيد البنك:"}, total{u"جمع:", u"Total:", u"المجموع:"},
    outcome{u"تطبیق‌شده: %1 | باز در دفتر: %2 | باز در بانک: %3 | مانده بانک: %4",
            u"Matched: %1   |   Open in our books: %2   |   Open at the bank: %3   |   Balance at the bank: %4",
            u"المطابق: %1   |   مفتوح في الدفتر: %2   |   مفتوح في البنك: %3   |   رصيد البنك: %4"},
    sharedRows{
        u"%1 ردیف دفتر با ردیفی از بانک تطبیق شد که ردیف دیگری هم آن را گرفته است؛ آن‌ها را بررسی کنید",
        u"Lines of our books matched with a bank line that another line had: %1. Please check them",
        u"أسطر الدفتر التي طابقت سطر بنك مطابقا لسطر آخر: %1. راجعها"},
    unequalMarks{
        u"سطرهای تطبیق‌شده دفتر و بانک %1 اختلاف دارند و مانده بانک درست نیست؛ علامت‌ها را بررسی کنید",
        u"The matched lines of the books and of the bank differ by %1, so the bank's balance is wrong. "
        u"Please check the marks",
        u"الأسطر المطابقة في الدفتر والبنك تختلف بمقدار %1 فرصيد البنك غير صحيح؛ راجع العلامات"},
    noBalance{u"دفتر در این بازه ردیفی ندارد و مانده آن صفر گرفته شد؛ بازه را از تاریخ زودتری آغاز کنید",
              u"The books have no lines here, so their balance was taken as 0: start from an earlier date",
              u"لا توجد أسطر في الدفتر فاعتُبر رصيده صفرا؛ ابدأ من تاريخ أسبق"};

// isAdded decides three things in addSection: the column that is read (Bestankar if true, else
// Bedehkar), the sign of the sum, and whether its total stands in brackets.
struct Section {
    Phrase heading;
    bool ofBank, isAdded;
};
// The order here is the order on the statement. An open credit has lowered our balance but not yet
// the bank's, so it is added back; an open debit is taken off. With 1000 in debit in our books,
// open credits of 200 (ours) and 50 (bank), and open debits of 100 (ours) and 30 (bank), the
// bank's balance is 1000 + 200 + 50 - 100 - 30 = 1120.
constexpr Section sections[] = {
    {{u"اضافه میشود: 1-اقلام باز بستانکار دفتر", u"Add: open credits in our books",
      u"يضاف: البنود الدائنة المفتوحة في الدفتر"},
     false,
     true},
    {{u"اضافه میشود: 1-اقلام باز بستانکار بانک", u"Add: open credits at the bank",
      u"يضاف: البنود الدائنة المفتوحة في البنك"},
     true,
     true},
    {{u"کسر میشود: 1-اقلام باز بدهکار دفتر", u"Less: open debits in our books",
      u"يطرح: البنود المدينة المفتوحة في الدفتر"},
     false,
     false},
    {{u"کسر میشود: 1-اقلام باز بدهکار بانک", u"Less: open debits at the bank",
      u"يطرح: البنود المدينة المفتوحة في البنك"},
     true,
     false},
};

// A row of Verify, all as text. Headings fill Sharh alone, totals use SumPrice, and open items use
// Price. Kind is -1 just for items that are subtracted; the total below them has 1 and shows its
// direction by brackets.
struct Line {
    QString Sharh = {}, SumPrice = {}, Price = {}, Kind = {}, F8 = {};
};

// Brackets stand for a subtracted amount: 500 becomes (500). The amount itself should come without
// a sign.
Line totalLine(const QString& text, const QString& amount, bool isAdded) {
    const QString grouped = FormatThousands(amount);
    return {.Sharh = text, .SumPrice = isAdded ? grouped : u'(' + grouped + u')', .Kind = "1"};
}

// Adds a section of the statement, and returns the amount by which it changes the balance.
Amount addSection(std::vector<Line>& lines, const Section& section, GridTable& rows) {
    const Column amount = Column::byField(rows, section.isAdded ? u"Bestankar" : u"Bedehkar"),
                 note = Column::byField(rows, u"DocNote"), number = Column::byField(rows, u"F8");
    lines.push_back({.Sharh = section.heading});
    Amount sum;
    for (const int row : openRows(rows)) {
        // An open row with nothing in this column belongs to the opposite section of the same
        // side, which lists it.
        if (amount.amount(row).isZero()) continue;
        sum += amount.amount(row);
        lines.push_back({.Sharh = note.text(row),
                         .Price = amount.text(row),
                         .Kind = section.isAdded ? "1" : "-1",
                         .F8 = number.text(row)});
    }
    // The heading stays even without items, but a sum of zero gets no total line.
    if (!sum.isZero()) lines.push_back(totalLine(total, sum.text(), section.isAdded));
    return section.isAdded ? sum : -sum;
}

// Needs the marks to be set already, because the sections take their rows from openRows. p1 names
// the field with the running balance.
std::vector<Line> statementLines(const ReconcileCall& call) {
    const Amount ours = Column::byField(call.ledger, call.p1).amount(call.closingRow());
    const bool isDebit = call.closesInDebit();
    std::vector<Line> lines{totalLine(ledgerBalance, ours.text(), isDebit)};
    // A balance that closes in credit counts as negative: 300 in credit is shown as (300), and the
    // sections are added to -300.
    Amount balance = isDebit ? ours : -ours;
    for (const Section& section : sections)
        balance += addSection(lines, section, section.ofBank ? call.bank : call.ledger);
    // The sections are summed unrounded, and only the final balance is rounded. It is passed as
    // added whatever its sign, so an overdrawn account shows a minus here and not brackets.
    lines.push_back(totalLine(bankBalance, balance.rounded(numberFormat().roundSanad).text(), true));
    return lines;
}

// Verify holds one statement at a time, since the delete has no condition. Delete and inserts
// share a transaction, so the former statement goes only when the new one is complete.
void store(const std::vector<Line>& lines) {
    sqlserver::Transaction whole(DmHesab().connection());
    TZyQuery query = companyQuery();
    query.RunSQL(QStringLiteral("Delete From Verify"));
    for (const Line& line : lines)
        query.RunSQL(sql("Insert Into Verify (Sharh,SumPrice,Price,Kind,F8) Values (%u,%u,%u,%u,%u)", line.Sharh,
                         line.SumPrice, line.Price, line.Kind, line.F8));
    whole.commit();
}

using Amounts = std::vector<Amount>;

// Difference between the amounts of rows that typed marks have matched. Lines that are marked on one side alone had
// their partners in an earlier statement, or in earlier books.
Amount differenceOfMarks(const ReconcileCall& call) {
    // For each mark, the amounts of our rows at index 0 and the bank's at index 1.
    QHash<QString, std::array<Amounts, 2>> marks;
    const auto add = [&](GridTable& rows, GridTable& others, size_t side) {
        const Column mark = marksOf(rows), debit = Column::byField(rows, u"Bedehkar"),
                     credit = Column::byField(rows, u"Bestankar");
        for (const int row : rowsMarkedByHand(call.ledger, rows, others)) {
            if (isMatchedBefore(call, rows, row)) continue;
            const Amount amount = debit.amount(row) - credit.amount(row);
            // The bank's sign is turned, so that one movement has the same amount on both sides:
            // 500 debited in our books is +500, and the bank's credit of 500 is -(0 - 500), also
            // +500.
            marks[mark.text(row)][side].push_back(side == 0 ? amount : -amount);
        }
    };
    add(call.ledger, call.bank, 0);
    add(call.bank, call.ledger, 1);
    Amount difference;
    for (auto& [ours, theirs] : marks) {
        Amounts onlyOurs, onlyTheirs;
        // set_difference needs sorted ranges. It takes equal amounts away pair by pair, so of two
        // rows with 100 against one with 100, one stays.
        std::ranges::sort(ours);
        std::ranges::sort(theirs);
        std::ranges::set_difference(ours, theirs, std::back_inserter(onlyOurs));
        std::ranges::set_difference(theirs, ours, std::back_inserter(onlyTheirs));
        // If a remainder is left on one side alone, it counts as matched earlier and not as a
        // mistake. Ours 100 and 200 against 100 give nothing; against 100 and 150 they give 200 -
        // 150 = 50.
        if (onlyOurs.empty() || onlyTheirs.empty()) continue;
        difference += std::accumulate(onlyOurs.begin(), onlyOurs.end(), Amount()) -
                      std::accumulate(onlyTheirs.begin(), onlyTheirs.end(), Amount());
    }
    return difference;
}

void reconcile(ReconcileCall& call) {
    // Matching comes first: the statement and the counts of open rows below both depend on the
    // marks that it sets.
    const MatchCount count = matchRows(call.ledger, call.bank);
    const std::vector<Line> lines = statementLines(call);
    // The statement is stored before the checks, so the warnings below don't hold it back.
    store(lines);
    call.host.showOutcome(outcome.text()
                              .arg(count.matched)
                              .arg(openRows(call.ledger).size())
                              .arg(openRows(call.bank).size())
                              .arg(QChar(0x200E) + lines.back().SumPrice));  // keeps a minus before its number
    const Amount difference = differenceOfMarks(call);
    // A shared bank row is reported in place of the difference, so the user gets one of these two
    // messages at most.
    if (count.sharing > 0)
        call.window.showProblem(sharedRows.text().arg(count.sharing));
    else if (!difference.isZero())
        ShowAlertErr(unequalMarks.text().arg(FormatThousands(std::max(difference, -difference).text())));
    if (dataRowCount(call.ledger) == 0) ShowAlertErr(noBalance);
}

// Reads four neighbouring items of the parameter: the key at first and the amounts in the three
// after it. The ledger's begin at 0 and the bank's at 4.
struct ComparedSide {
    ComparedSide(GridTable& rows, const Items& fields, int first)
        : key(Column::byField(rows, fields[first])), mark(marksOf(rows)) {
        for (int item = first + 1; item <= first + 3; ++item) amounts.push_back(Column::byField(rows, fields[item]));
    }
    // An amount from a sheet is grouped in thousands, one from the books isn't.
    QStringList amountsOf(int row) const {
        QStringList texts;
        for (const Column& amount : amounts) texts << StripSeparators(amount.text(row));
        return texts;
    }

    Column key, mark;
    std::vector<Column> amounts;
};

// Marks rows of one key, and compares their amounts. If the other side has several rows with the key, the last of them
// decides.
void compareAmounts(ReconcileCall& call) {
    const Items fields = itemsOf(call.p1, u",");
    const ComparedSide ours(call.ledger, fields, 0), theirs(call.bank, fields, 4);
    const BulkWrite writingLedger(call.ledger), writingBank(call.bank);
    // Both sides get the number of the ledger's row, so that partners carry the same mark.
    const auto markOf = [&](int ourRow, int theirRow) {
        return ours.amountsOf(ourRow) == theirs.amountsOf(theirRow) ? QString::number(ourRow) : QStringLiteral("???");
    };
    QHash<QString, int> lastOfOurs, lastOfTheirs;
    // Later rows overwrite earlier ones, hence the last one decides. Data rows begin at 1, so the
    // 0 that value() gives for an unknown key means that there is no partner.
    for (int row = 1; row <= dataRowCount(call.bank); ++row) lastOfTheirs[theirs.key.text(row)] = row;
    for (int row = 1; row <= dataRowCount(call.ledger); ++row) {
        const int partner = lastOfTheirs.value(ours.key.text(row));
        if (partner == 0) continue;
        // Amounts are compared as text, so an empty cell of ours would differ from a 0 in the
        // sheet. It has to be filled before markOf reads it.
        for (const Column& amount : ours.amounts)
            if (amount.text(row).isEmpty()) amount.set(row, QStringLiteral("0"));
        ours.mark.set(row, markOf(row, partner));
        lastOfOurs[ours.key.text(row)] = row;
    }
    for (int row = 1; row <= dataRowCount(call.bank); ++row)
        if (const int partner = lastOfOurs.value(theirs.key.text(row))) theirs.mark.set(row, markOf(partner, row));
}

}  // namespace

extern const Commands reconcileStatementCommands = {
    {"RunVerify", In::Reconcile, "field of the ledger's balance",
     "Numbers the rows that belong together and writes the open ones, with both balances, into Verify", reconcile},
    {"RunVerifyTotal", In::Reconcile, "the ledger's key and three amounts, the bank's key and three amounts",
     "Marks rows of one key with the ledger row's number, or with ??? where their amounts differ", compareAmounts},
};
