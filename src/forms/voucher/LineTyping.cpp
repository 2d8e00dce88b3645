/*
 * Hooks the typing of voucher lines into the grid's columns. attach wraps the exit scripts:
 * leaving a code column runs findCode, which fills in the name and may offer the open difference,
 * and leaving an amount column runs takeAmount, which finishes a formula, empties the other side
 * and keeps the currency amount in step. Formulas grow in takeOperator, one number and operator at
 * a time, and are bound to the cell in m_formulaCell. Work that changes a line first asks the
 * sheet's mayType.
 */
#include "forms/voucher/LineTyping.h"

#include "catalog/OwnQueries.h"
#include "dialogs/tools/Arithmetic.h"
#include "formbuilder/lookup/CodeSearch.h"
#include "forms/frame/StrayFigures.h"
#include "session/Prompts.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypedNumber.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

// Ties a code column and its name column to the table in which the code is looked up and to the
// picker that is opened for it.
struct LineTyping::CodedTable {
    QStringView codeField, nameField;
    const char *table, *picker;
    bool isAccount = false;  // a line can't do without it
};

namespace {

// The column names are built from the table's name: for Subject it reads SubjectName where
// SubjectCode is the code.
QString nameOfCode(const QString& table, const QString& code) {
    return companyQuery()
        .ExecSQLScaler(sql(u"Select %cName As Name From %i Where %cCode=%s", table, table, table, code), "Name")
        .trimmed();
}

// "250/000", which the calculator has taken for a division: in money without decimals it is an amount, as in other
// windows.
bool inThousands(const QString& formula) {
    // Up to three digits without a leading zero, then groups of exactly three: 250÷000 and
    // 1÷250÷000 match, while 1200÷100 and 250÷5 remain divisions.
    static const QRegularExpression groups(QStringLiteral("\\A[1-9]\\d{0,2}(?:÷\\d{3})+\\z"));
    return !slashIsPoint(true) && formula.contains(groups);
}

// Factors have decimals also where amounts are whole: 1000 × 1.125, but 500 + 12.375 is more than twelve thousand.
bool multiplies(const QString& formula) {
    // "1200×" multiplies, "500+" doesn't. The test for empty must come first, since back() needs a
    // character.
    return !formula.isEmpty() && QStringView(u"*/×÷").contains(formula.back());
}

}  // namespace

void LineTyping::attach() {
    // Static because the handlers made in attachSearch keep references to these entries long after
    // attach has returned.
    static constexpr CodedTable tables[] = {{u"SubjectCode", u"SubjectName", "Subject", "subject-n", true},
                                            {u"SubjectFreeCode", u"SubjectFreeName", "SubjectFree", "tafsil-n"},
                                            {u"SubjectFree2Code", u"SubjectFree2Name", "SubjectFree2", "tafsil2-n"}};
    GridTable& lines = m_sheet.lines();
    for (const CodedTable& table : tables) attachSearch(table);
    afterLeaving(*lines.ColumnByField(u"Bedehkar"),
                 [this](int row) { return takeAmount(u"Bedehkar", u"Bestankar", row); });
    afterLeaving(*lines.ColumnByField(u"Bestankar"),
                 [this](int row) { return takeAmount(u"Bestankar", u"Bedehkar", row); });
    // Must not be left to the first amount: it brings both masks into the state that takeOperator
    // and takeAmount then switch.
    limitDecimals(true);
    // The other columns without a script get the handler with no work to do. It still keeps
    // misread text and stray figures from being written, and lets the cursor move on.
    for (int index = 1; index < lines.columnCount(); ++index)
        if (TZyColumn& column = lines.column(index); !column.OnExitColumn) afterLeaving(column, {});
    lines.AdvOptions |= CanExtend | EnterNext | ShowImportant;
    lines.OnEndRow = [this](TZyColumn& column, int, int row) {
        endRow(row);
        return column.Value();
    };
}

void LineTyping::afterLeaving(TZyColumn& column, const std::function<QString(int row)>& work) {
    // The column's earlier script is captured before it is replaced, and runs last, so it sees the
    // cell as the work has left it. Its result, if there is one, is what the column returns. After
    // misread text or a stray figure neither the work nor the script runs.
    column.OnExitColumn = [this, work, script = column.OnExitColumn](TZyColumn& left, int col, int row) {
        // A text column with work, such as a code, is left out here: findCode decides whether the
        // cursor may go on.
        if (!work || left.isNumber()) left.IsMove = true;
        if (typedKeys().isMisread) return left.ValueRow(row);  // writing the cell would take the text out of the editor
        if (refusesStrayFigure(left, row)) return left.ValueRow(row);
        if (work && m_sheet.mayType(row)) left.setValueRow(row, work(row));
        return script ? script(left, col, row) : left.ValueRow(row);
    };
}

