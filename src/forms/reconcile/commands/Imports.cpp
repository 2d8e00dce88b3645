// The bank's statement from a file of fixed-width lines or from a spreadsheet. The rows on show are replaced only when
// the file has been read; the ledger's marks go with them.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/loading/ChooseSheet.h"
#include "actions/engines/loading/SheetToGrid.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/KeepRows.h"
#include "dialogs/FileChooser.h"
#include "forms/reconcile/BankSides.h"
#include "forms/reconcile/Matching.h"
#include "forms/reconcile/Movements.h"
#include "forms/reconcile/ReconcileCall.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "sheets/GridImport.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/ListProposal.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QFileInfo>
#include <QScopedValueRollback>

#include <numeric>

namespace {

// The most columns read from a sheet. Lists by sheet column have one element more, since they
// count from 1 and leave element 0 unused.
constexpr int sheetColumns = 10;
const QString unnamed = QStringLiteral("…");  // title of columns that are read for the sake of others
constexpr Phrase chooseStatement{u"انتخاب صورت‌حساب بانک", u"Choose the bank's statement",
                                 u"اختيار كشف البنك"},
    unreadable{u"این فایل خوانده نمی‌شود: \u2066%1\u2069", u"This file can't be read: %1",
               u"تعذرت قراءة هذا الملف: \u2066%1\u2069"},
    leftOut{u"%1 سطر خوانده نشد، چون گردش نیست: %2", u"Rows left out, since they are no movements (%1): %2",
            u"أسطر لم تُقرأ لأنها ليست حركات (%1): %2"},
    noMovements{
        u"در این برگه گردشی پیدا نشد: هیچ سطری تاریخ و مبلغ ندارد. ستون‌ها را به این ترتیب بگذارید، یا در سطر اول همین نام‌ها را بنویسید: %1",
        u"The sheet has no movements: no row has both a day and an amount. Put its columns into this order, or give them "
        u"these names in its first row: %1",
        u"لا توجد حركات في الورقة: لا سطر فيه تاريخ ومبلغ. رتّب أعمدتها هكذا، أو سمّها كذلك في سطرها الأول: %1"};

// A bank column holds amounts if it is numeric and either the ledger's field of the same name is
// one of those compared, or it is one of the two fixed sides. A field that the ledger lacks has a
// negative index and isn't looked up.
bool holdsAmounts(const ReconcileCall& call, const TZyColumn& column) {
    const int partner = call.ledger.fieldIndex(column.FieldName);
    const bool isCompared = partner >= 0 && call.ledger.column(partner).Mahiat == maVerify;
    return column.isNumber() &&
           (isCompared || sameName(column.FieldName, u"Bedehkar") || sameName(column.FieldName, u"Bestankar"));
}

// Drops the minus of a column in which no amount is above 0: a bank may write all withdrawals so, while the books have
// no sign. A single amount below 0 among others is money that came back, and stays.
void dropCommonSigns(const ReconcileCall& call, int rows) {
    for (int index = 1; index < call.bank.columnCount(); ++index) {
        if (!holdsAmounts(call, call.bank.column(index))) continue;
        const Column amount = Column::byField(call.bank, call.bank.column(index).FieldName);
        // Zeros don't spoil the rule: -500, 0, -20 becomes 500, 0, 20, while -500, 30 stays as it
        // is.
        bool isCommon = true;
        for (int row = 1; row <= rows && isCommon; ++row) isCommon = amount.amount(row) <= Amount();
        for (int row = 1; row <= rows && isCommon; ++row) amount.set(row, amount.text(row).remove(u'-'));
    }
}

// Shared by both kinds of import. Everything that can fail or be cancelled in reading the file
// belongs before this call, since the old rows are gone after it. fill gets the rows from 1 up, in
// order, and importStatement relies on that.
void replaceBankRows(ReconcileCall& call, int count, const std::function<void(int row)>& fill) {
    // The ledger's marks point to bank rows that are about to go, and so do the note and the
    // outcome on show.
    forgetMarks(call.ledger);
    call.host.forgetLeftOut();
    call.host.showOutcome({});
    emptyGrid(call.bank);
    const BulkWrite writing(call.bank);
    // Row 0 holds the titles, and one empty row stays if there is nothing to fill: 3 rows make 4,
    // 0 rows make 2.
    call.bank.setRowCount(std::max(count, 1) + 1);
    for (int row = 1; row <= count; ++row) fill(row);
    // Whether a minus is common can only be told once all rows are in, and the totals must come
    // after it.
    dropCommonSigns(call, count);
    call.bank.updateTotals();
    // Makes the window ask before it closes, since the statement isn't stored.
    call.bank.Modify = true;
}

// The visible, required columns say where they stand in a line: PrintWidth from 1, and MaxLength.
std::vector<const TZyColumn*> columnsOfLine(const GridTable& bank) {
    // The pointers lead into the bank's own columns and hold only as long as no column is added or
    // removed.
    std::vector<const TZyColumn*> columns;
    for (int index = 1; index < bank.columnCount(); ++index)
        if (const TZyColumn& column = bank.column(index); column.Visible() && !column.IsNull)
            columns.push_back(&column);
    return columns;
}

void readLine(GridTable& bank, int row, const QString& line, const std::vector<const TZyColumn*>& columns) {
    // Set before the line is read, so that a column of the line can overwrite them and a side that
    // the line lacks still holds a number.
    for (const char16_t* field : {u"Err", u"Bedehkar", u"Bestankar"}) bank.SetByField(field, row, "0");
    bool hasError = false;
    for (const TZyColumn* column : columns) {
        // PrintWidth 11 and MaxLength 8 take characters 11 to 18. A line that ends earlier gives a
        // shorter or empty text, no error.
        QString value = line.mid(std::max(column->PrintWidth - 1, 0), std::max(column->MaxLength, 0));
        if (column->ColumnType == EtNumber) {
            // A p in the last place of the field stands where a digit belongs. It is read as 0, so
            // 00012p becomes 120, and the row is flagged below. The field isn't trimmed before
            // this test, so a space after the p hides it.
            const bool signInDigit = value.endsWith(u'p', Qt::CaseInsensitive);
            if (signInDigit) value.back() = u'0';
            hasError = hasError || signInDigit;
            value = QString::number(CleanTextToInt64(value.trimmed()));
        }
        bank.setCell(column->index(), row, value);
    }
    if (!hasError) return;
    bank.SetByField(u"Err", row, "1");
    // Comes after the columns, since the line may have filled Chk itself: 1 turns into 2, anything
    // else into 1.
    bank.SetByField(u"Chk", row, bank.GetByField(u"Chk", row) == u"1" ? "2" : "1");
}

void importText(ReconcileCall& call) {
    // Asked before the file is chosen, so that a refusal costs nothing and changes nothing.
    if (!call.mayDropMarks()) return;
    static QString folder;  // stays from one import to the next
    const QString file = chooseExistingFile(chooseStatement, folder, QStringLiteral("Text File (*.txt)"));
    if (file.trimmed().isEmpty()) return;
    folder = QFileInfo(file).path();
    std::optional<QStringList> lines = linesOfFile(file);
    // Thrown before replaceBankRows, so the statement on show survives a file that can't be read.
    if (!lines) throw ScriptError(unreadable.text().arg(file));
    // A line break at the end of the file leaves one empty text after the last line, which would
    // become a row.
    if (lines->last().isEmpty()) lines->removeLast();

    const std::vector<const TZyColumn*> columns = columnsOfLine(call.bank);
    replaceBankRows(call, int(lines->size()), [&](int row) { readLine(call.bank, row, lines->at(row - 1), columns); });
    const Column amount = Column::byField(call.bank, call.p1);
    // The amount is known only once the line has been split into cells, so rows without one are
    // dropped afterwards. If no column says where it stands in a line, nothing has been read and
    // every row stays.
    keepRows(call.bank, [&](int row) { return columns.empty() || CleanTextToInt64(amount.text(row)) != 0; });
    // Counted again, as the totals made in replaceBankRows still include the rows just dropped.
    call.bank.updateTotals();
}

struct SheetLayout {
    QStringList fields = {};  // of the sheet's columns in order; empty: seven columns, from the grid's second on
    int headRows = 0;         // below the titles, before the first movement
    int filledColumn = 0;     // rows without a text in it continue the row above, and are left out
    bool sumsSides = false;   // writes the sum of both sides into F12
};

// Column of the bank's grid for each column of the sheet, from 1; -1: none.
std::vector<int> targetsOf(const GridTable& bank, const SheetLayout& layout) {
    constexpr int columnsInOrder = 7;
    std::vector<int> targets(sheetColumns + 1, -1);
    // With a list of fields, the sheet's column n goes to the nth name, and an empty name skips
    // that column. Without a list, columns 1 to 7 go to the grid's columns 2 to 8, as far as the
    // grid has them.
    for (int col = 1; col <= sheetColumns; ++col) {
        if (const QString field = layout.fields.value(col - 1); !field.isEmpty())
            targets[size_t(col)] = bank.fieldIndex(field);
        else if (layout.fields.isEmpty() && col <= columnsInOrder && col + 1 < bank.columnCount())
            targets[size_t(col)] = col + 1;
    }
    return targets;
}

// Picks out the sheet's columns of days and amounts, by which movements are told from headings.
// The field f15 counts as a day whatever its type. The result points into the bank's columns, so
// it must not outlive them.
SheetColumns columnsWithMeaning(const ReconcileCall& call, const std::vector<int>& targets) {
    SheetColumns found;
    for (int col = 1; col <= sheetColumns; ++col) {
        const int target = targets[size_t(col)];
        if (target <= 0) continue;
        const TZyColumn& column = call.bank.column(target);
        if (column.isDate() || sameName(column.FieldName, u"f15")) found.days.push_back({col, &column});
        if (holdsAmounts(call, column)) found.amounts.push_back({col, &column});
    }
    return found;
}

// Each bank has an order of columns of its own. The sheet's titles count if they name all columns that the window must
// have filled; above them stand the bank's name and the account.
QStringList orderOfBank(GridTable& grid, QList<QStringList>& sheet) {
    constexpr qsizetype headRows = 20;
    const ListProposal list(grid, {.text = blockText(sheet), .isFile = true}, {.isUntyped = true});
    const auto& [all, titles, rows, head] = list.lines();
    QList<int> columns(list.places().begin(), list.places().end()), needed;
    // Moves the places of the two sides if the titles tell them apart; columns is changed in
    // place.
    takeSides(grid, titles, columns);
    // The required columns are those that readSheetInto has marked as not IsNull.
    for (int index = 1; index < grid.columnCount(); ++index)
        if (!grid.column(index).IsNull) needed << index;
    const auto isNamed = [&](int index) { return columns.contains(index); };
    if (!titles.isEmpty() && !rows.empty() && !needed.isEmpty() && std::ranges::all_of(needed, isNamed)) {
        sheet = sheet.mid(qsizetype(rows.front()) - 1);
    } else {
        // Without usable titles the columns count in the grid's own order, 1, 2, 3 and so on. The
        // first 20 lines are then searched for one that at least tells the sides apart; lines past
        // the end of a short sheet are empty. Here the sheet isn't cut.
        columns.resize(grid.columnCount() - 1);
        std::iota(columns.begin(), columns.end(), 1);
        for (qsizetype row = 0; row < headRows && !takeSides(grid, sheet.value(row), columns);) ++row;
    }
    QStringList fields;
    // A place below 0 means that the sheet's column has no counterpart. It takes the name of
    // column 0, to which readSheetInto gives none.
    for (const int column : std::as_const(columns)) fields << grid.column(std::max(column, 0)).FieldName;
    return fields;
}

QString titlesOf(const GridTable& grid) {
    QStringList titles = titlesOn(grid).mid(1);
    titles.removeAll(QString());
    titles.removeAll(unnamed);
    return titles.join(Phrase{u"، ", u", ", u"، "}.text());
}

// Reads a sheet as texts, since a statement has headings and totals among its rows. False: no sheet was taken.
bool readSheetInto(GridTable& sheet, ReconcileCall& call, const std::vector<int>& targets, const SheetColumns& meanings,
                   bool mayBeNamed) {
    // Takes index 0, so that the sheet's column n is also column n of this grid and the same
    // number works in targets.
    sheet.addColumn();
    for (int col = 1; col <= sheetColumns; ++col) {
        TZyColumn& column = sheet.addColumn();
        const int target = targets[size_t(col)];
        column.FieldName = column.DisplayName = QStringLiteral("F%1").arg(col);
        column.FieldKind = fkCalculated;
        column.Title = target > 0 && call.bank.column(target).Visible() ? call.bank.column(target).Title : unnamed;
        column.Width = 110;
        if (target > 0) column.Alignment = call.bank.column(target).Alignment;
    }
    // Makes the days and amounts required only where the user may name the columns. A layout with
    // fixed fields keeps its own order.
    for (const auto& columns : {meanings.days, meanings.amounts})
        for (const SheetColumns::Target& each : columns) sheet.column(each.inSheet).IsNull = !mayBeNamed;
    // chosenSheet works on the form's grid, so the temporary one stands in for it. The old pointer
    // is back on each way out, before the caller's temporary grid is gone.
    const QScopedValueRollback instead(call.form.Grid, &sheet);
    QList<QStringList> rows = chosenSheet(call, SheetMatch::ByPosition);
    if (rows.isEmpty()) return false;
    const QStringList order = orderOfBank(sheet, rows);
    enterSheet(sheet, rows, call.window.pastedInto(), order);
    return sheet.Modify;
}

// Tells whether the columns of amounts really hold amounts. In a sheet of another order they would hold texts, or a row
// would have two amounts, which no movement has.
bool holdAmounts(const GridTable& sheet, const std::vector<int>& rows, const SheetColumns& columns) {
    const auto isStrange = [&](int row) {
        qsizetype moved = 0;
        for (const SheetColumns::Target& amount : columns.amounts) {
            // A text that doesn't fit the bank's column makes the row strange at once; otherwise
            // amounts other than 0 are counted. A debit of 0 beside a credit of 500 is one
            // movement.
            const auto value = fittingText(*amount.column, sheet.cell(amount.inSheet, row).trimmed());
            if (!value) return true;
            moved += !amountOrZero(*value).isZero();
        }
        return moved > 1;
    };
    // Up to half of the rows may be strange: 5 of 10 pass, 6 of 10 don't. No rows at all would
    // pass too, so the caller checks for that first.
    return 2 * std::ranges::count_if(rows, isStrange) <= std::ssize(rows);
}

void writeSum(GridTable& bank, int row, const QString& debit, const QString& credit) {
    bool isDebit = false, isCredit = false;
    // Both texts must be whole numbers. An empty one isn't, and then F12 is left alone.
    const qint64 sum = debit.toLongLong(&isDebit) + credit.toLongLong(&isCredit);
    if (isDebit && isCredit) bank.SetByField(u"F12", row, QString::number(sum));
}

// Reads into a temporary grid, sorts movements from other rows, checks the amounts and only then
// replaces the bank's rows. Each return before that leaves the statement and the marks untouched.
void importStatement(ReconcileCall& call, const SheetLayout& layout) {
    if (!call.mayDropMarks()) return;
    GridTable sheet(TableKind::RecordGrid);
    const std::vector<int> targets = targetsOf(call.bank, layout);
    const SheetColumns meanings = columnsWithMeaning(call, targets);
    if (!readSheetInto(sheet, call, targets, meanings, layout.fields.isEmpty())) return;
    std::vector<int> taken;
    // Row 0 holds the titles, so 16 head rows make row 17 the first one looked at.
    for (int row = layout.headRows + 1; row < sheet.rowCount(); ++row)
        if (layout.filledColumn == 0 || !sheet.cell(layout.filledColumn, row).trimmed().isEmpty()) taken.push_back(row);
    const SheetRows rows = movementsAmong(taken, sheet, meanings);
    if (rows.movements.empty() || !holdAmounts(sheet, rows.movements, meanings))
        return ShowInfoBox(noMovements.text().arg(titlesOf(sheet)));
    taken = rows.movements;
    const auto isDay = [&](int col) {
        return std::ranges::any_of(meanings.days, [&](const auto& day) { return day.inSheet == col; });
    };

    replaceBankRows(call, int(taken.size()), [&](int row) {
        const auto text = [&](qsizetype col) { return sheet.cell(int(col), taken[size_t(row - 1)]).trimmed(); };
        for (int col = 1; col <= sheetColumns; ++col) {
            const int target = targets[size_t(col)];
            if (target <= 0) continue;
            const TZyColumn& column = call.bank.column(target);
            // The fallback if the text doesn't fit the column. For a day it keeps what stands
            // before the first space and so loses a time of day.
            const QString asWritten = column.isDate() ? text(col).section(u' ', 0, 0) : text(col);
            // Some banks write a day only once.
            const bool hasDayOfRowAbove = isDay(col) && row > 1 && text(col).isEmpty();
            // The day above is taken from the bank's grid, not from the sheet. It may itself have
            // been handed down, so one written day serves any number of rows below it, provided
            // that rows are filled from the top.
            call.bank.setCell(target, row,
                              hasDayOfRowAbove ? call.bank.cell(target, row - 1)
                                               : fittingText(column, text(col)).value_or(asWritten));
        }
        // A field's place in the list plus 1 is its column in the sheet: in a list that starts
        // with DocNote, an empty name, Bestankar and Bedehkar, the sides stand in columns 4 and 3.
        if (layout.sumsSides)
            writeSum(call.bank, row, text(layout.fields.indexOf(u"Bedehkar") + 1),
                     text(layout.fields.indexOf(u"Bestankar") + 1));
    });
    // Must follow replaceBankRows, which clears the note of the import before.
    call.host.showLeftOut(leftOut, rows.others);
}

void splitAmounts(ReconcileCall& call) {
    const Items items = commaItems(call.p1);
    // The hyphens on both ends make whole kinds match: in "-1-3-" the kind 3 is found as "-3-",
    // but 13 is not. Only the outer spaces are trimmed, so a list must have none around its inner
    // hyphens.
    const auto wrapped = [](const QString& kinds) -> QString { return u'-' + kinds.trimmed() + u'-'; };
    const QString debitKinds = wrapped(items[1]), creditKinds = wrapped(items[2]);
    const Column kind = Column::byField(call.bank, items[0]), amount = Column::byField(call.bank, items[3]),
                 debit = Column::byField(call.bank, u"Bedehkar"), credit = Column::byField(call.bank, u"Bestankar");
    const BulkWrite writing(call.bank);
    for (int row = 1; row <= dataRowCount(call.bank); ++row) {
        const QString own = wrapped(kind.text(row)), value = amount.text(row);
        // A kind in both lists fills both sides, and a kind in neither leaves the row's sides as
        // they were.
        if (debitKinds.contains(own)) debit.set(row, value);
        if (creditKinds.contains(own)) credit.set(row, value);
    }
    call.bank.updateTotals();
}

constexpr const char* folderParameters = "any text for the form's own folder; subfolder; subfolder";

}  // namespace

