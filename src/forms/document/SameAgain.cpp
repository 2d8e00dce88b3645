#include "forms/document/SameAgain.h"

#include "actions/engines/rows/LeaveCell.h"
#include "actions/engines/rows/ProposedRow.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/editors/ColumnEditor.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/DocumentLoading.h"
#include "forms/document/NextParty.h"
#include "forms/document/TypedAccount.h"
#include "forms/document/commands/payments/RestOfTotal.h"
#include "forms/document/commands/prices/BilledPrices.h"
#include "forms/document/commands/prices/CustomerPrices.h"
#include "forms/document/goods/StoreAbove.h"
#include "forms/frame/Typist.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

// Clears the cells that tie a row to other papers: its order or delivery note, the invoice that it settles, its piece's
// serial number. Ticks go too, since a ticked instalment was paid.
void untie(const DocumentCall& call, int row) {
    GridTable& grid = call.grid();
    QStringList ties = scanColumnsOf(grid) ? StoredRows::origins : QStringList{"FC5", "FC6"};
    ties << QStringLiteral("FacCode");
    if (const std::optional<UnitScan> scan = unitScanOf(grid)) ties << scan->field;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index);
            ties.contains(column.FieldName) || column.ColumnType == EtBoolean)
            grid.setCell(index, row, {});
    StoredRows::drop(grid, row);
}

// Whether a stored row has been left alone, so that it belongs to the former document.
bool isFormersRow(const DocumentCall& call, int row) {
    const GridTable& grid = call.grid();
    return !call.state.typed.rows.contains(grid.rowId(row)) && !call.state.storedRows.isNew(grid, row);
}

// Rows that the user has typed since the document was read or saved.
QList<int> typedRows(const DocumentCall& call) {
    QList<int> rows;
    for (const int row : call.grid().dataRows())
        if (!isFormersRow(call, row) && !holdsOnlyProposals(call.grid(), row)) rows << row;
    return rows;
}

// The next party's money goes where that of any new document does, unless the user has typed an account or pressed "All
// by card", also where the former document's money went.
void takeUsualAccounts(const DocumentCall& call, int row) {
    GridTable& grid = call.grid();
    const QScopedValueRollback noScan(call.state.scans, true);
    const QScopedValueRollback notTyped(call.state.typed);
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString usual = ResolvePlaceholder(column.Default);
        if (takesAccounts(column) && !usual.isEmpty() && !call.state.typed.columns.contains(column.FieldName.toLower()))
            typeInto(grid, index, row, usual);
    }
}

// Leaves another party's document only what the user has typed, in its rows and above them. If he has typed no rows, as
// when the next pupil pays for the same books, all of them go along, but not the former document's date. True: he has
// typed rows.
bool keepTyped(const DocumentCall& call) {
    GridTable& grid = call.grid();
    const bool hasRows = !typedRows(call).isEmpty();
    for (int row = grid.rowCount() - 1; hasRows && row > 0; --row) {
        if (!isFormersRow(call, row)) {
            takeUsualAccounts(call, row);
            continue;
        }
        call.state.scannedUnits.rowDeleted(row);
        grid.DelRow(row);
    }
    const QList<const TZyColumn*> parties = partyFields(call.form);
    for (int index = 0; index < call.form.MasterColumn.columnCount(); ++index) {
        TZyColumn& field = call.form.MasterColumn.column(index);
        const bool isDay = sameName(field.FieldName, u"FactorDate"), goes = hasRows ? !parties.contains(&field) : isDay;
        // A code that he has typed is perhaps the same one as before, and so is its name.
        const QString code = QString(field.FieldName).replace(QLatin1String("Name"), QLatin1String("Code"));
        if (!goes || isEntered(call, field.FieldName) || call.state.typed.has(code)) continue;
        // A new day may have begun since the window took its defaults.
        field.setValue(isDay ? session().WorkingDate : field.Default);
    }
    return hasRows;
}

// Gives a document in a foreign currency today's rate, as any new document gets it, unless the user has typed another.
void takeTodaysRate(const DocumentCall& call) {
    static constexpr Phrase rateOfToday{u"نرخ %1 اکنون %2 است و پیش‌تر %3 بود",
                                        u"The rate of %1 is %2 now, and was %3", u"سعر %1 الآن %2 وكان %3"};
    const QString name = call.header(u"ExchangeName"), before = call.header(u"F46");
    const Amount today = amountOrZero(
        companyRecords(sql("Select ExchangeCodeNow From ExchangeBasic Where ExchangeName=%s", name)).text(0));
    if (today.isZero() || today == amountOrZero(before) || isEntered(call, u"F46")) return;
    call.setHeader(u"F48", {});  // F48 names the rate's currency; without that, the rate is read anew
    fireColumnEvent(*call.headerField(u"ExchangeName"), ColumnEvent::Exit);
    ShowAlert(rateOfToday.text().arg(name, call.header(u"F46"), before));
}

