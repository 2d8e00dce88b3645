// Openings that are typed weeks after the first day, and say what there is by then: all that has moved since would
// count twice.
#include "actions/Command.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/rows/CurrentRow.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/saving/Holdings.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/Texts.h"

#include <set>

namespace {

constexpr Phrase goodsMoved{
    u"این کالاها از روز اول جابه‌جا شده‌اند:\n%1\nآیا آن‌ها را پس از آن شمرده‌اید؟ با «بلی» موجودی روز اول از روی آن به دست "
    u"می‌آید.",
    u"These goods have moved since the first day:\n%1\nDid you count them after that? With Yes the stock of the first day is "
    u"worked out.",
    u"تحركت هذه الأصناف منذ اليوم الأول:\n%1\nهل عددتها بعد ذلك؟ مع «نعم» يحسب منها رصيد اليوم الأول."},
    balancesMoved{
        u"این حساب‌ها از روز اول گردش داشته‌اند:\n%1\nآیا مانده‌های کنونی را نوشته‌اید؟ با «بلی» مانده‌های روز اول از روی آن به "
        u"دست می‌آید.",
        u"These accounts have moved since the first day:\n%1\nDid you type what they stand at now? With Yes the balances of "
        u"the first day are worked out.",
        u"تحركت هذه الحسابات منذ اليوم الأول:\n%1\nهل كتبت أرصدتها الحالية؟ مع «نعم» تحسب منها أرصدة اليوم الأول."},
    cameSince{u"روز اول نبود و در اول دوره ردیفی ندارد: %1",
              u"Wasn't there on the first day, so the openings don't have it: %1",
              u"لم يكن موجودا في اليوم الأول فلا سطر له في أول المدة: %1"},
    fewerThanCame{
        u"از آنچه امسال آمده کمتر شمرده‌اید: %1. کمبود را در «انبارگردانی» وارد کنید.",
        u"You counted fewer than have come this year: %1. Enter in \"Count of the stock\" what is missing.",
        u"عددت أقل مما وصل هذا العام: %1. أدخل الناقص في «جرد المخزون»."};

const QString cash = QStringLiteral("~");  // the kind of tills and banks

// The rows that say what there is of an item in a store, or of an account.
struct Opening {
    QString code, place;
    std::vector<int> rows = {};
    Amount sum = {}, moved = {};  // moved: since the first day
    QString kind = {};            // openings of a kind were counted on the same day
};
using Openings = std::vector<Opening>;

// Rows whose question was answered, by id, with the figures that the answer left. A refused save comes again, and asks
// only about rows that were typed anew since.
struct AnsweredOpenings {
    QHash<int, QString> figures;
};

struct WorkedOut {
    std::set<int> rows = {};  // changed rows
    QStringList fewer = {};   // goods with how many are missing
};

Openings newOpenings(const Call& call, const Holdings& rows) {
    const StoredHoldings stored(call, rows, call.p2);
    Openings openings;
    QHash<QString, size_t> known;
    for (const int row : call.grid().dataRows()) {
        const QString place = rows.place(row);
        if (rows.code(row).isEmpty() || !rows.hasFigure(row) || stored.hasPlace(place)) continue;
        if (!known.contains(place)) {
            known[place] = openings.size();
            openings.push_back({rows.code(row), place});
        }
        Opening& opening = openings[known[place]];
        opening.rows.push_back(row);
        opening.sum += rows.amount(row);
    }
    return openings;
}

QString codesOf(const Openings& openings) {
    QStringList codes;
    for (const Opening& each : openings) codes << each.code;
    return quotedList(codes);
}

void readMoves(Openings& openings, const Holdings& rows) {
    if (openings.empty()) return;
    const Moves moved = rows.movedSince(codesOf(openings));
    for (Opening& each : openings) each.moved = moved.value(each.place);
    std::erase_if(openings, [](const Opening& each) { return each.moved.isZero(); });
}

// Tills and banks are counted together, customers and suppliers apart. What stands directly below a main group, such as
// capital or VAT, nobody counts.
void readKinds(Openings& openings) {
    if (openings.empty()) return;
    QHash<QString, QString> kinds;
    TZyQuery accounts = companyRecords(
        sql("Select SubjectCode,Case When %c Then %s Else ParentCode End From Subject Where SubjectCode In (%c) And "
            "ParentCode In (Select p.SubjectCode From Subject p Where p.ParentCode>'0')",
            cashBoxesAndBanks(), cash, codesOf(openings)));
    for (; !accounts.atEnd(); accounts.next()) kinds[accounts.text(0).trimmed()] = accounts.text(1).trimmed();
    for (Opening& each : openings) each.kind = kinds.value(each.code);
    std::erase_if(openings, [](const Opening& each) { return each.kind.isEmpty(); });
    std::ranges::stable_sort(openings, {}, &Opening::kind);
}

// Each row gives what has come since as far as it reaches, and the first one gets what has gone. No stock begins below
// zero.
void workOutFirstDay(const Opening& opening, const Holdings& rows, WorkedOut& workedOut) {
    Amount left = opening.moved;
    const auto take = [&](int row, const Amount& amount) {
        if (amount.isZero()) return;
        rows.setAmount(row, rows.amount(row) - amount);
        workedOut.rows.insert(row);
        left -= amount;
    };
    for (const int row : opening.rows)
        take(row, std::clamp(rows.amount(row), std::min(left, Amount()), std::max(left, Amount())));
    if (left > Amount() && !rows.has(Holdings::Credit))
        workedOut.fewer << rows.name(opening.rows.front()) + u' ' + FormatThousands(left.text());
    else
        take(opening.rows.front(), left);
}

// Behind a changed cell the rest of its row follows, as if somebody had typed there.
void runExitScripts(const Call& call, const QString& field, const std::set<int>& changed) {
    GridTable& grid = call.grid();
    TZyColumn* column = field.isEmpty() ? nullptr : grid.ColumnByField(field);
    if (!column || !column->OnExitColumn) return;
    const int col = grid.currentCol(), current = grid.currentRow();
    for (const int row : changed) {
        grid.placeCursor(column->RealCol(), row);
        runExitScript(grid, *column);
    }
    grid.placeCursor(col, current);
}

// Goods with 0 would hold up the save, one by one. Lists of a former program are full of them.
void dropEmptied(const Call& call, const Holdings& rows) {
    GridTable& grid = call.grid();
    const int col = grid.currentCol(), current = grid.currentRow();
    QStringList names;
    std::set<int> emptied;
    for (const int row : grid.dataRows())
        if (rows.hasFigure(row) && rows.amount(row).isZero()) emptied.insert(row), names << rows.name(row);
    if (emptied.empty()) return;
    const auto above = std::distance(emptied.begin(), emptied.lower_bound(current));
    keepRows(grid, [&](int row) { return !emptied.contains(row); });
    grid.placeCursor(col, std::min(current - int(above), grid.rowCount() - 1));
    grid.CalCulateFooter();
    names.removeDuplicates();
    for (const int row : grid.dataRows()) names.removeAll(rows.name(row));  // some lay on another shelf
    if (!names.isEmpty()) ShowAlert(cameSince.text().arg(names.join(QStringLiteral(", "))));
    const bool isNewPaper = call.form.MasterColumn.LocateField(u"FactorId") &&
                            CleanTextToInt64(call.form.MasterColumn.ItemByField(u"FactorId")) == 0;
    if (!isNewPaper || grid.rowCount() > 2 || !rows.code(1).isEmpty()) return;
    grid.Modify = false;  // no change is left
    call.stop();
}

// Nobody misses half of his goods, or of his till, within weeks: so little must be what the first day had, unless
// others of the list tell otherwise.
bool isOfToday(const Holdings& rows, std::span<const Opening> ofKind) {
    const bool liesThere = !rows.has(Holdings::Credit) || ofKind.front().kind == cash;
    const auto mayBe = [&](const Opening& each) { return !liesThere || each.sum + each.sum > each.moved; };
    if (std::ranges::none_of(ofKind, mayBe)) return false;
    QStringList lines;
    for (const Opening& each : ofKind)
        lines << rows.name(each.rows.front()) + u' ' + FormatThousands(each.moved.text());
    return confirm((rows.has(Holdings::Credit) ? balancesMoved : goodsMoved).text().arg(shownLines(lines)));
}

// Each kind was counted on a day of its own: the till today, and who owes what may stand in last year's notebook.
void askWhetherOfToday(Call& call) {
    const Holdings rows(call, call.p1);
    QHash<int, QString>& answered = call.form.own<AnsweredOpenings>().figures;
    const auto isAnswered = [&](int row) { return answered.value(call.grid().rowId(row)) == rows.figure(row); };
    Openings openings = newOpenings(call, rows);
    std::erase_if(openings, [&](const Opening& each) { return std::ranges::any_of(each.rows, isAnswered); });
    readMoves(openings, rows);
    if (rows.has(Holdings::Credit)) readKinds(openings);

    WorkedOut workedOut;
    for (auto first = openings.begin(); first != openings.end();) {
        const auto end =
            std::find_if(first, openings.end(), [&](const Opening& each) { return each.kind != first->kind; });
        const std::span ofKind(first, end);
        const bool isToday = isOfToday(rows, ofKind);
        for (const Opening& each : ofKind) {
            if (isToday) workOutFirstDay(each, rows, workedOut);
            for (const int row : each.rows)
                if (!isToday || workedOut.rows.contains(row)) answered[call.grid().rowId(row)] = rows.figure(row);
        }
        first = end;
    }
    if (!workedOut.rows.empty()) {
        call.grid().Modify = true;
        runExitScripts(call, call.p3, workedOut.rows);
    } else if (rows.has(Holdings::Credit)) {
        return;
    }
    dropEmptied(call, rows);
    if (!workedOut.fewer.isEmpty()) ShowAlert(fewerThanCame.text().arg(workedOut.fewer.join(QStringLiteral(", "))));
}

}  // namespace

extern const Commands openingsOfTodayCommands = {
    {"AskWhetherOfToday", In::Documents | In::Entry,
     "code column-store column-quantity column-credit column-view of what has moved since the first day; condition of the "
     "stored openings[; column whose exit script follows]",
     "Asks, once for each kind, whether new openings say what there is now, and works out from that what the first day "
     "had",
     askWhetherOfToday},
};
