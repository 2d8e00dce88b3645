/*
 * Writes parts of a grid as the sheets of an .xlsx file and puts it in the place of the old file
 * only when it is complete. writeWorkbook lets a SheetFiller write each part, closes the book,
 * compares the rows in the finished archive with the rows that were filled, waits for the disk and
 * renames the file. holdsNumbers judges a column and exactNumber a single text, so that codes and
 * figures beyond a spreadsheet's precision stay texts.
 */
#include "sheets/Workbook.h"

#include "session/Services.h"
#include "session/Session.h"
#include "sheets/SheetCells.h"
#include "sheets/TableText.h"
#include "sheets/ZipArchive.h"
#include "sqlserver/Error.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"
#include "toolkit/values/Texts.h"

#include <xlsxwriter.h>

#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QScopeGuard>

#include <unistd.h>
#include <cerrno>

namespace {

constexpr int exactDigits = 15;     // more don't fit into the numbers of a spreadsheet
constexpr int countedDecimals = 4;  // the rest of a third may go
constexpr int pixelsOfLetter = 7;
constexpr int longestCell = 32767, longestName = 31;
constexpr int rowsWithoutProgress = 20'000;

struct Formats {
    lxw_format *title, *whole, *fraction;
};

Formats formatsOf(lxw_workbook* book) {
    const Formats formats{workbook_add_format(book), workbook_add_format(book), workbook_add_format(book)};
    format_set_bold(formats.title);
    format_set_bottom(formats.title, LXW_BORDER_THIN);
    format_set_text_wrap(formats.title);
    format_set_num_format(formats.whole, "#,##0");
    // Shows two to four decimals: 1234.5 appears as 1,234.50.
    format_set_num_format(formats.fraction, "#,##0.00##");
    return formats;
}

[[noreturn]] void fail(const QString& file, const QString& reason) {
    throw sqlserver::Error(sqlserver::ErrorKind::Storage, file + QStringLiteral(": ") + reason);
}

lxw_worksheet* addSheet(lxw_workbook* book, QString name) {
    static const QRegularExpression refused(QStringLiteral("[\\[\\]:*?/\\\\]|^'|'$"));
    const QByteArray valid = name.replace(refused, QStringLiteral(" ")).left(longestName).toUtf8();
    // A name that is blank, already used in the book or refused by the library is dropped; with a
    // null name the library numbers the sheet itself.
    const bool isFree = !valid.trimmed().isEmpty() && workbook_validate_sheet_name(book, valid) == LXW_NO_ERROR;
    lxw_worksheet* sheet = workbook_add_worksheet(book, isFree ? valid.constData() : nullptr);
    if (!sheet) fail(QDir::tempPath(), qt_error_string());  // the library found no room for its temporary file
    return sheet;
}

// Fills one sheet from one part of the grid. It keeps references to both, so they must outlive it.
// Rows are written strictly downwards, which the library's constant_memory mode requires.
class SheetFiller {
public:
    SheetFiller(lxw_workbook* book, const GridTable& grid, const SheetPart& part)
        : m_grid(grid), m_part(part), m_formats(formatsOf(book)), m_sheet(addSheet(book, part.name)) {
        // Goes in step with part.columns. holdsNumbers may read the whole column, so it is asked
        // once here and not for each cell.
        for (const int column : part.columns) m_numbers += holdsNumbers(grid, column);
    }

    // Answers how many rows got a cell.
    qint64 fill() {
        if (session().BiDiModeText != u"LeftToRight") worksheet_right_to_left(m_sheet);
        // Without row 0 the part has no titles that could stay in view.
        if (m_part.firstRow == 0) worksheet_freeze_panes(m_sheet, 1, 0);
        for (int col = 0; col < int(m_part.columns.size()); ++col) {
            // A column of 140 pixels becomes 20 letters wide; those under 28 pixels get the least
            // width, 4.
            const double width = double(m_grid.column(m_part.columns[col]).Width) / pixelsOfLetter;
            worksheet_set_column(m_sheet, lxw_col_t(col), lxw_col_t(col), std::max(width, 4.0), nullptr);
        }
        std::optional<WaitBoxGuard> waiting;
        if (m_part.lastRow - m_part.firstRow > rowsWithoutProgress) waiting.emplace(m_part.lastRow + 1);
        for (int row = m_part.firstRow; row <= m_part.lastRow; ++row) {
            if (waiting) StepWaitBox(row);
            if (!isExported(m_grid, row)) continue;
            for (int col = 0; col < int(m_part.columns.size()); ++col) writeCell(row, col);
            // Moves on for exported rows alone, so hidden ones leave no gap. An exported row of
            // empty texts still takes its place, though it isn't counted as filled.
            ++m_sheetRow;
        }
        return m_filledRows;
    }

private:
    void writeCell(int row, int col) {
        const int index = m_part.columns[col];
        const TZyColumn& column = m_grid.column(index);
        if (row == 0) return writeText(col, column.Title, m_formats.title);
        // What the grid shows in its first column is the number of the row.
        if (index == 0) return writeNumber(col, row, nullptr);
        const QString text = exportedText(m_grid, index, row);
        const std::optional<double> number = m_numbers[col] ? exactNumber(column, text) : std::nullopt;
        if (!number) return writeText(col, text, nullptr);
        // Whole amounts are shown without decimals. Numbers of other column types get no format.
        lxw_format* amount = *number == std::floor(*number) ? m_formats.whole : m_formats.fraction;
        writeNumber(col, *number, column.ColumnType == EtCurency ? amount : nullptr);
    }

