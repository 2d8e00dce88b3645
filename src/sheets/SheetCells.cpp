/*
 * Gathers cells in rows that grow as places are named, and gives up with a storage error when
 * cells or letters pass their bounds. Copies for merged areas go through put as well, so they
 * count like cells from the file. The failure functions at the end give sheet readers and writers
 * the same kind of error.
 */
#include "sheets/SheetCells.h"

#include "session/Texts.h"
#include "sqlserver/Error.h"

namespace {

constexpr qsizetype mostCells = 10'000'000;     // the empty ones before a filled one too
constexpr qsizetype mostLetters = 200'000'000;  // cells may share one text in the file, but each needs its own here
constexpr Phrase damaged{u"فایل Excel قابل خواندن نیست. آن را در Excel باز کنید و با پسوند xlsx ذخیره کنید",
                         u"The spreadsheet can't be read. Open it in a spreadsheet program and save it as .xlsx",
                         u"تعذرت قراءة ملف Excel. افتحه في Excel واحفظه بامتداد xlsx"};
constexpr Phrase tooLarge{u"تعداد خانه های این برگه بیش از حد است", u"The sheet has too many cells",
                          u"عدد خلايا الورقة أكبر من الحد"};
constexpr Phrase tooManyLetters{
    u"متن خانه‌های این برگه روی هم بیش از حد طولانی است",
    u"The texts of the sheet are too long altogether", u"نصوص خلايا هذه الورقة مجتمعة أطول من الحد"};
constexpr Phrase tooManyRows{u"تعداد سطرها برای این نوع فایل زیاد است",
                             u"There are too many rows for this kind of file",
                             u"عدد الأسطر أكبر من أن يتسع له هذا النوع من الملفات"};

}  // namespace

void SheetCells::put(int row, int col, const QString& text) {
    if (m_rows.size() <= row) m_rows.resize(row + 1);
    QStringList& cells = m_rows[row];
    // Counts what the row gains, before those cells are allocated: with 3 cells there, column 9
    // adds 7 and column 2 adds nothing.
    m_count += std::max<qsizetype>(0, col + 1 - cells.size());
    if (m_count > mostCells) failSheet(tooLarge);
    if (cells.size() <= col) cells.resize(col + 1);
    // A replaced text gives its letters back: 4 letters over 10 lower the sum by 6.
    m_letters += text.size() - cells[col].size();
    if (m_letters > mostLetters) failSheet(tooManyLetters);
    cells[col] = text;
}

void SheetCells::repeatBelow(int row, int col, int lastRow) {
    const QString text = row < m_rows.size() ? m_rows[row].value(col) : QString();
    // No rows are created here: in a list of 6 rows, an area from row 2 to 9 fills rows 3 to 5,
    // and ends sooner at a filled cell.
    for (int below = row + 1; below <= std::min(lastRow, int(m_rows.size()) - 1); ++below) {
        if (text.isEmpty() || !m_rows[below].value(col).isEmpty()) return;
        put(below, col, text);
    }
}

void failSheet(const QString& reason) {
    throw sqlserver::Error(sqlserver::ErrorKind::Storage, reason);
}

void failDamagedSheet() {
    failSheet(damaged);
}

void failLongSheet() {
    failSheet(tooManyRows);
}
