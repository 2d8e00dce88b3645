// The window as a card: the records of the definition's table that share a number in the active year. The number
// stands in the first row and on the panel above it. Turning to another card doesn't ask about unsaved changes.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/saving/WriteRows.h"
#include "catalog/ActiveYear.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/FormBuilders.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/PanelValues.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase isSaved{u"%1 ذخيره شد", u"%1 is saved", u"تم حفظ %1"},
    numberIsTaken{u"شماره %1 در این فاصله در جای دیگری ذخیره شده است. با شماره %2 ذخیره شود؟",
                  u"Number %1 was saved elsewhere meanwhile. Save this one as number %2?",
                  u"حفظ الرقم %1 في مكان آخر في هذه الأثناء. هل تحفظ بالرقم %2؟"};

// The card on show, with the condition that narrowed it when it was loaded. Scripts of other windows may change that
// condition meanwhile, and saving under another one would lose records that the card doesn't show, or double others.
struct Card {
    QString number = {}, narrowedBy = {};
    // Records of the card's last save, since a row may have been edited so that it fails the condition.
    QString lastWritten = {};
    bool isNew = false;  // no record had the number: those that have it now are somebody else's
};

Card cardNumbered(const QString& number) {
    return {StripSeparators(number).trimmed(), scriptState().NewSqlText.trimmed()};
}

QString ofCard(const QString& field, const Card& card) {
    const QString records = sql("%c And %c=%s", inActiveYear(), field, card.number);
    if (card.narrowedBy.isEmpty()) return records;
    return sql("%c And ((%c) Or %c)", records, card.narrowedBy,
               card.lastWritten.isEmpty() ? QStringLiteral("1=2") : card.lastWritten);
}

QString numberOnCard(const EntryCall& call) {
    return call.grid().GetByField(call.p1.trimmed(), 1);
}

// False: the user was told so. The records without a number are many cards, which this one would replace.
bool hasNumber(const EntryCall& call) {
    if (!numberOnCard(call).trimmed().isEmpty()) return true;
    const QString field = call.p1.trimmed();
    const TZyColumn* column = call.grid().ColumnByField(field);
    refuse(call, {column ? lacksValueText(*column) : phrases::noSuchColumn.text().arg(field), field});
    return false;
}

// A number that was typed over the card's own names another one.
Card cardOnShow(const EntryCall& call) {
    const Card& shown = call.form.own<Card>();
    Card card = cardNumbered(numberOnCard(call));
    if (!card.number.isEmpty() && card.number == shown.number) return shown;
    if (card.narrowedBy.isEmpty()) card.narrowedBy = shown.narrowedBy;
    return card;
}

TZyQuery recordsWhere(const EntryCall& call, const QString& condition, const QString& order) {
    TZyQuery records = call.source();
    records.ExecSQL(sql("Select * From %c Where %c", call.form.TableName, condition) +
                    (order.trimmed().isEmpty() ? QString() : " Order By " + order));
    return records;
}

// A window on the table of a production period begins its cards with that period's dates.
void takePeriodDates(const EntryCall& call) {
    if (call.state.AnalyzeTable.isEmpty()) return;
    TZyQuery period = call.books();
    period.ExecSQL(sql("Select TolidStart,TolidEnd From Doreh Where %c And TolidDoreh=%s", inActiveYear(),
                       call.state.AnalyzeTable));
    for (const QStringView field : {u"TolidStart", u"TolidEnd"}) call.grid().SetByField(field, 1, period.text(field));
}

void showCard(const EntryCall& call, const QString& field, Card card, TZyQuery* records = nullptr) {
    GridTable& grid = call.grid();
    call.entry.rowsReplaced();
    grid.Readonly = false;
    grid.setRowCount(2);
    grid.ClearAll();
    card.isNew = !records || records->recordCount() == 0;
    if (card.isNew)
        takePeriodDates(call);
    else
        grid.FillGrid(*records, false);
    grid.SetByField(field.trimmed(), 1, card.number);
    call.form.own<Card>() = card;
    grid.placeCursor(grid.currentCol(), 1);
    grid.updateTotals();
    showOtherRowOnPanel(call);
    call.entry.markSaved();
}

QString nextNumber(const EntryCall& call) {
    qint64 largest = 0;
    TZyQuery used = call.source();
    used.ExecSQL(sql("Select Distinct %c From %c Where %c", call.p1, call.form.TableName, inActiveYear()));
    for (; !used.atEnd(); used.next()) largest = std::max(largest, CleanTextToInt64(used.text(0)));
    return QString::number(largest + 1);
}

void newCard(EntryCall& call) {
    showCard(call, call.p1, {.number = nextNumber(call)});
}

void loadCard(EntryCall& call) {
    const QString field = QStringLiteral("FactorNum");
    const Card card = cardNumbered(call.p1);
    TZyQuery records = recordsWhere(call, ofCard(field, card), QStringLiteral("FactorId"));
    if (records.recordCount() > 0) showCard(call, field, card, &records);
}

struct Turn {
    int by = 1;
};

void turnCard(EntryCall& call, const Turn& turn) {
    const qint64 number = CleanTextToInt64(numberOnCard(call)) + turn.by;
    if (turn.by < 0 && number < 1) return;
    const Card card = cardNumbered(QString::number(number));
    TZyQuery records = recordsWhere(call, ofCard(call.p1, card), call.p2);
    showCard(call, call.p1, card, &records);
}

