/*
 * Keeps a result as 32-bit cells, row after row, beside blocks of texts, and turns a cell into its
 * text when asked. ResultWriter takes the rows of a running SQLite statement, makes the text that
 * each value is shown as and stores it, unless the value above in the column has the same;
 * finish() then hands the result over. A writer on an existing result changes single cells and
 * rows. The cell of a row and column has the index row * columns + column, on which the readers
 * and the writer must agree.
 */
#include "sqlserver/ResultSet.h"

#include "sqlserver/Number.h"
#include "sqlserver/ResultWriter.h"
#include "sqlserver/engine/Functions.h"

#include <sqlite3.h>

#include <bit>
#include <cmath>
#include <limits>

namespace sqlserver {
namespace {

// A stored text is its length, in one byte or four, and its bytes. The first block begins with the usual ones.
using Cell = ResultSet::Data::Cell;
constexpr Cell nullCell = 0;
// The cells around are offsets into this string, length bytes included: null at 0, the empty text
// at 1, the 4 before True at 2, the 5 before False at 7. They change only together.
constexpr char firstTexts[] = "\0\0\4True\5False";
constexpr Cell emptyCell = 1;
constexpr Cell trueCell = 2;
constexpr Cell falseCell = 7;
constexpr qsizetype blockSize = qsizetype(1) << ResultSet::Data::placeBits;
// A cell is the block's number shifted by 20 bits plus the offset in it: offset 5 of block 3 is
// 3145733. Twelve bits are left for the block, so there are at most 4096.
constexpr qsizetype maxBlocks = qsizetype(1) << (32 - ResultSet::Data::placeBits);

bool isSameName(QStringView a, QStringView b) {
    return a.size() == b.size() && (a == b || a.compare(b, Qt::CaseInsensitive) == 0);  // the first is much quicker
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
    // Only the beginning is compared, since a time may carry its precision, as in time(3). A
    // datetime keeps both parts.
    return column.declaredType.startsWith(u"time", Qt::CaseInsensitive) ? stored.substr(blank + 1) : stored;
}

}  // namespace

// The high bit of the first byte tells the form: 5 is a whole length, while 0x80 0x00 0x01 0x2C is
// 300 in four bytes. The view points into the block and is valid no longer than that.
std::string_view ResultSet::Data::text(Cell cell) const {
    const char* place = blocks[cell >> placeBits].constData() + (cell & (blockSize - 1));
    const auto byte = [&](int i) { return quint32(static_cast<unsigned char>(place[i])); };
    if (byte(0) < 0x80) return {place + 1, byte(0)};
    return {place + 4, (byte(0) & 0x7F) << 24 | byte(1) << 16 | byte(2) << 8 | byte(3)};
}

// These stand here because QSharedDataPointer needs the complete Data to copy or delete it, and
// the header only declares it.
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
// Needs a result with data and an index in range, as do the readers of cells below; only the
// counts, isEditable and tableName allow for a result without data.
const Column& ResultSet::column(int index) const {
    return m_data->shape.columns[index];
}

int ResultSet::columnIndex(QStringView name) const {
    for (int i = 0; i < columnCount(); ++i)
        if (isSameName(column(i).name, name)) return i;
    return -1;
}

// The place decides, not the text: null and the empty text both read as "" but lie at 0 and 1.
bool ResultSet::isNull(int row, int column) const {
    return m_data->cells[size_t(row) * size_t(columnCount()) + size_t(column)] == nullCell;
}

QString ResultSet::text(int row, int column) const {
    const std::string_view text = m_data->text(m_data->cells[size_t(row) * size_t(columnCount()) + size_t(column)]);
    return QString::fromUtf8(text.data(), qsizetype(text.size()));
}

double ResultSet::number(int row, int column) const {
    const Cell cell = m_data->cells[size_t(row) * size_t(columnCount()) + size_t(column)];
    // "True" is no number to parseNumber, so it is caught here; "False" fails to parse and becomes
    // the 0 that it should be.
    if (cell == trueCell) return 1;
    return parseNumber(m_data->text(cell)).value_or(0);
}

bool ResultSet::isEditable() const {
    return m_data && !m_data->shape.tableName.isEmpty();
}
QString ResultSet::tableName() const {
    return m_data ? m_data->shape.tableName : QString();
}
// Row ids are kept only for a result with a table name, so isEditable() comes first.
qint64 ResultSet::rowId(int row) const {
    return m_data->rowIds[size_t(row)];
}

ResultWriter::ResultWriter(const ResultShape& shape) {
    m_result.m_data = new ResultSet::Data;
    m_data = m_result.m_data.data();
    m_data->shape = shape;
    m_data->blocks = {QByteArray(firstTexts, sizeof firstTexts - 1)};
}

// The non-const data() detaches: rows shared with copies are duplicated here, before the first
// change. m_result stays empty, so finish() belongs to the other constructor, and `existing` must
// outlive the writer.
ResultWriter::ResultWriter(ResultSet& existing) : m_data(existing.m_data.data()) {}

void ResultWriter::readRow(sqlite3_stmt* statement) {
    const size_t count = size_t(m_data->shape.columns.size());
    m_above.resize(count);
    for (size_t i = 0; i < count; ++i) m_data->cells.push_back(cellOf(sqlite3_column_value(statement, int(i)), i));
    // The statement of an editable result must give one column more than the shape has: the row
    // id, behind the last shown one.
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
    // Only the cells go; their texts stay in the blocks, where other cells may share them.
    m_data->cells.erase(begin, begin + count);
    if (!m_data->rowIds.empty()) m_data->rowIds.erase(m_data->rowIds.begin() + row);
    --m_data->rows;
}

void ResultWriter::setText(int row, int column, std::string_view text) {
    Cell& cell = m_data->cells[size_t(row) * size_t(m_data->shape.columns.size()) + size_t(column)];
    // The old cell is passed as the one above, so writing the same text again stores nothing.
    // Otherwise a new text is added and the old one left, as other rows may point to it.
    cell = store(text, cell);
}

void ResultWriter::setNull(int row, int column) {
    m_data->cells[size_t(row) * size_t(m_data->shape.columns.size()) + size_t(column)] = nullCell;
}

ResultSet ResultWriter::finish() {
    // A new block reserves its full size at once; what the last one didn't use is given back.
    m_data->blocks.last().squeeze();
    m_data->rowIds.shrink_to_fit();
    return std::move(m_result);
}

static Cell cellIn(const ResultSet::Data& result, int row, int column) {
    return result.cells[size_t(row) * size_t(result.shape.columns.size()) + size_t(column)];
}

bool ResultWriter::shareText(const ResultSet& result, int row, int other, int column) {
    // Equal texts with another value between them lie at two places, hence the false that proves
    // nothing.
    return cellIn(*result.m_data, row, column) == cellIn(*result.m_data, other, column);
}

std::string_view ResultWriter::storedText(const ResultSet& result, int row, int column) {
    return result.m_data->text(cellIn(*result.m_data, row, column));
}

// A null or a bit leaves `above` as it is, so 5, null, 5 still stores one text. The type in a
// fresh Value is 0, which SQLite gives to no value; thus even a first number 0 gets its text.
Cell ResultWriter::cellOf(sqlite3_value* value, size_t index) {
    const Column& column = m_data->shape.columns[qsizetype(index)];
    Value& above = m_above[index];
    NumberBuffer buffer;
    const int type = sqlite3_value_type(value);
    switch (type) {
        case SQLITE_NULL:
            return nullCell;
        case SQLITE_INTEGER: {
            const qint64 number = sqlite3_value_int64(value);
            if (column.type == Type::Bit) return number ? trueCell : falseCell;
            if (above.type != type || above.bits != number)
                above = {type, number, store(formatNumber(number, buffer), above.cell)};
            return above.cell;
        }
        case SQLITE_FLOAT: {
            const double number = sqlite3_value_double(value);
            const auto bits = std::bit_cast<qint64>(number);
            // Different bits can still give one text: 0.3 and 0.30000000000000004 both show as
            // 0.3, and store() then returns the cell above.
            if (above.type != type || above.bits != bits)
                above = {type, bits, store(shownNumber(number, column, buffer), above.cell)};
            return above.cell;
        }
        case SQLITE_BLOB: {
            const auto* data = static_cast<const char*>(sqlite3_value_blob(value));
            // Hex digits without 0x, which whoever writes them into a statement must add. Blobs
            // aren't compared with the one above.
            return store(QByteArray::fromRawData(data, sqlite3_value_bytes(value)).toHex().toStdString(), nullCell);
        }
        default:
            break;
    }
    const auto* data = reinterpret_cast<const char*>(sqlite3_value_text(value));
    // The bytes are counted after sqlite3_value_text, which may convert the value; the count then
    // fits the UTF-8 text.
    const std::string_view text(data, size_t(sqlite3_value_bytes(value)));
    above = {type, 0, store(column.type == Type::DateTime ? shownDate(text, column) : text, above.cell)};
    return above.cell;
}

Cell ResultWriter::store(std::string_view text, Cell above) {
    if (text.empty()) return emptyCell;
    // nullCell means that there is nothing to share; its text would be the empty one, which never
    // gets here.
    if (above != nullCell && m_data->text(above) == text) return above;
    // Four bytes are reckoned for the length even where one is enough. A text never spans blocks:
    // one longer than a block begins a new one at offset 0 and makes it larger, and the next text
    // finds it full.
    if (const qsizetype end = m_data->blocks.last().size() + qsizetype(text.size()) + 4; end > blockSize) {
        if (m_data->blocks.size() == maxBlocks) {
            throw Error(ErrorKind::Storage, QStringLiteral("The result is too large"));
        }
        m_data->blocks.emplace_back().reserve(blockSize);
    }
    QByteArray& texts = m_data->blocks.last();
    // Taken before anything is appended, so that the place is that of the length and not of the
    // first character.
    const Cell place = Cell(m_data->blocks.size() - 1) << ResultSet::Data::placeBits | Cell(texts.size());
    const auto length = quint32(text.size());
    if (length < 0x80) {
        texts.append(char(length));
    } else {
        const char bytes[] = {char(0x80 | length >> 24), char(length >> 16), char(length >> 8), char(length)};
        texts.append(bytes, 4);
    }
    texts.append(text.data(), qsizetype(text.size()));
    return place;
}

}  // namespace sqlserver
