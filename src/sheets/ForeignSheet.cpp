/*
 * Reads one sheet of a spreadsheet file into rows of texts. readForeignSheet() picks a reader by
 * the first two bytes: WorkbookReader for a zip, readPlainSheet() for the small old kind, and
 * freexl for the rest. WorkbookReader must know the date system, shared texts and styles before it
 * walks the cells, because a cell holds just indexes into them. Dates come out with slashes from
 * both kinds of workbook. The code behind failSheet() and failDamagedSheet() counts on their not
 * returning.
 */
#include "sheets/ForeignSheet.h"

#include "session/Texts.h"
#include "sheets/PlainSheet.h"
#include "sheets/SheetCells.h"
#include "sheets/StoredResults.h"
#include "sheets/ZipArchive.h"
#include "sqlserver/Error.h"
#include "toolkit/values/Texts.h"

#include <freexl.h>

#include <QBuffer>
#include <QDateTime>
#include <QFile>
#include <QRegularExpression>
#include <QXmlStreamReader>

namespace {

constexpr Phrase noSheet{u"این فایل برگه %1 ندارد", u"The file has no sheet %1", u"لا يحتوي الملف على الورقة %1"};

// Formatted cells without a text are passed over, so they take no place in the result by
// themselves.
void put(SheetCells& cells, int row, int col, const QString& text) {
    if (!text.isEmpty()) cells.put(row, col, text);
}

// Letters that XML can't hold stand as "_x000D_".
QString unescaped(const QString& text) {
    // `taken` is the end of what has been copied or decoded. "a_x000D_b" has its mark at 1 and the
    // closing line at 7, so "a" and the control character are added and the rest is read from 8.
    qsizetype at = text.indexOf(u"_x"), taken = 0;
    if (at < 0) return text;
    QString plain;
    // The search goes on behind a decoded mark, so its result can't start another one:
    // "_x005F_x000D_" becomes the plain text "_x000D_". The bound keeps text[at + 6] inside the
    // text.
    for (; at >= 0 && at + 6 < text.size(); at = text.indexOf(u"_x", std::max(at + 1, taken))) {
        bool isCode = false;
        const ushort code = QStringView(text).mid(at + 2, 4).toUShort(&isCode, 16);
        if (!isCode || text[at + 6] != u'_') continue;
        plain += QStringView(text).mid(taken, at - taken);
        plain += QChar(code);
        taken = at + 7;
    }
    plain += QStringView(text).mid(taken);
    return plain;
}

enum class Moment { None, Date, Time, Both };

struct NumberFormat {
    Moment moment = Moment::None;
    bool isPercent = false;
    int digits = 0;  // a telephone or barcode is shown with its zeros in front
};

// Days since the start of 1900 as that system counts them, parts of a day behind the point.
QString momentText(double days, Moment kind) {
    // Day 0 is 30 December 1899 because that system counts a 29 February 1900, which never was. So
    // 45000.5 gives 2023/03/15 12:00:00. Rounding to whole seconds keeps a third of a day at
    // 08:00:00 instead of a second less, and UTC has no summer time that could shift the hour.
    const QDateTime moment =
        QDateTime(QDate(1899, 12, 30), QTime(0, 0), Qt::UTC).addMSecs(qRound64(days * 86400) * 1000);
    // Below 1 there is no day to show, so 0.5 is "12:00:00" even in a cell with a date format.
    const bool timeAlone = kind == Moment::Time || days < 1;
    return moment.toString(timeAlone              ? QStringLiteral("HH:mm:ss")
                           : kind == Moment::Date ? QStringLiteral("yyyy/MM/dd")
                                                  : QStringLiteral("yyyy/MM/dd HH:mm:ss"));
}

// A workbook of the newer kind: XML files in a zip.
class WorkbookReader {
public:
    explicit WorkbookReader(const QString& file) : m_zip(file, ZipArchive::Read), m_entries(m_zip.entries()) {}

