/*
 * Pairs ledger and bank rows whose comparison cells give the same key, and records the result in
 * the rows themselves: the mark's text, a state that tells who set it, and red while a row is
 * open. A run of matchRows clears the marks of the last run, builds the keys of both grids, pairs
 * the rows and then paints them. Typed marks survive this because clearing only touches rows in
 * the state Matching.
 */
#include "forms/reconcile/Matching.h"

#include "actions/engines/rows/BulkWrite.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr TColor openColor = 0x0000FF;

// Takes back only red, so a row that isn't open keeps any other colour.
void paint(GridTable& rows, int row, bool open) {
    if (open || rows.rowState(row).Color == openColor) rows.setRowColor(row, open ? openColor : RowState().Color);
}

enum MarkedBy : char { Nobody, Hand, Matching };  // Hand is the state of any edited row

void setMark(GridTable& rows, int row, const QString& mark, MarkedBy by) {
    marksOf(rows).set(row, mark);
    // The state is read and written after the text, so that `by` replaces whatever state the write
    // has left.
    RowState state = rows.rowState(row);
    state.State = by;
    rows.setRowState(row, state);
}

// An edited row with an empty mark doesn't count, so it can still find a partner.
bool isMarkedByHand(GridTable& rows, int row) {
    return rows.rowState(row).State == Hand && !marksOf(rows).text(row).isEmpty();
}

void forgetMatches(GridTable& rows) {  // a matching row of the other side may have got another mark since
    for (int row = 1; row < rows.rowCount(); ++row)
        if (rows.rowState(row).State == Matching) setMark(rows, row, {}, Nobody);
}

void paintOpenRows(GridTable& rows) {
    const Column mark = marksOf(rows);
    for (int row = 1; row <= dataRowCount(rows); ++row) paint(rows, row, mark.text(row).isEmpty());
}

}  // namespace

void markByHand(GridTable& rows, int row, const QString& mark) {
    setMark(rows, row, mark, Hand);
}

MatchKeys::MatchKeys(const GridTable& ledger, GridTable& rows) : m_keys(size_t(rows.rowCount())) {
    bool tellsEqualRowsApart = false;
    for (int index = 1; index < ledger.columnCount(); ++index) {
        const TZyColumn& compared = ledger.column(index);
        if (compared.Mahiat != maVerify) continue;
        if (sameName(compared.FieldName, u"Repeated")) {
            tellsEqualRowsApart = true;
            continue;
        }
        const Column column = Column::byField(rows, compared.FieldName);
        for (int row = 1; row < rows.rowCount(); ++row) {
            const QString text = column.text(row);
            const auto number = !compared.isNumber() ? std::nullopt
                                : text.isEmpty()     ? Amount()
                                                     : Amount::parseGrouped(text);
            // Text that is no number is compared as it stands. The # ends each cell: without it,
            // "1" and "23" would equal "12" and "3".
            m_keys[size_t(row)] += (number ? number->text() : text) + u'#';
        }
    }
    // Done before equal rows are counted, so a row marked by hand uses up no number: of three
    // equal rows with the second marked, the others get 0 and 1.
    for (int row = 1; row < rows.rowCount(); ++row)
        if (isMarkedByHand(rows, row))
            m_keys[size_t(row)] = QStringLiteral("%1 %2").arg(&rows == &ledger ? "ours" : "theirs").arg(row);
    if (!tellsEqualRowsApart) return;
    QHash<QString, int> count;
    for (QString& key : m_keys) key += QString::number(count[key]++);
}

MatchCount matchRows(GridTable& ledger, GridTable& bank) {
    const BulkWrite writingLedger(ledger), writingBank(bank);
    forgetMatches(ledger);
    forgetMatches(bank);
    const MatchKeys ledgerKey(ledger, ledger), bankKey(ledger, bank);
    struct EqualRows {
        std::vector<int> rows;
        size_t taken = 0;
    };
    QHash<QString, EqualRows> bankRows;
    for (int row = 1; row <= dataRowCount(bank); ++row) bankRows[bankKey(row)].rows.push_back(row);

    MatchCount count;
    for (int row = 1; row <= dataRowCount(ledger); ++row) {
        const auto found = bankRows.find(ledgerKey(row));
        if (found == bankRows.end()) continue;
        // With the column Repeated, keys are unique on each side and no row is shared. Without it,
        // three equal ledger rows and two bank rows give matched 3 and sharing 1.
        const bool isLeft = found->taken < found->rows.size();
        const int partner = isLeft ? found->rows[found->taken++] : found->rows.front();
        const QString number = QString::number(++count.matched);
        setMark(ledger, row, number, Matching);
        setMark(bank, partner, number, Matching);
        if (!isLeft) ++count.sharing;
    }
    paintOpenRows(ledger);
    paintOpenRows(bank);
    return count;
}

std::vector<int> openRows(GridTable& rows) {
    const Column mark = marksOf(rows);
    std::vector<int> open;
    for (int row = 1; row <= dataRowCount(rows); ++row)
        if (mark.text(row).isEmpty()) open.push_back(row);
    return open;
}

// Goes by keys, not by the state alone: with Repeated, the second of two equal marked rows is
// returned if the other side has just one.
std::vector<int> rowsMarkedByHand(const GridTable& ledger, GridTable& rows, GridTable& others) {
    const MatchKeys key(ledger, rows), otherKey(ledger, others);
    const Column mark = marksOf(rows);
    QSet<QString> partners;
    for (int row = 1; row <= dataRowCount(others); ++row) partners << otherKey(row);
    std::vector<int> marked;
    for (int row = 1; row <= dataRowCount(rows); ++row)
        if (!mark.text(row).isEmpty() && !partners.contains(key(row))) marked.push_back(row);
    return marked;
}

// Clears typed marks too, and leaves the rows without red although their marks are empty.
void forgetMarks(GridTable& rows) {
    const BulkWrite writing(rows);
    for (const int row : rows.dataRows()) {
        setMark(rows, row, {}, Nobody);
        paint(rows, row, false);
    }
}
