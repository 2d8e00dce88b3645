// Commands that take rows or header values of another document into the open one, whose own rows stay.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/loading/AppendRecords.h"
#include "actions/engines/messages/Refusals.h"
#include "forms/document/commands/appending/Source.h"
#include "forms/document/commands/upkeep/StoredWrites.h"
#include "forms/document/saving/DocumentSave.h"
#include "posting/StatementMirror.h"
#include "session/Prompts.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Copies rows of stored documents into the open document's grid, with parts of their header if
// wanted, and can then mark, stamp or delete the source. Apart from the production and
// header-value commands, the commands share one flow, appendDocument, and differ in the
// AppendingRule they pass to it. That flow checks rights, asks for the source and builds one SQL
// condition, which every later step reuses to read the header, select the rows and write to the
// source. The source is written to last, after its rows are in the grid, because the reads before
// that depend on its stored state.
constexpr int packSize = 100;
// Each phrase holds the Persian, English and Arabic text in this order. In the messages with
// markers, %1 takes the source's number and %2 the count of deleted rows. They are filled by
// successive arg calls, so the order of those calls has to match the markers.
constexpr Phrase whichPack{u"شماره پکیج رو وارد نمایید", u"Enter Pack Number", u"أدخل رقم الحزمة"},
    attach{u"الحاق", u"Attach", u"إلحاق"}, whichHundred{u"کدام صد کالا؟", u"Which hundred goods?", u"أي مائة صنف؟"},
    hundreds{u"1 برای صد کالای اول، 2 برای صد کالای دوم، …", u"1 for the first hundred, 2 for the second, …",
             u"1 للمائة الأولى، 2 للثانية، …"},
    whichName{u"قسمتی از نام مشتری را وارد نمایید", u"Enter a part of the customer's name", u"أدخل جزءا من اسم العميل"},
    fromHandheld{u"الحاق از اندروید", u"Attach from the handheld", u"إلحاق من الجهاز المحمول"},
    otherAccount{u"      فرم ورود و خروج مربوط به یک حساب نمیباشد      ",
                 u"The two documents belong to different accounts.", u"المستندان لحسابين مختلفين."},
    sourceDeleted{
        u"برگه %1 با %2 سطر حذف شد. این برگه را ذخیره کنید، وگرنه آن سطرها از دست می‌روند.",
        u"Document %1 was deleted (rows: %2). Save this one now, or those rows are lost.",
        u"حذف المستند %1 (عدد أسطره: %2). احفظ هذا المستند الآن وإلا ضاعت تلك الأسطر."},
    sourceIsFinal{u"برگه %1 قطعی شده است و جابه‌جا نمی‌شود.",
                  u"Document %1 is final, so it can't be moved.", u"المستند %1 نهائي، فلا يمكن نقله."},
    sourceIsOpen{u"برگه %1 همین برگه است.", u"Document %1 is the one in this window.",
                 u"المستند %1 هو المفتوح في هذه النافذة."},
    noStampColumn{u"ستونی برای ثبت شماره در برگه مبدأ نام برده نشده است.",
                  u"No column is named that takes this document's number.", u"لم يذكر العمود الذي يأخذ رقم المستند."};

// The key decides what the user is asked and how rows are found: Number compares the key column
// for equality, NamePart searches in it with Like, and the last two cut a stretch of packSize
// records out of one sorted result.
enum class SourceKey {
    Number,
    NamePart,
    Pack,
    Hundred
};  // a pack and a hundred are the same rows, asked for in other words
// OnRequest leaves the choice to the script's parameters: "-Header" after the table asks for the
// party, a second part of the key parameter for discounts and charges. Always and AsReturn want
// the party or the return's values on the rule's own account, and Never overrules the parameters.
enum class HeaderCopy { OnRequest, Always, AsReturn, Never };
enum class RowPrice { Copied, SecondUnit, WithDiscount, BySaleKind, OfPurchase };
// Everything but Nothing writes to the source document, so mayTouchSource asks for the right to
// write before the user is asked for anything.
enum class Afterwards { Nothing, MarkRows, DeleteSource, StampSource };

