/*
 * Walks the binary records of an old workbook and puts results of formulas, error cells and copies
 * of merged texts into SheetCells. If the file is a container, its sectors are first joined into
 * the workbook's stream; else the file itself is the stream. The walk starts at the wanted sheet
 * and ends with it, and remembers the place of the last formula, because a text result follows in
 * a record that has no place. Places outside the data end in the error for damaged sheets.
 */
#include "sheets/StoredResults.h"

#include "sheets/SheetCells.h"
#include "toolkit/values/Texts.h"

#include <QPoint>
#include <QStringDecoder>
#include <QtEndian>

namespace {

// Every place comes from the file, so every access is checked.
QByteArrayView part(QByteArrayView bytes, qsizetype at, qsizetype size) {
    if (at < 0 || size < 0 || at + size > bytes.size()) failDamagedSheet();
    return bytes.sliced(at, size);
}

template <class Number>
Number numberAt(QByteArrayView bytes, qsizetype at) {
    return qFromLittleEndian<Number>(part(bytes, at, sizeof(Number)).data());
}

QString wideText(QByteArrayView bytes) {
    return QStringDecoder(QStringDecoder::Utf16LE)(bytes);
}

// The container around a workbook: named streams in chains of sectors, the short ones in small sectors of one stream.
class Container {
public:
    // The header fills one whole sector, so sector 0 begins right behind it, at 512 or 4096. The
    // constructor then builds m_links in two steps: first the list of sectors that hold links,
    // then the links themselves.
    explicit Container(QByteArrayView file) : m_size(numberAt<quint16>(file, 0x1E) == 12 ? 4096 : 512) {
        m_header = part(file, 0, m_size);
        m_sectors = file.sliced(m_size);
        QByteArray tableSectors = part(file, 0x4C, 109 * 4).toByteArray();
        // The header has room for 109 sector numbers. More follow in sectors whose last four bytes
        // name the next one, so a sector of 512 bytes brings 127; a negative number ends the
        // chain.
        for (qint32 more = field(0x44); more >= 0; more = numberAt<qint32>(sector(more), m_size - 4)) {
            tableSectors += sector(more).chopped(4);
            // A list larger than the file can only come from a chain that runs in a circle.
            if (tableSectors.size() > file.size()) failDamagedSheet();
        }
        for (qint32 index = 0; index < field(0x2C); ++index) {
            m_links += sector(numberAt<qint32>(tableSectors, index * 4));
            if (m_links.size() > file.size()) failDamagedSheet();
        }
    }

    QByteArray workbook() const {
        constexpr int entrySize = 128, startAt = 0x74, sizeAt = 0x78, smallSector = 64;
        const QByteArray directory = stream(field(0x30));
        for (qsizetype at = 0; at < directory.size(); at += entrySize) {
            const QString name = wideText(part(directory, at, 64)).section(QChar(0), 0, 0).toLower();
            if (name != u"workbook" && name != u"book") continue;
            const qint32 start = numberAt<qint32>(directory, at + startAt);
            // Long streams lie in ordinary sectors. A shorter one is cut from the stream of the
            // directory's first entry, in pieces of 64 bytes, with a table of links of its own.
            if (numberAt<qint32>(directory, at + sizeAt) >= field(0x38)) return stream(start);
            return chain(stream(numberAt<qint32>(directory, startAt)), smallSector, stream(field(0x3C)), start);
        }
        failDamagedSheet();
    }

private:
    qint32 field(int at) const { return numberAt<qint32>(m_header, at); }
    QByteArrayView sector(qint32 index) const { return part(m_sectors, index * m_size, m_size); }
    QByteArray stream(qint32 start) const { return chain(m_sectors, m_size, m_links, start); }

    // Joins the sectors from start on, where the link at index * 4 names the next sector and a
    // negative one ends the chain. With start 5, link 5 being 9 and link 9 being -2, the content
    // is sector 5 and then sector 9.
    static QByteArray chain(QByteArrayView sectors, qsizetype size, QByteArrayView links, qint32 start) {
        QByteArray content;
        for (qsizetype index = start; index >= 0; index = numberAt<qint32>(links, index * 4)) {
            const qsizetype left = sectors.size() - index * size;  // the last sector of a file may be short
            // An index further behind the end makes left negative, which part refuses. One exactly
            // at the end gives left 0 and passes part, so the next line has to catch it.
            content += part(sectors, index * size, std::min(size, left));
            if (left == 0 || content.size() > sectors.size()) failDamagedSheet();  // a circle
        }
        return content;
    }

