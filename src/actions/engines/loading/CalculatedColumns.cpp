/*
 * Writes query records into grid rows, together with columns that have to be worked out: side,
 * running balance, turnover and a formula. The constructor plans a cell for each column it can
 * fill, bind then ties the fields these cells need to their places in the query, and write fills
 * one row per call. The balance and the last texts carry over from record to record, so the
 * records must be written in their order.
 */
#include "actions/engines/loading/CalculatedColumns.h"

#include "session/MessageNumbers.h"
#include "session/Texts.h"
#include "sqlserver/ResultWriter.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int amountColumn = 4, formulaColumn = 6;  // values of ExtentionType

}  // namespace

MemoryRowWriter::MemoryRowWriter(const GridTable& columns, GridTable& rows, const CalculationRule& rule)
    : m_columns(columns),
      m_rows(rows),
      m_rounds(rule.rounds),
      m_sideColumn(rule.sideOfBalance ? rows.fieldIndex(u"Flag") : -1),
      m_sides{messageText(messages::debitShort), messageText(messages::creditShort), QStringLiteral("--")} {
    for (int index = 1; index < columns.columnCount(); ++index) plan(columns.column(index), rule);
}

void MemoryRowWriter::plan(const TZyColumn& column, const CalculationRule& rule) {
    static const QHash<QString, Kind> fromAmounts{
        {"flag", Kind::Side}, {"sumbedbes", Kind::Balance}, {"detail", Kind::Turnover}};
    const QString name = column.FieldName.trimmed().toLower();
    const int index = column.index();
    // Totals get a fixed "1" even where Tag is a data column, so this test has to come before the
    // one for data.
    if (rule.rowsAreTotals && column.FieldName == u"Tag") return m_cells.push_back({index, Kind::Fixed, -1, "1"});
    if (column.FieldKind == fkData && !name.isEmpty()) {
        const Kind kind = column.ColumnType == EtBoolean ? Kind::Tick
                          : name == u"bedflag"           ? Kind::CreditMark
                                                         : Kind::Text;
        // "bedflag" doesn't read its own field: its mark is derived from the credit amount in
        // "Bestankar".
        return m_cells.push_back({index, kind, need(kind == Kind::CreditMark ? "Bestankar" : column.FieldName)});
    }
    if (name == u"selected" || name == u"tag") m_cells.push_back({index, Kind::Fixed, -1, name == u"tag" ? "0" : ""});
    if (name == u"rest" && rule.computesRest) m_cells.push_back({index, Kind::Formula, -1, {}, formulaOf(column)});
    if (!fromAmounts.contains(name)) return;
    needAmounts();
    if (name == u"detail" && m_debitField < 0) return;  // without debits, "detail" marks rows whose details are open
    m_cells.push_back({index, fromAmounts[name]});
}

// The answer is the place in m_fields and, once bind has run, in m_places too; both lists must
// keep the same order.
int MemoryRowWriter::need(const QString& field) {
    m_fields << field.trimmed();
    return int(m_fields.size()) - 1;
}

// The first two amount columns are debit and credit.
void MemoryRowWriter::needAmounts() {
    // With a single amount column m_creditField stays negative, and amount() counts it as 0.
    if (m_debitField >= 0) return;
    for (int index = 1; index < m_columns.columnCount() && m_creditField < 0; ++index)
        if (m_columns.column(index).ExtentionType == amountColumn)
            (m_debitField < 0 ? m_debitField : m_creditField) = need(m_columns.column(index).FieldName);
}

std::vector<MemoryRowWriter::Operand> MemoryRowWriter::formulaOf(const TZyColumn& column) const {
    if (column.ExtentionType != formulaColumn) return {};
    std::vector<Operand> formula;
    QChar sign = u'+';
    QString name;
    // The added '+' closes the last name, so "A-B*C" becomes +A, -B, *C. Where signs follow each
    // other, the last one counts.
    for (const QChar letter : QString(column.Extention + u'+')) {
        if (!QStringView(u"+-*/").contains(letter)) {
            name += letter;
            continue;
        }
        if (!name.trimmed().isEmpty()) formula.push_back({sign, m_rows.fieldIndex(name.trimmed())});
        sign = letter;
        name.clear();
    }
    return formula;
}

