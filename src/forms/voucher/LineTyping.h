// What happens while a line is typed: the account is looked up and the open difference offered, one amount empties the
// other, the last cell opens the next row. Amounts are worked out as on a desk calculator: 1200 * 1.09 Enter.
#pragma once

#include "forms/voucher/VoucherSheet.h"

class TZyStringGrid;

class LineTyping {
public:
    LineTyping(VoucherSheet& sheet, TZyStringGrid& grid) : m_sheet(sheet), m_grid(grid) {}

    void attach();                   // to the columns; their own scripts run afterwards
    void endRow(int row);            // the last one: a new line, or back to the first cell of one without content
    bool takeOperator(QChar key);    // false: it is no operator, or the cursor isn't behind an amount
    QString pendingFormula() const;  // "1200×", while the next number is being typed

private:
    struct CodedTable;
    void attachSearch(const CodedTable& table);
    void limitDecimals(bool limits);  // to those of vouchers: an amount has no more, but a factor of a formula may
    void afterLeaving(TZyColumn& column, const std::function<QString(int row)>& work);
    QString findCode(const CodedTable& table, int row, bool browses);
    void offerDifference(int row);
    QString takeAmount(QStringView side, QStringView otherSide, int row);
    void keepRate(QStringView side, QStringView otherSide, int row, const Amount& amount);

    VoucherSheet& m_sheet;
    TZyStringGrid& m_grid;
    QString m_formula;
    std::pair<int, int> m_formulaCell;  // screen column and id of the row
    bool m_searching = false;
};