// The defaults describe the plainest command: ask for a number, copy rows as they are, leave the
// source alone and finish with an empty row. The command table names just the departures, so a
// changed default reaches every command that doesn't set that member.
struct AppendingRule {
    SourceKey key = SourceKey::Number;
    HeaderCopy header = HeaderCopy::OnRequest;
    RowPrice price = RowPrice::Copied;
    Afterwards source = Afterwards::Nothing;
    bool warns = false;
    bool inStoredOrder = false;  // takes the rows in the order of FacCode, which not every table has
    bool endsWithEmptyRow = true;
    bool comparesAccount = false;
    bool takesAccountOfRows = false;
    bool takesTotals = false;   // takes the source's discount and charges, whatever `header` says
    bool listsSources = false;  // appended rows may add the source document's number to the header's Car_Number
};

// What askSource learned. `table` holds the rows, while headers are read from Factor with the same
// `condition`, so the key column has to exist in both when a header is wanted. `selector` is the
// second part of the key parameter: it chooses the discount slots in copyHeader and names the
// stamped column in stampSource. A `pack` of 0 means that all records are taken.
struct Source {
    QString table, selector, number, condition;
    bool wantsParty = false;
    qint64 pack = 0;
};

bool isPack(const AppendingRule& rule) {
    return rule.key == SourceKey::Pack || rule.key == SourceKey::Hundred;
}

// Returns nothing when the user gives no usable answer, and appendDocument then ends before
// anything has changed.
std::optional<Source> askSource(const Call& call, const AppendingRule& rule) {
    const Items key = itemsOf(call.p3, u"-");
    // The number starts as "0" and not empty. Packs never ask for one, so they pass the check for
    // an empty number below and select the rows whose key column is 0.
    Source source{itemsOf(call.p1, u"-")[0], key.value(1), "0", {}, headerMode(call.p1) == u"Header"};
    if (isPack(rule)) {
        const bool isHundred = rule.key == SourceKey::Hundred;
        // Packs count from 1. An answer of 0 or less, or one that CleanTextToInt64 reads as 0,
        // ends the command.
        source.pack = CleanTextToInt64(isHundred ? askNumber(whichHundred, hundreds) : askNumber(whichPack, attach));
        if (source.pack < 1) return {};
    }
    if (rule.warns) warnOfOldTotals();
    if (rule.key == SourceKey::Number) source.number = askSourceNumber();
    if (rule.key == SourceKey::NamePart) source.number = askValue(whichName, fromHandheld).trimmed();
    if (source.number.isEmpty()) return {};
    // sql puts a %c argument into the statement as it stands, which is why it serves for column
    // names and finished conditions, while typed values go through %u or %n.
    source.condition = narrowed(call, call.p2,
                                rule.key == SourceKey::NamePart ? sql("%c Like %u", key[0], "%" + source.number + "%")
                                                                : sql("%c=%n", key[0], source.number));
    // Just a typed number is tied to one document. A part of a name can match rows of several
    // documents, and these are all meant to come.
    if (rule.key == SourceKey::Number) source.condition = ofOneDocument(call, source.table, source.condition);
    return source;
}

// A document can hold three discounts and three charges. The source's discount and charge become the first of each.
void copyIntoFirstSlot(const Call& call, const TZyQuery& header) {
    // Each pair is the field of the open document and then the column of the source that fills it.
    // DT1 to ST1 take the discount's values and DH1 to SH1 those of the charge.
    const std::pair<QString, QString> pairs[] = {{"DT1", "T0D"}, {"RT1", "T0DR"}, {"MT1", "T0"}, {"ST1", "T0Note"},
                                                 {"DH1", "H0D"}, {"RH1", "H0DR"}, {"MH1", "H0"}, {"SH1", "H0Note"}};
    for (const auto& [target, column] : pairs) call.setValue("Master." + target, header.text(column));
}