void MemoryRowWriter::bind(const TZyQuery& query) {
    m_records = &query.rows();
    // Places are appended without clearing, so a writer is bound once. It keeps a pointer to the
    // query's rows, which must live until the last write.
    for (const QString& field : m_fields) m_places.push_back(query.fieldIndex(field));
}

void MemoryRowWriter::write(int record, int row) {
    // Cells run in the order of the columns. Side leaves m_net for Balance, and Formula reads
    // cells of this very row, so "flag" must stand before "sumbedbes", and operands before their
    // formula.
    for (Cell& cell : m_cells) {
        if (!repeats(cell, record)) {
            QString text = textOf(cell, record, row);
            if (text != cell.text) cell.text = std::move(text);  // equal neighbours share one text
        }
        m_rows.setShown(cell.column, row, cell.text);
    }
    m_last = record;
}

bool MemoryRowWriter::repeats(const Cell& cell, int record) const {
    // Only a cell with a field can repeat the last record's text; a formula depends on other cells
    // of its row and is worked out each time.
    return cell.field >= 0 && m_last >= 0 &&
           sqlserver::ResultWriter::shareText(*m_records, record, m_last, m_places[size_t(cell.field)]);
}

QString MemoryRowWriter::textOf(const Cell& cell, int record, int row) {
    switch (cell.kind) {
        case Kind::Text:
            return m_records->text(record, m_places[size_t(cell.field)]).trimmed();
        case Kind::Tick:
            return isTrue(m_records->text(record, m_places[size_t(cell.field)])) ? QStringLiteral("-") : QString();
        case Kind::CreditMark:
            return QString::number(amount(record, cell.field) >= Amount(1.0));
        case Kind::Fixed:
            return cell.text;
        case Kind::Side:
            m_net = amount(record, m_debitField) - amount(record, m_creditField);
            return sideOf(m_net);
        case Kind::Balance:
            // Nets of 100 and -150 leave 100, then -50; the second is shown as 50, and only the
            // side tells that it is a credit.
            m_balance += m_net;
            m_rows.setShown(m_sideColumn, row, sideOf(m_balance));
            return numberText(magnitude(m_balance));
        case Kind::Turnover:
            return numberText(amount(record, m_debitField) + amount(record, m_creditField));
        case Kind::Formula: {
            const Amount value = evaluate(cell.formula, row);
            return numberText(magnitude(value));
        }
    }
    return {};
}

Amount MemoryRowWriter::amount(int record, int field) const {
    return field < 0 ? Amount() : Amount(m_records->number(record, m_places[size_t(field)]));
}

// From left to right, without precedence.
Amount MemoryRowWriter::evaluate(const std::vector<Operand>& formula, int row) const {
    // Starts at 0 and takes the operands in turn: "A-B*C" with 10, 4 and 2 gives (10-4)*2 = 12.
    Amount value;
    for (const auto& [sign, column] : formula) {
        const Amount next = amountOrZero(m_rows.cell(column, row));
        value = sign == u'+' ? value + next : sign == u'-' ? value - next : sign == u'*' ? value * next : value / next;
    }
    return value;
}

QString MemoryRowWriter::numberText(Amount value) const {
    return m_rounds ? FormatRoundNumber(WithDecimals, value.toDouble()) : value.text();
}

const QString& MemoryRowWriter::sideOf(Amount balance) const {
    // The comparison serves as an index: 0 for a debit balance, 1 for a credit one; 2 is the mark
    // for zero.
    return m_sides[balance.isZero() ? 2 : balance < Amount()];
}
