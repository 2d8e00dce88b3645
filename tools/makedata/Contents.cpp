/*
 * Loads a folder into the database, writing rows files and running scripts in the order of their
 * names. Filler remembers the codes of tree tables and the default accounts while it writes,
 * because both can be dealt with only when other rows are there. Trees are completed before each
 * script and once more at the end, and the default accounts are checked last.
 */
#include "Contents.h"

#include "CodeTree.h"
#include "RowsFile.h"
#include "Schema.h"
#include "TableWriter.h"
#include "sqlserver/Server.h"

#include <QDir>

#include <set>

namespace {

class Filler {
public:
    explicit Filler(sqlserver::Connection& connection) : m_connection(connection) {}

    void fill(const QString& file) {
        for (const SourceTable& table : readRows(file)) write(table);
    }

    void completeTrees() {
        // complete() goes over the whole table, so rows from an earlier round get their new number
        // of children, too. Clearing afterwards limits the next round to tables that have been
        // written to since.
        for (const auto& [table, places] : m_codes) CodeTree(m_connection, table).complete(places);
        m_codes.clear();
    }

    void checkDefaultAccounts() {
        // Waits until all files are in, as an account may come from a later file than the option
        // that names it, or from a script.
        for (const auto& [account, place] : m_defaultAccounts)
            if (m_connection
                    .select(QStringLiteral("SELECT SubjectCode FROM Subject WHERE SubjectCode = ") +
                            sqlserver::unicodeLiteral(account))
                    .rowCount() == 0)
                throw SourceError(place, QStringLiteral("there is no account %1").arg(account));
    }

private:
    sqlserver::Connection& m_connection;
    std::map<QString, std::map<QString, Place>> m_codes;    // of coded tables, with the line that brought them
    std::map<QString, Place> m_defaultAccounts, m_options;  // by account, and by the option's number

    // A save of the settings knows an option by its number alone. Two merged branches may both have taken the next one.
    void checkNumber(const QString& option, const Place& place) {
        // try_emplace keeps the place of the first holder, which the message names. Entries
        // without a number do not count as duplicates.
        const auto [first, isNew] = m_options.try_emplace(option, place);
        if (!isNew && !option.isEmpty())
            throw SourceError(place, QStringLiteral("%1 has the number %2 already").arg(first->second.text(), option));
    }

    void write(const SourceTable& table) {
        TableWriter writer(m_connection, table.name, table.place);
        const bool coded = CodeTree::covers(m_connection, table.name);
        const int codeColumn = table.column(table.name + QStringLiteral("Code"));
        for (const SourceRow& row : table.rows) {
            ColumnValues values;
            for (qsizetype i = 0; i < table.columns.size(); ++i) values[table.columns[i]] = row.cells[i];
            // Has to come before the lookups below: operator[] adds an empty entry for a column
            // that the file does not have, and that would be written as well.
            writer.write(values, row.place);
            if (table.name == u"Dictionary") checkNumber(values[QStringLiteral("DicCode")], row.place);
            // Children of 1400 have an account code as their value. If several name the same
            // account, the last place is kept for the message.
            if (values[QStringLiteral("DicParent")] == u"1400" && !values[QStringLiteral("DicValue")].isEmpty())
                m_defaultAccounts[values[QStringLiteral("DicValue")]] = row.place;
            if (coded && codeColumn >= 0) m_codes[table.name][row.cells[codeColumn]] = row.place;
        }
    }
};

}  // namespace

void fillFromFolder(sqlserver::Connection& connection, const QString& folder) {
    const QDir contents(folder);
    Filler filler(connection);
    for (const QString& name :
         contents.entryList({QStringLiteral("*.rows"), QStringLiteral("*.sql")}, QDir::Files, QDir::Name)) {
        const QString file = contents.filePath(name);
        if (!name.endsWith(QLatin1String(".sql"))) {
            filler.fill(file);
            continue;
        }
        filler.completeTrees();  // scripts see whole rows
        runScript(connection, file);
    }
    filler.completeTrees();
    filler.checkDefaultAccounts();
}
