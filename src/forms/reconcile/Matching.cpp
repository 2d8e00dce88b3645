#include "forms/reconcile/Matching.h"

#include "actions/engines/rows/BulkWrite.h"

namespace {

constexpr TColor openColor = 0x0000FF;

void paint(GridTable& rows, int row, bool open) {
    if (open || rows.rowState(row).Color == openColor) rows.setRowColor(row, open ? openColor : RowState().Color);
}

void paintOpenRows(GridTable& rows) {
    const Column mark = marksOf(rows);
    for (int row = 1; row <= dataRowCount(rows); ++row) paint(rows, row, mark.text(row).isEmpty());
}

}  // namespace

MatchKeys::MatchKeys(const GridTable& ledger, GridTable& rows) {
    for (int index = 1; index < ledger.columnCount(); ++index)
        if (const TZyColumn& column = ledger.column(index); column.Mahiat == maVerify)
            m_parts.push_back({Column::byField(rows, column.FieldName), column.isNumber()});
}

QString MatchKeys::operator()(int row) const {
    QString key;
    for (const Part& part : m_parts) {
        const QString text = part.column.text(row);
        const auto number = !part.isNumber ? std::nullopt : text.isEmpty() ? Amount() : Amount::parseGrouped(text);
        key += (number ? number->text() : text) + u'#';
    }
    return key;
}

MatchCount matchRows(GridTable& ledger, GridTable& bank) {
    const BulkWrite writingLedger(ledger), writingBank(bank);
    const MatchKeys ledgerKey(ledger, ledger), bankKey(ledger, bank);
    const Column ledgerMark = marksOf(ledger), bankMark = marksOf(bank);
    QHash<QString, int> firstOfKey;
    for (int row = dataRowCount(bank); row >= 1; --row) firstOfKey[bankKey(row)] = row;

    MatchCount count;
    std::vector<bool> taken(size_t(bank.rowCount()));
    for (int row = 1; row <= dataRowCount(ledger); ++row) {
        const int partner = firstOfKey.value(ledgerKey(row));
        if (partner == 0) continue;
        const QString number = QString::number(++count.matched);
        ledgerMark.set(row, number);
        bankMark.set(partner, number);
        if (taken[size_t(partner)]) ++count.sharing;
        taken[size_t(partner)] = true;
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

void forgetMarks(GridTable& rows) {
    const BulkWrite writing(rows);
    const Column mark = marksOf(rows);
    for (const int row : rows.dataRows()) {
        mark.set(row, {});
        paint(rows, row, false);
    }
}
