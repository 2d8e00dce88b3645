// The fields of a filter: those columns of a definition whose Mahiat is a kind of search, and what was entered in them.
#pragma once

#include <QList>
#include <QStringList>

class GridTable;
class TFormInfo;
class TZyColumn;

enum class FilterKind {
    Equal,  // a code takes everything below it, a text is contained
    Range,
    UpTo,
    Pages,  // several values, one page of the result each
    Aside   // handed to the scripts, no part of the condition
};
enum class FilterValue { Text, Code, Number, Money, Date, Flag };

struct FilterEntry {
    QString from = {}, to = {};  // a field of one value uses `from`, an upper bound `to`
    QStringList values = {};     // of a field that takes several

    bool isEmpty() const { return from.isEmpty() && to.isEmpty() && values.isEmpty(); }
    bool operator==(const FilterEntry&) const = default;
};

struct FilterField {
    QString column, caption;
    FilterKind kind = FilterKind::Equal;
    FilterValue value = FilterValue::Text;
    FilterEntry defaults = {};
    QString codeTable = {};                           // "Subject", "Material" …: a name may be typed for the code
    QString nameColumn = {};                          // of the page key's name
    QStringList choiceNames = {}, choiceValues = {};  // a list to choose from
    bool ticks = false;                               // several of the list may be chosen
    bool required = false;                            // needs a value; a code must not be a group

    bool takesSeveral() const { return ticks || kind == FilterKind::Pages; }
};

FilterValue filterValueOf(const TZyColumn& column);
inline bool isFigure(FilterValue value) {
    return value == FilterValue::Number || value == FilterValue::Money;
}
bool isFilterOnly(const TZyColumn& column);  // stands in the filter and nowhere else

QList<FilterField> filterFields(const TFormInfo& form);  // none without a stored definition
QList<FilterField> filterFields(GridTable& columns);     // dates start empty
