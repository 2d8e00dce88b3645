// Commands that search in stored documents and small tables, and warn the user or copy what they find. The script goes
// on in any case.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/stock/LastPrice.h"
#include "catalog/DmHesab.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase numberIsUsed{u"شماره وارد شده تکراری می باشد\nبرگه شماره: %1",
                              u"This number was entered before\nDocument no. %1", u"هذا الرقم مكرر\nالمستند رقم: %1"},
    itemWasEntered{u"%1 # این کد در فاکتورهای قبلی ثبت شده است!", u"This code is in the earlier invoice %1 already",
                   u"هذا الرمز مسجل في الفاتورة السابقة %1"},
    noEntry{u"جهت خودروی فوق ، ورود ثبت نشده است", u"No entry is recorded for this vehicle",
            u"لم يسجل دخول لهذه المركبة"},
    noUnit{u"واحد سازمانی برای حساب مورد نظر تعریف نشده است یا واحد سازمانی در تعاریف پایه وجود ندارد.",
           u"The account has no organisational unit, or that unit is not defined.",
           u"لم تحدد وحدة تنظيمية لهذا الحساب، أو أن الوحدة غير معرفة."};

// The script names the table and the condition, so the same command serves different kinds of
// documents. The number shown is that of any one match, as the query has no order.
void warnOfUsedNumber(Call& call) {
    // The result is set before any test, so the script gets the typed value back whether or not a
    // warning follows.
    call.result = call.value(call.p3);
    if (call.result.trimmed().isEmpty()) return;
    TZyQuery found = companyQuery();
    if (found.ExecSQL(sql("Select Top 1 FactorNum From %c Where %c", call.p1, call.form.ExpandSqlText(call.p2, true))) >
        0)
        warn(call, numberIsUsed.text().arg(found.text(0)));
}

void warnOfEarlierItem(DocumentCall& call) {
    call.result = call.value(call.p3);
    if (call.result.trimmed().isEmpty()) return;
    // Earlier means both a smaller number and a date that isn't later. For document 120, number
    // 121 of the same day doesn't count, nor does number 119 with a later date. Ascending order
    // with one row gives the oldest match.
    const TZyQuery oldest = priceHistory(
        {.item = currentCell(call, u"MaterialCode"),
         .condition = sql("FactorNum<%n And FactorDate<=%s", call.header(u"FactorNum"), call.header(u"FactorDate")),
         .most = 1,
         .order = "FactorDate,FacCode"});
    if (oldest.recordCount() > 0) warn(call, itemWasEntered.text().arg(oldest.text(u"FactorNum")));
}

// Finds the last record of the vehicle in the current row and fills FC7 and FC6 from it; the
// vehicle is identified by MaterialCode.
void takeVehicleEntry(Call& call) {
    constexpr int entryKind = 41;
    TZyQuery last = companyRecords(sql(
        "Select Top 1 FC6,FactorDate,AType From FactorInfo Where MaterialCode=%u Order By FactorDate Desc,FacCode Desc",
        currentCell(call, u"MaterialCode")));
    // The kind is tested here and not in the query's condition. An entry that was followed by a
    // record of another kind therefore isn't taken, and the row stays unchanged.
    if (last.integer(u"AType") != entryKind) return warn(call, noEntry);
    call.grid().SetByName(u"FC7", call.grid().currentRow(), last.text(u"FactorDate"));
    call.grid().SetByName(u"FC6", call.grid().currentRow(), last.text(u"FC6"));
}

void copyFromSaleRow(Call& call) {
    // This is a reference to the shared query, not a copy: its current row tells which sale and
    // item to look for, and the fields are written back into that same row. It must stand on the
    // row being computed.
    TZyQuery& recomputed = DmHesab().QryTajdid;
    // If the sale has the item in several rows that meet the condition, the one with the lowest
    // FacCode is used.
    TZyQuery sale = companyRecords(
        sql("Select Top 1 * From FactorRow Where FactorNum=%n And MaterialCode=%u And (%c) Order By FacCode",
            recomputed.text(u"FacFro").trimmed(), recomputed.text(u"MaterialCode").trimmed(),
            call.form.ExpandSqlText(call.p1, false)));
    for (const QString& pair : itemsOf(call.p2, u"-")) {
        // The target stands before the colon and the source after it: "FC1:Fi-FC2:T0" puts Fi of
        // the sale into FC1 and T0 into FC2. Each pair needs both names.
        const Items fields = itemsOf(pair, u":");
        recomputed.setField(fields[0], sale.text(fields[1]));
    }
}

