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

#include <QFile>
#include <QRegularExpression>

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
    format_set_num_format(formats.fraction, "#,##0.00##");
    return formats;
}

lxw_worksheet* addSheet(lxw_workbook* book, QString name) {
    static const QRegularExpression refused(QStringLiteral("[\\[\\]:*?/\\\\]|^'|'$"));
    const QByteArray valid = name.replace(refused, QStringLiteral(" ")).left(longestName).toUtf8();
    const bool isFree = !valid.trimmed().isEmpty() && workbook_validate_sheet_name(book, valid) == LXW_NO_ERROR;
    return workbook_add_worksheet(book, isFree ? valid.constData() : nullptr);
}

class SheetFiller {
public:
    SheetFiller(lxw_workbook* book, const GridTable& grid, const SheetPart& part)
        : m_grid(grid), m_part(part), m_formats(formatsOf(book)), m_sheet(addSheet(book, part.name)) {
        for (const int column : part.columns) m_numbers += holdsNumbers(grid, column);
    }

    // Answers the number of the sheet's rows. Those without a filled cell don't count.
    qsizetype fill() {
        if (session().BiDiModeText != u"LeftToRight") worksheet_right_to_left(m_sheet);
        if (m_part.firstRow == 0) worksheet_freeze_panes(m_sheet, 1, 0);
        for (int col = 0; col < int(m_part.columns.size()); ++col) {
            const double width = double(m_grid.column(m_part.columns[col]).Width) / pixelsOfLetter;
            worksheet_set_column(m_sheet, lxw_col_t(col), lxw_col_t(col), std::max(width, 4.0), nullptr);
        }
        std::optional<WaitBoxGuard> waiting;
        if (m_part.lastRow - m_part.firstRow > rowsWithoutProgress) waiting.emplace(m_part.lastRow + 1);
        for (int row = m_part.firstRow; row <= m_part.lastRow; ++row) {
            if (waiting) StepWaitBox(row);
            if (!isExported(m_grid, row)) continue;
            m_isFilled = false;
            for (int col = 0; col < int(m_part.columns.size()); ++col) writeCell(row, col);
            m_filledRows += m_isFilled;
            ++m_sheetRow;
        }
        return m_filledRows;
    }

private:
    void writeCell(int row, int col) {
        const int index = m_part.columns[col];
        const TZyColumn& column = m_grid.column(index);
        if (row == 0) return writeText(col, column.Title, m_formats.title);
        if (index == 0) return writeNumber(col, row, nullptr);  // what the grid shows there is the number of the row
        const QString text = exportedText(m_grid, index, row);
        const std::optional<double> number = m_numbers[col] ? exactNumber(column, text) : std::nullopt;
        if (!number) return writeText(col, text, nullptr);
        lxw_format* amount = *number == std::floor(*number) ? m_formats.whole : m_formats.fraction;
        writeNumber(col, *number, column.ColumnType == EtCurency ? amount : nullptr);
    }

    void writeNumber(int col, double number, lxw_format* format) {
        worksheet_write_number(m_sheet, m_sheetRow, lxw_col_t(col), number, format);
        m_isFilled = true;
    }

    void writeText(int col, const QString& text, lxw_format* format) {
        if (text.isEmpty()) return;
        worksheet_write_string(m_sheet, m_sheetRow, lxw_col_t(col), text.left(longestCell).toUtf8(), format);
        m_isFilled = true;
    }

    const GridTable& m_grid;
    const SheetPart& m_part;
    Formats m_formats;
    lxw_worksheet* m_sheet;
    QList<bool> m_numbers;  // for each column of the sheet
    lxw_row_t m_sheetRow = 0;
    qsizetype m_filledRows = 0;
    bool m_isFilled = false;  // the current row
};

[[noreturn]] void fail(const QString& file, const QString& reason) {
    throw sqlserver::Error(sqlserver::ErrorKind::Storage, file + QStringLiteral(": ") + reason);
}

// The library collects rows in temporary files. When their disk is full, it leaves rows out and reports success.
bool hasRows(const QString& book, const QList<qsizetype>& rowsOfSheets) {
    const ZipArchive parts(book, ZipArchive::Read);
    for (qsizetype sheet = 0; sheet < rowsOfSheets.size(); ++sheet) {
        const QString part = QStringLiteral("xl/worksheets/sheet%1.xml").arg(sheet + 1);
        if (parts.count(part, "</row>") != rowsOfSheets[sheet] || parts.count(part, "</worksheet>") != 1) return false;
    }
    return true;
}

}  // namespace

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
    static const QRegularExpression code(QStringLiteral("^\\s*-?0\\d|/"));
    if (column.ColumnType != EtCurency && text.contains(code)) return std::nullopt;
    const std::optional<Amount> amount = Amount::parse(StripSeparators(text));
    if (!amount) return std::nullopt;
    const QString digits = amount->rounded(countedDecimals).text().remove(u'-').remove(u'.');
    return digits.size() > exactDigits ? std::nullopt : std::optional(amount->toDouble());
}

void writeWorkbook(const QString& file, const GridTable& grid, const QList<SheetPart>& sheets) {
    for (const SheetPart& part : sheets)
        if (part.lastRow - part.firstRow >= int(LXW_ROW_MAX)) failLongSheet();
    const QString unfinished = file + QStringLiteral(".part");
    lxw_workbook_options options{};
    options.constant_memory = LXW_TRUE;  // a row at a time, however long the list is
    options.use_zip64 = LXW_TRUE;
    lxw_workbook* book = workbook_new_opt(QFile::encodeName(unfinished), &options);
    QList<qsizetype> rows;
    for (const SheetPart& part : sheets) rows += SheetFiller(book, grid, part).fill();
    const lxw_error error = workbook_close(book);
    const QString reason =
        error == LXW_ERROR_ZIP_FILE_OPERATION ? qt_error_string() : QString::fromUtf8(lxw_strerror(error));
    const auto removing = qScopeGuard([&] { QFile::remove(unfinished); });
    if (error != LXW_NO_ERROR) fail(file, reason);
    if (!hasRows(unfinished, rows)) fail(file, qt_error_string(ENOSPC));
    QFile whole(unfinished);  // is on the disk before the user hears so and pulls out his stick
    if (!whole.open(QIODevice::ReadWrite) || fsync(whole.handle()) != 0 ||
        std::rename(QFile::encodeName(unfinished), QFile::encodeName(file)) != 0)
        fail(file, qt_error_string());
}
