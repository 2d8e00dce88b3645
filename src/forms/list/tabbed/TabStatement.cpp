// A tab's text is "Select … [Where …][-tail]". The tail, a Group By or Order By, follows the conditions.
#include "actions/engines/loading/SelectClauses.h"
#include "forms/list/tabbed/TabbedCall.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

QString orderClause(const ListState& state, const TabbedState& tabs) {
    const QString fields = state.OrderByField.trimmed();
    return fields.isEmpty() ? fields : sql("Order By %c", fields) + (tabs.descending ? " DESC" : "");
}

void BuildSqlCommandRam(const TFormInfo& form, ListState& state, const TabbedState& tabs, const QString& text,
                        const QString& condition) {
    static const QRegularExpression dash("-"), where(R"(\bWhere\b)");
    // "Select * From A Where X=1-Group By Y" gives the base up to X=1 and the tail "Group By Y".
    // Text behind a second dash is dropped.
    const qsizetype dashAt = placeOf(dash, text);
    const QString base = text.left(dashAt).trimmed(), rest = text.mid(dashAt + 1);
    // A tab without a statement still gets a valid one, which finds no rows but has the table's
    // columns.
    if (base.isEmpty()) {
        state.SqlCommandRam = sql("Select * From %c Where 1=2", form.TableName);
        return;
    }
    const QString tail = rest.left(placeOf(dash, rest)).trimmed();
    const qsizetype whereAt = placeOf(where, base);
    QStringList conditions;
    // The brackets keep an Or inside one part from reaching into the others. The 5 skips the word
    // Where itself.
    for (const QString& part : {tabs.ShartWhere, condition, base.mid(whereAt + 5).trimmed()})
        if (!part.trimmed().isEmpty()) conditions << sql("(%c)", part);

    QString statement = base.left(whereAt);
    if (!conditions.isEmpty()) statement += QStringLiteral(" Where ") + conditions.join(u" And ");
    if (!tail.isEmpty()) statement += u' ' + tail;
    // An order chosen for the list replaces the one in the tab's tail; without such a choice the
    // tail's own order stands.
    const QString order = orderClause(state, tabs);
    state.SqlCommandRam = (order.isEmpty() ? statement : withoutOrder(statement)) + u' ' + order;
}
