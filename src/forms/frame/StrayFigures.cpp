#include "forms/frame/StrayFigures.h"

#include "catalog/ItemBarcodes.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/frame/Typist.h"
#include "pickers/TypedText.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/table/RequiredColumns.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypedNumber.h"
#include "toolkit/values/TypingRules.h"

#include <QApplication>

#include <algorithm>

namespace {

constexpr Phrase codeElsewhere{u"%1 کد «%2» است و اینجا جای «%3» است.\rاگر منظورتان همین است، دوباره آن را بنویسید.",
                               u"%1 is the code of \"%2\", and this is \"%3\".\rIf it is meant, type it once more.",
                               u"%1 هو رمز «%2» وهذا مكان «%3».\rإن كان هذا هو المقصود فاكتبه مرة أخرى."},
    nameElsewhere{u"«%1» نام طرف حساب یا هزینه است و اینجا جای «%2» است.\rاگر منظورتان همین است، دوباره آن را بنویسید.",
                  u"\"%1\" is a party or an expense, and this is \"%2\".\rIf it is meant, type it once more.",
                  u"«%1» طرف حساب أو مصروف وهذا مكان «%2».\rإن كان هذا هو المقصود فاكتبه مرة أخرى."},
    mayBelong{u"%1 شاید برای «%2» باشد و اینجا جای «%3» است.\rاگر منظورتان همین است، دوباره آن را بنویسید.",
              u"%1 may belong to \"%2\", and this is \"%3\".\rIf it is meant, type it once more.",
              u"قد يخص %1 خانة «%2» وهذا مكان «%3».\rإن كان هذا هو المقصود فاكتبه مرة أخرى."},
    countAgain{u"«%1» همین حالا %2 شد.\rاگر منظورتان %3 است، دوباره آن را بنویسید.",
               u"\"%1\" is %2 by now.\rIf %3 is meant, type it once more.",
               u"«%1» أصبح %2.\rإن كان المقصود %3 فاكتبه مرة أخرى."};

bool isRound(const QString& typed) {  // amounts mostly are round, codes and references aren't
    return typed.endsWith(u"00");
}

// A date drops letters, so that "1 Mehr" would become the first of this month. A single letter is only a slip.
bool hasWord(const QString& typed) {
    const auto areLetters = [](QChar one, QChar next) { return one.isLetter() && next.isLetter(); };
    return std::ranges::adjacent_find(typed, areLetters) != typed.end();
}

// Reason to refuse an account that was typed, by its code or name, where it can't be meant.
QString whyNotThere(const QString& owner, const TZyColumn& column) {
    const QString& typed = typedKeys().text;
    return hasWord(typed) ? nameElsewhere.text().arg(owner, column.Title)
                          : codeElsewhere.text().arg(typed, owner, column.Title);
}

// What each row names first: accounts ("Subject"), goods ("Material"), or neither.
QString tableOfRows(const GridTable& rows) {
    const TZyColumn* first = namingColumn(rows);
    if (!first) return {};
    const QString table = sameName(first->FieldName, u"SubjectCode") ? QStringLiteral("Subject") : roleOf(*first).table;
    return table == u"Subject" || table == u"Material" ? table : QString();
}

// Reason to refuse the code of an account or item in another column: the next row was begun too early. Codes of goods
// in columns for numbers are left to the check of scans. Beside goods, an account's code as a note is the next party
// behind a forgotten save; as a price it may be meant.
QString whyNoCode(const TZyColumn& column, const QString& typed) {
    constexpr int shortestCode = 5;
    const QString ofRows = tableOfRows(*column.Grid());
    const bool isText = std::ranges::none_of(typed, [](QChar letter) { return letter.isDigit(); }),
               isFigureOfGoods = ofRows == u"Material" && column.isNumber();
    if (ofRows.isEmpty() || isFigureOfGoods || isText || typed.size() < shortestCode || isRound(typed)) return {};
    QStringList tables{QStringLiteral("Subject")};
    if (ofRows == u"Material") tables << ofRows;
    for (const QString& table : tables) {
        const QString name = companyQuery().ExecSQLScaler(
            sql("Select %cName From %c Where %cCode=%s", table, table, table, typed), table + "Name");
        if (!name.isEmpty()) return codeElsewhere.text().arg(typed, name.trimmed(), column.Title);
    }
    return {};
}

// Cells of a row that the user has typed so far. Other cells hold a proposal or a script's value.
struct TypedCells {
    std::weak_ptr<const void> table = {};
    int row = 0;                  // id of the row
    QList<int> columns = {};      // typed columns, in their order
    int left = 0;                 // column of the cell that was left last, typed or passed
    QString refused = {};         // why the last figure was refused
    QList<int> numberNotes = {};  // columns in which the user has confirmed a number as a note
};

// Reason to refuse a price that is typed over the quantity, after cartons, packs or loose pieces have just made that
// quantity. A user who comes back to the quantity corrects it.
QString whyNoCount(const TZyColumn& column, const QString& typed, const QList<int>& typedBefore, int left) {
    if (typedBefore.isEmpty() || amountOrZero(leftCell()->before).isZero()) return {};
    const TZyColumn& packs = column.Grid()->column(typedBefore.last());
    const bool isBehind = packs.isNumber() && packs.RealCol() < column.RealCol() &&
                          column.Grid()->column(left).RealCol() < column.RealCol();
    if (!isBehind || !countsGoods(column)) return {};
    return countAgain.text().arg(column.Title, leftCell()->before, typed);
}

// Reason to refuse a figure that is typed over another one, if a message has just told that a name typed there is no
// number. Nobody corrects a figure by a name: the next row was begun too early, and the figure is its own.
QString whyNotBehindName(const TZyColumn& column, const QString& typed) {
    const QString& name = typedKeys().refused;
    const QString table = tableOfRows(*column.Grid());
    if (!hasWord(name) || table.isEmpty() || amountOrZero(leftCell()->before).isZero()) return {};
    const TZyQuery named = companyRecords(sql("Select Top 1 %cCode From %c Where %cName Like %s", table, table, table,
                                              QString(u'%' + likeEscaped(name) + u'%')));
    return named.atEnd() ? QString() : mayBelong.text().arg(typed, name, column.Title);
}

// Reason to refuse a date as an amount: an Enter too many has passed the date's column. Eight digits count as a date if
// they begin like this century's years.
QString whyNoAmount(const TZyColumn& column, const QString& typed) {
    constexpr int digitsOfDay = 8;
    const bool isDay =
        typed.size() == digitsOfDay && typed.startsWith(session().WorkingDate.left(2)) && !typedDate(typed).isEmpty();
    for (const int index : column.Grid()->screenColumns()) {
        const TZyColumn& date = column.Grid()->column(index);
        if (isDay && index > 0 && date.isDate() && !date.ReadOnly)
            return mayBelong.text().arg(typed, date.Title, column.Title);
    }
    return {};
}

// Reason to refuse a number as a note. The number was meant for the figure or date before the note, which an Enter too
// many has passed; or it is a round amount, and an Enter too many has left a text before the amount empty. In a filled
// row the user only writes the note, and a number that is no date may be a batch's.
QString whyNoNote(const TZyColumn& column, int row, const QString& typed, const QList<int>& typedBefore) {
    const TZyColumn* before = nullptr;
    bool lacksText = false;
    for (const int index : column.Grid()->screenColumns()) {
        const TZyColumn& cell = column.Grid()->column(index);
        if (&cell == &column) break;
        if (index == 0 || cell.ReadOnly || cell.MoveOnly) continue;
        before = &cell;
        lacksText = lacksText || (cell.ColumnType == EtText && cell.ValueRow(row).trimmed().isEmpty());
    }
    if (!before || column.Alignment == taCenter || roleOf(column).pieces) return {};  // columns of codes take no notes
    const QString figure = before->ValueRow(row).trimmed();
    const bool isEmpty = figure.isEmpty() || (mustBeFilled(*before) && amountOrZero(figure).isZero());  // gifts cost 0
    const bool isReference = !isEmpty && typed.contains(u'/');  // "1405/3"; for an empty figure it may be a fraction
    const bool isNumber = !isReference && !readTypedNumber(typed, numberPlace(*before)).text.isEmpty(),
               mayBeAmount = before->isNumber() && isNumber,
               mayBeDate = before->isDate() && !typedDate(typed).isEmpty(),
               isPassed = typedBefore.isEmpty() ? isEmpty : !typedBefore.contains(before->index()),
               isShifted = !typedBefore.isEmpty() && mayBeAmount && lacksText && isRound(typed);
    const bool isMistaken = (isPassed && (mayBeAmount || mayBeDate)) || isShifted;
    return isMistaken ? mayBelong.text().arg(typed, before->Title, column.Title) : QString();
}

void refuse(TZyColumn& column, int row, const QString& before, const QString& why) {
    column.setValueRow(row, before);
    column.IsMove = false;
    ShowInfoBox(why);
}

}  // namespace

