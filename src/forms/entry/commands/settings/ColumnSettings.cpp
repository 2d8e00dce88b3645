// The window as the editor of another form's columns, one a row: what is printed, and which defaults may be changed.
// The other window has named its definition ("SaveObjectId") and its grid ("SaveBodyGrid") before.
#include "actions/Command.h"
#include "actions/engines/handover/SharedGrid.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/PrintColumns.h"
#include "actions/engines/saving/WriteRows.h"
#include "admin/definitions/Design.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/engines/FirstRow.h"
#include "forms/entry/engines/Splits.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

const QString rowsTable = QStringLiteral("ObjectRows"), rowKey = QStringLiteral("ObjectRowID"),
              captionField = QStringLiteral("RowCaption");

// As they were when the rows were loaded: by the time they are saved, another window may have named its own.
struct EditedDefinition {
    // The default initializers run whenever an EditedDefinition is built, so the number and the
    // grid are picked up together, at that moment.
    int id = scriptState().SavedObjectId;
    SharedGrid grid = selectionGrid().SelSgGrid;
    // While this is false, loadColumns hasn't filled the struct, and saveDefaults takes the number
    // from its own parameter instead.
    bool isLoaded = false;
};

// Captions that can't be typed into stand in the user's language, and aren't saved.
bool onlyShowsCaptions(GridTable& grid) {
    // A grid without a caption column gives a null pointer and so the answer false, the same as
    // for captions that can be edited.
    const TZyColumn* captions = grid.ColumnByField(captionField);
    return captions && captions->ReadOnly;
}

// Shows the captions of the edited form's columns. Columns that only scripts read have no caption, and their rows are
// hidden.
void showCaptions(GridTable& grid, const Definition& edited) {
    // The language number is the end of the field's name: with language 2, RowCaption2 is read.
    const QString field = captionField + QString::number(session().CurrentLanguageId);
    const bool asksWhatIsPrinted = grid.LocateField(u"PrintVisible");
    QHash<QString, const TDualList*> byKey;
    // The hash points into edited.rows, so the definition has to outlive the loop below. If a key
    // came twice, the later row would win.
    for (const TDualList& stored : edited.rows) byKey[stored.ByName(rowKey)] = &stored;
    for (const int row : grid.dataRows()) {
        const TDualList* stored = byKey.value(grid.GetByField(rowKey, row).trimmed());
        // A row whose key the definition doesn't know keeps both its caption and its hidden state.
        if (!stored) continue;
        if (const QString caption = stored->ByName(field).trimmed(); !caption.isEmpty())
            grid.SetByField(captionField, row, caption);
        const bool isSeen = isTrue(stored->ByName(u"RowVisible")) || isTrue(stored->ByName(u"PrintVisible"));
        // This test needs the caption filled in above: a column that is neither seen nor printed
        // still shows if it has one. Where the grid asks for PrintVisible, columns that only
        // filter are hidden whatever their caption. If neither reason holds, the same call shows
        // the row again.
        grid.setRowHidden(row, (!isSeen && grid.GetByField(captionField, row).trimmed().isEmpty()) ||
                                   (asksWhatIsPrinted && onlyFilters(*stored)));
    }
}

// Builds the record that savePrintColumns hands to proUpdate. A read-only caption is taken out
// first, or the translated text would be among the values to store. With an editable caption the
// loop ends before its first turn.
TDualList columnOfRow(GridTable& grid, int row) {
    TDualList record = grid.ToDualList(row, true);
    // Runs backwards because Delete moves the later entries down by one; going forwards, the entry
    // after a deleted one would be skipped.
    for (int at = record.Count() - 1; at >= 0 && onlyShowsCaptions(grid); --at)
        if (sameName(record[at].Name, captionField)) record.Delete(at);
    return record;
}

