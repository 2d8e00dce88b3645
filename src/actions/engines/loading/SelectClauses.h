// Taking the statement of a load apart and putting it together. Conditions, tables and column lists are SQL by design
// here: they come from the definition or from the filter, which has quoted what was typed.
#pragma once

#include <QStringList>

class QRegularExpression;

struct Clauses {
    QString select, order;
};
// A definition's table may bring its own order, which comes before the fields. A condition in it is dropped.
Clauses clausesOf(const QString& text, const QString& orderFields, const QString& direction = {});
QString bareTable(const QString& table);  // without both

bool limitsNothing(const QString& condition);
QString whereOfAll(QStringList conditions);  // with a blank in front; "" when none of them limits anything

// A view has many more columns than a window shows, and reading them is most of a load's time.
QString withOnly(const QStringList& fields, const QString& table, const QString& statement);

// Where the keyword stands outside brackets and quotes; the text's length when it doesn't.
qsizetype placeOf(const QRegularExpression& keyword, const QString& text);
QString withoutOrder(const QString& statement);
