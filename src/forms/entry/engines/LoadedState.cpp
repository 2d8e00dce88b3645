/*
 * Remembers for each window what was loaded: the ids of the rows brought forward, the texts of the
 * stored rows, and the newest line seen. Later questions compare the grid or the books with these
 * notes. Rows are known by their id and not by their position. noteForwardRows has to come before
 * noteStoredRows in a load, because it clears the stored texts as well.
 */
#include "forms/entry/engines/LoadedState.h"

#include "actions/engines/loading/SelectClauses.h"
#include "formbuilder/layout/ColumnRole.h"
#include "toolkit/values/Texts.h"

namespace {

struct Loaded {
    QList<int> forwardRowIds;
    QHash<int, QStringList> contents;  // texts of stored rows, by row id
    std::optional<int> newestLine;
};

// The list is indexed like the columns, so slot 0 and the columns without a stored field stay
// empty. A change in such a column therefore goes unnoticed by isAsStored.
QStringList contentOf(const GridTable& grid, int row) {
    QStringList content(grid.columnCount());
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index); column.FieldKind == fkData && !column.FieldName.isEmpty())
            content[index] = grid.cell(index, row);
    return content;
}

constexpr QLatin1String codePart("Code");

// The field is named after the form's table: for a table Items the part "Code" leads to ItemsCode.
// Null when the grid has no such column.
const TZyColumn* ownColumn(const EntryCall& call, QLatin1String part) {
    return call.grid().ColumnByField(QString(bareTable(call.form.TableName) + part));
}

// True: the column's code was loaded, and not looked up since. Nobody has seen which account or item has the code by
// now.
bool holdsReadCode(const EntryCall& call, int row, const TZyColumn& column) {
    const QString table = roleOf(column).table;
    return !table.isEmpty() &&
           !call.form.chosenCodes.contains({table, call.grid().cell(column.index(), row).trimmed()});
}

}  // namespace

void noteForwardRows(const EntryCall& call, int count) {
    Loaded& loaded = call.form.own<Loaded>();
    // Notes on rows start afresh here even when count is 0; newestLine stays as it is.
    loaded.forwardRowIds.clear();
    loaded.contents.clear();
    call.form.chosenCodes.clear();
    // The rows must already stand at the top of the grid, in rows 1 to count, since their ids are
    // read from there.
    for (int row = 1; row <= count; ++row) loaded.forwardRowIds << call.grid().rowId(row);
}

std::vector<int> withoutForwardRows(const EntryCall& call, std::vector<int> rows) {
    const QList<int>& ids = call.form.own<Loaded>().forwardRowIds;
    std::erase_if(rows, [&](int row) { return ids.contains(call.grid().rowId(row)); });
    return rows;
}

void noteStoredRows(const EntryCall& call, const std::vector<int>& rows, const QStringList& fields) {
    const GridTable& grid = call.grid();
    QHash<int, QStringList>& contents = call.form.own<Loaded>().contents;
    // Codes that were chosen before now count as read again, which is what holdsReadCode goes by.
    call.form.chosenCodes.clear();
    for (const int row : rows) {
        QStringList content = contentOf(grid, row);
        // Without fields the whole row replaces its note. With fields only their texts are
        // renewed, so changes in other columns still show as unsaved; a row that has no note gets
        // none.
        if (fields.isEmpty()) {
            contents[grid.rowId(row)] = std::move(content);
        } else if (const auto stored = contents.find(grid.rowId(row)); stored != contents.end()) {
            for (int index = 1; index < content.size(); ++index)
                if (fields.contains(grid.column(index).FieldName, Qt::CaseInsensitive))
                    (*stored)[index] = content[index];
        }
    }
}

// Until rows are noted again, isAsStored and staysInRecord answer false for each row.
void forgetStoredRows(const EntryCall& call) {
    call.form.own<Loaded>().contents.clear();
}

bool isAsStored(const EntryCall& call, int row) {
    const QHash<int, QStringList>& contents = call.form.own<Loaded>().contents;
    const auto stored = contents.find(call.grid().rowId(row));
    return stored != contents.end() && *stored == contentOf(call.grid(), row);
}

bool listsKnownCodes(const EntryCall& call) {
    const TZyColumn *code = ownColumn(call, codePart), *name = ownColumn(call, QLatin1String("Name"));
    // The code column must be there and closed to typing. A name column may be missing, but one
    // that can be typed into spoils the answer.
    return code && code->ReadOnly && (!name || name->ReadOnly);
}

bool staysInRecord(const EntryCall& call, int row, const QString& field, const QString& key) {
    GridTable& grid = call.grid();
    const TZyColumn* column = grid.ColumnByField(field);
    // One of three grounds is enough: the column is read-only, the grid has the code column of the
    // form's own table, or the code was loaded and not chosen since. Even then the noted texts
    // have to agree below.
    if (!column || !(column->ReadOnly || ownColumn(call, codePart) || holdsReadCode(call, row, *column))) return false;
    const QStringList stored = call.form.own<Loaded>().contents.value(grid.rowId(row));
    const auto isSame = [&](const TZyColumn* each) {
        return !each || stored.value(each->index()) == grid.cell(each->index(), row);
    };
    // The key may be given as a display name or as a field, so both are tried, and a column that
    // isn't found counts as unchanged. A row without a note has nothing to agree with and gives
    // false.
    return !stored.isEmpty() && isSame(column) && isSame(grid.ColumnByName(key)) && isSame(grid.ColumnByField(key));
}

int newestLine(const EntryCall& call) {
    TZyQuery query = call.books();
    query.ExecSQL(QStringLiteral("Select Top 1 DocCode From Documents Order By DocCode Desc"));
    return query.integer(u"DocCode");
}

void noteNewestLine(const EntryCall& call) {
    // A form on another table gets no note here, as line numbers are those of Documents.
    if (sameName(bareTable(call.form.TableName), u"Documents")) noteSeenLines(call, newestLine(call));
}

void noteSeenLines(const EntryCall& call, int newest) {
    call.form.own<Loaded>().newestLine = newest;
}

bool hasUnseenLines(const EntryCall& call, const QString& condition) {
    const std::optional<int> newest = call.form.own<Loaded>().newestLine;
    return newest && call.books().ExecSQL(
                         sql("Select Top 1 DocCode From Documents Where DocCode>%n And %c", *newest, condition)) > 0;
}
