/*
 * Text for a field is chosen by the throw of the dice, either to suit it or to upset it. The
 * fitting kind tries a code from the books first, then goes by the column's type; the wild kind
 * mixes real codes with malformed dates, numbers and marks. Without a column, both fall back on
 * lists that hold no slash.
 */
#include "Words.h"

#include "../driver/Screen.h"
#include "toolkit/table/ZyColumn.h"

namespace {

const QStringList notes{"کاغذ", "رضا", "pen", "بانك ملي", "O'Neil", "اجاره 'مغازه'", "50% [net]", "a;b#c,d-e"};

// clang-format off
const QStringList numbers{
    "0", "-1", "-250000", "0.5", "1.25", "0.0001", "33.3333333", "۱۲۳", "٤٥", "۲٫۵", "1,000", "1e9", "007", "-", ".",
    "2147483648", "99999999999", "999999999999999", "99999999999999999999999", "-99999999999999", "5-", "12+3", "4*5"};
// Entries with a slash belong in this list alone: the others also serve controls without a column.
const QStringList dates{
    "1405/12/30", "1405/13/01", "1405/00/00", "1404/12/29", "1406/01/01", "9999/99/99", "0001/01/01", "2026/04/20",
    "۱۴۰۵/۰۲/۰۳", "14050231", "1405/1/5", "31", "0", "1405/", "1/5"};
const QStringList marks{
    "'", "''", "x'; Delete From Documents --", "\"", "%", "_", "[", "]", "[Master.C1]", "{", "#", ";", "\\", "*", "$",
    "%1 %s %n", " ", "‌", "<b>", "NULL", "True", "NoName", "103001'", "103001-1", "1 Or 1=1", QString(300, u'ن')};
// clang-format on

QString oneOfBooks(Dice& dice, const QString& statement) {
    return dice.oneOf(inBooks(statement + " Order By 1"));
}

QString lowestCode(Dice& dice, const QString& table, const QString& start = {}) {
    // For Subject and 103 this asks for codes Like '103%' that are nobody's parent; an empty start
    // lets every code through. IsNull matters: a single NULL in the inner list would make Not In
    // reject all rows.
    return oneOfBooks(dice, QString("Select %1Code From %1 Where %1Code Like '%2%' And %1Code Not In "
                                    "(Select IsNull(ParentCode,'') From %1)")
                                .arg(table, start));
}

// Empty for a field that takes no code. A picker's first option is the branch that it opens.
QString fittingCode(Dice& dice, const TZyColumn& field) {
    const QString name = field.FieldName, picker = field.OnButton.Param1.section(u'-', 0, 0);
    // Only a number other than 0 is taken as a branch; "0" or a word leaves the whole table open.
    const QString branch = field.OnButton.Param2.toInt() ? field.OnButton.Param2 : QString();
    if (name == u"SubjectCode" || picker == u"subject") return lowestCode(dice, "Subject", branch);
    if (name == u"MaterialCode" || picker == u"kala") return lowestCode(dice, "Material");
    if (name == u"AnbarColCode" || picker == u"anbarcolselect") return lowestCode(dice, "AnbarCol");
    if (name == u"SubjectFreeCode" || picker == u"tafsil") return lowestCode(dice, "SubjectFree");
    if (name == u"ChequeNo") return oneOfBooks(dice, "Select Distinct FC16 From FactorRow Where FC16<>''");
    return name == u"FC16" ? QString::number(dice.between(1000, 9999)) : QString();
}

QString smallNumber(Dice& dice) {
    return QString::number(dice.between(1, 12));
}

QString roundAmount(Dice& dice) {
    return QString::number(dice.between(1, 900) * 1000);
}

}  // namespace

QString fittingText(Dice& dice, const TZyColumn* field) {
    if (!field) return dice.percent(50) ? smallNumber(dice) : dice.oneOf(notes);
    // An empty code isn't an answer: the field is then filled by its type, as a date, a number or
    // a note.
    if (const QString code = fittingCode(dice, *field); !code.isEmpty()) return code;
    if (field->isDate()) {
        const int month = dice.between(1, 12);
        // The day stops at 29, which even the shortest month has, so each date exists.
        return QString::asprintf("1405/%02d/%02d", month, dice.between(1, 29));
    }
    if (!field->isNumber()) return dice.oneOf(notes);
    // Currency gets whole thousands from 1000 to 900000, but FCount and the other numbers stay
    // between 1 and 12.
    return field->ColumnType == EtCurency && field->FieldName != u"FCount" ? roundAmount(dice) : smallNumber(dice);
}

// A control without a column may take a path, so it gets no slash: the monkey stays in its folder.
QString wildText(Dice& dice, const TZyColumn* field) {
    // The remaining throws go on to the mix below, so a date field also meets codes, numbers and
    // marks.
    if (field && field->isDate() && dice.percent(70)) return dice.oneOf(dates);
    if (field && field->isNumber() && dice.percent(80)) return dice.oneOf(numbers);
    switch (dice.below(6)) {
        case 0:
            return oneOfBooks(dice, "Select SubjectCode From Subject");  // also one with accounts below it
        case 1:
            return oneOfBooks(dice, "Select MaterialCode From Material");
        case 2:
            return dice.oneOf(field && dice.percent(30) ? dates : numbers);
        default:
            return dice.oneOf(marks);
    }
}