    // The path comes first: finding it also sets m_from1904, and a wrong number is refused before
    // the larger entries are read. Texts and styles must be complete when readCells() starts.
    QList<QStringList> sheet(int number, MergedText merged) {
        const QString path = pathOfSheet(number);
        readSharedTexts();
        readStyles();
        return readCells(path, merged);
    }

private:
    // Calls take(xml) at the start of every element.
    template <class Take>
    void walk(const QString& entry, Take&& take) {
        constexpr qint64 longestEntry = qint64(1) << 30;  // ten million cells need less
        QByteArray content = m_zip.read(entry, longestEntry);
        QBuffer parts(&content);  // the parser is slower if it gets the whole content at once
        parts.open(QIODevice::ReadOnly);
        QXmlStreamReader xml(&parts);
        // take() may read on to the end of its element, and the loop continues from there. The
        // parser also counts as at its end after an error, so the check behind the loop catches
        // what went wrong here or inside take().
        while (!xml.atEnd()) {
            if (xml.readNext() == QXmlStreamReader::StartElement) take(xml);
        }
        if (xml.hasError()) failDamagedSheet();
    }

    // Compares names without their prefix, so "id" finds "r:id" whatever prefix the file uses, but
    // not "sheetId". Empty if the element lacks it.
    static QString attribute(const QXmlStreamReader& xml, QStringView name) {
        for (const QXmlStreamAttribute& attribute : xml.attributes()) {
            if (attribute.name() == name) return attribute.value().toString();
        }
        return {};
    }

    // The workbook lists its sheets in order, each with the id of a relation; a second entry tells
    // which file that id means. Hidden sheets aren't counted.
    QString pathOfSheet(int number) {
        QStringList ids;
        walk(QStringLiteral("xl/workbook.xml"), [&](QXmlStreamReader& xml) {
            // The ending covers both "hidden" and "veryHidden".
            const bool isHidden = attribute(xml, u"state").endsWith(u"idden");  // sheet 1 is the first one that shows
            if (xml.name() == u"sheet" && !isHidden) ids += attribute(xml, u"id");
            if (xml.name() == u"workbookPr") m_from1904 = isTrue(attribute(xml, u"date1904"));
        });
        if (number < 1 || number > ids.size()) failSheet(noSheet.text().arg(number));
        QString path;
        walk(QStringLiteral("xl/_rels/workbook.xml.rels"), [&](QXmlStreamReader& xml) {
            if (attribute(xml, u"Id") == ids[number - 1]) path = attribute(xml, u"Target");
        });
        // Targets are relative to the folder xl unless they start with a slash:
        // "worksheets/sheet1.xml" and "/xl/worksheets/sheet1.xml" name the same entry.
        return path.startsWith(u'/') ? path.mid(1) : QStringLiteral("xl/") + path;
    }

    // The text of a cell or shared text: all runs of letters, without the reading aid of some languages.
    static QString runs(QXmlStreamReader& xml) {
        QString text;
        // Starts inside the element that the caller found, hence depth 1. Texts and skipped
        // elements use up their own end tags, so just "r" adds to the depth. Two runs "a" and "b"
        // give "ab", and the parser stands at the end of the outer element.
        for (int depth = 1; depth > 0 && !xml.atEnd();) {
            const QXmlStreamReader::TokenType token = xml.readNext();
            if (token == QXmlStreamReader::EndElement) --depth;
            if (token != QXmlStreamReader::StartElement) continue;
            if (xml.name() == u"t")
                text += unescaped(xml.readElementText());
            else if (xml.name() == u"r")
                ++depth;
            else
                xml.skipCurrentElement();
        }
        return text;
    }

    // A workbook without shared texts is valid. Empty ones are kept too, since cells name a text
    // by its position.
    void readSharedTexts() {
        const QString entry = QStringLiteral("xl/sharedStrings.xml");
        if (!m_entries.contains(entry)) return;
        walk(entry, [&](QXmlStreamReader& xml) {
            if (xml.name() == u"si") m_texts += runs(xml);
        });
    }

