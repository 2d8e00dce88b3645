/*
 * Works out the columns that follow from a code's place in its tree and updates the rows with
 * them. The constructor adds up the widths of the levels, so the length of a code alone tells its
 * level, and its parent is a prefix of it. complete() reads the whole table before it updates
 * anything, because a row also takes names from its ancestors and a count from its children.
 * Subject gets its missing twins in SubjectF at the end.
 */
#include "CodeTree.h"

#include "sqlserver/Server.h"

#include <algorithm>

using sqlserver::unicodeLiteral;

namespace {

constexpr int levelColumns = 8;

int option(sqlserver::Connection& connection, const QString& name) {
    const auto found = connection.select(
        QStringLiteral("SELECT DicValue FROM Dictionary WHERE DicName = %1").arg(unicodeLiteral(name)));
    // A missing option counts as 0. A table without a LevelCount thus has no levels, and
    // complete() refuses any code in it.
    return found.rowCount() > 0 ? int(found.number(0, 0)) : 0;
}

}  // namespace

CodeTree::CodeTree(sqlserver::Connection& connection, const QString& table) : m_connection(connection), m_table(table) {
    const int levels = option(connection, table + QStringLiteral("LevelCount"));
    // Widths become running sums: 2, 2 and 3 give the lengths 2, 4 and 7.
    for (int level = 0, length = 0; level < levels; ++level) {
        length += option(connection, QStringLiteral("%1Level%2").arg(table).arg(level));
        m_lengths.push_back(length);
    }
}

bool CodeTree::covers(sqlserver::Connection& connection, const QString& table) {
    // The condition is never true, so the answer has the names of the columns but no rows.
    const auto none = connection.select(QStringLiteral("SELECT * FROM %1 WHERE 1=2").arg(sqlserver::identifier(table)));
    return none.columnIndex(table + QStringLiteral("Code")) >= 0 && none.columnIndex(u"CLevel0") >= 0;
}

int CodeTree::levelOf(const QString& code) const {
    const auto found = std::find(m_lengths.begin(), m_lengths.end(), int(code.size()));
    return found == m_lengths.end() ? -1 : int(found - m_lengths.begin());
}

QString CodeTree::parentOf(const QString& code) const {
    const int level = levelOf(code);
    // With lengths 2, 4 and 7, "0103005" gives "0103". A length that fits no level also gives "0",
    // so callers who care must ask levelOf.
    return level <= 0 ? QStringLiteral("0") : code.left(m_lengths[size_t(level) - 1]);
}

void CodeTree::complete(const std::map<QString, Place>& places) {
    const auto rows = m_connection.select(QStringLiteral("SELECT %1Code, %1Name FROM %1 ORDER BY %1Code").arg(m_table));
    std::map<QString, QString> names;
    std::map<QString, int> children;
    for (int row = 0; row < rows.rowCount(); ++row) {
        names[rows.text(row, 0)] = rows.text(row, 1);
        ++children[parentOf(rows.text(row, 0))];
    }

    for (const auto& [code, name] : names) {
        const auto place = places.find(code);
        // A code that came from elsewhere than the given places is reported with the name of the
        // table instead of a file.
        const Place where = place == places.end() ? Place{m_table, 0} : place->second;
        const int level = levelOf(code);
        if (level < 0) throw SourceError(where, QStringLiteral("%1: no level has codes of this length").arg(code));
        const QString parent = parentOf(code);
        if (level > 0 && names.count(parent) == 0)
            throw SourceError(where, QStringLiteral("%1 has no parent: there is no code %2").arg(code, parent));

        QStringList sets;
        const auto set = [&](const QString& column, const QString& value) {
            sets << column + QStringLiteral(" = ") + unicodeLiteral(value);
        };
        set(m_table + QStringLiteral("Type"), QString::number(level));
        set(QStringLiteral("FullName"), name);
        set(QStringLiteral("ParentCode"), parent);
        set(QStringLiteral("ParentName"), level > 0 ? names[parent] : QString());
        set(QStringLiteral("Nsub"), QString::number(children[code]));
        // With lengths 2, 4 and 7, "0103" has Level0 "01" and Level1 "03", CLevel0 "01" and
        // CLevel1 "0103". Below its own level, Level2 is "0", while CLevel2 and NLevel2 repeat the
        // row's own code and name.
        for (int i = 0; i < levelColumns; ++i) {
            const QString number = QString::number(i);
            // Levels below the code's own begin at 0, which also keeps the index within m_lengths
            // when the tree has fewer than eight levels.
            const int begin = i == 0 || i > level ? 0 : m_lengths[size_t(i) - 1];
            const QString ancestor = i < level ? code.left(m_lengths[size_t(i)]) : code;
            set(QStringLiteral("Level") + number, i > level ? QStringLiteral("0") : ancestor.mid(begin));
            set(QStringLiteral("CLevel") + number, ancestor);
            set(QStringLiteral("NLevel") + number, names[ancestor]);
        }
        m_connection.run(QStringLiteral("UPDATE %1 SET %2 WHERE %1Code = %3")
                             .arg(m_table, sets.join(QStringLiteral(", ")), unicodeLiteral(code)));
    }
    if (m_table == QLatin1String("Subject")) addTwins();
}

// Every account has a twin in SubjectF, where detail accounts are linked to it.
void CodeTree::addTwins() {
    m_connection.run(QStringLiteral("UPDATE Subject SET SubjectRelation = SubjectCode"));
    const auto none = m_connection.select(QStringLiteral("SELECT * FROM Subject WHERE 1=2"));
    QStringList columns;
    for (int i = 0; i < none.columnCount(); ++i) {
        // SQL Server refuses explicit values for an identity column in a plain INSERT.
        if (!none.column(i).identity) columns << sqlserver::identifier(none.column(i).name);
    }
    // Accounts with a twin are left alone. The inner condition also drops NULLs, and a single NULL
    // in the list would keep NOT IN from finding any account.
    m_connection.run(QStringLiteral("INSERT INTO SubjectF (%1) SELECT %1 FROM Subject WHERE SubjectCode NOT IN "
                                    "(SELECT SubjectRelation FROM SubjectF WHERE SubjectRelation <> '')")
                         .arg(columns.join(QStringLiteral(", "))));
}
