// Copies records of the tabbed list into another table, and later brings their changes there. Each save notes the user.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/saving/WriteRows.h"
#include "catalog/OwnQueries.h"
#include "catalog/tokens/DateParts.h"
#include "forms/list/commands/saving/RowSaving.h"
#include "forms/list/commands/tabbed/RecordChanges.h"
#include "posting/RecordItems.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// Read afresh at each call, so records copied in one run can carry different times.
FieldTexts stamps() {
    return {{"DateSave", DateToCalendarText(QDate::currentDate())},
            {"TimeSave", timeText()},
            {"OptSave", session().CurrentUserFullName},
            {"UserId", QString::number(session().CurrentUserId)}};
}

// The value comes from the record but its type from the grid's column. A field that no column
// shows, as a hidden key may be, goes in as text even if it holds a number.
void addField(TDualList& copy, const TabbedCall& call, const QString& field, int row) {
    const TZyColumn* column = call.grid().ColumnByField(field);
    const QString text = call.records.textAt(row, field);
    // A boolean that isn't true is handed over as an empty text, whatever the record holds for it.
    if (column && column->ColumnType == EtBoolean)
        setItem(copy, field, isTrue(text) ? text : QString(), ftBoolean);
    else
        setItem(copy, field, text, column && column->isNumber() ? ftInteger : ftString);
}

struct Copying {
    QString keyField, leftOut, table;
};

// Reads the values back from the record, so whatever is to appear in the copy must be stored there
// first. It relies on the transaction of its caller to keep the marks in the source and the new
// row together.
void copyRecord(const TabbedCall& call, const Copying& how, int row) {
    TDualList copy;
    for (int index = 1; index < call.grid().columnCount(); ++index)
        if (const QString field = call.grid().column(index).FieldName.trimmed(); call.records.has(field))
            addField(copy, call, field, row);
    // Added by itself because the key may have no column in the grid.
    addField(copy, call, how.keyField, row);
    FieldTexts marks = stamps() << std::pair<QString, QString>("SndFlag", "0");
    for (const auto& [field, value] : marks) setItem(copy, field, value);
    // The copy takes all the marks, the source record just those it has fields for. This must
    // follow the loop above, since it shortens the same list.
    marks.removeIf([&](const auto& mark) { return !call.records.has(mark.first); });
    call.records.setAt(row, marks);
    sourceQuery(call.form).RunSQL(TZyQuery::ProInsertWS(session().CharsetText, how.table, copy, how.leftOut));
}

struct CopyRule {
    bool everyTicked = false;
};

void copyRecords(TabbedCall& call, const CopyRule& rule) {
    const Items items = commaItems(call.p1);
    // The third item is passed over: "Id,Note,,Archive" gives the key Id, the field Note to leave
    // out and the table Archive.
    const Copying how{items[0].trimmed(), items[1].trimmed(), items[3].trimmed()};
    const QStringList changes = commaItems(call.p2).all();
    if (call.records.count() == 0 || !mayWrite(call, how.table, Right::Insert)) return;
    // The right to edit is asked for only when there are values to store; a plain copy needs just
    // the right to insert into the target.
    if (!call.p2.isEmpty() && !mayChange(call, Right::Edit)) return;
    const std::vector<int> ticked = rule.everyTicked ? call.records.ticked() : std::vector<int>();
    changeRecords(call, [&] {
        // An empty list means the current record, either because nothing is ticked or because the
        // rule doesn't look at ticks.
        for (const int row : ticked.empty() ? std::vector{call.records.row()} : ticked) {
            // Stored before the copy is made, because copyRecord takes its values from the record.
            call.records.setAt(row, valuesToWrite(call, changes));
            copyRecord(call, how, row);
        }
    });
    // Ticks go only after the change as a whole. When the current record was copied alone the list
    // is empty and no tick changes.
    for (const int row : ticked) call.records.tick(row, false);
    showSavedAlert();
    call.grid().Modify = false;
}

// The comma tells the two uses apart: "Id,Note,,Archive" copies the current record, while "1" or
// an empty text goes to insertIntoBaseTable.
void insertRowsOrRecord(TabbedCall& call) {
    call.p1.contains(u',') ? copyRecords(call, {}) : insertIntoBaseTable(call);
}

void updateCopy(TabbedCall& call) {
    const Items items = commaItems(call.p1);
    const QString keyField = items[0].trimmed(), table = items[2].trimmed();
    // The key joins the fields so that the update can find its row: "F1-F2" with the key Id gives
    // F1, F2 and Id.
    const QStringList fields = SplitText(items[3], u"-") << keyField;
    if (call.records.count() == 0 || !mayWrite(call, table, Right::Edit)) return;
    const bool isPosted = call.records.has(u"F30") && call.records.number(u"F30") > 0;
    // Empty for a record that isn't posted, so the change below then brings the table only the
    // named fields and the stamps.
    const FieldTexts marks = isPosted ? marked(RecordMark::Edited) : FieldTexts();
    int updated = 0;
    changeRecords(call, [&] {
        call.records.set(marks);
        TDualList record;
        for (const QString& field : fields) addField(record, call, field, call.records.row());
        // The marks go into the source record and the copy, the stamps into the copy alone.
        for (const auto& [field, value] : marks + stamps()) setItem(record, field, value);
        updated = sourceQuery(call.form).proUpdate(session().CharsetText, table, record, keyField);
    });
    call.history.goTo(call.history.count());
    // With nothing updated the grid stays marked as modified, and the user is told so instead of
    // seeing the alert.
    if (updated == 0) return ShowInfoBox(messageText(messages::notDone));
    showSavedAlert();
    call.grid().Modify = false;
}

}  // namespace

extern const Commands tabbedRecordSavingCommands = {
    {"SaveRecords", In::TabbedList,
     "key field,field to leave out,,table; [field:value name, ...]; or 0, or 1 for the second database",
     "Stores the values in the current record and copies it into the table, both or neither; with a number, inserts every "
     "row into the base table",
     insertRowsOrRecord},
    {"SaveRecordSelect", In::TabbedList, "key field,field to leave out,,table; [field:value name, ...]",
     "Stores the values in every ticked record, else the current one, and copies it into the table, all or none",
     with(copyRecords, {.everyTicked = true})},
    {"EditRecordSelect", In::TabbedList, "key field,,table,field[-field…]",
     "Writes these fields of the current record into the table; a posted record is marked as changed", updateCopy},
    {"UpdateRecordSelect", In::TabbedList, "", "Only reports an error; nothing is updated",
     [](Call&) { ShowInfoBox(QStringLiteral("Error ....")); }},
};