    // The common formats are known by their number alone and need no code in the file, so the
    // number is judged before the code.
    static NumberFormat formatOf(int id, QString code) {
        if (id == 9 || id == 10) return {.isPercent = true};
        if (id >= 14 && id <= 17) return {Moment::Date};
        if ((id >= 18 && id <= 21) || (id >= 45 && id <= 47)) return {Moment::Time};
        if (id == 22) return {Moment::Both};
        // Quoted texts, brackets and escaped letters go first, or the D of "USD" and the d of
        // [Red] would make an amount a date. The letter m decides nothing below, because it stands
        // for months and minutes alike.
        static const QRegularExpression plain(QStringLiteral("\"[^\"]*\"|\\[[^\\]]*\\]|\\\\."));
        code.remove(plain);
        const bool date = code.contains(QRegularExpression(QStringLiteral("[yYdD]")));
        const bool time = code.contains(QRegularExpression(QStringLiteral("[hHsS]")));
        if (date || time) return {date && time ? Moment::Both : date ? Moment::Date : Moment::Time};
        // A code of zeros alone sets the width: "00000" shows 42 as 00042. "0.00" has three zeros
        // in four letters and sets none.
        return {.isPercent = code.contains(u'%'), .digits = code.count(u'0') == code.size() ? int(code.size()) : 0};
    }

    // A cell's style is a position among the "xf" elements of "cellXfs". Those of other lists are
    // passed over, or all positions would shift. The codes stand before that list in the file, so
    // they are known by then.
    void readStyles() {
        const QString entry = QStringLiteral("xl/styles.xml");
        if (!m_entries.contains(entry)) return;
        QHash<int, QString> codes;
        bool ofCells = false;
        walk(entry, [&](QXmlStreamReader& xml) {
            const int id = attribute(xml, u"numFmtId").toInt();
            if (xml.name() == u"numFmt") codes[id] = attribute(xml, u"formatCode");
            if (xml.name() == u"cellXfs" || xml.name() == u"cellStyles") ofCells = xml.name() == u"cellXfs";
            if (xml.name() == u"xf" && ofCells) m_styles += formatOf(id, codes.value(id));
        });
    }

    // "AB12" is column 27 of row 11, counted from 0.
    static QPoint placeOf(QStringView name) {
        // For "AB", A gives 1 and B makes it 1 * 26 + 2 = 28, less 1 is 27. Without letters the
        // column is -1, without a row number the row is -1; readCells() refuses both for a cell.
        int col = 0, at = 0;
        for (; at < name.size() && name[at].isLetter(); ++at) col = col * 26 + name[at].toUpper().unicode() - u'A' + 1;
        return {col - 1, name.mid(at).toInt() - 1};
    }

    QList<QStringList> readCells(const QString& path, MergedText merged) {
        constexpr int lastRow = 1048575, lastCol = 16383;  // of the format; a wrong name must not fill the memory
        SheetCells rows;
        QPoint place(-1, -1);
        walk(path, [&](QXmlStreamReader& xml) {
            // Cells may lack a name and then follow the one before. The first row sets (-1, 0), so
            // its first nameless cell is (0, 0) and the next (1, 0).
            if (xml.name() == u"row") place = {-1, place.y() + 1};
            // Merged areas are listed behind all cells.
            if (xml.name() == u"mergeCell" && merged == MergedText::InEachRow) {
                // "B2:C4" passes on row 1, column 1 and last row 3; the area's further columns are
                // left as they are.
                const QString area = attribute(xml, u"ref");
                const QPoint first = placeOf(area.section(u':', 0, 0)), last = placeOf(area.section(u':', 1, 1));
                if (first.x() >= 0 && first.y() >= 0) rows.repeatBelow(first.y(), first.x(), last.y());
            }
            if (xml.name() != u"c") return;
            const QXmlStreamAttributes attributes = xml.attributes();
            const QStringView name = attributes.value(QLatin1String("r"));
            place = name.isEmpty() ? place + QPoint(1, 0) : placeOf(name);
            if (place.x() < 0 || place.y() < 0 || place.x() > lastCol || place.y() > lastRow) failDamagedSheet();
            put(rows, place.y(), place.x(), cellText(xml, attributes));
        });
        return rows.take();
    }