// Copies slot for slot under unchanged names, with the sums, whereas copyIntoFirstSlot moves the
// source's single discount and charge into slot 1.
void copyAllSlots(const Call& call, const TZyQuery& header) {
    copyToHeader(call, header,
                 QStringLiteral("DT1 RT1 MT1 ST1 DT2 RT2 MT2 ST2 DT3 RT3 MT3 ST3 DH1 RH1 MH1 SH1 CH1 DH2 RH2 MH2 SH2 "
                                "CH2 DH3 RH3 MH3 SH3 CH3 SumTK T0 Takhfif SumHK H0 Hazineh")
                     .split(u' '));
}

// Takes header values by the first case that fits. Without a wish for the party and without a
// selector, it returns before it reads Factor, and a source without a header changes nothing.
void copyHeader(const Call& call, const Source& source, HeaderCopy how) {
    const bool wantsParty = source.wantsParty || how == HeaderCopy::Always;
    if (how == HeaderCopy::Never || (!wantsParty && source.selector.isEmpty())) return;
    const TZyQuery header = recordsOf("Factor", inActiveYear(source.condition));
    if (header.atEnd()) return;
    // This test comes before the one for the party, so a selector of "1" copies the first slot and
    // nothing else, even under Always or AsReturn.
    if (source.selector == u"1") return copyIntoFirstSlot(call, header);
    if (!wantsParty) return copyAllSlots(call, header);
    copyParty(call, header);
    // With the party wanted, the slots are left out unless this is a return. A return also takes
    // Tick4 and notes the source's number, so that it can be traced to its invoice.
    if (how != HeaderCopy::AsReturn) return;
    copyToHeader(call, header, {"Tick4"});
    call.setValue("Master.returnfactornum", source.number);
    copyAllSlots(call, header);
}

void takeHeader(const DocumentCall& call, const Source& source, const AppendingRule& rule) {
    // A different account is reported but doesn't stop the command: header and rows are still
    // taken after the message.
    if (rule.comparesAccount) {
        const TZyQuery header = recordsOf("Factor", inActiveYear(source.condition));
        if (!header.atEnd() && header.text(u"SubjectCode").trimmed() != call.header(u"SubjectCode"))
            ShowInfoBox(otherAccount);
    }
    // The three copies are independent of each other. takesTotals works even when copyHeader
    // returned early, and a later copy overwrites a field that an earlier one has set.
    copyHeader(call, source, rule.header);
    if (rule.takesTotals)
        copyToHeader(call, recordsOf("Factor", inActiveYear(source.condition)),
                     {"T0", "T0D", "T0DR", "H0", "H0D", "H0DR"});
    // The condition isn't limited to the active year here. This agrees with rowCondition, since
    // the rule that takes the account of rows also marks them and so accepts rows of any year.
    if (rule.takesAccountOfRows)
        copyToHeader(call, recordsOf("FactorRow", source.condition), {"SubjectCode", "SubjectName"});
}

QString rowCondition(const Call& call, const Source& source, const AppendingRule& rule) {
    // Rows of any year are taken. Only the script's condition can leave out those that are marked already.
    if (rule.source == Afterwards::MarkRows) return source.condition;
    const QString condition = inActiveYear(source.condition);
    // A blank Tick means that the row wasn't taken yet. The trims make a Tick of spaces count as
    // blank too.
    if (rule.key == SourceKey::NamePart) return sql("(LTRIM(RTRIM(Tick))='') And %c", condition);
    // Packs are counted within one store, the one chosen in the top part of the form, so the same
    // pack number gives other rows after a change of store.
    if (isPack(rule)) return sql("(AnbarColCode=%s) And %c", call.value("Top.AnbarColCode").trimmed(), condition);
    return condition;
}

