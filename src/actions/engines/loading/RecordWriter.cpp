/*
 * Turns the records of a statement into grid texts. A RecordTexts notes at construction which
 * field and which conversion each stored column has, and converts a text when it is asked for.
 * RecordWriter either copies single records with write() or hands the whole source to the grid
 * with showAll(). Both use the same RecordTexts, which is held by shared pointer because the grid
 * is given it too.
 */
#include "actions/engines/loading/RecordWriter.h"

#include "sqlserver/LongReading.h"
#include "sqlserver/ResultWriter.h"
#include "toolkit/table/GridStore.h"
#include "toolkit/table/PickItems.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <charconv>

bool isStored(const TZyColumn& column) {
    return (column.FieldKind == fkData || column.FieldKind == fkInternalCalc) && !column.FieldName.trimmed().isEmpty();
}

void stepLoad(int record) {
    StepWaitBox(record);
    sqlserver::requirePatience();
}

QStringList storedFields(const GridTable& grid) {
    QStringList fields;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (isStored(grid.column(index))) fields << grid.column(index).FieldName;
    return fields;
}

// What the columns were when their records were read counts, also for rows that are looked at later.
class RecordTexts : public RowSource {
public:
    RecordTexts(const GridTable& grid, const TZyQuery& query) : m_records(query.rows()) {
        m_columns.resize(size_t(grid.columnCount()));
        for (int index = 1; index < grid.columnCount(); ++index) {
            const TZyColumn& column = grid.column(index);
            if (!isStored(column)) continue;
            Column& read = m_columns[size_t(index)];
            read.field = query.fieldIndex(column.FieldName.trimmed());
            read.isTick = column.ColumnType == EtBoolean;
            read.isDate = column.isDate();
            // Only numeric combo columns translate: the record holds an item's name and the grid
            // gets its code.
            if (column.ColumnType == EtNumber && column.isCombo()) read.items = {column.PickList, column.IndexList};
        }
    }

    int count() const { return m_records.rowCount(); }
    bool has(int column) const { return m_columns[size_t(column)].field >= 0; }

    QString text(int record, int index) override {
        Column& column = m_columns[size_t(index)];
        if (column.field < 0) return {};
        // Where the record has the same stored text as the one read last, the converted text is
        // handed out again without converting. Otherwise an equal result still keeps the old
        // string, so rows with equal values share its memory. `last` has to follow each read,
        // since the next comparison is made with that record.
        if (column.last < 0 || !sqlserver::ResultWriter::shareText(m_records, record, column.last, column.field)) {
            QString text = textOf(column, record);
            if (text != column.text) column.text = std::move(text);  // equal neighbours share one text
        }
        column.last = record;
        return column.text;
    }

    std::optional<double> wholeNumber(int record, int index) override {
        // Up to 15 digits a double holds each whole number exactly. A minus sign counts as one of
        // the 15 characters.
        constexpr size_t exactDigits = 15;
        const int field = m_columns[size_t(index)].field;
        if (field < 0) return {};
        const std::string_view text = sqlserver::ResultWriter::storedText(m_records, record, field);
        qint64 number = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        // The number has to use up the whole text: "1500" gives 1500, while "12.50" stops at the
        // point and gives nothing, as does an empty text.
        const bool isWhole = !text.empty() && text.size() <= exactDigits && end == text.data() + text.size();
        return isWhole && error == std::errc() ? std::optional(double(number)) : std::nullopt;
    }

private:
    struct Column {
        int field = -1;
        bool isTick = false, isDate = false;
        std::pair<QStringList, QStringList> items;  // names and codes
        int last = -1;                              // the record that was read last
        QString text;
    };

    QString textOf(const Column& column, int record) const {
        QString text = m_records.text(record, column.field).trimmed();
        if (column.isTick) return isTrue(text) || text == u"-" || text == u"*" ? QStringLiteral("-") : QString();
        if (column.isDate && !text.isEmpty()) return NormalizeMaskedDateText(text);  // an empty mask would be saved
        return column.items.first.isEmpty() ? text : codeOfItem(column.items.first, column.items.second, text);
    }

    sqlserver::ResultSet m_records;
    std::vector<Column> m_columns;
};

RecordWriter::RecordWriter(GridTable& grid, const TZyQuery& query)
    : m_grid(grid), m_texts(std::make_shared<RecordTexts>(grid, query)), m_tick(grid.fieldIndex(u"Selected")) {}

// State and tick belong to what stood in the row before, so both are cleared first. Columns
// without a field keep their content.
void RecordWriter::write(int record, int row) {
    m_grid.setRowState(row, {});
    m_grid.setShown(m_tick, row, {});
    for (int index = 1; index < m_grid.columnCount(); ++index)
        if (m_texts->has(index)) m_grid.setShown(index, row, m_texts->text(record, index));
}

void RecordWriter::showAll(int firstRow) {
    showSource(m_grid, firstRow, m_texts->count(), m_texts);
    const int current = m_grid.currentRow();
    // With firstRow 3 and the current row 5, record 2 is written.
    if (current >= firstRow) write(current - firstRow, current);  // fields outside the rows follow the current record
}