// The word extern is needed: a constant at this level is otherwise private to its source file, and
// the table of commands couldn't link to it.
extern const Commands reconcileImportCommands = {
    {"ImportTextFile", In::Reconcile, "amount field",
     "Reads the bank's rows from lines of fixed width; those without an amount are left out", importText},
    {"ImportXlsTotal", In::Reconcile, folderParameters,
     "Reads the bank's rows from a sheet of date, number, debit and credit",
     with(importStatement, {.fields = {"f15", "f8", "Bedehkar", "Bestankar"}})},
    {"ImportXlsTotal1", In::Reconcile, folderParameters,
     "Reads a sheet into the second to eighth column of the bank's rows, in its order or by such titles",
     with(importStatement, {})},
    {"ImportXlsRefah", In::Reconcile, folderParameters,
     "Reads the bank's rows from a sheet with a head of sixteen rows and two rows a movement",
     with(importStatement, {.fields = {"DocNote", "", "Bestankar", "Bedehkar", "", "f8", "", "f15"},
                            .headRows = 16,
                            .filledColumn = 8,
                            .sumsSides = true})},
    {"SetBedBes", In::Reconcile, "kind field, debit kinds, credit kinds, amount field",
     "Puts each bank row's amount on the side of its kind; several kinds are joined by \"-\"", splitAmounts},
};
