/*
 * Notes changed rows by way of an SQL function, `note_row`. The texts from createTexts() call it
 * with a flag, the trigger's name and the column values; noteRow() passes these to the object that
 * registered the function, so that object must live as long as statements can fire. Rows gather in
 * m_noted, one entry for a trigger, until take() hands them over and leaves the list empty.
 */
#include "sqlserver/language/TriggerRows.h"

#include "sqlserver/Server.h"
#include "sqlserver/engine/SqliteError.h"

#include <sqlite3.h>

namespace sqlserver {
namespace {

const QStringList allEvents = {QStringLiteral("INSERT"), QStringLiteral("UPDATE"), QStringLiteral("DELETE")};

QString call(bool isNew, const QString& trigger, const QStringList& columns) {
    QString text =
        QStringLiteral("\"note_row\"(%1,%2").arg(isNew ? QStringLiteral("1") : QStringLiteral("0"), literal(trigger));
    for (const QString& column : columns)
        text += (isNew ? QStringLiteral(",new.") : QStringLiteral(",old.")) + quoted(column);
    return text + u')';
}

}  // namespace

void noteRow(sqlite3_context* context, int count, sqlite3_value** values) {
    auto* rows = static_cast<TriggerRows*>(sqlite3_user_data(context));
    // With two columns SQLite passes four arguments; note() gets three, the name and the values.
    if (!rows->paused) rows->note(sqlite3_value_int(values[0]) != 0, count - 1, values + 1);
}

TriggerRows::TriggerRows(sqlite3* database) {
    sqlite3_create_function(database, "note_row", -1, SQLITE_UTF8, this, noteRow, nullptr, nullptr);
}

// The values are copies owned by this entry. Moving it empties the old vectors, so nothing is
// freed twice.
TriggerRows::Noted::~Noted() {
    for (sqlite3_value* value : inserted) sqlite3_value_free(value);
    for (sqlite3_value* value : deleted) sqlite3_value_free(value);
}

void TriggerRows::note(bool isNew, int count, sqlite3_value** values) {
    const auto* name = reinterpret_cast<const char*>(sqlite3_value_text(values[0]));
    if (!running.isEmpty() && running.contains(QString::fromUtf8(name))) return;
    auto noted = std::ranges::find_if(m_noted, [&](const Noted& n) {
        return n.trigger == QLatin1String(name) || n.trigger == QString::fromUtf8(name);
    });
    if (noted == m_noted.end()) {
        m_noted.emplace_back();
        noted = std::prev(m_noted.end());
        noted->trigger = QString::fromUtf8(name);
        // The name in front is not a column. The count is the width for cutting the flat vectors
        // into rows: column c of row r is at r * columns + c.
        noted->columns = count - 1;
    }
    auto& rows = isNew ? noted->inserted : noted->deleted;
    // SQLite's arguments end with the call, so they must be copied to outlast it.
    for (int i = 1; i < count; ++i) rows.push_back(sqlite3_value_dup(values[i]));
}

std::vector<TriggerRows::Noted> TriggerRows::take() {
    return std::exchange(m_noted, {});
}

QStringList TriggerRows::createTexts(const QString& schema, const QString& trigger, const QString& table,
                                     const QStringList& events, const QStringList& columns) {
    QStringList texts;
    for (const QString& event : events) {
        QStringList calls;
        // An UPDATE gets both calls in one SELECT, so row n of `deleted` and row n of `inserted`
        // belong together.
        if (event != u"INSERT") calls += call(false, trigger, columns);
        if (event != u"DELETE") calls += call(true, trigger, columns);
        texts +=
            QStringLiteral("CREATE TRIGGER %1.%2 AFTER %3 ON %4 BEGIN SELECT %5; END")
                .arg(quoted(schema), quoted(trigger + u' ' + event.toLower()), event, quoted(table), calls.join(u','));
    }
    return texts;
}

QStringList TriggerRows::dropTexts(const QString& schema, const QString& trigger) {
    QStringList texts;
    // Goes over all events, as the caller doesn't say which ones the trigger had.
    for (const QString& event : allEvents)
        texts += QStringLiteral("DROP TRIGGER IF EXISTS %1.%2")
                     .arg(quoted(schema), quoted(trigger + u' ' + event.toLower()));
    return texts;
}

}  // namespace sqlserver
