// From the entries of a filter to its conditions, without a widget. A field's condition and its words come from one
// call, so a report's title and its rows cannot disagree. Entered values never become SQL.
#pragma once

#include "pickers/filter/FilterField.h"
#include "session/FilterAnswer.h"

#include <optional>

struct FilterResult {
    QStringList conditions;                // one a page; " 1=1 " when nothing limits the rows
    QStringList pageConditions;            // condition of each page, beside `before`
    QString before, sum, master, subject;  // "1=1": none
    QList<FilterWords> words;
    QString pageColumn, pageNameColumn;
    QStringList pageCodes, pageNames;
};

struct FilterRefusal {
    int field = 0;
    bool upperEnd = false;
    QString reason;
};

class FilterModel {
public:
    explicit FilterModel(QList<FilterField> fields = {});

    const QList<FilterField>& fields() const { return m_fields; }
    int indexOf(QStringView column) const;  // -1 when there is none
    int periodField() const;                // the date that divides the rows into before and within; -1: none

    const FilterEntry& entry(int field) const { return m_entries[field]; }
    FilterEntry entry(QStringView column) const { return m_entries.value(indexOf(column)); }
    void setEntry(int field, FilterEntry entry);  // dates and numbers that can be read are put into their plain form
    void clear();

    std::optional<FilterRefusal> check() const;
    // `fixed` is a condition of the definition, SQL by design; it is joined to every page.
    FilterResult result(const QString& fixed = {}) const;
    void leaveValues(const FilterResult& result, FilterAnswer& answer) const;

private:
    QString beforePeriod() const;
    bool boundsPeriod(int field) const;
    void leaveDates(FilterAnswer& answer) const;

    QList<FilterField> m_fields;
    QList<FilterEntry> m_entries;
};

QString plainValue(FilterValue kind, const QString& typed);    // as typed when it can't be read
QString valueProblem(FilterValue kind, const QString& typed);  // "" when there is none
QString valueSql(FilterValue kind, const QString& value);
QString allOf(QStringList conditions);  // joined by And, without empty ones; "1=1" when none is left