bool takesNotes(const TZyColumn& column) {
    return column.ColumnType == EtText && !column.FieldName.endsWith(u"Code") && roleOf(column).table.isEmpty();
}

bool refusesStrayFigure(TZyColumn& column, int row, const QString& owner) {
    static TypedCells cells;
    static QString refusedInField;  // why the last figure was refused
    const QString before = leftCell() ? leftCell()->before : typedKeys().entered;
    QString fault;
    if (column.isDate() && hasWord(typedKeys().text))
        fault = faultOfDate(typedKeys().text);
    else if (!leftCell() && !owner.isEmpty())
        fault = whyNotThere(owner, column);
    const bool isMeant = fault == std::exchange(refusedInField, fault) && !column.isDate();
    if (!fault.isEmpty() && !isMeant) {
        // Whoever has clicked elsewhere or stepped back goes on there, since the field has its former text again.
        // Enter, Tab and Down stay. Behind a click, the last key is one that he typed.
        const int key = scriptState().LastKey;
        const bool isForward = key == enterKey || key == Qt::Key_Tab || key == Qt::Key_Down,
                   goesElsewhere = !leftCell() && !isForward && QApplication::focusWidget();
        refuse(column, row, before, fault);
        column.IsMove = goesElsewhere;
        return true;
    }
    // No Enter too many comes before a pasted figure.
    if (typedKeys().isPasted || !column.Grid() || column.RowTops() != 0 || !leftCell()) return false;
    if (cells.table.lock() != column.Grid()->life().lock()) cells = {.table = column.Grid()->life()};
    const int left = std::exchange(cells.left, column.index()), id = column.Grid()->rowId(row);
    if (!leftCell()->changed) {
        if (id == cells.row) cells.columns.removeAll(column.index());  // the cell was only passed this time
        return false;
    }
    if (std::exchange(cells.row, id) != id) cells.columns.clear();

    const QString text = latinDigits(column.ValueRow(row)).trimmed(), typed = StripSeparators(text);
    const bool isNote = takesNotes(column), mayBeNumber = !isNote || cells.numberNotes.contains(column.index());
    QString why = owner.isEmpty() ? QString() : whyNotThere(owner, column);
    if (why.isEmpty() && (isNote || column.isNumber())) why = whyNoCode(column, typed);
    if (why.isEmpty() && column.isNumber()) why = whyNoCount(column, typed, cells.columns, left);
    if (why.isEmpty() && column.isNumber()) why = whyNoAmount(column, typed);
    if (why.isEmpty() && column.isNumber()) why = whyNotBehindName(column, typed);
    if (why.isEmpty() && !mayBeNumber) why = whyNoNote(column, row, text, cells.columns);
    if (why == std::exchange(cells.refused, why) || why.isEmpty()) {
        cells.columns << column.index();
        if (!why.isEmpty() && isNote) cells.numberNotes << column.index();
        return false;
    }
    refuse(column, row, leftCell()->before, why);
    return true;
}
