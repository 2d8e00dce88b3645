#include "forms/frame/StrayFigures.h"

#include "catalog/ItemBarcodes.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/frame/Typist.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase codeElsewhere{u"%1 کد «%2» است و اینجا جای «%3» است.\rاگر منظورتان همین است، دوباره آن را بنویسید.",
                               u"%1 is the code of \"%2\", and this is \"%3\".\rIf it is meant, type it once more.",
                               u"%1 هو رمز «%2» وهذا مكان «%3».\rإن كان هذا هو المقصود فاكتبه مرة أخرى."},
    figureAsNote{u"%1 عدد است و اینجا جای «%2» است.\rاگر منظورتان همین است، دوباره آن را بنویسید.",
                 u"%1 is a number, and this is \"%2\".\rIf it is meant, type it once more.",
                 u"%1 رقم وهذا مكان «%2».\rإن كان هذا هو المقصود فاكتبه مرة أخرى."};

bool beginWithAccount(const GridTable& rows) {
    const TZyColumn* first = namingColumn(rows);
    return first && (sameName(first->FieldName, u"SubjectCode") || roleOf(*first).table == u"Subject");
}

QString whyNoFigure(const TZyColumn& column, const QString& typed) {
    constexpr int shortestCode = 5;  // round ones are amounts
    if (typed.size() < shortestCode || typed.endsWith(u"00") || !beginWithAccount(*column.Grid())) return {};
    const QString name =
        companyQuery().ExecSQLScaler(sql("Select SubjectName From Subject Where SubjectCode=%s", typed), "SubjectName");
    return name.isEmpty() ? QString() : codeElsewhere.text().arg(typed, name.trimmed(), column.Title);
}

bool isBehindFigure(const TZyColumn& column) {
    const TZyColumn* before = nullptr;
    for (const int index : column.Grid()->screenColumns()) {
        const TZyColumn& typed = column.Grid()->column(index);
        if (&typed == &column) break;
        if (index > 0 && !typed.ReadOnly) before = &typed;
    }
    return before && before->isNumber();
}

// The next row's code or number, or this one's last figure. A long number that isn't round is the reference of a bank.
QString whyNoNote(const TZyColumn& column, const QString& typed) {
    const bool isNumber = !typed.isEmpty() && std::ranges::all_of(typed, isLatinDigit),
               isReference = typed.size() >= shortestBarcode && !typed.endsWith(u"00");
    if (!isNumber || isReference || !isBehindFigure(column) || roleOf(column).pieces) return {};
    return figureAsNote.text().arg(typed, column.Title);
}

}  // namespace

bool refusesStrayFigure(TZyColumn& column, int row) {
    struct Place {
        std::weak_ptr<const void> table;
        int column = 0, row = 0;
        QString typed = {};
        bool isSame(const Place& other) const {
            return table.lock() == other.table.lock() && column == other.column && row == other.row &&
                   typed == other.typed;
        }
    };
    static Place last, numbered;  // refused; a column whose notes are numbers
    if (!column.Grid() || column.RowTops() != 0 || !leftCell() || !leftCell()->changed) return false;
    const QString typed = StripSeparators(latinDigits(column.ValueRow(row))).trimmed();
    const bool isNote =
        column.ColumnType == EtText && !column.FieldName.endsWith(u"Code") && roleOf(column).table.isEmpty();
    if (!isNote && !column.isNumber()) return false;
    const Place whole{column.Grid()->life(), column.index()},
        now{column.Grid()->life(), column.index(), column.Grid()->rowId(row), typed};
    QString why = whyNoFigure(column, typed);
    const bool isNumberAsNote = why.isEmpty() && isNote && !numbered.isSame(whole);
    if (isNumberAsNote) why = whyNoNote(column, typed);
    if (why.isEmpty()) return false;
    if (std::exchange(last, now).isSame(now)) {
        if (isNumberAsNote) numbered = whole;
        return false;
    }
    column.setValueRow(row, leftCell()->before);
    column.IsMove = false;
    ShowInfoBox(why);
    return true;
}
