// Footer results. A total remembers what every row added to it, so a changed cell costs one row, however long the
// document is. A hidden row adds nothing. A long list is mostly only read: its first total is a plain sum, since what
// each row added takes more memory than the column's texts.
#include "toolkit/table/GridStore.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr QStringView NotSum = u"NotSum";
constexpr size_t longList = 5'000;

Amount minutesOf(QStringView time, bool& isTime) {
    // Without a colon the first two digits are the hours, so "0830" and "08:30" both give 510
    // minutes, and "120:15" gives 7215. Texts under four characters are no time.
    const qsizetype colon = time.indexOf(u':');  // a month's hours have three digits
    bool hours = false, minutes = false;
    const int total = time.left(colon < 0 ? 2 : colon).toInt(&hours) * 60 + time.right(2).toInt(&minutes);
    isTime = time.size() >= 4 && hours && minutes;
    return isTime ? Amount(double(total)) : Amount();
}

std::optional<Amount> numberOf(const QString& text, TVelmoraEditorType type) {
    return type == EtCurency ? Amount::parseGrouped(text) : Amount::parse(text);
}

// These kinds need only the sum and the count, so a plain sum will do for them. A minimum or
// maximum needs the part of each row.
bool isAdded(TSummaryKind kind) {
    return kind == fkSum || kind == fkNotSum || kind == fkAverage || kind == fkCount;
}

QString totalText(const Amount& total, TVelmoraEditorType type) {
    const double value = total.toDouble();
    if (type == EtTime) {
        // 510 minutes are split into 8 hours and 30 minutes; the minutes are filled up to two
        // digits, 5 to "05".
        const qint64 minutes = qint64(total.rounded(0).toDouble());
        return FormatRoundNumber(0, double(minutes / 60)) + u':' +
               QString::number(minutes % 60).rightJustified(2, u'0');
    }
    const QString text = FormatRoundNumber(0, value);
    return type == EtNumber ? text : FormatThousands(text);
}

QString cellText(const QString& value, TVelmoraEditorType type) {
    const auto number = numberOf(value, type);
    return number ? FormatThousands(FormatRoundNumber(0, number->toDouble())) : value;
}

void addPart(FooterTotal& total, const FooterPart& part) {
    if (!part.counts) return;
    total.sum += part.value;
    ++total.count;
}

// Takes over what a row adds now instead of what it added before.
void replacePart(FooterTotal& total, int row, const FooterPart& now) {
    FooterPart& before = total.parts[size_t(row)];
    if (before == now) return;
    if (before.counts) {
        total.sum -= before.value;
        --total.count;
        // Whether another row holds the same value isn't known here, so the extreme is only marked
        // as unknown and extremeOf searches for it when asked. With 5, 9 and 7, changing the 9 to
        // 4 leads to 7 as the maximum.
        if (before.value == total.extreme) total.extremeKnown = false;
    }
    if (now.counts) {
        addPart(total, now);
        // The only row that counts sets the extreme in any case; a comparison with the value of a
        // row that has gone would be wrong.
        const bool beats = total.rule.kind == fkMinimum ? now.value < total.extreme : now.value > total.extreme;
        if (total.extremeKnown && (beats || total.count == 1)) total.extreme = now.value;
    }
    before = now;
}

Amount extremeOf(FooterTotal& total) {
    if (total.extremeKnown) return total.extreme;
    bool found = false;
    total.extreme = Amount();
    for (const FooterPart& part : total.parts) {
        if (!part.counts) continue;
        const bool beats = total.rule.kind == fkMinimum ? part.value < total.extreme : part.value > total.extreme;
        // The first part that counts is taken without comparing, else the minimum of 5 and 9 would
        // be the 0 from which the search starts. If none counts, the result stays 0.
        if (!found || beats) total.extreme = part.value;
        found = true;
    }
    total.extremeKnown = true;
    return total.extreme;
}

}  // namespace

// Of a row that nobody has looked at, where nothing but the number itself decides.
std::optional<double> GridTable::Store::unreadNumber(const FooterRule& rule, int row) const {
    // Takes the number straight from the record, so that adding up a long list need not read its
    // rows. Kinds and columns that depend on a text or on another cell go the usual way.
    const bool isPlain = rule.type == EtCurency && rule.kind != fkCount && rule.notSumColumn < 0 && !rule.headerValue;
    const int record = rows[size_t(row)].record;
    return isPlain && record != TableRow::read ? source->wholeNumber(record, rule.valueColumn) : std::nullopt;
}

