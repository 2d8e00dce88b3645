#include "sheets/Workbook.h"

#include "session/Session.h"
#include "sqlserver/Error.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/Amount.h"
#include "toolkit/values/Texts.h"

#include <xlsxwriter.h>

#include <QFile>
#include <QRegularExpression>

namespace {

constexpr int exactDigits = 15;  // more don't fit into the numbers of a spreadsheet
constexpr int pixelsOfLetter = 7;
constexpr int longestCell = 32767, longestName = 31;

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
        : m_grid(grid), m_part(part), m_formats(formatsOf(book)), m_sheet(addSheet(book, part.name)) {}

    void fill() {
        if (session().BiDiModeText != u"LeftToRight") worksheet_right_to_left(m_sheet);
        if (m_part.firstRow == 0) worksheet_freeze_panes(m_sheet, 1, 0);
        for (int col = 0; col < int(m_part.columns.size()); ++col) {
            const double width = double(m_grid.column(m_part.columns[col]).Width) / pixelsOfLetter;
            worksheet_set_column(m_sheet, lxw_col_t(col), lxw_col_t(col), std::max(width, 4.0), nullptr);
        }
        for (int row = m_part.firstRow; row <= m_part.lastRow; ++row) {
            if (m_grid.rowState(row).Hidden || waitsForTyping(m_grid, row)) continue;
            for (int col = 0; col < int(m_part.columns.size()); ++col) writeCell(row, col);
            ++m_sheetRow;
        }
    }

private:
    void writeCell(int row, int col) {
        const int index = m_part.columns[col];
        const TZyColumn& column = m_grid.column(index);
        if (row == 0) return writeText(m_sheetRow, col, column.Title, m_formats.title);
        if (index == 0) {  // what the grid shows there is the number of the row
            worksheet_write_number(m_sheet, m_sheetRow, lxw_col_t(col), row, nullptr);
            return;
        }
        const QString stored = m_grid.cell(index, row), text = column.ReadOnly ? editorText(column, stored) : stored;
        const std::optional<double> number = exactNumber(column, text);
        if (!number) return writeText(m_sheetRow, col, text, nullptr);
        lxw_format* amount = *number == std::floor(*number) ? m_formats.whole : m_formats.fraction;
        worksheet_write_number(m_sheet, m_sheetRow, lxw_col_t(col), *number,
                               column.ColumnType == EtCurency ? amount : nullptr);
    }

    void writeText(lxw_row_t row, int col, const QString& text, lxw_format* format) {
        if (!text.isEmpty())
            worksheet_write_string(m_sheet, row, lxw_col_t(col), text.left(longestCell).toUtf8(), format);
    }

    const GridTable& m_grid;
    const SheetPart& m_part;
    Formats m_formats;
    lxw_worksheet* m_sheet;
    lxw_row_t m_sheetRow = 0;
};

}  // namespace

std::optional<double> exactNumber(const TZyColumn& column, const QString& text) {
    if (!column.isNumber()) return std::nullopt;
    const QString plain = StripSeparators(text);
    if (plain.size() > 1 && plain[0] == u'0' && plain[1].isDigit()) return std::nullopt;  // it would lose its zeros
    const auto digits = std::count_if(plain.begin(), plain.end(), [](QChar letter) { return letter.isDigit(); });
    const std::optional<Amount> amount = digits > exactDigits ? std::nullopt : Amount::parse(plain);
    return amount ? std::optional(amount->toDouble()) : std::nullopt;
}

void writeWorkbook(const QString& file, const GridTable& grid, const QList<SheetPart>& sheets) {
    const QString unfinished = file + QStringLiteral(".part");
    lxw_workbook_options options{};
    options.constant_memory = LXW_TRUE;  // a row at a time, however long the list is
    options.use_zip64 = LXW_TRUE;
    lxw_workbook* book = workbook_new_opt(QFile::encodeName(unfinished), &options);
    for (const SheetPart& part : sheets) SheetFiller(book, grid, part).fill();
    const lxw_error error = workbook_close(book);
    if (error == LXW_NO_ERROR) QFile::remove(file);
    if (error == LXW_NO_ERROR && QFile::rename(unfinished, file)) return;
    QFile::remove(unfinished);
    throw sqlserver::Error(sqlserver::ErrorKind::Storage,
                           file + QStringLiteral(": ") + QString::fromUtf8(lxw_strerror(error)));
}