// Works on the row after the copier has filled it, because it reads the copied quantity, price,
// discount and item code from the grid. Copied and SecondUnit need nothing here; for the latter
// the copier has already read other columns.
void priceRow(const DocumentCall& call, int row, RowPrice how) {
    GridTable& grid = call.grid();
    const auto amount = [&](QStringView field) { return amountOrZero(grid.GetByField(field, row)); };
    if (how == RowPrice::WithDiscount) {
        const Amount price = amount(u"FCount") * amount(u"Fi");
        // The percentage applies to the whole amount, and the fixed sum is added to it. For
        // example, 3 pieces at 200 give 600; with 10 percent and a fixed 5 the discount is 65, and
        // 535 remain as PriceNet.
        const Amount discount = price * amount(u"TakhfifKK") / Amount(100) + amount(u"TakhfifKKM");
        grid.SetByField(u"Price", row, price.text());
        grid.SetByField(u"RTKK", row, discount.text());
        grid.SetByField(u"PriceNet", row, (price - discount).text());
    }
    if (how != RowPrice::BySaleKind && how != RowPrice::OfPurchase) return;
    // The open document's KindSale selects the price column of Material, for instance M12 for kind
    // 2. A kind that isn't in the list gives an empty name, and the row then keeps the price
    // copied from the source.
    static const QHash<QString, QString> lists{{"1", "M3"}, {"2", "M12"}, {"3", "M13"}, {"4", "M14"}, {"5", "M15"}};
    const QString list = how == RowPrice::OfPurchase ? "M2" : lists.value(call.header(u"KindSale"));
    if (!list.isEmpty())
        grid.SetByField(u"Fi", row, codeTableValue("Material", list, grid.GetByField(u"MaterialCode", row)));
}

// Joins numbers with a hyphen: "12" and then 15 become "12-15", while an empty field takes the
// number alone.
void listSource(const DocumentCall& call, const QString& number) {
    const QString before = call.header(u"Car_Number");
    call.setHeader(u"Car_Number", before.isEmpty() ? number : before + u'-' + number);
}

// Passed to the copier as fieldFor, which maps a grid column to the record's field that fills it.
// Fi is read from Fc4 and Price from Fc5; other columns keep their field.
QString secondUnitField(const TZyColumn& column, const QString& field) {
    return column.FieldName == u"Fi" ? "Fc4" : column.FieldName == u"Price" ? "Fc5" : field;
}

// Starts at the record where `records` stands and not at the first, which appendProduction relies
// on. An exhausted query is reported as nothing found, so callers shouldn't pass one whose records
// they have already used up.
void appendRows(const DocumentCall& call, TZyQuery& records, const AppendingRule& rule, const AppendRule& columns,
                qint64 pack = 0) {
    if (records.atEnd()) return sayNothingFound();
    GridTable& grid = call.grid();
    const RecordCopier copier(grid, records, columns);
    // Decided once before the loop. If Car_Number is empty at the start, no row lists its source,
    // and stampSource can still enter the number afterwards.
    const bool lists = rule.listsSources && grid.LocateField(u"Car_Number") && !call.header(u"Car_Number").isEmpty();
    for (; !records.atEnd(); records.next()) {
        // recNo counts from 1, hence the subtraction. Pack 2 takes records 101 to 200, for which
        // (recNo - 1) / 100 is 1; record 201 gives 2 and is skipped.
        if (pack > 0 && (records.recNo() - 1) / packSize != pack - 1) continue;
        if (lists) listSource(call, records.text(u"FactorNum"));
        const int row = rowToFill(grid);
        copier.copyTo(row);
        priceRow(call, row, rule.price);
    }
    // A pack gets an empty row after it when more records follow. With 250 records, 249 / 100 is
    // 2, so packs 1 and 2 end with an empty row and pack 3 doesn't.
    if (rule.endsWithEmptyRow || (pack > 0 && (records.recordCount() - 1) / packSize >= pack)) rowToFill(grid);
    grid.CalCulateFooter();
}

// RasidNum links a document to its voucher lines, and 0 stands for none. Without the first test, a
// source that has no voucher would match all the lines that have 0 there, and deleteSource would
// remove them.
QString voucherLinesOf(const Source& source) {
    return sql("RasidNum<>0 And RasidNum In (Select RasidNum From Factor Where %c)", inActiveYear(source.condition));
}

