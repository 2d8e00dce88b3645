// Changes many lines at once: merges or deletes voucher lines, removes unused detail accounts. Each command changes
// everything or nothing.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/saving/ClosedVouchers.h"
#include "actions/library/books/AskNumber.h"
#include "catalog/BookLanguage.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/CodePlaces.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/History.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QDateTime>

namespace {

constexpr Phrase merged{u"تجمیع اسناد انجام گردید: %1 ردیف کم شد", u"The vouchers were merged. Lines saved: %1",
                        u"تم دمج القيود. عدد الأسطر المختصرة: %1"},
    tidied{u"عملیات مرتب سازی انجام گردید", u"Unused detail accounts were removed",
           u"حذفت الحسابات التفصيلية غير المستعملة"},
    deleting{u"عملیات حذف ", u"Delete voucher lines", u"حذف أسطر القيود"},
    fromNumber{u"از شماره", u"From number", u"من الرقم"}, toNumber{u"تا شماره", u"To number", u"إلى الرقم"},
    deleted{u"عملیات حذف  انجام گردید", u"The voucher lines were deleted", u"حذفت أسطر القيود"};

// Stored in the books, so in their language.
QString mergedNote(const TZyQuery& line) {
    // The list counts from 0, so month 07 becomes index 6 and gives the seventh name; a month
    // outside 1 to 12 gives an empty text. Languages above 1 take the first seven characters of
    // the date instead, and leave out ATypeText.
    static const QStringList months =
        QStringLiteral("فروردين ارديبهشت خرداد تير مرداد شهريور مهر آبان آذر دي بهمن اسفند").split(u' ');
    constexpr Phrase note{u"تجميع اسناد %1 ماه %2 %3", u"Merged lines of %1: %2", u"أسطر مدمجة من %1: %2"};
    const QString date = line.text(u"SanadDate"), kind = line.text(u"STypeText").trimmed();
    if (booksLanguage() > 1) return phraseIn(booksLanguage(), note).arg(date.left(7), kind);
    return phraseIn(1, note).arg(months.value(date.mid(5, 2).toInt() - 1), kind, line.text(u"ATypeText").trimmed());
}

// Amounts with a sign, which simply add up.
QStringList signedColumns() {
    // groupsOf sums these columns and rewriteFirstLine writes them back under the same names, so a
    // column added here takes part in both.
    QStringList columns{"MablaghG"};
    for (int currency = 1; currency <= 8; ++currency)
        columns << QStringLiteral("ArzMab%1").arg(currency) << QStringLiteral("ArzMabEx%1").arg(currency);
    return columns;
}

// Groups of voucher lines that are merged: the first line of each group, with the sums of all. Lines of different
// documents stay apart, since a document that is saved again replaces its own lines. So do the lines of the cash and
// cheque registers, and of each cheque, which is known by its line.
TZyQuery groupsOf(const QString& lines) {
    QString sums;
    for (const QString& column : signedColumns()) sums += sql(",Sum(%i) As %i", column, column);
    // IsNull puts a null and an empty code into one group, which Group By alone would keep apart.
    // Around the sums it keeps a side that has only nulls from making the whole difference null.
    // SanadDate and the two texts are not grouped by, so they come from the group's first line
    // through the join.
    TZyQuery groups = companyRecords(sql(
        "Select g.*,d.SanadDate,d.STypeText,d.ATypeText From (Select Min(DocCode) As DocCode,"
        "IsNull(Sum(Bedehkar),0)-IsNull(Sum(Bestankar),0) As Net,IsNull(Sum(BedehkarEx),0)-IsNull(Sum(BestankarEx),0) As NetEx%c "
        "From Documents Where %c Group By SubjectCode,AType,SType,IsNull(SubjectFreeCode,''),"
        "IsNull(SubjectFree2Code,''),IsNull(ProjectCode,''),IsNull(ExchangeName,''),IsNull(AnbarColCode,''),"
        "IsNull(RasidNum,0),IsNull(MadrakNo,0),IsNull(IDCheck,0),IsNull(F8,'')) g "
        "Join Documents d On d.DocCode=g.DocCode",
        sums, lines));
    return groups;
}

// A group whose sides cancel out keeps its mark, and goes whole.
void rewriteFirstLine(const TZyQuery& group) {
    // Net is debit less credit, and `debit` keeps only a positive amount, so at most one side is
    // filled. Net 70 gives Bedehkar 70, Bestankar 0, Mablagh -70 and BedFlag 0; net -40 gives
    // Bedehkar 0, Bestankar 40, Mablagh 40 and BedFlag 1.
    const auto sum = [&](QStringView field) { return amountOrZero(group.text(field)).rounded(6); };
    const auto debit = [](Amount net) { return std::max(net, Amount()).text(); };
    const Amount net = sum(u"Net"), foreign = sum(u"NetEx");
    // Both differences must be zero: a group with only NetEx left over keeps its line, with 0 in
    // Bedehkar and Bestankar.
    if (net.isZero() && foreign.isZero()) return;
    QString sums;
    for (const QString& column : signedColumns()) sums += sql(",%i=%n", column, sum(column).text());
    // F50='0' takes the mark off, which saves this line from the deletion at the end of
    // mergeVoucher.
    DmHesab().connection().run(sql(
        "Update Documents Set DocNote=%u,Bedehkar=%n,Bestankar=%n,Mablagh=%n,BedehkarEx=%n,BestankarEx=%n,BedFlag=%n,"
        "SaveDate=%s,SaveTime=%s,F50='0'%c Where DocCode=%n",
        mergedNote(group), debit(net), debit(-net), (-net).text(), debit(foreign), debit(-foreign),
        net < Amount() ? 1 : 0, DateToCalendarText(QDate::currentDate()), QTime::currentTime().toString(u"HH:mm:ss"),
        sums, group.text(u"DocCode")));
}

// The order matters: the history takes the lines with their old amounts, then all are marked, the
// first line of each group is rewritten and unmarked, and what is still marked goes. Five lines in
// two groups lose three, or more if a group cancels out. Lines whose NotUse is '1' take no part.
// The caller holds the transaction.
int mergeVoucher(const QString& number) {
    const QString lines = sql("SanadYear=%n And SanadNum=%n And IsNull(NotUse,'')<>'1'", session().ActiveYear, number);
    TZyQuery books = companyQuery();
    copyToHistory("Documents", lines, RowTarget::Company);
    books.RunSQL(sql("Update Documents Set F50='TajmieCode' Where %c", lines));
    for (TZyQuery groups = groupsOf(lines); !groups.atEnd(); groups.next()) rewriteFirstLine(groups);
    return books.RunSQL(sql("Delete From Documents Where %c And F50='TajmieCode'", lines));
}

void mergeLines(Call& call) {
    if (!mayChange(call, Right::Edit)) return;
    sqlserver::Transaction transaction(DmHesab().connection());
    const QString headers = sql("From Sanads Where SanadYear=%n", session().ActiveYear);
    // Headers can share a number, so Distinct merges such a voucher once, and Not In leaves it out
    // as soon as one of its headers is closed.
    const QStringList vouchers =
        companyQuery().ExecSQL(sql("Select Distinct SanadNum %c And SanadNum Not In (Select SanadNum %c And %c)",
                                   headers, headers, ofClosedHeaders()),
                               "SanadNum");
    services().waiting->startRows(int(vouchers.size()));
    int gone = 0, done = 0;
    for (const QString& number : vouchers) {
        gone += mergeVoucher(number);
        services().waiting->stepRows(++done);
    }
    transaction.commit();
    ShowAlert(merged.text().arg(gone));
}

// A group is used while one of its codes is.
QSet<QString> usedDetails(const QHash<QString, QString>& parents) {
    QSet<QString> used;
    // Climbs from a used code to its parents. It stops at a code the table lacks, and at one
    // already found, whose parents are in the set by then; that also ends a circle of parents.
    // With 12 under 10 and 10 under a 0 that is no code, a use of 12 keeps 12 and 10.
    for (QString code : CodePlaces(QStringLiteral("SubjectFree")).used())
        for (; parents.contains(code) && !used.contains(code); code = parents[code]) used += code;
    return used;
}

void deleteUnusedDetails(Call& call) {
    if (!mayChange(call, Right::Delete)) return;
    QHash<QString, QString> parents;
    for (TZyQuery details = companyRecords("Select SubjectFreeCode,ParentCode From SubjectFree"); !details.atEnd();
         details.next())
        parents.insert(details.text(0).trimmed(), details.text(1).trimmed());
    const QSet<QString> used = usedDetails(parents);
    sqlserver::Transaction transaction(DmHesab().connection());
    // A code whose parent reads as 0 is at the top and stays even if unused. Below it, an unused
    // group and its codes are each deleted by themselves.
    for (const auto& [code, parent] : parents.asKeyValueRange())
        if (CleanTextToInt64(parent) != 0 && !used.contains(code))
            DmHesab().connection().run(sql("Delete From SubjectFree Where SubjectFreeCode=%u", code));
    transaction.commit();
    ShowAlert(tidied);
}

void deleteLinesOfInvoices(Call& call) {
    if (!mayChange(call, Right::Delete)) return;
    const auto first = askWholeNumber(call, deleting, fromNumber);
    const auto last = first ? askWholeNumber(call, deleting, toNumber) : std::nullopt;
    // The second question is asked only after the first is answered; without both numbers the
    // script stops and no line is touched.
    if (!last) return call.stop();
    // Kinds such as "3-4" become "3,4" for the In list; empty parts are skipped.
    QStringList numbers;
    for (const QString& kind : itemsOf(call.p1, u"-"))
        if (!kind.isEmpty()) numbers << sqlNumber(kind);
    // Between takes in both ends, and matches nothing when the first number is the greater.
    const QString lines = sql("SanadYear=%n And SType=1 And AType In (%c) And MadrakNo Between %n And %n",
                              session().ActiveYear, numbers.join(u','), *first, *last);
    if (!mayChangeLines(call, lines)) return;
    MirroredTransaction transaction(DmHesab().connection());
    // The copy comes first, as its condition would find nothing after the deletion.
    copyToHistory("Documents", lines, RowTarget::Company);
    DeleteDocument("Documents", lines);
    transaction.commit();
    ShowAlert(deleted);
}

void joinCodes(Call& call) {
    const Column code = Column::byName(call.grid(), call.p2), filled = Column::byName(call.grid(), call.p3);
    // The third parameter's column only decides which rows count: with codes 5, 6 and 7 and the
    // second row unfilled there, the result is "5+7".
    QStringList codes;
    for (const int row : call.grid().dataRows())
        if (!filled.text(row).isEmpty()) codes << code.text(row);
    call.setValue(call.p1, codes.join(u'+'));
}

}  // namespace

extern const Commands tidyingFunctions = {
    {"TajmieCode", In::Library, "",
     "Merges the lines of each open voucher of the year that share document, account, detail accounts and currency",
     mergeLines},
    {"DelSarfaslTafsil", In::Library, "",
     "Deletes the detail accounts that no voucher line, document, pay sheet or loan uses", deleteUnusedDetails},
    {"DelFactorFromSanad", In::Library, "kind-kind…",
     "Asks for a range of invoice numbers and deletes their voucher lines; the invoices stay", deleteLinesOfInvoices},
    {"BuildCode",
     In::Library,
     "target; column; column that must be filled",
     "Joins a column's values by \"+\"",
     joinCodes,
     {3, 3, true}},
};
