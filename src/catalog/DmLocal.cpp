/*
 * Keeps the connection to the main catalog and the list of options, and fills look-up columns from
 * company tables. The column events run as a cell is asked for: they renew the column's pick list
 * and then answer the cell's own text, except for MaxColumn(), which answers a value from the
 * table. Options are reloaded by clearing the list, adding the system's and then those of the
 * company.
 */
#include "catalog/DmLocal.h"

#include "catalog/DmHesab.h"
#include "catalog/Lines.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

TDmLocal* localModule = nullptr;

// Without a condition nothing follows: older forms write one, or an order, behind the table's name.
QString lookupStatement(const TZyColumn& column) {
    const QString all = sql("Select * From %c", column.LookupTable);
    return column.Extention.isEmpty() ? all : all + sql(" Where %c", column.Extention);
}
bool hasLookup(const TZyColumn& column) {
    return !column.LookupTable.isEmpty() && !column.LookupFiledName.isEmpty();
}

}  // namespace

TDmLocal& DmLocal() {
    Q_ASSERT(localModule);
    return *localModule;
}
void installDmLocal(TDmLocal* module) {
    localModule = module;
}

TDmLocal::TDmLocal(sqlserver::Server& server, const QString& catalog)
    : m_server(server), m_main(server.connect(catalog)) {}

TDmLocal::~TDmLocal() {
    if (localModule == this) localModule = nullptr;
}

QString TDmLocal::GetOption(const QString& name) const {
    return OptionList.ByName(name);
}

void TDmLocal::SetOption(const QString& name, const QString& value) {
    OptionList.AddItem(name, value);
}

void TDmLocal::SetSysOptions() {
    // SetOption() doesn't replace a value, so the date and user of an earlier call would stay
    // without this.
    OptionList.Clear();
    SetOption(QStringLiteral("Date"), DateToCalendarText(QDate::currentDate()));
    SetOption(QStringLiteral("UserFullName"), session().CurrentUserFullName);
    SetOption(QStringLiteral("UserName"), session().CurrentUserName);
}

void TDmLocal::RefreshOption() {
    // Has to run first, since it clears the list and would take the company's options with it.
    SetSysOptions();
    DmHesab().SetOptions();
}

QString TDmLocal::ListColumn(TZyColumn& column, int, int row) {
    if (hasLookup(column)) {
        TZyQuery query = companyQuery();
        column.PickList = query.ExecSQL(lookupStatement(column), column.LookupFiledName);
    }
    return column.ValueRow(row);
}

QString TDmLocal::DualListColumn(TZyColumn& column, int, int row) {
    if (hasLookup(column)) {
        TZyQuery query = companyQuery();
        QStringList codes, values;
        // Codes come from the column DisplayName and values from LookupFiledName, row by row, so
        // the same position in both lists belongs to one record.
        query.ExecSQL(lookupStatement(column), column.DisplayName, column.LookupFiledName, codes, values);
        column.PickList = values;
        column.IndexList = codes;
    }
    return column.ValueRow(row);
}

QString TDmLocal::MaxColumn(TZyColumn& column, int, int row) {
    if (!hasLookup(column)) return column.ValueRow(row);
    // The highest value of the whole table; the column's Extention plays no part here.
    return companyQuery().ExecSQLScaler(
        sql("Select Max(%c)as MaxColumn from %c", column.LookupFiledName, column.LookupTable), "MaxColumn");
}

void TDmLocal::StrToLists(const QString& text, QStringList& values, QStringList& codes) {
    values.clear();
    codes.clear();
    QStringList lines = textLines(text);
    // A line break at the end of the text leaves an empty last line, which is no entry. Empty
    // lines further up stay, as empty values.
    if (lines.last().isEmpty()) lines.removeLast();
    for (const QString& line : std::as_const(lines)) {
        QStringList parts = line.split(u'=');
        // "Cash=1" gives the value "Cash" and the code "1". A line without "=" gives a value and
        // no code, and "A=B=3" gives two values and one code, so positions in the two lists agree
        // only if each line has exactly one "=".
        if (parts.size() > 1) codes += parts.takeLast();
        values += parts;
    }
}