// Whether the source document may be moved into this one, and so be deleted. False: the user was told why not.
bool mayMove(const DocumentCall& call, const Source& source) {
    const auto isOneWith = [&](const QString& mark) {
        return !recordsOf("Factor", sql("%c And %c", inActiveYear(source.condition), mark)).atEnd();
    };
    // A UserLock of 0 or of the current user doesn't hinder the move. Any other value means that
    // someone else holds the document, and the script is stopped as well.
    if (inNetwork() && isOneWith(sql("UserLock Not In (0,%n)", session().CurrentUserId))) {
        tellDocumentIsHeld(source.number);
        call.stop();
        return false;
    }
    // A new document can't be its own source, as it isn't stored yet, and FactorId can be compared
    // only if the form itself is based on Factor.
    const bool isOpen = sameName(call.form.BaseTable, u"Factor") && call.state.FactorMode != FmNewMode &&
                        isOneWith(sql("FactorId=%n", call.header(u"FactorId")));
    // The first reason found wins, and the later queries aren't run then. An empty text means that
    // nothing speaks against the move.
    const QString reason = isOpen                      ? sourceIsOpen.text().arg(source.number)
                           : isOneWith("FactorKind=1") ? sourceIsFinal.text().arg(source.number)
                                                       : closedVoucherOf(voucherLinesOf(source));
    if (!reason.isEmpty()) refuse(call, {reason});
    return reason.isEmpty();
}

// Deletes the source with its voucher lines, since the open document will post the same rows again.
void deleteSource(const DocumentCall& call, const Source& source) {
    TZyQuery query = companyQuery();
    // Voucher lines, card money, rows and header are all handled before the one commit, and the
    // message follows it, so the user isn't told of a deletion that wasn't committed.
    MirroredTransaction transaction(*query.connection());
    // The voucher lines have to go first: voucherLinesOf finds them through the source's header in
    // Factor, which is deleted last. Distinct keeps a voucher with several lines from being
    // handled once per line.
    for (const QString& id :
         query.ExecSQL(sql("Select Distinct RasidNum From Documents Where %c", voucherLinesOf(source)), "RasidNum"))
        DeleteDocument("Documents", sql("RasidNum=%n", id));
    releaseCardMoney(call, inActiveYear(source.condition), false);
    const int rows = query.RunSQL(sql("Delete From %c Where %c", source.table, inActiveYear(source.condition)));
    const int headers = query.RunSQL(sql("Delete From Factor Where %c", inActiveYear(source.condition)));
    transaction.commit();
    if (rows + headers > 0) ShowAlert(sourceDeleted.text().arg(source.number).arg(rows));
}

// First reads the source's header and then writes this document's number into it, since the script's condition often
// leaves out documents that have such a number.
void stampSource(const DocumentCall& call, const Source& source) {
    const TZyQuery header = recordsOf("Factor", inActiveYear(source.condition));
    if (header.atEnd()) return;
    // The selector is used as the column name here, and mayTouchSource has made sure that it isn't
    // empty.
    companyQuery().RunSQL(sql("Update Factor Set %c=%n Where %c", source.selector, call.header(u"FactorNum"),
                              inActiveYear(source.condition)));
    listSource(call, header.text(u"FactorNum"));
}

// Checks all that can be known before the user is asked. A missing stamp column is a mistake in
// the script and is thrown as an error, while a missing right just ends the command. Deleting
// needs both the right to delete and the right to write.
bool mayTouchSource(const DocumentCall& call, Afterwards what) {
    if (what == Afterwards::StampSource && itemsOf(call.p3, u"-").value(1).isEmpty()) throw ScriptError(noStampColumn);
    if (what == Afterwards::DeleteSource && !mayChange(call, Right::Delete)) return false;
    return what == Afterwards::Nothing || mayWrite(call);
}

