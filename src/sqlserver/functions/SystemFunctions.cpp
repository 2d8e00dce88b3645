// Functions that tell about the server, its tables and types.
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/engine/SystemTables.h"
#include "sqlserver/functions/Call.h"

#include <sqlite3.h>

#include <QHash>
#include <QRegularExpression>
#include <QUuid>

namespace sqlserver {
namespace {

QString unicode(std::string_view text) {
    // The size is passed along because a string_view need not end with a zero byte.
    return QString::fromUtf8(text.data(), qsizetype(text.size()));
}

struct FoundObject {
    qint32 number;
    QString kind;  // as sysobjects has it
};

// By number; every call reads the names, which is quick enough for the few hundred a catalog has.
std::optional<FoundObject> findObject(sqlite3* database, const QString& schema, qint32 number) {
    const auto info = systemTable(schema, QStringLiteral("sysobjects"), {});
    // The query that stands for sysobjects is nested as a subquery. The number is bound as a
    // parameter and not written into the text.
    const QByteArray text = QStringLiteral("SELECT xtype FROM (%1) WHERE id = ?1").arg(info->query).toUtf8();
    sqlite3_stmt* statement = nullptr;
    std::optional<FoundObject> found;
    if (sqlite3_prepare_v2(database, text, int(text.size()), &statement, nullptr) == SQLITE_OK) {
        sqlite3_bind_int(statement, 1, number);
        if (sqlite3_step(statement) == SQLITE_ROW) {
            // SQLite owns the text of a column only until the statement moves on or is finalized,
            // so it is copied into the QString first.
            found = {number, QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(statement, 0)))};
        }
    }
    // After a failed prepare the statement is still null, which sqlite3_finalize accepts. So a
    // failed query and a missing object leave by the same way, with an empty result.
    sqlite3_finalize(statement);
    return found;
}

bool hasTemporary(sqlite3* database, const QString& name) {
    // Without a column name SQLite only tells whether the table exists. Naming "temp" keeps a
    // table of the same name in another schema from being found.
    return sqlite3_table_column_metadata(database, "temp", name.toUtf8(), nullptr, nullptr, nullptr, nullptr, nullptr,
                                         nullptr) == SQLITE_OK;
}

bool isAttached(sqlite3* database, const QString& schema) {
    // SQLite answers null for a schema name that it doesn't know.
    return sqlite3_db_filename(database, schema.toUtf8()) != nullptr;
}

// object_id('[dbo].[T]'), object_id('VOK.dbo.T'), object_id('tempdb..#T')
void objectId(Call& call) {
    // Three kinds of parts: a name in brackets where ]] stands for ], a plain name, and the empty
    // place between two dots. The last one keeps the count right: 'tempdb..#T' gives "tempdb", ""
    // and "#T", three parts with the catalog in front.
    static const QRegularExpression part(QStringLiteral("\\[((?:[^\\]]|\\]\\])*)\\]|([^.\\[\\]]+)|(?<=\\.)(?=\\.)"));
    QStringList names;
    for (auto match = part.globalMatch(unicode(call.text(1))); match.hasNext();) {
        const QRegularExpressionMatch found = match.next();
        names += found.captured(1).isEmpty() ? found.captured(2).trimmed()
                                             : found.captured(1).replace(QStringLiteral("]]"), QStringLiteral("]"));
    }
    if (names.isEmpty()) return;
    sqlite3* const database = sqlite3_context_db_handle(call.context());
    // The number is worked out from the last part alone and says nothing about whether the object
    // exists. That is why both ways below look it up before they return it; otherwise no result is
    // set and SQLite gives NULL.
    const qint32 number = objectNumber(names.last().toUtf8().toStdString());
    if (names.last().startsWith(u'#')) {
        if (hasTemporary(database, names.last())) call.returnInteger(number);
        return;
    }
    // Only a name of three parts brings its own catalog. For 'T' or 'dbo.T' the schema comes from
    // argument 0, which stands before the arguments that the query wrote.
    const QString schema = names.size() > 2 ? names.first() : unicode(call.text(0));
    // The catalog is tested first, so that findObject only reads the system tables of one that is
    // attached.
    if (isAttached(database, schema) && findObject(database, schema, number)) call.returnInteger(number);
}

void objectProperty(Call& call) {
    struct Property {
        const char* name;
        const char* kind;
    };
    static constexpr Property properties[] = {
        {"isusertable", "U"}, {"istable", "U"}, {"isview", "V"}, {"isprocedure", "P"}, {"istrigger", "TR"}};
    // The names in the table above are in small letters, so the wanted one is lowered to find
    // 'IsView' as well.
    const QString wanted = unicode(call.text(2)).toLower();
    const auto object =
        findObject(sqlite3_context_db_handle(call.context()), unicode(call.text(0)), qint32(call.integer(1)));
    // An unknown object gives NULL, and so does a property missing from the table, as the loop
    // then ends without a result. A known property of another kind gives 0: 'IsView' asked of a
    // "U".
    if (!object) return;
    for (const Property& property : properties)
        if (wanted == QLatin1String(property.name))
            return call.returnInteger(object->kind == QLatin1String(property.kind));
}

