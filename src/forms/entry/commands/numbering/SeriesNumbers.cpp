// The next number of a series, such as a cheque book, for the cell that is entered. All start from the last number in
// the books (LastNumber.h) and differ in how the rows of the grid continue it. The number of "F8" stands in "BedF8".
#include "actions/Command.h"
#include "catalog/DocumentKinds.h"
#include "forms/entry/commands/numbering/LastNumber.h"
#include "toolkit/values/Texts.h"

#include <QSet>

namespace {

const QString one = QStringLiteral("1"), zero = QStringLiteral("0");

QString numberOfRow(const EntryCall& call, int row) {
    return call.grid().GetByName("Bed" + call.p1.trimmed(), row);
}

bool continuesAccount(const EntryCall& call, const UsedNumber& used) {
    const auto accountOf = [&](int row) { return call.grid().GetByName(used.accountName, row); };
    return call.row() > 1 && accountOf(call.row() - 1) == accountOf(call.row());
}

// Empty in the first row, and below a row of another account.
QString numberAbove(const EntryCall& call, const UsedNumber& used) {
    return continuesAccount(call, used) ? numberOfRow(call, call.row() - 1) : QString();
}

bool startsSeries(const QString& cell) {
    return CleanTextToReal(cell) == 0 || CleanTextToReal(cell) == 1;
}

// The current row's cell in the marked column of either side.
QString typedNumber(const EntryCall& call, const std::vector<int>& marked) {
    QString typed;
    for (const int index : marked)
        if (const QString field = call.grid().column(index).FieldName.trimmed();
            field == "Bed" + call.p1.trimmed() || field == "Bes" + call.p1.trimmed())
            typed = call.grid().cell(index, call.row());
    return typed;
}

struct ProposalRule {
    QStringView marker;
    bool firstRowFollowsBooks = false;  // false: only if the first row's cell repeats the books' last number
};

void proposeNumber(EntryCall& call, const ProposalRule& rule) {
    const std::vector<int> marked = columnsEnteredWith(call.grid(), rule.marker);
    if (const QString typed = typedNumber(call, marked); !typed.isEmpty() && typed != zero) {
        if (CleanTextToReal(typed) != 0) call.result = typed;
        return;
    }
    const UsedNumber used = lastUsedNumber(call, {});
    call.result = used.number;
    if (marked.empty()) return;
    if (call.row() > 1) {
        if (const QString above = numberAbove(call, used); !above.isEmpty()) call.result = numberAfter(above);
        return;
    }
    const QString cell = call.grid().cell(marked.front(), 1);
    const bool isUsed = rule.firstRowFollowsBooks ? cell <= used.number : cell == used.number;
    call.result = startsSeries(cell) && used.number == zero ? one : isUsed ? numberAfter(used.number) : cell;
}

void proposeFromRows(EntryCall& call) {
    const std::vector<int> marked = columnsEnteredWith(call.grid(), u"AutoNumber");
    const UsedNumber used = lastUsedNumber(call, {});
    call.result = used.number;
    if (marked.empty()) return;
    const QString cell = call.grid().cell(marked.back(), call.row()), above = numberAbove(call, used);
    call.result = !above.isEmpty() ? numberAfter(above) : startsSeries(cell) ? one : cell;
}

void repeatLastNumber(EntryCall& call) {
    GridTable& grid = call.grid();
    const std::vector<int> marked = columnsEnteredWith(grid, u"AutoNumber");
    const UsedNumber used = lastUsedNumber(call, {});
    if (!marked.empty() && call.row() == 1) {
        const QString cell = grid.cell(marked.front(), 1);
        call.result = startsSeries(cell) ? one : cell;
        return;
    }
    const QString above = marked.empty() ? QString() : numberAbove(call, used);
    call.result = above.isEmpty() ? used.number : numberText(CleanTextToReal(above));
    if (call.result == zero) call.result = one;
    if (TZyColumn* column = call.entry.eventColumn() ? call.entry.eventColumn() : grid.ColumnByCol(grid.currentCol()))
        column->setValue(call.result);
}

QString nextOfAccount(const EntryCall& call, const UsedNumber& used) {
    return numberAfter(continuesAccount(call, used) ? numberOfRow(call, call.row() - 1) : used.number);
}

QSet<QString> postedCheques(const EntryCall& call, const UsedNumber& used) {
    QSet<QString> numbers;
    if (used.kind.isEmpty()) return numbers;
    const QString statement = sql("Select F8 From Documents Where (%c) And SubjectCode=%s", used.kind, used.account);
    for (const QString& number : call.source().ExecSQL(statement, QStringLiteral("F8"))) numbers << number.trimmed();
    return numbers;
}

void proposeFreeCheque(EntryCall& call) {
    const UsedNumber used = lastUsedNumber(call, {});
    if (const QString typed = numberOfRow(call, call.row()); !typed.isEmpty()) {
        const qint64 whole = CleanTextToInt64(typed);
        call.result = whole != 0 ? QString::number(whole) : numberText(CleanTextToReal(typed));
        return;
    }
    const QSet<QString> posted = postedCheques(call, used);
    call.result = nextOfAccount(call, used);
    for (qsizetype tries = posted.size(); tries > 0 && posted.contains(call.result); --tries)
        call.result = numberAfter(call.result);
}

void proposeIssuedCheque(EntryCall& call) {
    const UsedNumber used = lastUsedNumber(call, {.SType = issuedChequeGroup});
    QString typed = call.field(QString("Bed" + call.p1.trimmed()));
    if (typed.isEmpty()) typed = numberOfRow(call, call.row());
    call.result = typed.isEmpty() ? nextOfAccount(call, used) : typed;
}

bool isOfSeries(const EntryCall& call, const UsedNumber& used, int row) {
    const auto holds = [&](const QString& field, const QString& value) {
        return call.grid().GetByField(field, row).trimmed() == value;
    };
    return call.p2.trimmed().isEmpty() || (holds(used.accountName, used.account) &&
                                           (used.detailName.isEmpty() || holds(used.detailName, used.detail)));
}

struct RunningRule {
    QStringView marker;
    bool ofOwnAType = false;
};

void proposeRunningNumber(EntryCall& call, const RunningRule& rule) {
    const GridTable& grid = call.grid();
    const UsedNumber used =
        lastUsedNumber(call, {.ofAllYears = true, .ofOwnAType = rule.ofOwnAType, .usesPostingAccount = false});
    QString last = call.result = used.number;
    for (const int index : columnsEnteredWith(grid, rule.marker)) {
        if (call.row() > 1) last = grid.cell(index, call.row() - 1);
        for (int row = 1; call.row() == 1 && row < grid.rowCount(); ++row)
            if (isOfSeries(call, used, row)) last = largerNumber(last, grid.cell(index, row));
        const QString cell = grid.cell(index, call.row());
        call.result = CleanTextToReal(cell) == 0 ? numberAfter(last) : cell;
    }
}

QString lastOfGroup(const EntryCall& call, const QString& group) {
    const QString kind = sql("SType=%n", call.form.SType);
    if (call.p2.trimmed().isEmpty()) return largestInBooks(call, call.p1, kind);
    if (group.isEmpty()) return zero;
    TZyQuery lines = call.source();
    lines.ExecSQL(
        sql("Select Top 1 %c From Documents Where %c And %c=%s Order By DocCode Desc", call.p1, kind, call.p2, group));
    return lines.text(0).trimmed().isEmpty() ? zero : lines.text(0).trimmed();
}

void proposeInGroup(EntryCall& call) {
    const GridTable& grid = call.grid();
    const bool hasGroups = !call.p2.trimmed().isEmpty();
    const QString group = hasGroups ? call.value(call.p3).trimmed() : QString();
    QString last = call.result = lastOfGroup(call, group);
    for (int index = 1; index < grid.columnCount(); ++index) {
        if (grid.column(index).OnEnter.EventName.trimmed() != u"AutoNumber") continue;
        for (const int row : grid.dataRows())
            if (!hasGroups || grid.GetByField(call.p3.trimmed(), row).trimmed() == group)
                last = largerNumber(last, grid.cell(index, row));
        const QString cell = grid.cell(index, call.row());
        call.result = cell.trimmed().isEmpty() ? numberAfter(last) : cell;
    }
}

constexpr const char* series =
    "number column; [account column[@detail column]]; account[-second account or *linking column][@detail]";

}  // namespace