// The header comes before the rows because appendRows and priceRow read Car_Number and KindSale
// from it. The editors are refreshed last, when header, rows and source are done.
void appendDocument(DocumentCall& call, const AppendingRule& rule) {
    if (!mayTouchSource(call, rule.source)) return;
    const std::optional<Source> source = askSource(call, rule);
    if (!source || (rule.source == Afterwards::DeleteSource && !mayMove(call, *source))) return;
    takeHeader(call, *source, rule);
    TZyQuery records =
        recordsOf(source->table, rowCondition(call, *source, rule), rule.inStoredOrder ? "FacCode" : "1");
    AppendRule columns{.asLoaded = true};
    if (rule.price == RowPrice::SecondUnit) columns.fieldFor = secondUnitField;
    appendRows(call, records, rule, columns, source->pack);

    // Uses the same condition as rowCondition does for this rule, without a limit to the active
    // year. If one of the two changed alone, rows could be taken without a mark or marked without
    // being taken.
    if (rule.source == Afterwards::MarkRows)
        companyQuery().RunSQL(sql("Update FactorRow Set Tick='/' Where %c", source->condition));
    if (rule.source == Afterwards::DeleteSource) deleteSource(call, *source);
    if (rule.source == Afterwards::StampSource) stampSource(call, *source);
    call.window.refreshEditors();
}

// Just calculated columns other than Fc12, Fi and Price get a source field, and Fc11 reads FCount.
// Prices are left out because takeItemPrices fills FiD1 at the end of appendProduction.
QString productField(const TZyColumn& column, const QString& field) {
    if (column.FieldKind != fkCalculated || field == u"Fc12" || field == u"Fi" || field == u"Price") return {};
    return field == u"Fc11" ? "FCount" : field;
}

// The user names the source in the grid itself, in row 1, so there is no prompt. If that cell is
// empty, nothing is appended, but the prices of the existing rows are still renewed.
void appendProduction(DocumentCall& call) {
    const QString number = call.grid().GetByName(u"MaterialCodeD2", 1).trimmed();
    if (!number.isEmpty()) {
        const QString condition = narrowed(call, call.p2, sql("%c=%n", itemsOf(call.p3, u"-")[0], number));
        TZyQuery records = recordsOf(itemsOf(call.p1, u"-")[0], inActiveYear(condition));
        GridTable& grid = call.grid();
        // If the last row has no product yet, as the one in which the user named the source document, the first product
        // goes there.
        if (!records.atEnd() && grid.GetByName(u"MaterialCodeD1", grid.rowCount() - 1).trimmed().isEmpty()) {
            // Fills the row of the user's entry directly, adds a new last row and moves on, so
            // that appendRows continues with the second product.
            RecordCopier(grid, records, {.fieldFor = productField}).copyTo(grid.rowCount() - 1);
            grid.AppendRow();
            records.next();
        }
        // If the single product went into the last row, the records are used up but not empty, and
        // appendRows would wrongly report that nothing was found. It is still called for an empty
        // result, to give just that message.
        if (!records.atEnd() || records.recordCount() == 0)
            appendRows(call, records, {.listsSources = true}, {.fieldFor = productField});
    }
    takeItemPrices(call, "M3", u"MaterialCodeD1", u"FiD1");
}

// Targets and columns are paired by position: the second target takes the second column. The
// script has to name at least as many columns as targets, since the loop runs over the targets.
void takeHeaderValues(DocumentCall& call) {
    const QString number = askSourceNumber();
    if (number.isEmpty()) return;
    const TZyQuery header = recordsOf(
        "Factor", ofOneDocument(call, "Factor", inActiveYear(narrowed(call, call.p3, sql("FactorNum=%n", number)))));
    const Items targets = itemsOf(call.p1, u"-"), columns = itemsOf(call.p2, u"-");
    for (qsizetype index = 0; index < targets.size(); ++index)
        call.setValue(targets[index], header.text(columns[index]));
    call.window.refreshEditors();
}

// The semicolons separate the parameters p1, p2 and p3, and a hyphen separates the parts within
// one, as itemsOf splits them.
constexpr auto rowsForm =
    "table of the rows[-Header]; [condition]; key column[-1: discount and charges, else: all slots]";

}  // namespace

