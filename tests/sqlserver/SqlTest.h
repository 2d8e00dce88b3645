// A server on an empty folder of its own, and results as short texts that a table of cases can hold.
#pragma once

#include "sqlserver/Server.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

// Gives each test a fresh server in a temporary folder, with the databases VOK and Company and a
// connection that stands in Company. A test sends a batch through run when only its effect
// matters, and through show when the outcome is compared as one string. Folder, server and
// connection are built in this order and destroyed in reverse, so the folder outlives the server
// that works in it.
struct SqlTest : testing::Test {
    QTemporaryDir folder;
    sqlserver::Server server{folder.path(), {.durable = false, .strict = false}};
    std::unique_ptr<sqlserver::Connection> connection;

    SqlTest() {
        const auto master = server.connect();
        for (const char* name : {"VOK", "Company"})
            master->run(QStringLiteral("CREATE DATABASE %1").arg(QLatin1String(name)));
        connection = server.connect(QStringLiteral("Company"));
    }

    sqlserver::BatchResult run(const QString& text) { return connection->run(text); }
    sqlserver::BatchResult run(const char* text) { return run(QString::fromUtf8(text)); }

    // Cells with "," between, rows with "|", sets with "#"; null as NULL. An error as "! message".
    static std::string shown(const sqlserver::ResultSet& set) {
        QStringList rows;
        for (int row = 0; row < set.rowCount(); ++row) {
            QStringList cells;
            for (int column = 0; column < set.columnCount(); ++column)
                cells += set.isNull(row, column) ? QStringLiteral("NULL") : set.text(row, column);
            rows += cells.join(u',');
        }
        return rows.join(u'|').toStdString();
    }

    // A set without rows adds no text, so alone it looks like a batch without sets. An error
    // discards the sets before it; other exceptions pass through.
    std::string show(const QString& text) {
        try {
            std::string sets;
            bool first = true;
            for (const sqlserver::ResultSet& set : run(text).sets)
                sets += (std::exchange(first, false) ? "" : "#") + shown(set);
            return sets;
        } catch (const sqlserver::Error& error) {
            return "! " + error.message().toStdString();
        }
    }
    std::string show(const char* text) { return show(QString::fromUtf8(text)); }
};

struct SqlCase {
    const char* statement;
    const char* result;
};

// GoogleTest finds this by the argument's type and names a failing case by its statement.
inline void PrintTo(const SqlCase& item, std::ostream* out) {
    *out << item.statement;
}