    qsizetype m_size;
    QByteArrayView m_header, m_sectors;
    QByteArray m_links;
};

// The low byte names a record; the high one is the generation of the format, 0 in the oldest and for some in the
// newest.
enum RecordKind {
    FlagOrError = 0x05,
    Formula = 0x06,
    FormulaText = 0x07,
    Begin = 0x09,
    End = 0x0A,
    SheetPlace = 0x85,
    MergedAreas = 0xE5
};

// One record: a 16-bit code, a 16-bit size and the data. next is computed from data, so data must
// stay declared before it.
struct Record {
    Record(QByteArrayView stream, qsizetype at)
        : data(part(stream, at + 4, numberAt<quint16>(stream, at + 2))), next(at + 4 + data.size()) {
        const int code = numberAt<quint16>(stream, at);
        // Codes that aren't accepted keep kind -1, so that a foreign record with the same low byte
        // isn't mistaken: 0x0006, 0x0206 and 0x0406 are formulas, 0x0806 is not.
        if (code >> 8 == 0 || code >> 8 == 2 || code == 0x0406 || code == 0x0409 || code == 0x0809) kind = code & 0xFF;
    }
    QByteArrayView data;
    qsizetype next;
    int kind = -1;
};

qsizetype startOfSheet(QByteArrayView stream, int number) {
    for (Record record(stream, 0); record.kind != End; record = Record(stream, record.next)) {
        // number counts down at each listed sheet, so 2 gives the position named by the second
        // record.
        if (record.kind == SheetPlace && --number == 0) return numberAt<qint32>(record.data, 0);
    }
    return 0;  // a file of one sheet has no list of them
}

QString errorText(int code) {
    constexpr std::pair<int, const char*> errors[] = {{0x00, "#NULL!"}, {0x07, "#DIV/0!"}, {0x0F, "#VALUE!"},
                                                      {0x17, "#REF!"},  {0x1D, "#NAME?"},  {0x24, "#NUM!"}};
    for (const auto& [known, text] : errors) {
        if (known == code) return QLatin1String(text);
    }
    return QStringLiteral("#N/A");
}

// Eight bytes: a number, or a mark for a flag, an error, or a text that follows in a record of its own.
QString resultText(QByteArrayView result) {
    // As the top bytes of a double, 0xFFFF would mean "not a number", so no ordinary result is
    // lost to the mark.
    if (numberAt<quint16>(result, 6) != 0xFFFF) return numberText(numberAt<double>(result, 0));
    const int value = quint8(result[2]);
    // Byte 0 tells the sort of result and byte 2 holds its value. A text gives an empty string
    // here, and readStoredResults waits for its record.
    return result[0] == 1 ? QString::number(value) : result[0] == 2 ? errorText(value) : QString();
}

enum class Generation { Oldest, Middle, Unicode };

Generation generationOf(QByteArrayView stream) {
    // Compares the full code, not the low byte: 0x0009 is the oldest generation, while 0x0209 and
    // 0x0409 fall to the middle one.
    if (numberAt<quint16>(stream, 0) == Begin) return Generation::Oldest;
    const bool isNewest = numberAt<quint16>(stream, 0) == 0x0809 && numberAt<quint16>(stream, 4) == 0x0600;
    return isNewest ? Generation::Unicode : Generation::Middle;
}

// The oldest generation has one byte of length, the others two. The newest adds a byte whose
// lowest bit means two bytes a letter: length 5 with that bit set reads 10 bytes from offset 3.
QString formulaText(QByteArrayView data, Generation generation) {
    QStringDecoder narrow("windows-1256");
    if (generation == Generation::Oldest) return narrow(part(data, 1, numberAt<quint8>(data, 0)));
    const int length = numberAt<quint16>(data, 0);
    if (generation == Generation::Middle) return narrow(part(data, 2, length));
    return numberAt<quint8>(data, 2) & 1 ? wideText(part(data, 3, length * 2))
                                         : QString::fromLatin1(part(data, 3, length));
}

// Merged areas stand behind all cells: first and last row, first and last column of each area.
void repeatInAreas(QByteArrayView areas, SheetCells& cells) {
    constexpr int size = 8;
    // The areas follow a 16-bit count. Texts are repeated downwards in an area's first column, not
    // across its other columns.
    for (int area = 0, at = 2; area < numberAt<quint16>(areas, 0); ++area, at += size)
        cells.repeatBelow(numberAt<quint16>(areas, at), numberAt<quint16>(areas, at + 4),
                          numberAt<quint16>(areas, at + 2));
}

}  // namespace

void readStoredResults(const QByteArray& file, int sheetNumber, SheetCells& cells, MergedText merged) {
    const QByteArray stream = file.startsWith("\xD0\xCF\x11\xE0") ? Container(file).workbook() : file;
    const Generation generation = generationOf(stream);
    // In the oldest generation the value stands one byte further behind row and column.
    const int valueAt = generation == Generation::Oldest ? 7 : 6;
    QPoint place;
    int depth = 0;  // charts lie inside their sheet, between a beginning and an end of their own
    for (Record record(stream, startOfSheet(stream, sheetNumber));; record = Record(stream, record.next)) {
        if (record.kind == Begin) ++depth;
        // The sheet's own beginning makes depth 1 and a chart's makes it 2, which skips the
        // chart's records. The chart's end brings back 1, and the sheet's end brings 0 and
        // returns.
        if (record.kind == End && --depth <= 0) return;
        if (depth > 1) continue;
        // Copies what cells holds by now, so a caller that fills in the other cells has to do it
        // before this call.
        if (record.kind == MergedAreas && merged == MergedText::InEachRow) repeatInAreas(record.data, cells);
        if (record.kind == Formula || record.kind == FlagOrError)
            place = {numberAt<quint16>(record.data, 2), numberAt<quint16>(record.data, 0)};
        QString text;
        if (record.kind == Formula) text = resultText(part(record.data, valueAt, 8));
        if (record.kind == FormulaText) text = formulaText(record.data, generation);
        // The byte behind the value tells an error from a flag; flags are left out here.
        if (record.kind == FlagOrError && numberAt<quint8>(record.data, valueAt + 1) != 0)
            text = errorText(numberAt<quint8>(record.data, valueAt));
        if (!text.isEmpty()) cells.put(place.y(), place.x(), text);
    }
}
