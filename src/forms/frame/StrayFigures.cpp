#include "forms/frame/StrayFigures.h"

#include "catalog/ItemBarcodes.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/frame/Typist.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase codeElsewhere{u"%1 کد «%2» است و اینجا جای «%3» است.\rاگر منظورتان همین است، دوباره آن را بنویسید.",
                               u"%1 is the code of \"%2\", and this is \"%3\".\rIf it is meant, type it once more.",
                               u"%1 هو رمز «%2» وهذا مكان «%3».\rإن كان هذا هو المقصود فاكتبه مرة أخرى."},
    figureAsNote{u"%1 عدد است و اینجا جای «%2» است.\rاگر منظورتان همین است، دوباره آن را بنویسید.",
                 u"%1 is a number, and this is \"%2\".\rIf it is meant, type it once more.",
                 u"%1 رقم وهذا مكان «%2».\rإن كان هذا هو المقصود فاكتبه مرة أخرى."},
    countAgain{u"«%1» همین حالا %2 شد.\rاگر منظورتان %3 است، دوباره آن را بنویسید.",
               u"\"%1\" is %2 by now.\rIf %3 is meant, type it once more.",
               u"«%1» أصبح %2.\rإن كان المقصود %3 فاكتبه مرة أخرى."};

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

struct Place {
    explicit Place(const TZyColumn& at, int id = 0, QString text = {})
        : table(at.Grid()->life()), column(at.index()), row(id), typed(std::move(text)) {}
    bool isInRowOf(const Place& other) const { return table.lock() == other.table.lock() && row == other.row; }
    bool isSame(const Place& other) const {
        return isInRowOf(other) && column == other.column && typed == other.typed;
    }

    std::weak_ptr<const void> table;
    int column, row;
    QString typed;
};

// Cartons, packs or loose pieces have just made the quantity, and the price is typed over it.
QString whyNoCount(const TZyColumn& column, const Place& now, const std::optional<Place>& before) {
    if (!before || !before->isInRowOf(now) || amountOrZero(leftCell()->before).isZero()) return {};
    const std::optional<ScanColumns> goods = scanColumnsOf(*column.Grid());
    const TZyColumn& packs = column.Grid()->column(before->column);
    const bool isBehind = packs.isNumber() && packs.RealCol() < column.RealCol();
    if (!goods || !isBehind || !sameName(column.FieldName, goods->count)) return {};
    return countAgain.text().arg(column.Title, leftCell()->before, now.typed);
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
    static std::optional<Place> typedBefore, refused, numbered;  // the last: a column whose notes are numbers
    if (!column.Grid() || column.RowTops() != 0 || !leftCell() || !leftCell()->changed) return false;
    const QString typed = StripSeparators(latinDigits(column.ValueRow(row))).trimmed();
    const Place whole(column), now(column, column.Grid()->rowId(row), typed);
    const std::optional<Place> before = std::exchange(typedBefore, now);
    const bool isNote =
        column.ColumnType == EtText && !column.FieldName.endsWith(u"Code") && roleOf(column).table.isEmpty();
    if (!isNote && !column.isNumber()) return false;
    QString why = whyNoFigure(column, typed);
    if (why.isEmpty()) why = whyNoCount(column, now, before);
    const bool isNumberAsNote = why.isEmpty() && isNote && !(numbered && numbered->isSame(whole));
    if (isNumberAsNote) why = whyNoNote(column, typed);
    if (why.isEmpty()) return false;
    if (const std::optional<Place> last = std::exchange(refused, now); last && last->isSame(now)) {
        if (isNumberAsNote) numbered = whole;
        return false;
    }
    column.setValueRow(row, leftCell()->before);
    column.IsMove = false;
    ShowInfoBox(why);
    return true;
}