void loadColumns(EntryCall& call) {
    GridTable& grid = call.grid();
    scriptState().PageSettingsSaved = false;
    call.entry.rowsReplaced();
    emptyGrid(grid);
    // The number is checked only after the grid has been emptied, so an empty number leaves no
    // rows of an earlier definition behind.
    const QString id = call.value(call.p1).trimmed();
    if (id.isEmpty()) return call.stop();
    TZyQuery rows = mainQuery();
    // OrderRow is the position that savePrintColumns stores, and ObjectRowID keeps the order
    // steady where positions are equal. Any text in the third parameter adds the condition on
    // Mahiat.
    rows.ExecSQL(sql("Select * From ObjectRows Where ObjectID=%n And ClassName='Row' %c Order By OrderRow,ObjectRowID",
                     id, call.p3.trimmed().isEmpty() ? "" : "And Mahiat In ('maSearch','maMaster')"));
    // Replaces the whole struct. The grid isn't given here, so its initializer reads the shared
    // grid afresh and it belongs to the same load as the number.
    call.form.own<EditedDefinition>() = {.id = id.toInt(), .isLoaded = true};
    call.form.GridInsert = false;  // a row more would be no column
    grid.FillGrid(rows, false);
    // Editable captions stay as ObjectRows holds them, because they will be saved again. In that
    // case no row is hidden either.
    if (const auto edited = definition(id.toInt()); edited && onlyShowsCaptions(grid)) showCaptions(grid, *edited);
    // A field that also filters has two rows. A definition that was imported again has new keys.
    const QString ofCompany = sql("Select * From DefaultAllowed Where ObjectID=%n", id);
    RecordsByKey byKey(ofCompany, rowKey), byField(ofCompany, u"FieldName");
    for (const int row : grid.dataRows()) {
        // The row's key is tried first and the field's name only if that fails, so two rows of the
        // same field can keep different values. A row found by neither keeps the DefaultAllowed
        // that came with ObjectRows.
        const TZyQuery* own = byKey.first(grid.GetByField(rowKey, row).trimmed());
        if (!own) own = byField.first(grid.GetByName(u"FieldName", row).trimmed());
        if (own) grid.SetByName(u"DefaultAllowed", row, own->text(u"DefaultAllowed"));
    }
}

// Both saves call this after their commits, so the flag that loadColumns cleared is set again only
// once the rows are stored.
void finishSaving(EntryCall& call) {
    scriptState().PageSettingsSaved = true;
    call.entry.markSaved();
    showSavedAlert();
}

void saveDefaults(EntryCall& call) {
    if (!mayWrite(call, rowsTable, Right::Edit)) return;
    GridTable& grid = call.grid();
    const EditedDefinition& loaded = call.form.own<EditedDefinition>();
    // The number from loading wins, so that the rows go back to the definition they came from. The
    // parameter counts only if nothing was loaded.
    const QString id = loaded.isLoaded ? QString::number(loaded.id) : call.value(call.p1);
    GridTable* edited = loaded.grid.get();
    TZyQuery books = call.books();
    // The catalog and the company's books are two connections, each with its own transaction. Both
    // stay open until the last row is written.
    sqlserver::Transaction inCatalog(DmLocal().connection()), inBooks(DmHesab().connection());
    const auto storedKey = [&](int row) { return grid.GetByField(rowKey, row).trimmed(); };
    // All deletes come before the first insert. They also match by field name, so with two rows
    // for one field, deleting and inserting row by row would remove the first row's new record
    // when the second one's turn came.
    for (const int row : grid.dataRows())
        if (!storedKey(row).isEmpty())
            books.RunSQL(sql("Delete From DefaultAllowed Where ObjectRowID=%n Or (ObjectID=%n And FieldName=%u)",
                             storedKey(row), id, grid.GetByName(u"FieldName", row).trimmed()));
    for (const int row : grid.dataRows()) {
        const auto cell = [&](QStringView name) { return Column::byName(grid, name).text(row); };
        const QString key = storedKey(row), allowed = cell(u"DefaultAllowed");
        if (key.isEmpty()) continue;
        DmLocal().connection().run(sql("Update ObjectRows Set DefaultAllowed=%u Where ObjectRowID=%n", allowed, key));
        books.RunSQL(sql(
            "Insert Into DefaultAllowed (ObjectID,ObjectRowID,DefaultAllowed,RowCaption,FieldName) Values (%n,%n,%u,%u,%u)",
            id, key, allowed, cell(u"RowCaption"), cell(u"FieldName")));
    }
    // The grid of the other window may be gone by now, hence the null check.
    if (edited) readAllowedDefaults(call, *edited, id.toInt());
    inBooks.commit();
    inCatalog.commit();
    finishSaving(call);
}