// Takes the price of the chosen offer into each row. The script must sort the offers like the rows, since the search
// goes on from the offer found last. A row without an offer keeps its price.
void takeChosenOffers(Call& call) {
    // The place in this list ties a price to its mark: Selected1 goes with FC6, Selected3 with
    // FC12, Selected6 with FC20. The last step is two rather than three, so the names can't be
    // computed from the index.
    constexpr std::array prices{u"FC6", u"FC9", u"FC12", u"FC15", u"FC18", u"FC20"};
    TZyQuery offers = companyRecords(sql("Select * From FactorRow Where %c", call.form.ExpandSqlText(call.p2, false)));
    const Column key = Column::byName(call.grid(), call.p1), price = Column::byName(call.grid(), call.p3);
    for (const int row : call.grid().dataRows()) {
        // The place is remembered because a search without success runs to the end. With offers
        // for A and C and rows A, B and C, row B finds nothing, the query goes back to A, and C is
        // still found.
        const int found = offers.recNo();
        while (!offers.atEnd() && offers.text(call.p1).trimmed() != key.text(row)) offers.next();
        if (offers.atEnd()) {
            offers.setRecNo(found);
            continue;
        }
        for (size_t offer = 0; offer < prices.size(); ++offer) {
            // The first mark that isn't empty decides, even if later ones are set too. Without a
            // mark the row keeps its price.
            if (offers.text(QStringLiteral("Selected%1").arg(offer + 1)).trimmed().isEmpty()) continue;
            price.set(row, offers.text(prices[offer]));
            break;
        }
    }
}

// Looks among invoices of both kinds, p2 and p3, and takes the one with the highest number, not
// the latest date. The column of the price depends on p3 alone, whichever kind was found.
void showLastToParty(Call& call) {
    const Items names = itemsOf(call.p1, u"-");
    const TZyQuery last =
        priceHistory({.item = call.value(names[0]).trimmed(),
                      .condition = sql("SType=1 And AType In (%n,%n) And SubjectCode=%u", call.p2.trimmed(),
                                       call.p3.trimmed(), call.value(names[1]).trimmed()),
                      .most = 1,
                      .source = "FactorInfo",
                      .order = "FactorNum Desc,FacCode Desc"});
    // The former display is cleared before the new one is shown, so that nothing of another item
    // or party remains.
    clearLastPrices(call, false);
    showLastPrice(call, {"FS"}, lastPriceAt(last, priceColumnOfKind(call.p3)));
    showDetailName(call, {"FS"}, last);
}

void takeUnitFields(Call& call) {
    const Items source = itemsOf(call.p1, u"-"), fields = itemsOf(call.p2, u"-"), targets = itemsOf(call.p3, u"-");
    TZyQuery unit = companyQuery();
    // The second name in p1 is a field of the form, whose value is compared with VahedName.
    // Without a match the user is warned and no target changes.
    if (unit.ExecSQL(sql("Select * From %c Where VahedName=%u", source[0], call.value(source[1]))) == 0)
        return warn(call, noUnit);
    // Fields and targets are paired by position, and a skipped field still uses up its place:
    // "0-FC2" with targets "FC5-FC6" fills only FC6.
    for (qsizetype index = 0; index < std::min<qsizetype>(fields.size(), 2); ++index)
        if (fields[index] != u"0") call.setValue(targets[index], unit.text(fields[index]));
}

void replaceListedWords(Call& call) {
    // Read before the name is written back, so the result holds the value from before the change.
    call.result = call.value(call.p3);
    QString name = call.value(call.p1).trimmed();
    for (const QString& listed : companyQuery().ExecSQL("Select FC10 From Tasvieh", "FC10")) {
        const QString word = listed.trimmed();
        // Each listed record takes out one occurrence, the first. An empty record removes nothing,
        // since its length is 0.
        if (const qsizetype at = name.indexOf(word); at >= 0) name.remove(at, word.size());
    }
    // With "Shop" listed, "Shop Blue" and the ending "Ltd" become "Blue Ltd"; trimming removes the
    // space that the word left in front.
    call.setValue(call.p1, name.trimmed() + u' ' + call.value(call.p2).trimmed());
}

}  // namespace

// Arguments are given by position as p1, p2 and p3, so the empty places in "; ; typed item" are
// needed for the handler to find its field in p3.
extern const Commands documentEarlierDocumentCommands = {
    {"SearchFactorKharid", In::FullDocuments, "table; condition; typed number",
     "Warns when a stored document meets the condition", warnOfUsedNumber},
    {"SearchLastFactorRow", In::Document, "; ; typed item", "Warns when an earlier invoice has the row's item",
     warnOfEarlierItem},
    {"SearchLastFactorRowGrid", In::Document, "",
     "The row takes date and FC6 of the vehicle's entry, if that is its last record", takeVehicleEntry},
    {"SearchFactorFTable", In::Document, "condition; target:source-target:source…",
     "The row being computed again takes fields of its item's row in the sale FacFro", copyFromSaleRow},
    {"SearchTamin", In::Document, "key column; condition on stored rows; price column",
     "Every row takes the price of the offer that was chosen of six", takeChosenOffers},
    {"LastFiNew1", In::Document, "item-party; kind; kind", "Shows the item's last invoice with this party",
     showLastToParty},
    {"SeachTabaghe", In::Document, "table-unit name; field-field; target-target",
     "Copies up to two fields of an organisational unit; 0 skips one", takeUnitFields},
    {"ReplaceName", In::FullDocuments, "name; ending; result",
     "Takes the words of the table Tasvieh out of a name and adds the ending", replaceListedWords},
};