// Whether a list was added that names most of the stored rows' payers or goods again: this month's, below last month's.
bool hasNextList(const DocumentCall& call) {
    const GridTable& grid = call.grid();
    const TZyColumn* names = namingColumn(grid);
    QStringList stored, added;
    for (const int row : grid.dataRows())
        if (names && !holdsOnlyProposals(grid, row))
            (call.state.storedRows.isNew(grid, row) ? added : stored) << grid.cell(names->index(), row).trimmed();
    const auto again = std::ranges::count_if(added, [&](const QString& name) { return stored.contains(name); });
    return added.size() > 1 && 2 * again > added.size();
}

void beginWithWhatIsShown(DocumentCall& call) {
    GridTable& grid = call.grid();
    call.state.scannedUnits.storedStay();
    const qint64 former = CleanTextToInt64(call.header(u"FactorId"));
    const TZyColumn* party = enteredParty(call);
    const QString formerParty = call.savedHeader(u"SubjectCode");
    // Takings or deliveries of several days: behind a save, rows that were only added are the new day's. So are those
    // that are typed today into an earlier day's paper.
    const bool isNextDay = (call.view.typist().isSaved() || !isEntered(call, u"FactorDate") || hasNextList(call)) &&
                           call.state.storedRows.changeOf(grid) == StoredRows::Change::OnlyAdded;
    const bool isStoreEntered = !StoreAbove(call).entered().isEmpty(),
               hasOwnRows = (party || isNextDay) && keepTyped(call);
    for (const int row : grid.dataRows())
        if (!call.state.storedRows.isNew(grid, row)) untie(call, row);
    // Due date, freight, final marks, printed copies and the invoice that a return is for belong to the stored document
    // alone.
    for (const QStringView name :
         {u"factorbdate", u"Hazineh", u"FactorKind", u"FactorKind1", u"FactorKind2", u"PrintNo", u"F37"})
        if (TZyColumn* field = call.headerField(name); field && !isEntered(call, name)) field->setValue(field->Default);
    for (const QStringView link : {u"FactorId", u"RasidNum", u"SanadNum"}) call.setHeader(link, {});
    continueAsNew(call);
    if (hasOwnRows && !isStoreEntered) StoreAbove(call).name(call.state.usualStore);
    call.state.begunFrom = former;
    // The party brings what is its own, such as its representative and price list, and a return the price of its own
    // bill.
    if (party) {
        if (isSale(call.form) || isInvoice(call.form, saleOrderKind)) notePricesOf(call, formerParty);
        fireColumnEvent(*call.form.MasterColumn.ColumnByField(party->FieldName), ColumnEvent::Exit);
        priceNextReturn(call);
    } else {
        noteVatOfNextReturn(call);
    }
    takeTodaysRate(call);
    payNextPaper(call);
    noteWhoseRows(call);
    call.window.refreshEditors();
}

QString nextBegunWith(const DocumentCall& call) {
    const TZyColumn* party = enteredParty(call);
    return party ? nameOfCode(*party, party->Value().trimmed()) : dayOfChanges(call);
}

}  // namespace

QString rowsOfNextParty(const DocumentCall& call) {
    static constexpr Phrase goAlong{
        u"\r«بلی» سطرهای تازه را به آن می‌برد: %1 سطر، از «%2» به بعد.",
        u"\r\"Yes\" takes the new rows along: %1, from \"%2\" on.",
        u"\r«نعم» تنقل إليه الأسطر الجديدة: %1، بدءا من «%2»."};
    const QList<int> rows = typedRows(call);
    if (rows.isEmpty()) return {};
    return goAlong.text().arg(rows.size()).arg(nameOfRow(call.grid(), rows[0]));
}

void beginNextWithAddedRows(DocumentCall& call) {
    call.setHeader(u"SubjectCode", optionText(u"CashCustomer"));
    call.state.typed.fields << QStringLiteral("subjectcode");  // he may be the former customer, too
    beginWithWhatIsShown(call);
}

void settleWhichPaper(DocumentCall& call) {
    const Meant meant = meantByChanges(call);  // by what the user has changed: a store that he entered moves rows
    const bool isNext =
        meant != Meant::ThisPaper &&
        isNextPaper(call, meant, nextBegunWith(call), enteredParty(call) ? rowsOfNextParty(call) : QString());
    StoreAbove(call).moveSaved(isNext);
    if (isNext) beginWithWhatIsShown(call);
}
