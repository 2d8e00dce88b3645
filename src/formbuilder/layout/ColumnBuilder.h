// Turns the texts of a field definition into a live column: its properties, default, pick list and events.
#pragma once

#include "formbuilder/layout/RawColumn.h"
#include "session/FilterAnswer.h"
#include "toolkit/table/ZyColumn.h"

#include <QHash>

class TFormInfo;

// What a column begins with by the rule of its definition.
QString presetOf(const TZyColumn& column, const QString& rule, const FilterAnswer& filter);
// true: the rule names a setting, or means today or now
bool changesWithTime(const TZyColumn& column, const QString& rule);

class ColumnBuilder {
public:
    // Without a form the tokens in the conditions of look-up lists stay as they are.
    ColumnBuilder(TFormInfo* form, TEventEdit handler);

    // Sets a new column as far as its definition allows and answers what is wrong with it: mostly nothing.
    QString build(TZyColumn& column, const RawColumn& raw);

private:
    void setProperties(TZyColumn& column, const RawColumn& raw);
    void setList(TZyColumn& column, const RawColumn& raw);
    void setDefault(TZyColumn& column, const RawColumn& raw);
    void setEvents(TZyColumn& column, const RawColumn& raw);
    void fillLookup(TZyColumn& column);
    TEvents reference(const TEvents& exit);

    TFormInfo* m_form;
    TEventEdit m_handler;
    QHash<QString, TEvents> m_references;  // shared exit scripts met so far
    QStringList m_problems;
};