std::vector<int> rowsOfCard(const GridTable& grid) {
    std::vector<int> rows(size_t(grid.rowCount() - 1));
    std::iota(rows.begin(), rows.end(), 1);
    if (rows.size() > 1 && isUntouched(grid, rows.back())) rows.pop_back();  // the empty row that waits for typing
    return rows;
}

bool writeCard(const EntryCall& call, const QString& replaced) {
    RowWriting how{.table = call.form.TableName, .replaced = replaced};
    how.fixed.AddItem("SanadYear", session().ActiveYear, ftInteger);
    return writeRows(call, rowsOfCard(call.grid()), how);
}

bool insertWhereFree(const EntryCall& call, const Card& card) {
    sqlserver::Transaction transaction(*call.source().connection());
    const bool written = recordsWhere(call, ofCard(call.p1, card), {}).recordCount() == 0 && writeCard(call, {});
    transaction.commit();
    return written;
}

// A number is proposed, not reserved: whoever saves second is offered the next one.
bool insertCard(const EntryCall& call, Card& card) {
    // Rights are checked before the transaction, since a refusal tells the user something.
    const RowWriting how{.table = call.form.TableName};
    if (!mayWrite(call, how.table, Right::Insert) || !mayWriteCodes(call, rowsOfCard(call.grid()), how)) return false;
    while (!insertWhereFree(call, card)) {
        const QString next = nextNumber(call);
        if (!confirmUsual(numberIsTaken.text().arg(card.number, next))) return call.stop(), false;
        call.form.own<Card>() = card = {.number = next, .isNew = true};
        for (const int row : call.grid().dataRows())
            if (!call.grid().GetByField(call.p1.trimmed(), row).isEmpty())
                call.grid().SetByField(call.p1.trimmed(), row, next);
        call.entry.loadTopPanel();
    }
    return true;
}

QString identityColumn(const EntryCall& call) {
    const sqlserver::ResultSet shape =
        call.source().connection()->select(sql("Select * From %c Where 1=2", call.form.TableName));
    for (int index = 0; index < shape.columnCount(); ++index)
        if (shape.column(index).identity) return shape.column(index).name;
    return {};
}

QString highestKey(const EntryCall& call, const QString& key) {
    return call.source().ExecSQLScaler(sql("Select IsNull(Max(%i),0) V From %c", key, call.form.TableName), "V");
}

bool storeCard(const EntryCall& call, Card& card) {
    const QString key = card.narrowedBy.isEmpty() ? QString() : identityColumn(call);
    const QString before = key.isEmpty() ? QString() : highestKey(call, key);
    if (!(card.isNew ? insertCard(call, card) : writeCard(call, ofCard(call.p1, card)))) return false;
    if (!key.isEmpty()) card.lastWritten = sql("(%i>%n And %i<=%n)", key, before, key, highestKey(call, key));
    return true;
}

void saveCard(EntryCall& call) {
    call.entry.storeTopPanel();
    const bool wholeYear = call.p1 == u"All";
    if (!wholeYear && !hasNumber(call)) return;
    Card card = wholeYear ? call.form.own<Card>() : cardOnShow(call);
    if (!(wholeYear ? writeCard(call, inActiveYear()) : storeCard(call, card))) return;
    card.isNew = false;
    call.form.own<Card>() = card;
    call.entry.markSaved();
    if (call.p2 != u"1") ShowInfoBox(isSaved.text().arg(call.state.LblLogo));
}

void deleteCard(EntryCall& call) {
    if (!mayChange(call, Right::Delete) ||
        !confirm(messageText(messages::deleteQuestion), messageText(messages::attention), BoxIcon::Information))
        return;
    call.entry.storeTopPanel();
    if (!hasNumber(call)) return;
    Card card = cardOnShow(call);
    if (!std::exchange(card.isNew, true))
        call.source().RunSQL(sql("Delete From %c Where %c", call.form.TableName, ofCard(call.p1, card)));
    call.form.own<Card>() = card;
    ShowInfoBox(messageText(messages::deleted));
}

void setRowsEditable(Call& call) {
    for (const int row : call.grid().dataRows()) call.grid().setRowCanEdit(row, call.p1 == u"True");
}

}  // namespace

extern const Commands entryCardCommands = {
    {"NewData", In::Entries, "number field", "An empty card with the year's next number", newCard},
    {"LoadData", In::Entries, "number", "Shows the card with that FactorNum, when there is one", loadCard},
    {"NextData", In::Entries, "number field; order of the rows", "The card with the next number, or an empty one",
     with(turnCard, {})},
    {"PriorData", In::Entries, "number field; order of the rows",
     "The card with the number before, down to 1, or an empty one", with(turnCard, {.by = -1})},
    {"SaveData", In::Entries, "number field, or All; 1 for no message",
     "Replaces the card's records, or all of the year, by the rows", saveCard},
    {"DelData", In::Entries, "number field", "Asks, and deletes the card's records; it stays on show", deleteCard},
    {"UpdateGrid", In::PlainEntries, "", "The fields above the grid go into every row",
     [](EntryCall& call) { call.entry.storeTopPanel(); }},
    {"UpdateGridRow", In::PlainEntries, "", "The fields above the grid go into the current row",
     [](Call& call) { SavePanelToCurrentRow(call.window.panels().gridTop, call.grid()); }},
    {"SetEditing", In::Entries, "True or False", "Whether the rows that stand in the grid can be typed into",
     setRowsEditable},
};