void LineTyping::attachSearch(const CodedTable& table) {
    TZyColumn& column = *m_sheet.lines().ColumnByField(table.codeField);
    // A button script that the column already has takes precedence. The button browses the whole
    // table, whereas leaving the cell looks for what was typed.
    if (!column.OnButtonClick)
        column.OnButtonClick = [this, &table](TZyColumn& code, int, int row) {
            return m_sheet.mayType(row) ? findCode(table, row, true) : code.ValueRow(row);
        };
    afterLeaving(column, [this, &table](int row) { return findCode(table, row, false); });
    // Enter stays in the cell only until it was refused once: other rows and other vouchers start afresh.
    QObject::connect(&m_grid, &TZyVelmoraGrid::currentChanged, &m_grid, [&column](int col, int) {
        if (col == column.RealCol()) column.IsMove = true;
    });
}

// What finds nothing stays in its cell, without a name, to be corrected.
QString LineTyping::findCode(const CodedTable& table, int row, bool browses) {
    GridTable& lines = m_sheet.lines();
    const QString typed = latinDigits(m_sheet.text(table.codeField, row)), name = m_sheet.text(table.nameField, row);
    // Two cases need no search: one is already running and the cell is being left because of it,
    // or the name in the line still belongs to the code. So walking through a finished line with
    // Enter opens nothing.
    if (m_searching || (!browses && !name.isEmpty() && nameOfCode(table.table, typed) == name)) return typed;
    // An empty code just clears the name, with one exception: Enter in an empty account cell goes
    // on to the search, since a line needs an account.
    if (typed.isEmpty() && !browses && !(table.isAccount && scriptState().LastKey == enterKey)) {
        lines.SetByField(table.nameField, row, {});
        return {};
    }
    // Both values go back when the function is left, whichever way that happens. A flag that
    // stayed set would stop every later search.
    const QScopedValueRollback searching(m_searching, true);
    const QScopedValueRollback place(typedCode(), TypedCode{.place = lines.ColumnByField(table.codeField)->Title});
    const FoundCode found = SearchTableCode(table.picker, table.table, browses ? QString() : typed, "True");
    // Browsing that ends without a choice leaves code and name alone. A typed code that isn't
    // found goes on instead: it loses its name and holds the cursor in the cell through IsMove.
    if (found.code.isEmpty() && browses) return typed;
    lines.ColumnByField(table.codeField)->IsMove = !found.code.isEmpty();
    lines.SetByField(table.nameField, row, found.info);
    m_sheet.form().chosenCodes[{table.table, found.code}] = found.id;
    if (found.code.isEmpty()) return typed;
    if (table.isAccount) offerDifference(row);
    return found.code;
}

// Only once the line has its account: so a row that was merely opened stays blank, and the difference in sight.
void LineTyping::offerDifference(int row) {
    // Both amounts of this line must be zero, so the difference comes from the other lines alone.
    // With debits of 1500 and credits of 1000 it is 500 and goes to Bestankar; with the two
    // reversed it is -500 and 500 goes to Bedehkar.
    const Amount open = m_sheet.difference();
    if (open.isZero() || !m_sheet.amount(u"Bedehkar", row).isZero() || !m_sheet.amount(u"Bestankar", row).isZero())
        return;
    const bool needsCredit = open > Amount();
    m_sheet.lines().SetByField(needsCredit ? u"Bestankar" : u"Bedehkar", row, (needsCredit ? open : -open).text());
}

// A '0' in the Editmask of both amount columns is the switch. It is taken out first in either
// case, so repeated calls don't pile up zeros.
void LineTyping::limitDecimals(bool limits) {
    for (const QStringView side : {u"Bedehkar", u"Bestankar"}) {
        QString& mask = m_sheet.lines().ColumnByField(side)->Editmask;
        mask.remove(u'0');
        if (limits) mask += u'0';
    }
}