// The rule gathers what the parts depend on besides the rows themselves. footerTotal compares it
// with the stored one and starts again if anything differs, so a new setting that affects a part
// belongs in here.
FooterRule GridTable::footerRule(const TZyColumn& column) const {
    FooterRule rule;
    rule.kind = column.FooterKind;
    rule.type = column.ColumnType;
    rule.valueColumn = m_kind == TableKind::RecordGrid ? column.valueColumn() : column.index();
    rule.thousands = numberFormat().thousands;
    // A column that stands above the rows has no cells of its own to add, so each row counts with
    // this one value.
    if (column.RowTops() != 0) rule.headerValue = column.Default;
    if (rule.kind == fkSum || rule.kind == fkNotSum) rule.notSumColumn = fieldIndex(NotSum);
    if (!needsCompleteRows(rule)) return rule;
    // The hash stands for the required columns, their types and whether one above the rows is
    // still empty. If any of that changes, other rows become complete, and the total must be built
    // again.
    for (int index = 1; index < columnCount(); ++index) {
        const TZyColumn& required = this->column(index);
        if (required.IsNull) continue;
        const bool missing = required.RowTops() != 0 && required.Value().trimmed().isEmpty();
        rule.requiredColumns =
            qHashMulti(rule.requiredColumns, index, int(required.ColumnType), missing, required.RowTops() != 0);
    }
    return rule;
}

bool GridTable::needsCompleteRows(const FooterRule& rule) const {
    return m_kind == TableKind::RecordGrid && rule.kind == fkSum && (rule.type == EtNumber || rule.type == EtDecimal);
}

FooterPart GridTable::footerPart(const FooterRule& rule, int row) const {
    if (rowState(row).Hidden) return {};
    if (const auto number = m_store->unreadNumber(rule, row)) return {Amount(*number), true};
    const QString value = rule.headerValue ? *rule.headerValue : cell(rule.valueColumn, row);
    // Counts cells with any text, also one that isn't a number.
    if (rule.kind == fkCount) return {Amount(), !value.isEmpty()};
    if (value.isEmpty()) return {};
    if (rule.notSumColumn >= 0) {
        const QString mark = cell(rule.notSumColumn, row).trimmed();
        // fkSum leaves out a row with any mark, fkNotSum only one marked "1". A row marked "2" is
        // therefore missing from the first and part of the second.
        if (rule.kind == fkSum ? !mark.isEmpty() : mark == u"1") return {};
    }
    if (rule.type == EtTime && rule.kind == fkSum && m_kind == TableKind::RecordGrid) {
        FooterPart part;
        part.value = minutesOf(value, part.counts);
        return part;
    }
    if (rule.type != EtNumber && rule.type != EtDecimal && rule.type != EtCurency) return {};
    const auto number = numberOf(value, rule.type);
    // Sums of EtNumber and EtDecimal in a record grid skip a row that couldn't be saved yet, so a
    // half-typed row doesn't change them.
    if (!number || (needsCompleteRows(rule) && !CanSaveRow(row))) return {};
    return {*number, true};
}

// Each column has one stored total, and the reference is good until the totals are resized or
// cleared. Asking for the same column with another rule replaces it.
FooterTotal& GridTable::footerTotal(int column, const FooterRule& rule) const {
    m_store->totals.resize(m_columns.size());
    FooterTotal& total = m_store->totals[size_t(column)];
    const size_t rows = size_t(rowCount()), known = std::max(total.parts.size(), total.bareRows);
    // Starts again after a new epoch, another rule, fewer rows than were counted, or more than
    // 5,000 rows added at once.
    const bool isNew = total.epoch != m_store->epoch || total.rule != rule || known > rows || known + longList < rows;
    if (!isNew && total.bareRows == rows && total.seen == m_store->changedRows.size()) return total;
    // A plain sum doesn't know what a row gave, so its first change leads to a full count with
    // parts. For 6,000 rows the first call only adds up, an edit then builds 6,000 parts, and
    // later edits cost one row each.
    if (isNew || total.bareRows > 0) {
        total = FooterTotal();
        total.rule = rule;
        total.epoch = m_store->epoch;
        total.parts.resize(1);  // the title row adds nothing
    }
    if (isNew && rows > longList && isAdded(rule.kind)) {
        for (size_t row = 1; row < rows; ++row) addPart(total, footerPart(rule, int(row)));
        total.bareRows = rows;
        m_store->followed = total.seen = m_store->changedRows.size();
        return total;
    }
    const int before = int(total.parts.size());
    total.parts.resize(rows);
    for (; total.seen < m_store->changedRows.size(); ++total.seen) {
        const int row = m_store->changedRows[total.seen];
        // Rows from before onwards have no part yet; the loop below computes them with their
        // present values. After a fresh start before is 1, so that loop does all the work.
        if (row > 0 && row < before) replacePart(total, row, footerPart(rule, row));
    }
    m_store->followed = total.seen;
    for (int row = before; row < rowCount(); ++row) replacePart(total, row, footerPart(rule, row));
    return total;
}