    QString cellText(QXmlStreamReader& xml, const QXmlStreamAttributes& attributes) const {
        const QStringView type = attributes.value(QLatin1String("t"));
        // A cell without a style counts as style 0, and a position outside the list gives the
        // plain format.
        const NumberFormat format = m_styles.value(attributes.value(QLatin1String("s")).toInt());
        QString value;
        while (xml.readNextStartElement()) {
            if (xml.name() == u"v")
                value = xml.readElementText();
            else if (xml.name() == u"is")
                value = runs(xml);
            else
                xml.skipCurrentElement();
        }
        // Shared and inline texts were unescaped by runs(), a formula's text wasn't. Only cells of
        // no type or "n" are treated as numbers below, so an inline text "007" keeps its zeros and
        // an error such as "#N/A" its words.
        if (type == u"s") return m_texts.value(value.toInt());
        if (type == u"str") return unescaped(value);
        bool isNumber = false;
        const double number = value.toDouble(&isNumber);
        if (!isNumber || !(type.isEmpty() || type == u"n")) return value;
        // Files that count from 1904 are 1462 days behind: their day 0 is 1904/01/01.
        if (format.moment != Moment::None) return momentText(number + (m_from1904 ? 1462 : 0), format.moment);
        if (format.isPercent) return numberText(number * 100) + u'%';
        // Zeros in front of a negative number would stand before its sign, so it gets none.
        return number < 0 ? numberText(number) : numberText(number).rightJustified(format.digits, u'0');
    }

    // Must stay above m_entries: members are initialised in this order, and the list of entries
    // comes from the archive.
    ZipArchive m_zip;
    QStringList m_entries, m_texts;
    QList<NumberFormat> m_styles;
    bool m_from1904 = false;
};

QString cellText(const FreeXL_CellValue& cell) {
    switch (cell.type) {
        case FREEXL_CELL_INT:
            return QString::number(cell.value.int_value);
        case FREEXL_CELL_DOUBLE:
            return numberText(cell.value.double_value);
        case FREEXL_CELL_DATE:
        case FREEXL_CELL_DATETIME:
            return QString::fromUtf8(cell.value.text_value).replace(u'-', u'/');
        case FREEXL_CELL_NULL:
            return {};
        default:
            return QString::fromUtf8(cell.value.text_value);
    }
}

QList<QStringList> readOldWorkbook(const QString& file, const QByteArray& content, int number, MergedText merged) {
    const void* book = nullptr;
    const int opened = freexl_open(QFile::encodeName(file), &book);
    // Made before any check, so each way out closes the workbook; a null handle isn't passed to
    // freexl_close().
    const std::unique_ptr<const void, int (*)(const void*)> closing(book, freexl_close);
    if (opened == FREEXL_INSUFFICIENT_MEMORY) throw std::bad_alloc();
    unsigned int sheets = 0, height = 0;
    unsigned short width = 0;
    if (opened != FREEXL_OK || freexl_get_info(book, FREEXL_BIFF_SHEET_COUNT, &sheets) != FREEXL_OK) failDamagedSheet();
    if (number < 1 || unsigned(number) > sheets) failSheet(noSheet.text().arg(number));
    if (freexl_select_active_worksheet(book, static_cast<unsigned short>(number - 1)) != FREEXL_OK ||
        freexl_worksheet_dimensions(book, &height, &width) != FREEXL_OK) {
        failDamagedSheet();
    }
    SheetCells rows;
    for (unsigned int row = 0; row < height; ++row) {
        for (unsigned short col = 0; col < width; ++col) {
            FreeXL_CellValue cell;
            // A cell that the library can't give is left out, and the rest of the sheet is still
            // read.
            if (freexl_get_cell_value(book, row, col, &cell) == FREEXL_OK) put(rows, int(row), col, cellText(cell));
        }
    }
    // Comes after the loop, which puts in freexl's cells without regard to `merged`.
    readStoredResults(content, number, rows, merged);
    return rows.take();
}

}  // namespace

QList<QStringList> readForeignSheet(const QString& file, int number, MergedText merged) {
    QFile content(file);
    if (!content.open(QIODevice::ReadOnly)) failSheet(content.errorString());
    // peek() leaves the position at 0, so readAll() below still gets the whole file. A file with
    // an unknown beginning, or an empty one, goes to freexl.
    const QByteArray start = content.peek(2);
    if (start == "PK") return WorkbookReader(file).sheet(number, merged);
    if (start != "\x09\x08") return readOldWorkbook(file, content.readAll(), number, merged);
    // A file of this kind is a single sheet, so any other number is refused.
    if (number != 1) failSheet(noSheet.text().arg(number));
    return readPlainSheet(content.readAll());
}