// A name may occur more than once with different forms: Elhagh has three entries, each with its
// own rule, so a change to one doesn't reach the others.
extern const Commands documentAppendingCommands = {
    {"Elhagh", In::Document, rowsForm, "Asks for a document's number and appends its rows",
     with(appendDocument, {.warns = true, .inStoredOrder = true, .endsWithEmptyRow = false})},
    {"Elhagh", In::Document2, rowsForm, "Asks for a document's number and appends its rows", with(appendDocument, {})},
    {"Elhagh", In::QuickSale, "table of the rows; [condition]; key column",
     "Asks for a document's number and appends its rows", with(appendDocument, {.header = HeaderCopy::Never})},
    {"Elhagh2", In::Document, rowsForm, "Appends a document's rows with the price and amount of the second unit",
     with(appendDocument, {.price = RowPrice::SecondUnit})},
    {"ElhaghShomaresh", In::Document, rowsForm, "Appends one pack of a hundred rows of the store's count sheet",
     with(appendDocument, {.key = SourceKey::Pack, .warns = true, .inStoredOrder = true, .endsWithEmptyRow = false})},
    {"AddHundredGoods", In::Document, rowsForm,
     "Asks which hundred goods of the store to count, and appends their rows",
     with(appendDocument, {.key = SourceKey::Hundred, .inStoredOrder = true, .endsWithEmptyRow = false})},
    {"ElhaghChekName", In::Document, rowsForm, "Appends a document's rows, and warns when it is another account's",
     with(appendDocument, {.warns = true, .comparesAccount = true})},
    {"ElhaghTick", In::Document, rowsForm, "Appends a document's rows, of any year, and marks them as taken",
     with(appendDocument, {.source = Afterwards::MarkRows, .warns = true})},
    {"ElhaghTickAndroid", In::Document, rowsForm,
     "Appends a document's rows, of any year, with their account, works out amounts and discounts, and marks them "
     "as taken",
     with(
         appendDocument,
         {.price = RowPrice::WithDiscount, .source = Afterwards::MarkRows, .warns = true, .takesAccountOfRows = true})},
    {"ElhaghNam", In::Document, rowsForm, "Appends the rows not yet taken whose key holds a typed text",
     with(appendDocument, {.key = SourceKey::NamePart, .warns = true})},
    {"ElhaghDel", In::Document, rowsForm, "Appends a document's rows and deletes that document at once",
     with(appendDocument, {.source = Afterwards::DeleteSource})},
    {"ElhaghWithF3Fi", In::Document, rowsForm, "Takes over a document at today's prices of the sale kind",
     with(appendDocument, {.header = HeaderCopy::Always, .price = RowPrice::BySaleKind})},
    {"ElhaghWithF3FiKharid", In::Document, rowsForm, "Takes over a document at today's purchase prices",
     with(appendDocument, {.header = HeaderCopy::Always, .price = RowPrice::OfPurchase})},
    {"ElhaghNew", In::Document, "table of the rows[-Header]; [condition]; key column-column of the stamp",
     "Appends a document's rows, stamps it with this one's number and lists it in Car_Number",
     with(appendDocument, {.source = Afterwards::StampSource, .listsSources = true})},
    {"ElhaghNewTotal", In::Document, rowsForm, "Appends a document's rows and takes its discount and charges",
     with(appendDocument, {.takesTotals = true, .listsSources = true})},
    {"ElhaghNewTotalMoadi", In::Document, rowsForm,
     "Appends a document's rows to its return, which takes discount and charges and notes the document's number",
     with(appendDocument, {.header = HeaderCopy::AsReturn, .warns = true, .takesTotals = true, .listsSources = true})},
    {"ElhaghAzTolid", In::Document, "table of the rows; [condition]; key column",
     "Appends the products of the document that row 1 names in MaterialCodeD2, and prices all rows", appendProduction},
    {"ElhaghFactorTop", In::Document, "value name-…; column-…; condition",
     "Asks for a document's number and takes values of its header", takeHeaderValues},
};