// The last key that an identity column of the table has given, also to a row that is gone.
void lastIdentity(Call& call) {
    // A schema name can't be bound as a parameter, so it goes into the text in quotes and a quote
    // within it must be doubled: a"b becomes "a""b".
    const QString schema = unicode(call.text(0)).replace(u'"', QStringLiteral("\"\""));
    const QByteArray text =
        QStringLiteral("SELECT seq FROM \"%1\".sqlite_sequence WHERE lower(name) = lower(?1)").arg(schema).toUtf8();
    sqlite3_stmt* statement = nullptr;
    // SQLite makes sqlite_sequence only with the first AUTOINCREMENT table. Before that the
    // prepare fails and the result stays NULL.
    if (sqlite3_prepare_v2(sqlite3_context_db_handle(call.context()), text, int(text.size()), &statement, nullptr) ==
        SQLITE_OK) {
        sqlite3_bind_value(statement, 1, call.value(1));
        if (sqlite3_step(statement) == SQLITE_ROW) call.returnInteger(sqlite3_column_int64(statement, 0));
    }
    sqlite3_finalize(statement);
}

void objectNumberOf(Call& call) {
    call.returnInteger(objectNumber(call.text(0)));
}

void textLine(Call& call) {
    const QString line = unicode(call.text(0)).section(u'\n', int(call.integer(1)), int(call.integer(1)));
    line.isEmpty() ? call.returnNull() : call.returnText(line);
}

// ---- Types by their declaration

struct TypeNumber {
    const char* name;
    int number;
    int bytes;  // -1: two for each letter
};

// nvarchar must stay the second entry, because numbersOf falls back on it by its index.
constexpr TypeNumber typeNumbers[] = {
    {"int", 56, 4},         {"nvarchar", 231, -1},        {"float", 62, 8},         {"bit", 104, 1},
    {"ntext", 99, 16},      {"tinyint", 48, 1},           {"smallint", 52, 2},      {"bigint", 127, 8},
    {"real", 59, 4},        {"decimal", 106, 9},          {"numeric", 108, 9},      {"money", 60, 8},
    {"smallmoney", 122, 4}, {"datetime", 61, 8},          {"smalldatetime", 58, 4}, {"varchar", 167, -1},
    {"char", 175, -1},      {"nchar", 239, -1},           {"text", 35, 16},         {"image", 34, 16},
    {"varbinary", 165, -1}, {"uniqueidentifier", 36, 16},
};

const TypeNumber& numbersOf(const DeclaredType& type) {
    for (const TypeNumber& known : typeNumbers)
        if (type.base == QLatin1String(known.name)) return known;
    return typeNumbers[1];
}

DeclaredType declaredType(Call& call) {
    // A declaration that can't be parsed becomes a default DeclaredType, so the functions below
    // don't fail on it.
    return parseType(unicode(call.text(0))).value_or(DeclaredType{});
}

void typeName(Call& call) {
    call.returnText(declaredType(call).base);
}
void typeNumber(Call& call) {
    call.returnInteger(numbersOf(declaredType(call)).number);
}
void typeLength(Call& call) {
    const DeclaredType type = declaredType(call);
    const int bytes = numbersOf(type).bytes;
    // Fixed sizes come first, which also keeps ntext and numeric away from the test for a leading
    // n. Then a negative length gives -1, nvarchar(50) gives 100 and varchar(50) gives 50.
    call.returnInteger(bytes >= 0                   ? bytes
                       : type.length < 0            ? -1
                       : type.base.startsWith(u'n') ? type.length * 2
                                                    : type.length);
}
void typeCharacters(Call& call) {
    const DeclaredType type = declaredType(call);
    // Types other than texts have no length in characters and give NULL.
    type.type == Type::Text ? call.returnInteger(type.length) : call.returnNull();
}

void newid(Call& call) {
    call.returnText(QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper());
}

// The three rows whose last flag is true belong to the handlers that read the schema at index 0
// and their own arguments from index 1. The argument counts leave the schema out.
constexpr FunctionRow rows[] = {
    {{"newid", 0, 0, Returns::Text}, newid, Nulls::Count},
    {{"object_id", 1, 1, Returns::Integer, false, true}, objectId},
    {{"objectproperty", 2, 2, Returns::Integer, false, true}, objectProperty},
    {{"ident_current", 1, 1, Returns::Integer, false, true}, lastIdentity},
    {{"object_number", 1, 1, Returns::Integer}, objectNumberOf},
    {{"text_line", 2, 2, Returns::Text}, textLine},
    {{"type_name", 1, 1, Returns::Text}, typeName},
    {{"type_number", 1, 1, Returns::Integer}, typeNumber},
    {{"type_length", 1, 1, Returns::Integer}, typeLength},
    {{"type_characters", 1, 1, Returns::Integer}, typeCharacters},
};

}  // namespace

std::span<const FunctionRow> systemFunctions() {
    return rows;
}

}  // namespace sqlserver
