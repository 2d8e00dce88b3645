#include "sqlserver/ResultSet.h"

#include "sqlserver/Number.h"
#include "sqlserver/ResultWriter.h"
#include "sqlserver/engine/Functions.h"

#include <sqlite3.h>

#include <cmath>
#include <limits>

namespace sqlserver {
namespace {

// A stored text is its length, in one byte or four, and its bytes. Every block begins with those of the usual cells.
using Cell = ResultSet::Data::Cell;
constexpr Cell nullCell = 0;
constexpr char firstTexts[] = "\0\0\4True\5False";
constexpr Cell emptyCell = 1;
constexpr Cell trueCell = 2;
constexpr Cell falseCell = 7;

int compareNames(QStringView a, QStringView b) {
    return a.size() != b.size() ? 1 : a.compare(b, Qt::CaseInsensitive);
}

// A decimal's own places are all meant, also where they make a sixteenth digit.
std::string_view shownNumber(double number, const Column& column, NumberBuffer& buffer) {
    constexpr double large = 1e9;  // below it no amount has so many digits, and the type needn't be read
    if (std::fabs(number) < large || number == std::trunc(number)) return formatNumber(number, buffer);
    const auto type = parseType(column.declaredType);
    return type && type->hasScale() ? formatNumber(number, buffer, type->scale) : formatNumber(number, buffer);
}

// A date and a time are stored as whole moments, "2024-03-01 10:30:00.000", so that all of them compare.
std::string_view shownDate(std::string_view stored, const Column& column) {
    const size_t blank = stored.find(' ');
    if (blank == stored.npos) return stored;
    if (column.declaredType.compare(u"date", Qt::CaseInsensitive) == 0) return stored.substr(0, blank);
    return column.declaredType.startsWith(u"time", Qt::CaseInsensitive) ? stored.substr(blank + 1) : stored;
}

}  // namespace

std::string_view ResultSet::Data::text(Cell cell) const {
    const char* place = texts.constData() + cell;
    const auto byte = [&](int i) { return quint32(static_cast<unsigned char>(place[i])); };
    if (byte(0) < 0x80) return {place + 1, byte(0)};
    return {place + 4, (byte(0) & 0x7F) << 24 | byte(1) << 16 | byte(2) << 8 | byte(3)};
}

ResultSet::ResultSet() = default;
ResultSet::ResultSet(const ResultSet&) = default;
ResultSet::ResultSet(ResultSet&&) noexcept = default;
ResultSet& ResultSet::operator=(const ResultSet&) = default;
ResultSet& ResultSet::operator=(ResultSet&&) noexcept = default;
ResultSet::~ResultSet() = default;

int ResultSet::rowCount() const {
    return m_data ? m_data->rows : 0;
}
int ResultSet::columnCount() const {
    return m_data ? int(m_data->shape.columns.size()) : 0;
}
const Column& ResultSet::column(int index) const {
    return m_data->shape.columns[index];
}

int ResultSet::columnIndex(QStringView name) const {
    for (int i = 0; i < columnCount(); ++i)
        if (compareNames(column(i).name, name) == 0) return i;
    return -1;
}

bool ResultSet::isNull(int row, int column) const {
    return m_data->cells[size_t(row) * size_t(columnCount()) + size_t(column)] == nullCell;
}

QString ResultSet::text(int row, int column) const {
    const std::string_view text = m_data->text(m_data->cells[size_t(row) * size_t(columnCount()) + size_t(column)]);
    return QString::fromUtf8(text.data(), qsizetype(text.size()));
}

double ResultSet::number(int row, int column) const {
    const Cell cell = m_data->cells[size_t(row) * size_t(columnCount()) + size_t(column)];
    if (cell == trueCell) return 1;
    return parseNumber(m_data->text(cell)).value_or(0);
}

bool ResultSet::isEditable() const {
    return m_data && !m_data->shape.tableName.isEmpty();
}
QString ResultSet::tableName() const {
    return m_data ? m_data->shape.tableName : QString();
}
qint64 ResultSet::rowId(int row) const {
    return m_data->rowIds[size_t(row)];
}

ResultWriter::ResultWriter(const ResultShape& shape) {
    m_result.m_data = new ResultSet::Data;
    m_data = m_result.m_data.data();
    m_data->shape = shape;
    m_data->texts = QByteArray(firstTexts, sizeof firstTexts - 1);
}

ResultWriter::ResultWriter(ResultSet& existing) : m_data(existing.m_data.data()) {}

void ResultWriter::readRow(sqlite3_stmt* statement) {
    const size_t count = size_t(m_data->shape.columns.size());
    const size_t begin = m_data->cells.size();
    m_data->cells.resize(begin + count);
    for (size_t i = 0; i < count; ++i) {
        const Cell above = begin == 0 ? nullCell : m_data->cells[begin - count + i];
        m_data->cells[begin + i] =
            cellOf(sqlite3_column_value(statement, int(i)), m_data->shape.columns[qsizetype(i)], above);
    }
    if (!m_data->shape.tableName.isEmpty()) m_data->rowIds.push_back(sqlite3_column_int64(statement, int(count)));
    ++m_data->rows;
}

void ResultWriter::appendRow(qint64 rowId) {
    m_data->cells.resize(m_data->cells.size() + size_t(m_data->shape.columns.size()), nullCell);
    m_data->rowIds.push_back(rowId);
    ++m_data->rows;
}

void ResultWriter::removeRow(int row) {
    const auto count = m_data->shape.columns.size();
    const auto begin = m_data->cells.begin() + row * count;
    m_data->cells.erase(begin, begin + count);
    if (!m_data->rowIds.empty()) m_data->rowIds.erase(m_data->rowIds.begin() + row);
    --m_data->rows;
}

void ResultWriter::setText(int row, int column, std::string_view text) {
    Cell& cell = m_data->cells[size_t(row) * size_t(m_data->shape.columns.size()) + size_t(column)];
    cell = store(text, cell);
}

void ResultWriter::setNull(int row, int column) {
    m_data->cells[size_t(row) * size_t(m_data->shape.columns.size()) + size_t(column)] = nullCell;
}

ResultSet ResultWriter::finish() {
    m_data->texts.squeeze();
    m_data->cells.shrink_to_fit();
    m_data->rowIds.shrink_to_fit();
    return std::move(m_result);
}

bool ResultWriter::shareText(const ResultSet& result, int row, int other, int column) {
    const auto cellIn = [&](int which) {
        return result.m_data->cells[size_t(which) * size_t(result.columnCount()) + size_t(column)];
    };
    return cellIn(row) == cellIn(other);
}

Cell ResultWriter::cellOf(sqlite3_value* value, const Column& column, Cell above) {
    NumberBuffer buffer;
    switch (sqlite3_value_type(value)) {
        case SQLITE_NULL:
            return nullCell;
        case SQLITE_INTEGER: {
            const qint64 number = sqlite3_value_int64(value);
            if (column.type == Type::Bit) return number ? trueCell : falseCell;
            return store(formatNumber(number, buffer), above);
        }
        case SQLITE_FLOAT:
            return store(shownNumber(sqlite3_value_double(value), column, buffer), above);
        case SQLITE_BLOB: {
            const auto* data = static_cast<const char*>(sqlite3_value_blob(value));
            return store(QByteArray::fromRawData(data, sqlite3_value_bytes(value)).toHex().toStdString(), above);
        }
        default:
            break;
    }
    const auto* data = reinterpret_cast<const char*>(sqlite3_value_text(value));
    const std::string_view text(data, size_t(sqlite3_value_bytes(value)));
    return store(column.type == Type::DateTime ? shownDate(text, column) : text, above);
}

Cell ResultWriter::store(std::string_view text, Cell above) {
    if (text.empty()) return emptyCell;
    if (above != nullCell && m_data->text(above) == text) return above;
    QByteArray& texts = m_data->texts;
    const qsizetype place = texts.size();
    if (place + qsizetype(text.size()) + 4 > qsizetype(std::numeric_limits<Cell>::max())) {
        throw Error(ErrorKind::Storage, QStringLiteral("The result is too large"));
    }
    const auto length = quint32(text.size());
    if (length < 0x80) {
        texts.append(char(length));
    } else {
        const char bytes[] = {char(0x80 | length >> 24), char(length >> 16), char(length >> 8), char(length)};
        texts.append(bytes, 4);
    }
    texts.append(text.data(), qsizetype(text.size()));
    return Cell(place);
}

}  // namespace sqlserver
