// The rows of a report as texts, read once: pages are made from them when they are looked at or printed.
#pragma once

#include "reports/layout/ReportLayout.h"

#include <QHash>

struct ReportRow {
    QStringList cells;
    QString notSum;  // the grid's mark of a row that its totals leave out
    bool standsOut = false;

    bool countsFor(TSummaryKind sum) const { return sum == fkNotSum ? notSum != u"1" : notSum.isEmpty(); }
};

struct ReportData {
    QHash<QString, int> fields;  // by their names in lower case
    std::vector<bool> isAmount, isMoney;
    std::vector<ReportRow> rows;

    int column(const QString& field) const { return fields.value(field.toLower(), -1); }
    void addField(const QString& name, bool amount);
};

// The window that prints tells which of the amounts are money.
ReportData readData(const ReportLayout& layout, const QString& condition, TFormInfo* window = nullptr);
// Puts the condition where it belongs, before a Group By or Order By. An order at its own end replaces the statement's.
QString withCondition(const QString& statement, const QString& condition);
QString withoutOrder(QString statement);

bool isPrintedAsText(const TZyColumn& column);
QString printedText(const TZyColumn& column, const QString& stored);  // names for codes, a sign for a tick