void savePrintColumns(EntryCall& call) {
    if (!mayWrite(call, rowsTable, Right::Edit)) return;
    GridTable& grid = call.grid();
    TZyQuery catalog = mainQuery();
    sqlserver::Transaction transaction(DmLocal().connection());
    // The line spacing belongs to the form named in printState, which needn't be the loaded
    // definition. It is stored only if both numbers are above zero.
    const qint64 height = CleanTextToInt64(printState().PrintLineSpacing),
                 ofForm = CleanTextToInt64(printState().PrintHeightObjectId);
    if (height > 0 && ofForm > 0)
        catalog.RunSQL(sql("Update Objects Set PrintHeight=%n Where ObjectID=%n", height, ofForm));
    for (const int row : grid.dataRows()) {
        const QString key = grid.GetByField(rowKey, row).trimmed();
        if (key.isEmpty() || !grid.CanSaveRow(row)) continue;
        catalog.proUpdate(session().CharsetText, rowsTable, columnOfRow(grid, row), rowKey);
        // The grid's row number becomes the position: the column in row 3 gets OrderRow 3. Rows
        // skipped above keep their old number, so gaps and equal numbers can occur.
        if (!call.state.FlagSorting)  // who sorts by a title looks for something, and wants no other columns
            catalog.RunSQL(sql("Update ObjectRows Set OrderRow=%n Where ObjectRowID=%n", row, key));
    }
    // Uses the number kept at loading, and runs before the commit, so it belongs to the same
    // transaction as the rows.
    UpdateDetail(call.form.own<EditedDefinition>().id);
    transaction.commit();
    finishSaving(call);
    GridTable* edited = call.form.own<EditedDefinition>().grid.get();
    // The definition is fetched only after the commit, so that the other window's grid takes over
    // the stored columns. It is left alone if the definition or the grid is missing.
    if (const auto saved = definition(call.form.own<EditedDefinition>().id); saved && edited)
        takePrintColumns(*edited, *saved);
}

void showPaperWidth(EntryCall& call) {
    // A total of exactly 690 still lies upright; 691 turns the paper.
    constexpr qint64 widestUpright = 690;
    static constexpr Phrase upright{u"حالت کاغذ: عمودی", u"Paper: portrait", u"وضع الورق: عمودي"},
        across{u"حالت کاغذ: افقی", u"Paper: landscape", u"وضع الورق: أفقي"};
    const GridTable& grid = call.grid();
    qint64 total = 0;
    for (const int row : grid.dataRows()) {
        // A width of 0 or none falls back on RowWidth. Two printed columns, one with PrintWidth
        // 120 and one with PrintWidth 0 and RowWidth 80, give 200, which is shown as "[200]" with
        // the portrait text.
        const qint64 width = CleanTextToInt64(grid.GetByName(u"PrintWidth", row));
        if (!grid.GetByName(u"PrintVisible", row).isEmpty())
            total += width != 0 ? width : CleanTextToInt64(grid.GetByName(u"RowWidth", row));
    }
    call.state.LblTed = QStringLiteral("[%1] %2").arg(total).arg((total > widestUpright ? across : upright).text());
}

// Has to run before the columns are loaded, since EditedDefinition copies the grid from here.
void shareGrid(Call& call) {
    selectionGrid().SelSgGrid.share(call.grid());
    selectionGrid().SelOption = call.p1.trimmed().isEmpty() ? QStringLiteral("Subject") : call.p1.trimmed();
}

}  // namespace

// SavePageSize has no parameter for the definition and relies on the number that LoadGridDefault
// kept. SaveDefault can also work from its own parameter.
extern const Commands entryColumnSettingCommands = {
    {"SaveBodyGrid", In::Entries, "option",
     "Hands the grid and the option (none: Subject) to the windows that open next", shareGrid},
    {"LoadGridDefault", In::PlainEntries,
     "value name of the definition's number; (unused); anything for its filter only",
     "One row for each column of that definition", loadColumns, threeTrimmed},
    {"SaveDefault", In::PlainEntries, "value name of the definition's number",
     "Stores DefaultAllowed, in the definition and for this company", saveDefaults},
    {"SavePageSize", In::PlainEntries, "",
     "Stores the rows as the definition's columns, in this order, and the chosen line spacing", savePrintColumns},
    {"PageSize", In::PlainEntries, "", "Shows the width of the printed columns, and how the paper will lie",
     showPaperWidth},
};