    void writeText(int col, const QString& text, lxw_format* format) {
        if (text.isEmpty()) return;
        worksheet_write_string(m_sheet, m_sheetRow, lxw_col_t(col), text.left(longestCell).toUtf8(), format);
        noteCell();
    }

    void writeNumber(int col, double number, lxw_format* format) {
        worksheet_write_number(m_sheet, m_sheetRow, lxw_col_t(col), number, format);
        noteCell();
    }

    // Counts a row at its first cell, so three cells in one row add 1. m_lastFilled starts at -1
    // to let row 0 count.
    void noteCell() {
        if (m_lastFilled != m_sheetRow) ++m_filledRows;
        m_lastFilled = m_sheetRow;
    }

    const GridTable& m_grid;
    const SheetPart& m_part;
    Formats m_formats;
    lxw_worksheet* m_sheet;
    QList<bool> m_numbers;  // for each column of the sheet
    lxw_row_t m_sheetRow = 0;
    qint64 m_lastFilled = -1, m_filledRows = 0;
};

// The library collects the rows in temporary files, and reports success when the disk was too full for all of them.
bool hasAllRows(const QString& file, const QList<qint64>& rowsOfSheets) {
    const QByteArray rowEnd = "</row>", sheetEnd = "</worksheet>";
    const ZipArchive book(file, ZipArchive::Read);
    for (int sheet = 0; sheet < rowsOfSheets.size(); ++sheet) {
        qint64 rows = 0;
        QByteArray text;
        book.readParts(QStringLiteral("xl/worksheets/sheet%1.xml").arg(sheet + 1), [&](const char* part, qint64 size) {
            text = text.right(sheetEnd.size());  // an end may lie in two parts
            // Ends within the kept 12 bytes were counted before, so they are taken off and counted
            // again with the new part. If the kept bytes hold one end and finish with "</ro", a
            // part that begins with "w>" gives -1 + 2, one new row.
            rows -= text.count(rowEnd);
            text.append(part, size);
            rows += text.count(rowEnd);
        });
        if (rows != rowsOfSheets[sheet] || !text.trimmed().endsWith(sheetEnd)) return false;
    }
    return true;
}

// Waits until the disk has the file, since the user may pull out his stick as soon as he hears that it is saved. Some
// network folders can't tell, and call the question invalid.
bool isOnDisk(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadWrite) && (fsync(file.handle()) == 0 || errno == EINVAL || errno == EOPNOTSUPP);
}

}  // namespace

// A column other than money becomes text altogether as soon as one filled cell isn't an exact
// number, so its cells aren't mixed. Money is accepted at once, and writeCell then decides cell by
// cell. Empty cells don't matter.
bool holdsNumbers(const GridTable& grid, int column) {
    const TZyColumn& shown = grid.column(column);
    if (column == 0 || !shown.isNumber()) return false;
    if (shown.ColumnType == EtCurency) return true;
    for (const int row : grid.dataRows()) {
        const QString text = exportedText(grid, column, row);
        if (!text.trimmed().isEmpty() && !exactNumber(shown, text)) return false;
    }
    return true;
}

std::optional<double> exactNumber(const TZyColumn& column, const QString& text) {
    // Finds a zero before another digit, or a slash: "007" and "1403/02/01" stay texts, while
    // "0.5" may become a number.
    static const QRegularExpression code(QStringLiteral("^\\s*-?0\\d|/"));
    if (column.ColumnType != EtCurency && text.contains(code)) return std::nullopt;
    const std::optional<Amount> amount = Amount::parse(StripSeparators(text));
    if (!amount) return std::nullopt;
    // Digits are counted after rounding to four decimals, so a long third counts as 0.3333 with 5
    // digits and passes; 1234567890123456 has 16 and stays text. The number returned is the
    // unrounded one.
    const QString digits = amount->rounded(countedDecimals).text().remove(u'-').remove(u'.');
    return digits.size() > exactDigits ? std::nullopt : std::optional(amount->toDouble());
}

void writeWorkbook(const QString& file, const GridTable& grid, const QList<SheetPart>& sheets) {
    for (const SheetPart& part : sheets)
        if (part.lastRow - part.firstRow >= int(LXW_ROW_MAX)) failLongSheet();
    const QString unfinished = file + QStringLiteral(".part");
    // Runs on each way out, and after a successful rename finds nothing to remove. It stands
    // before the other guard because guards run in reverse: the book is freed first, then its file
    // is removed.
    const auto removing = qScopeGuard([&] { QFile::remove(unfinished); });
    lxw_workbook_options options{};
    options.constant_memory = LXW_TRUE;  // a row at a time, however long the list is
    options.use_zip64 = LXW_TRUE;
    lxw_workbook* book = workbook_new_opt(QFile::encodeName(unfinished), &options);
    auto freeing = qScopeGuard([&] { lxw_workbook_free(book); });
    QList<qint64> rows;
    for (const SheetPart& part : sheets) rows += SheetFiller(book, grid, part).fill();
    freeing.dismiss();  // closing frees it, too
    // An old error code would otherwise be reported as the reason why closing failed.
    errno = 0;
    if (const lxw_error error = workbook_close(book); error != LXW_NO_ERROR)
        fail(file, errno != 0 ? qt_error_string() : QString::fromUtf8(lxw_strerror(error)));
    // Missing rows are reported as a full disk at the folder for temporary files, where the
    // library collects them.
    if (!hasAllRows(unfinished, rows)) fail(QDir::tempPath(), qt_error_string(ENOSPC));
    // The file is on the disk before the rename, so the old one is replaced by a complete file or
    // stays as it was.
    if (!isOnDisk(unfinished) || std::rename(QFile::encodeName(unfinished), QFile::encodeName(file)) != 0)
        fail(file, qt_error_string());
}
