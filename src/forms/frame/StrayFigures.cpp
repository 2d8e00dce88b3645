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
    countAsNote{u"%1 عدد است و «%2» هنوز خالی است.\rاگر واقعاً برای «%3» است، دوباره آن را بنویسید.",
                u"%1 is a number, and \"%2\" is still empty.\rIf it is meant as \"%3\", type it once more.",
                u"%1 رقم و«%2» ما زال فارغا.\rإن كان هذا فعلا «%3» فاكتبه مرة أخرى."};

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

// Nobody counts as many digits as a barcode has.
QString whyNoNote(const TZyColumn& column, int row, const QString& typed) {
    const std::optional<ScanColumns> goods = scanColumnsOf(*column.Grid());
    const TZyColumn* count = goods ? column.Grid()->ColumnByField(goods->count) : nullptr;
    const bool isBehind = count && column.RealCol() > count->RealCol() && count->ValueRow(row).trimmed().isEmpty();
    const bool isNumber = !typed.isEmpty() && std::ranges::all_of(typed, isLatinDigit);
    if (!isBehind || !isNumber || typed.size() >= shortestBarcode || roleOf(column).pieces) return {};
    return countAsNote.text().arg(typed, count->Title, column.Title);
}

}  // namespace

bool refusesStrayFigure(TZyColumn& column, int row) {
    struct Refused {
        std::weak_ptr<const void> table;
        int row = 0, column = 0;
        QString typed;
        bool isSame(const Refused& other) const {
            return table.lock() == other.table.lock() && row == other.row && column == other.column &&
                   typed == other.typed;
        }
    };
    static Refused last;
    if (!column.Grid() || column.RowTops() != 0 || !leftCell() || !leftCell()->changed) return false;
    const QString typed = StripSeparators(latinDigits(column.ValueRow(row))).trimmed();
    const bool isNote =
        column.ColumnType == EtText && !column.FieldName.endsWith(u"Code") && roleOf(column).table.isEmpty();
    if (!isNote && !column.isNumber()) return false;
    QString why = isNote ? whyNoNote(column, row, typed) : QString();
    if (why.isEmpty()) why = whyNoFigure(column, typed);
    const Refused now{column.Grid()->life(), column.Grid()->rowId(row), column.index(), typed};
    if (why.isEmpty() || std::exchange(last, now).isSame(now)) return false;
    column.setValueRow(row, leftCell()->before);
    column.IsMove = false;
    ShowInfoBox(why);
    return true;
}
