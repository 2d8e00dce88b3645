// Commands about the last movement of an item. Most of them store in the item's column M20 whether that movement is of
// one of the kinds which the script lists, as in "-11-14-".
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DmHesab.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Whether the last movement was of one of these kinds. All goods whose codes begin with `code` count.
bool lastMovedBy(const QString& kinds, const QString& code, const QString& condition = QStringLiteral("1=1")) {
    // FacCode decides between movements of the same date, so the row with the highest code counts
    // as the last. The % behind the code makes it a prefix: "12" also finds the movements of
    // "1201".
    const QString statement =
        sql("Select Top 1 AType From FactorRow Where MaterialCode Like %s And %c Order By FactorDate Desc,FacCode Desc",
            code + u'%', condition);
    // The dashes around the kind prevent partial hits. In "-11-14-" kind 14 is found as "-14-",
    // but kind 1 isn't, since "-1-" doesn't occur. An empty answer looks for "--", which such a
    // list doesn't contain, and so counts as false.
    return kinds.contains(u'-' + companyQuery().ExecSQLScaler(statement, "AType") + u'-');
}

// Writes the mark to the one item with exactly this code, unlike the search in lastMovedBy(),
// which also takes longer codes into account.
void storeMark(const QString& code, bool mark) {
    companyQuery().RunSQL(sql("Update Material Set M20=%s Where MaterialCode=%s", mark ? "True" : "False", code));
}

// Condition that leaves out the document on show. Its id is used if it has one, since documents of other kinds may have
// the same number.
QString movesOfOthers(const DocumentCall& call) {
    const qint64 id = CleanTextToInt64(call.header(u"FactorId"));
    // IsNull keeps rows without an id among the others. In SQL a comparison of Null with <> isn't
    // true, so a plain FactorId<>5 would drop them as well.
    return id != 0 ? sql("IsNull(FactorId,0)<>%n", id) : sql("FactorNum<>%n", call.header(u"FactorNum"));
}

// The defaults stand for the plain command: the items in MaterialCode, in the rows from the first
// on, with the movements of the document itself. Each variant in the table below overrides just
// what differs.
struct MarkRule {
    const char16_t* column = u"MaterialCode";
    bool withoutDocument = false;  // the document on show doesn't count, for instance before it is deleted
    bool currentRowOnly = false;
};

void markItemsOfRows(DocumentCall& call, const MarkRule& rule) {
    const Column item = Column::byName(call.grid(), rule.column);
    // Data rows are counted from 1. For the current row alone, first and last are the same, so the
    // loop below runs at most once.
    const int first = rule.currentRowOnly ? call.grid().currentRow() : 1;
    const int last = rule.currentRowOnly ? first : call.grid().rowCount() - 1;
    // Built once before the loop, since the document left out is the same for each row.
    const QString movements = rule.withoutDocument ? movesOfOthers(call) : QStringLiteral("1=1");
    sqlserver::Transaction transaction(DmHesab().connection());
    // The first row without an item ends the loop, so rows behind a gap keep their old marks. An
    // item that stands in two rows is looked up and written twice, with the same outcome.
    for (int row = first; row <= last && !item.text(row).isEmpty(); ++row)
        storeMark(item.text(row), lastMovedBy(call.p3, item.text(row), movements));
    transaction.commit();
}

// Writes M20 of each item in Material, so marks from an earlier run with other kinds are replaced,
// by False too.
void markAllItems(Call& call) {
    TZyQuery goods = companyQuery();
    // Without goods it returns before the wait box is set up and the transaction begins.
    if (goods.ExecSQL("Select MaterialCode,Nsub From Material Order By MaterialCode") == 0) return;
    const WaitBoxGuard waiting(goods.recordCount());
    sqlserver::Transaction transaction(DmHesab().connection());
    for (; !goods.atEnd(); goods.next()) {
        StepWaitBox(goods.recNo() - 1);
        // An item whose Nsub isn't "0" gets False at once: && then skips lastMovedBy() and saves a
        // query for that item.
        storeMark(goods.text(0), goods.text(1) == u"0" && lastMovedBy(call.p3, goods.text(0)));
    }
    // There is one commit for the whole run, after the last item; an exception in the loop leaves
    // the function without reaching it.
    transaction.commit();
}

// With look-ups switched off, neither the result nor the row is touched. Otherwise the result is
// the item's code, even if the row already has a price.
void takeLastPrice(Call& call) {
    if (lookUpsAreOff()) return;
    call.result = call.value(call.p1);
    // An amount in Fi ends the command here, so a typed price is never overwritten. An empty cell
    // and a 0 both count as no price.
    if (!amountOrZero(currentCell(call, u"Fi")).isZero()) return;
    // The script's condition stands in brackets so that an Or in it can't get round the tests for
    // year and item. The highest document number wins, and within that document the highest
    // FacCode.
    TZyQuery last =
        companyRecords(sql("Select Top 1 Fi From FactorRow Where (%c) And SanadYear=%n And MaterialCode=%s "
                           "Order By FactorNum Desc,FacCode Desc",
                           call.p3, session().ActiveYear, call.result));
    // If the item has no row this year that meets the condition, Fi stays as it was.
    if (!last.atEnd()) call.grid().SetByField(u"Fi", call.grid().currentRow(), last.text(0));
}

// The commands that share this form read p3 alone. The first two parameters are still needed as
// places, or the kinds would move forward.
constexpr auto kindsForm = "(unused); (unused); -kind-kind-";

}  // namespace

extern const Commands documentLastMovementCommands = {
    {"RefreshMondehKala", In::FullDocuments, kindsForm,
     "Stores in M20 of all goods whether their last movement is of these kinds", markAllItems},
    {"RefreshMondehKalaGrid", In::FullDocuments, kindsForm,
     "Stores in M20 of the rows' goods whether their last movement is of these kinds", with(markItemsOfRows, {})},
    {"RefreshMondehKalaGridErabi", In::FullDocuments, kindsForm,
     "Stores in M20 of the goods in MaterialCodeD1 whether their last movement is of these kinds",
     with(markItemsOfRows, {.column = u"MaterialCodeD1"})},
    {"RefreshMondehKalaGridDel", In::FullDocuments, kindsForm,
     "Stores in M20 of the rows' goods whether their last movement outside this document is of these kinds",
     with(markItemsOfRows, {.withoutDocument = true})},
    {"RefreshMondehKalaGridErabiDel", In::FullDocuments, kindsForm,
     "Stores in M20 of the goods in MaterialCodeD1 whether their last movement outside this document is of these "
     "kinds",
     with(markItemsOfRows, {.column = u"MaterialCodeD1", .withoutDocument = true})},
    {"RefreshakbandKalaDelGrid", In::FullDocuments, kindsForm,
     "Stores in M20 of the current row's item whether its last movement outside this document is of these kinds",
     with(markItemsOfRows, {.withoutDocument = true, .currentRowOnly = true})},
    {"RefreshakbandKalaDelGridErabi", In::FullDocuments, kindsForm,
     "Stores in M20 of the current row's MaterialCodeD1 whether its last movement outside this document is of "
     "these kinds",
     with(markItemsOfRows, {.column = u"MaterialCodeD1", .withoutDocument = true, .currentRowOnly = true})},
    {"LastFiKhadamat", In::Document, "item; (unused); condition",
     "A row without a price takes that of the item's last row of this year", takeLastPrice},
};