QString GridTable::footerText(const TZyColumn& column) {
    // These two show the value of a single row and need no total: fkFirst looks from the top down,
    // fkEnd from the bottom up, past hidden rows.
    if (column.FooterKind == fkFirst || column.FooterKind == fkEnd) {
        const int step = column.FooterKind == fkFirst ? 1 : -1;
        int row = step > 0 ? 1 : rowCount() - 1;
        while (rowState(row).Hidden) row += step;
        return cellText(column.ValueRow(row), column.ColumnType);
    }
    FooterTotal& total = footerTotal(column.index(), footerRule(column));
    if (column.FooterKind == fkCount) return FormatThousands(QString::number(total.count));
    if (column.FooterKind == fkAverage) {
        // With nothing to divide by, the text shown so far stays. updateTotals empties it
        // beforehand, so there an average of no rows comes out blank.
        if (total.count == 0) return column.FooterResult;
        return FormatThousands(FormatRoundNumber(WholeNumber, total.sum.toDouble() / total.count));
    }
    if (isAdded(column.FooterKind)) return totalText(total.sum, column.ColumnType);
    Amount extreme = extremeOf(total);
    if (column.FooterKind == fkMaximum) extreme = std::max(extreme, Amount());  // never below 0
    return totalText(extreme, column.ColumnType);
}

// Adds the column as an amount whatever its own type and footer kind, and ignores the NotSum
// marks. An unknown field gives 0.
Amount GridTable::sumOf(QStringView fieldName) const {
    const int column = fieldIndex(fieldName);
    if (column < 0) return {};
    FooterRule rule;
    rule.kind = fkSum;
    rule.type = EtCurency;
    rule.valueColumn = column;
    rule.thousands = numberFormat().thousands;
    return footerTotal(column, rule).sum;
}

void GridTable::CalculateFooter(TZyColumn& column) {
    if (!ownValues() && column.FooterKind != fkNone && column.FooterKind != fkResult) {
        column.FooterResult = footerText(column);
        if (m_face) m_face->footerChanged(column);
    }
    // The event also comes for visible columns without a computed footer. The handler is copied
    // first, so it may replace OnChangeFooter while it runs.
    if (const TEventEdit changed = OnChangeFooter; changed && column.Visible()) changed(column, column.RealCol(), 0);
}

void GridTable::CalCulateFooter() {
    const std::weak_ptr<const void> life = m_life;
    // A copy, since a handler may change the columns during the loop; the index is checked again
    // for the same reason. A handler may even destroy the table, and after that no member may be
    // touched.
    const std::vector<int> shown = screenColumns();
    for (const int index : shown) {
        if (index < columnCount()) CalculateFooter(column(index));
        if (life.expired()) return;
    }
    m_store->forgetChanges();
}

// Unlike CalCulateFooter this raises no event, and the face hears only of footers whose text has
// changed.
void GridTable::updateTotals() {
    if (ownValues()) return;
    for (const int index : screenColumns()) {
        TZyColumn& summed = column(index);
        if (summed.FooterKind == fkNone || summed.FooterKind == fkResult) continue;
        const QString before = std::exchange(summed.FooterResult, QString());  // no rows have no average
        summed.FooterResult = footerText(summed);
        if (m_face && summed.FooterResult != before) m_face->footerChanged(summed);
    }
    // Comes last, as every total in the loop still has to read the list of changed rows.
    m_store->forgetChanges();
}