extern const Commands entrySeriesNumberCommands = {
    {"AutoNumber", In::Entry, series, "A typed number stays; a row counts on from the one above, of the same account",
     with(proposeNumber, {.marker = u"AutoNumber"})},
    {"AutoNumber", In::Picture | In::Entry2, series,
     "A row counts on from the one above, of the same account; else an empty cell starts with 1", proposeFromRows},
    {"AutoNumber", In::TabbedEntry, "number column; [group column]; group",
     "One above the largest number of the group in the books and the grid", proposeInGroup},
    {"AutoNumber1", In::Entry, series,
     "A typed number stays; a row counts on from the one above, of the same account, and the first one from the "
     "books",
     with(proposeNumber, {.marker = u"AutoNumber1", .firstRowFollowsBooks = true})},
    {"LastNumber", In::Entry, series, "Writes the last number itself into the cell", repeatLastNumber},
    {"AutoNumberP", In::PlainEntries, series, "The next cheque of the account that isn't posted yet",
     proposeFreeCheque},
    {"AutoNumberPT", In::PlainEntries, series, "The next cheque; without an account, of the documents of SType 5",
     proposeIssuedCheque},
    {"Auto1Number", In::PlainEntries, series, "The next number of the SType over all years, row after row",
     with(proposeRunningNumber, {.marker = u"Auto1Number"})},
    {"Auto2Number", In::Entry, series, "The next number of the SType and AType over all years, row after row",
     with(proposeRunningNumber, {.marker = u"Auto2Number", .ofOwnAType = true})},
};
