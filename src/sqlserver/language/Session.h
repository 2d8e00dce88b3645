// State that all connections of a process share: parsed batches, IDENTITY_INSERT, @@ROWCOUNT.
#pragma once

#include "sqlserver/engine/Engine.h"
#include "sqlserver/language/Parser.h"
#include "sqlserver/language/TriggerRows.h"
#include "sqlserver/language/Variables.h"

#include <QSet>

#include <mutex>

namespace sqlserver {

struct Procedure {
    QString name;
    QStringList parameters;
    ProcedureBody body;
};

class Session {
public:
    explicit Session(Engine& server);

    // The program of a text. `literals` gets the literals of this text and points into it.
    std::shared_ptr<Program> programOf(const QString& catalog, QStringView text, Literals& literals);

    Engine& engine;
    TriggerRows triggerRows;
    VariableFunctions variableFunctions;
    QHash<QString, Procedure> procedures;  // written in C++, by folded name
    QSet<QString> identityInsert;          // "catalog.table" in small letters
    qint64 rowCount = 0;
    std::optional<qint64> identity;       // last identity drawn
    std::optional<qint64> scopeIdentity;  // last identity drawn outside called procedures and texts
    qint64 insertedRow = 0;               // row id of the last INSERT, also of tables without an identity
    std::recursive_mutex mutex;

private:
    struct Hash {
        using is_transparent = void;
        size_t operator()(std::u16string_view text) const { return std::hash<std::u16string_view>()(text); }
    };
    using Variants = std::vector<std::shared_ptr<Program>>;  // texts that differ in a literal that shapes the program
    using Programs = std::unordered_map<std::u16string, Variants, Hash, std::equal_to<>>;

    QHash<QString, Programs> m_programs;  // by catalog
    int m_count = 0;
};

}  // namespace sqlserver
