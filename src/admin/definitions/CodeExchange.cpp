/*
 * Judges each column of one table by its type, name and cells, then updates the matching cells of
 * the chosen columns within one transaction.
 */
#include "admin/definitions/CodeExchange.h"

#include "catalog/DmLocal.h"
#include "toolkit/values/Texts.h"

namespace {

bool holdsCodes(const sqlserver::ResultSet& rows, int column) {
    const auto endsWith = [&](QStringView ending) {
        return rows.column(column).name.endsWith(ending, Qt::CaseInsensitive);
    };
    if (rows.column(column).type != sqlserver::Type::Text || endsWith(u"Type") || endsWith(u"Id")) return false;
    // A name that ends with "Code" stops the loop before its first row, so letters in the cells
    // don't matter there. Empty cells pass as digits.
    for (int row = 0; row < rows.rowCount() && !endsWith(u"Code"); ++row)
        if (!std::ranges::all_of(rows.text(row, column).trimmed(), [](QChar letter) { return letter.isDigit(); }))
            return false;
    return true;
}

}  // namespace

void CodeExchange(const QString& table, const QString& from, const QString& to) {
    // An empty `from` would fill empty cells with the new code, and an empty `to` would wipe the
    // old one.
    if (from.trimmed().isEmpty() || to.trimmed().isEmpty()) return;
    sqlserver::Connection& catalog = DmLocal().connection();
    sqlserver::Transaction transaction(catalog);
    const sqlserver::ResultSet rows = catalog.select(sql("Select * From %i", table.trimmed()));
    for (int column = 0; column < rows.columnCount(); ++column) {
        const QString& name = rows.column(column).name;
        if (holdsCodes(rows, column))
            catalog.run(
                sql("Update %i Set %i=%u Where %i=%u", table.trimmed(), name, to.trimmed(), name, from.trimmed()));
    }
    transaction.commit();
}
