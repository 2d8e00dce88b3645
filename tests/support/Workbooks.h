// Small spreadsheet files of both kinds, as other programs write them.
#pragma once

#include "sheets/ZipArchive.h"

#include <QMap>
#include <QtEndian>

using WorkbookParts = QMap<QString, QByteArray>;

// Returns the file's name, so that a call can stand where a test needs a path.
inline QString zipped(const QString& file, const WorkbookParts& parts) {
    ZipArchive book(file, ZipArchive::Write);
    for (auto part = parts.begin(); part != parts.end(); ++part) book.addContent(part.value(), part.key());
    book.finish();
    return file;
}

// Shared texts in several runs, dates as numbers with a format, cells left out.
inline WorkbookParts sampleWorkbook() {
    // A cell's `s` counts in cellXfs, not in cellStyleXfs: C2 has s='1' and so format 14. The
    // 'day' of format 171 stands in quotes, so F2 stays the number 1000. A2 shows shared text 1,
    // "b" and " c" joined, without the phonetic "no". B2 is left out, and the last cell names no
    // place, so it follows G2.
    return {
        {"xl/workbook.xml", "<workbook xmlns:r='r'><sheets><sheet name='a' sheetId='4' r:id='x'/></sheets></workbook>"},
        {"xl/_rels/workbook.xml.rels", "<Relationships><Relationship Id='x' Target='/xl/s.xml'/></Relationships>"},
        {"xl/sharedStrings.xml",
         "<sst><si><t>a</t></si><si><r><t>b</t></r><r><t xml:space='preserve'> c</t></r>"
         "<rPh sb='0' eb='1'><t>no</t></rPh></si></sst>"},
        {"xl/styles.xml",
         "<styleSheet><numFmts><numFmt numFmtId='170' formatCode='[$-1]yyyy\"d\"h:mm'/>"
         "<numFmt numFmtId='171' formatCode='0\"day\"'/></numFmts><cellStyleXfs><xf numFmtId='14'/>"
         "</cellStyleXfs><cellXfs><xf numFmtId='0'/><xf numFmtId='14'/><xf numFmtId='170'/>"
         "<xf numFmtId='20'/><xf numFmtId='171'/></cellXfs></styleSheet>"},
        {"xl/s.xml",
         "<worksheet><sheetData><row r='2'><c r='A2' t='s'><v>1</v></c><c r='C2' s='1'><v>46132</v></c>"
         "<c r='D2' s='2'><v>46132.5</v></c><c r='E2' s='3'><v>0.25</v></c><c r='F2' s='4'><v>1E+3</v></c>"
         "<c r='G2' t='e'><v>#N/A</v></c><c t='inlineStr'><is><t>h</t></is></c></row></sheetData>"
         "<mergeCells><mergeCell ref='A2:A9'/></mergeCells></worksheet>"},
    };
}

// One cell, which shows a shared text.
inline WorkbookParts workbookOf(const QByteArray& sharedText) {
    // The sample's workbook, links and styles stay; texts and sheet are replaced. The text goes in
    // as XML, so it needs its own <t> or <r> elements.
    WorkbookParts parts = sampleWorkbook();
    parts["xl/sharedStrings.xml"] = "<sst><si>" + sharedText + "</si></sst>";
    parts["xl/s.xml"] = "<worksheet><sheetData><row r='1'><c r='A1' t='s'><v>0</v></c></row></sheetData></worksheet>";
    return parts;
}

