// SQLite's triggers run once a row, those of Transact-SQL once a statement with all rows in `inserted` and `deleted`.
// So a trigger in the file only notes the rows here; when the statement has ended, its body runs over them.
#pragma once

#include "sqlserver/engine/Engine.h"

struct sqlite3_context;
struct sqlite3_value;

namespace sqlserver {

class TriggerRows {
public:
    explicit TriggerRows(sqlite3* database);

    struct Noted {
        QString trigger;
        std::vector<sqlite3_value*> inserted, deleted;  // row after row
        int columns = 0;

        Noted() = default;
        Noted(Noted&&) noexcept = default;
        Noted& operator=(Noted&&) noexcept = default;
        ~Noted();
    };

    std::vector<Noted> take();
    void clear() { m_noted.clear(); }
    bool isEmpty() const { return m_noted.empty(); }

    bool paused = false;  // while a trigger's own statements run
    QStringList running;  // triggers that are at work, which mustn't fire themselves again

    // SQLite's triggers behind a trigger of the books: they note changed rows, with the columns that it reads.
    static QStringList createTexts(const QString& schema, const QString& trigger, const QString& table,
                                   const QStringList& events, const QStringList& columns);
    static QStringList dropTexts(const QString& schema, const QString& trigger);

private:
    friend void noteRow(sqlite3_context*, int, sqlite3_value**);
    void note(bool isNew, int count, sqlite3_value** values);

    std::vector<Noted> m_noted;
};

}  // namespace sqlserver