// Moves the number in the cell into the formula and empties the cell for the next one. Typing 1200
// * 1.09 Enter makes m_formula "1200×" here, and takeAmount then works out "1200×1.09" as 1308. A
// result of true means that the key is used up, even if nothing was added.
bool LineTyping::takeOperator(QChar key) {
    GridTable& lines = m_sheet.lines();
    const TZyColumn* column = lines.ColumnByCol(lines.currentCol());
    const bool inAmount =
        column && (sameName(column->FieldName, u"Bedehkar") || sameName(column->FieldName, u"Bestankar"));
    if (!inAmount || !QStringView(u"+-*/×÷").contains(key) || !m_sheet.mayType(lines.currentRow())) return false;
    const QString before = pendingFormula();
    // The number just typed is a factor if × or ÷ stands before or behind it, and may then have
    // more decimals. This has to be settled before the editor is stored.
    limitDecimals(!multiplies(before) && !multiplies(key));
    m_grid.protocol().storeEditor();
    if (m_grid.protocol().hasFault()) {
        m_grid.protocol().finishEdit();  // says why, and the text stays
        return true;
    }
    lines.face()->closeEditor(false);
    // From here on it is about the next number, for which only the new operator counts.
    limitDecimals(!multiplies(key));
    const QString number = StripSeparators(column->Value()).trimmed();
    const bool isSign = key == u'-' && before.isEmpty();  // "-500" must not quietly become 500
    // An operator with no number before it adds nothing. A minus at the start is the exception and
    // becomes "0-", so that -500 is worked out as 0-500.
    if (number.isEmpty() && !isSign) return true;
    m_formula = (number.isEmpty() ? QStringLiteral("0") : before + number) + (key == u'/'   ? QChar(u'÷')
                                                                              : key == u'*' ? QChar(u'×')
                                                                                            : key);
    // The row is remembered by its id, not by its position, which changes when lines are inserted
    // above it.
    m_formulaCell = {lines.currentCol(), lines.rowId(lines.currentRow())};
    m_grid.protocol().changeCell({});
    return true;
}

// A formula counts only while the cursor is in its own cell; elsewhere this is empty although
// m_formula still holds text. So takeAmount finds it only if the cell being left is still the
// current one.
QString LineTyping::pendingFormula() const {
    const GridTable& lines = m_sheet.lines();
    return m_formulaCell == std::pair(lines.currentCol(), lines.rowId(lines.currentRow())) ? m_formula : QString();
}

QString LineTyping::takeAmount(QStringView side, QStringView otherSide, int row) {
    // The last number may have been a factor, for which takeOperator lifted the limit.
    limitDecimals(true);
    QString text = m_sheet.text(side, row);
    if (const QString formula = pendingFormula(); !formula.isEmpty()) {
        m_formula.clear();
        // With nothing typed behind the operator, the operator is dropped: "1200×" gives 1200.
        const QString typed = text.isEmpty() ? formula.chopped(1) : formula + StripSeparators(text);
        try {
            text = inThousands(typed) ? QString(typed).remove(u'÷')
                                      : calculate(typed).rounded(numberFormat().roundSanad).text();
        } catch (const std::runtime_error& error) {
            // What can't be worked out leaves an empty cell and a message. The formula was cleared
            // before, so the next attempt starts afresh.
            text.clear();
            showError(error);
        }
    }
    // An empty or zero amount leaves the other side alone; otherwise walking through an empty
    // debit cell would erase the credit.
    if (CleanTextToReal(text) != 0) {
        // Pasted amounts may have more decimals than the books keep; a stored one stays as it was.
        if (leftCell() && leftCell()->changed)
            text = FormatThousands(amountOrZero(StripSeparators(text)).rounded(numberFormat().roundSanad).text());
        // Has to come before the other side is emptied, because keepRate reads the line's former
        // amount from there as well.
        keepRate(side, otherSide, row, amountOrZero(StripSeparators(text)));
        m_sheet.lines().SetByField(otherSide, row, {});
    }
    return text;
}

// Where nobody sees what a line's amount is in its currency, that follows it.
void LineTyping::keepRate(QStringView side, QStringView otherSide, int row, const Amount& amount) {
    GridTable& lines = m_sheet.lines();
    const QString inCurrency = side.toString() + "Ex", onOtherSide = otherSide.toString() + "Ex";
    const TZyColumn* column = lines.ColumnByField(inCurrency);
    if (!column || column->Visible() || !leftCell() || !leftCell()->changed) return;
    // The former amount may have stood on either side, so both are added, and the same is done in
    // the currency. From 1000 for 20 the rate is 50, and a new amount of 1500 becomes 30. If
    // either sum is zero there is no rate and the currency amount stays.
    const Amount before = amountOrZero(StripSeparators(leftCell()->before)) + m_sheet.amount(otherSide, row),
                 foreign = m_sheet.amount(inCurrency, row) + m_sheet.amount(onOtherSide, row);
    if (before.isZero() || foreign.isZero()) return;
    lines.SetByField(inCurrency, row, (amount / (before / foreign)).rounded(2).text());
    lines.SetByField(onOtherSide, row, {});
}

void LineTyping::endRow(int row) {
    GridTable& lines = m_sheet.lines();
    if (row < lines.rowCount() - 1 || lines.Readonly) return;
    // A last row without content sends the cursor back to its first cell, so repeated Enter
    // doesn't add one blank row after another.
    if (m_sheet.isBlank(row)) return lines.placeCursor(1, row);
    m_sheet.insertLine(row + 1);
}
