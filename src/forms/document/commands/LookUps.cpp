/*
 * Answers questions about the row being typed and carries out small steps that several commands
 * share. The row's FacCode links the grid to the database: storedRowKey() reads it, savedGoods()
 * fetches the record behind it, and itemWasReplaced() compares that record with the grid. Nothing
 * is kept between calls, so each call that gets as far as the record queries it again and sees its
 * present state. Other functions look up codes, spread a figure over several places, delete a row,
 * or tell the user why something doesn't go on.
 */
#include "forms/document/commands/LookUps.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/CurrentRow.h"
#include "catalog/Options.h"
#include "forms/document/DocumentLoading.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

bool lookUpsAreOff() {
    return isSet(Marker::NoStockLookups);
}

Amount amountOf(const Call& call, const QString& name) {
    return name.isEmpty() ? Amount() : amountOrZero(call.value(name));
}

QString currentCell(const Call& call, QStringView field) {
    return call.grid().GetByField(field, call.grid().currentRow());
}

// An empty cell and a 0 both mean that the row has no record yet, so callers need to test for ""
// alone.
QString storedRowKey(const Call& call) {
    const qint64 key = CleanTextToInt64(currentCell(call, u"FacCode"));
    return key == 0 ? QString() : QString::number(key);
}

// A row that stands for several stored records isn't looked up: its key may belong to one record, and its item to
// another.
std::optional<SavedGoods> savedGoods(const DocumentCall& call) {
    const QString key = storedRowKey(call);
    // The query below reads FactorRow, so a form whose rows lie in another table must not get that
    // far: its key could match an unrelated record.
    if (key.isEmpty() || !sameName(call.form.TableName, u"FactorRow") || recordsPerRow(call) > 1) return {};
    const TZyQuery saved = companyRecords(sql("Select MaterialCode,Fi From FactorRow Where FacCode=%n", key));
    if (saved.atEnd()) return {};
    return SavedGoods{saved.text(0).trimmed(), saved.text(1)};
}

bool itemWasReplaced(const DocumentCall& call) {
    const QString item = currentCell(call, u"MaterialCode").trimmed();
    const auto saved = savedGoods(call);
    // False in each doubtful case: for an unsaved row, an emptied item cell, or a record saved
    // without an item. Clearing the cell is thus no replacement until another code stands there.
    return saved && !item.isEmpty() && !saved->item.isEmpty() && !sameName(saved->item, item);
}

// Rows with the items A1, B2 and A1 give 'A1','B2'. Callers must test for the empty text first,
// since SQL doesn't accept "In ()".
QString itemCodeList(const Call& call) {
    const Column item = Column::byName(call.grid(), u"MaterialCode");
    QStringList codes;
    for (const int row : call.grid().dataRows())
        if (!item.text(row).isEmpty()) codes << sql("%s", item.text(row));
    codes.removeDuplicates();
    return codes.join(u',');
}

QString codeTableValue(const QString& table, const QString& column, const QString& code) {
    // Table and column become part of the statement as they stand, so they must be plain names;
    // the code alone is quoted as a value.
    TZyQuery record = companyRecords(sql("Select %c From %c Where %cCode=%s", column, table, table, code));
    return record.text(0);
}

// Last code without Latin letters, perhaps with other signs, as "12-3". Callers add 1 to this code.
QString lastGoodsCode(const QString& table, const QString& group) {
    constexpr int longestLevel = 14;
    // sql() treats % as its own sign, so %% stands for the one % that Like needs.
    const QString ofGroup = group.isEmpty() ? QStringLiteral("1=1") : sql("ParentCode=%s", group),
                  numbers = sql("%c And Not MaterialCode Like '%%[A-Z]%%'", ofGroup),
                  last = companyRecords(sql("Select Max(MaterialCode) From %c Where %c", table, numbers)).text(0);
    // With group "12" and a MaterialLevel1 of 3 the answer is "12000", so that adding 1 gives
    // "12001". The clamp keeps a negative option from counting and a large one from making an
    // endless code.
    return last.isEmpty() ? group + QString(std::clamp(optionNumber(u"MaterialLevel1"), 0, longestLevel), u'0') : last;
}

void showFigure(DocumentCall& call, const QString& names, Places places, Amount figure, const QString& word) {
    // The order of these texts is what ties them to the places in `names`, so a new text belongs
    // at the end.
    const QStringList texts{FormatThousands(figure.text()), word, FormatThousands(magnitude(figure).text()),
                            figure.text()};
    const Items targets = itemsOf(names, u",");
    // A list may be shorter than the four texts, and surplus names are ignored. Among value names
    // a gap skips a text: for -5, "Variable.A,,Variable.B" puts -5 into A and 5 into B.
    for (qsizetype index = 0; index < std::min(targets.size(), texts.size()); ++index) {
        if (places == Places::HeaderFields)
            call.setHeader(targets[index], texts[index]);
        else if (!targets[index].isEmpty())
            call.setValue(targets[index], texts[index]);
    }
}

void deleteCurrentRow(DocumentCall& call) {
    // The scanned units must hear of the deletion first, while the current row is still the one
    // that goes. After dropCurrentRow() the number could belong to another row.
    if (isRowOnShow(call.grid())) call.state.scannedUnits.rowDeleted(call.grid().currentRow());
    dropCurrentRow(call);
}

void warn(const Call& call, const QString& text) {
    ShowInfoBox(text);
    // The status bar has a single line, so simplified() turns line breaks into spaces.
    call.window.showProblem(text.simplified());
}

void holdCursorAndStop(DocumentCall& call) {
    call.view.keepCursor();
    call.stop();
}

// A new document needs the right to insert, a document in any other mode the right to edit.
bool mayWrite(const DocumentCall& call) {
    return mayChange(call, call.state.FactorMode == FmNewMode ? Right::Insert : Right::Edit);
}