// The older kind: records inside a container of four sectors, which are their links, the directory, the links of the
// small sectors, and the small sectors.
inline QByteArray containerAround(const QByteArray& records) {
    // The header takes the first 512 bytes, so sector n begins at (n + 1) * 512: links at 512,
    // directory at 1024, small links at 1536, small sectors at 2048.
    QByteArray bytes = QByteArray::fromHex("d0cf11e0a1b11ae1").leftJustified(5 * 512, '\0');
    const auto put = [&](int at, std::initializer_list<qint32> numbers) {
        qToLittleEndian<qint32>(numbers.begin(), qsizetype(numbers.size()), bytes.data() + at);
    };
    put(0x2C, {1, 1, 0, 4096, 2, 1, -2, 0, 0});
    // One link for each sector: -3 marks the sector of links itself, -2 the end of a chain. The
    // other three sectors are chains of one.
    put(512, {-3, -2, -2, -2});
    put(1024 + 0x74, {3, 512});
    bytes.replace(1024 + 128, 16, QByteArray("W\0o\0r\0k\0b\0o\0o\0k\0", 16));
    // The stream begins in small sector 0, and the size is that of the records without padding.
    put(1024 + 128 + 0x74, {0, qint32(records.size())});
    // Small sectors 0 to 3 form one chain. At 64 bytes each they hold 256 bytes, which is the most
    // that `records` may have.
    put(1536, {1, 2, 3, -2});
    return bytes.replace(2048, records.size(), records);
}

// The text "A" and the number 1.5 in one row, in a container of full sectors: links, directory, and eight of the
// stream.
inline QByteArray oldWorkbook(const QByteArray& texts = QByteArray::fromHex("fc000c00 0100000001000000 0100 00 41")) {
    // The stream is given 4096 bytes, the limit from which a stream lies in full sectors, so no
    // small sectors are needed here. Texts must leave the records within that size.
    QByteArray bytes(11 * 512, '\0');
    const auto put = [&](int at, std::initializer_list<qint32> numbers) {
        qToLittleEndian<qint32>(numbers.begin(), qsizetype(numbers.size()), bytes.data() + at);
    };
    const auto entry = [&](int at, const char16_t* name, int kind, std::initializer_list<qint32> place) {
        const QString text = QString::fromUtf16(name);
        qToLittleEndian<quint16>(text.utf16(), text.size(), bytes.data() + at);
        // The name's length is in bytes and includes the closing zero: "Workbook" has 8 * 2 + 2 =
        // 18. Kind and colour share the same number in its upper bytes.
        put(at + 64, {qint32(text.size() * 2 + 2) | kind << 16 | 1 << 24, -1, -1, -1});
        put(at + 116, place);
    };
    bytes.replace(0, 8, QByteArray::fromHex("d0cf11e0a1b11ae1"));
    put(0x18, {0x3003E, 0x9FFFE, 6});
    put(0x2C, {1, 1, 0, 4096, -2, 0, -2, 0, 0});
    for (int at = 0x50; at < 512; at += 4) put(at, {-1});
    // Sector 2 leads to 3 and so on up to 9, which ends the chain: the eight sectors of the
    // stream.
    put(512, {-3, -2, 3, 4, 5, 6, 7, 8, 9, -2});
    for (int at = 512 + 40; at < 1024; at += 4) put(at, {-1});
    entry(1024, u"Root Entry", 5, {-2, 0});
    entry(1024 + 128, u"Workbook", 2, {2, 4096});
    const QByteArray start = QByteArray::fromHex("09081000 00060500bb0dcc070000000006000000 42000200b004 85000900"),
                     sheet = QByteArray::fromHex(
                         "0a000000 09081000 00061000bb0dcc070000000006000000 00020e00 0000000001000000000002000000 "
                         "fd000a00 00000000000000000000 03020e00 000001000000 000000000000f83f 0a000000");
    QByteArray place(4, '\0');  // of the sheet, behind the first end
    // Counted from the start of the stream. 9 is the rest of the record that `start` opens, 4 the
    // end record before the sheet. With the default texts it is 30 + 9 + 16 + 4 = 59.
    qToLittleEndian<qint32>(qint32(start.size() + 9 + texts.size() + 4), place.data());
    const QByteArray records = start + place + QByteArray::fromHex("0000010073") + texts + sheet;
    return bytes.replace(1536, records.size(), records);
}
