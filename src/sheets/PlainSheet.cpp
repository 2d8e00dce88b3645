/*
 * Writes and reads a sheet as a flat run of records, each with a 16-bit kind, a 16-bit size and
 * that many bytes, all little-endian. The writer puts out the opening records on construction, one
 * record for each cell and the closing one in finish, which then commits the file. Reading walks
 * the same records, gathers labels and numbers in SheetCells, and accepts the content only if it
 * meets the closing record.
 */
#include "sheets/PlainSheet.h"

#include "session/Texts.h"
#include "sheets/SheetCells.h"
#include "sqlserver/Error.h"
#include "toolkit/values/Texts.h"

#include <QStringDecoder>
#include <QStringEncoder>
#include <QtEndian>

namespace {

constexpr int bofRecord = 0x0809, codePageRecord = 0x0042, numberRecord = 0x0203, labelRecord = 0x0204,
              eofRecord = 0x000A;
// A place is three 16-bit values, the first two being row and column. A label adds the 16-bit
// length of its text, a number adds eight bytes.
constexpr int placeSize = 6, labelHead = placeSize + 2, numberSize = placeSize + 8;
constexpr int longestText = 0xFFFF - labelHead, lastRow = 0xFFFF;
constexpr char codePage[] = "windows-1256";
constexpr int codePageNumber = 1256;

QByteArray encoded(QString text) {
    // The code page has no Persian yeh, so the Arabic one stands in for it.
    text.replace(u'ی', u'ي');
    QByteArray bytes = QStringEncoder(codePage)(latinDigits(text));
    // The cut at 65527 bytes keeps the record's size, which is the text and the 8 bytes before it,
    // within 16 bits.
    return bytes.replace('\x1a', '?').left(longestText);
}

}  // namespace

PlainSheetWriter::PlainSheetWriter(const QString& file) : m_file(file) {
    if (!m_file.open(QIODevice::WriteOnly)) failSheet(m_file.errorString());
    numbers({bofRecord, 8, 0, 0x0010, 0, 0});
    numbers({codePageRecord, 2, codePageNumber});  // else names are garbled wherever the system isn't Persian
}

void PlainSheetWriter::numbers(std::initializer_list<int> values) {
    for (const int value : values) {
        const quint16 bytes = qToLittleEndian(quint16(value));
        m_file.write(reinterpret_cast<const char*>(&bytes), 2);
    }
}

void PlainSheetWriter::beginCell(int kind, int size, int row, int col) {
    // Rows are stored in 16 bits: 65536 would come out as row 0.
    if (row > lastRow) failLongSheet();
    numbers({kind, size, row, col, 0});
}

void PlainSheetWriter::WriteXlsLabel(int col, int row, const QString& text) {
    const QByteArray bytes = encoded(text);
    const int size = int(bytes.size());
    beginCell(labelRecord, labelHead + size, row, col);
    numbers({size});
    m_file.write(bytes);
}

void PlainSheetWriter::WriteXlsNumber(int col, int row, double value) {
    beginCell(numberRecord, numberSize, row, col);
    const double bytes = qToLittleEndian(value);
    m_file.write(reinterpret_cast<const char*>(&bytes), sizeof bytes);
}

void PlainSheetWriter::finish() {
    numbers({eofRecord, 0});
    if (!m_file.commit()) failSheet(m_file.errorString());
}

QList<QStringList> readPlainSheet(const QByteArray& content) {
    const auto number = [&](qsizetype at) { return int(qFromLittleEndian<quint16>(content.constData() + at)); };
    SheetCells cells;
    QStringDecoder decode(codePage);
    for (qsizetype at = 0; at + 4 <= content.size();) {
        const int kind = number(at), size = number(at + 2);
        const qsizetype next = at + 4 + size;
        // Checked before the size, so a closing record counts as soon as its four bytes are there.
        if (kind == eofRecord) return cells.take();
        if (next > content.size()) break;
        if (kind == labelRecord && size >= labelHead) {
            const int row = number(at + 4), col = number(at + 6);
            const QString text = decode(content.mid(at + 4 + labelHead, size - labelHead));
            cells.put(row, col, text);
        } else if (kind == numberRecord && size == numberSize) {
            const double value = qFromLittleEndian<double>(content.constData() + at + 4 + placeSize);
            cells.put(number(at + 4), number(at + 6), numberText(value));
        }
        // Records of other kinds are stepped over by their size.
        at = next;
    }
    failDamagedSheet();  // the file was cut off, so the last columns are missing
}
