// New numbers for the vouchers of the active year. Headers, lines, their history and the documents that name a voucher
// change together or not at all; headers that share a number go on sharing one.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/saving/ClosedVouchers.h"
#include "actions/library/books/AskNumber.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "posting/vouchers/History.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QMap>

namespace {

constexpr Phrase backUpFirst{
    u"قبل از مرتب سازی اسناد از اطلاعات نسخه پشتیبان تهیه نمائید.جهت مرتب سازی اسناد آیا مطمئنید ؟",
    u"Make a backup before the vouchers are renumbered. Renumber them now?",
    u"خذ نسخة احتياطية قبل إعادة ترقيم القيود. هل تريد المتابعة؟"},
    gapsClosed{u"عمل مرتب سازی اسناد براساس سند انجام گردید", u"The vouchers were renumbered without gaps",
               u"أعيد ترقيم القيود بلا فجوات"},
    sortedByDate{u"عمل مرتب سازی اسناد براساس تاریخ انجام گردید", u"The vouchers were renumbered by date",
                 u"أعيد ترقيم القيود حسب التاريخ"},
    wereSorted{u"اسناد براساس تاریخ مرتب می باشد", u"The vouchers are in the order of their dates",
               u"القيود مرتبة حسب التاريخ"},
    askSource{u"شماره سند مبدا را وارد نمائید", u"Enter the first voucher's number", u"أدخل رقم القيد الأول"},
    askTarget{u"شماره سند مقصد را وارد نمائید", u"Enter the number to swap it with", u"أدخل رقم القيد الثاني"},
    voucherNumber{u"شماره سند", u"Voucher number", u"رقم القيد"},
    swapped{u"جابجایی اسناد انجام گردید.", u"The vouchers were swapped.", u"تم تبديل القيدين."};

using NewNumbers = QMap<int, int>;  // new numbers by the old number

// Each table changes in one Update that joins on the old number, so a row moves once even when old
// and new numbers overlap. Changing 5 to 9 and then 9 to 5 would leave both vouchers at 5. The
// callers hold a transaction, since the tables disagree until the last Update.
void applyNumbers(const NewNumbers& numbers) {
    TZyQuery books = companyQuery();
    books.RunSQL("Create Table #NewNumbers(OldNum int Primary Key, NewNum int)");
    // A voucher that keeps its number gets no row here, so the join passes over it and its other
    // number columns stay as they are.
    for (const auto& [old, now] : numbers.asKeyValueRange())
        if (old != now) books.RunSQL(sql("Insert Into #NewNumbers Values(%n,%n)", old, now));
    // `further` continues the Set list, so it begins with a comma or is empty; `year` names the
    // column with the year, which differs in SanadsDate.
    const auto renumber = [&](const QString& table, const char* further, const char* year = "SanadYear") {
        books.RunSQL(
            sql("Update t Set SanadNum=n.NewNum%c From %c t Join #NewNumbers n On n.OldNum=t.SanadNum Where t.%c=%n",
                further, table, year, session().ActiveYear));
    };
    renumber("Sanads", ",SanadNumC=n.NewNum");
    for (const QString& lines : {QStringLiteral("Documents"), historyTable()})
        renumber(lines, ",SanadNumC=n.NewNum,SanadNumNew=n.NewNum");
    for (const char* documents : {"Factor", "Sahm"}) renumber(documents, ",SanadNumNew=n.NewNum");
    renumber("SanadsDate", "", "AcTiveYear");
    books.RunSQL("Drop Table #NewNumbers");
}

// Deletes references to vouchers without lines, which would otherwise belong to the voucher that gets the number.
void forgetEmptyVouchers(TZyQuery& books) {
    // The outer SanadNum needs its table's name, or Documents would be compared with itself. A
    // name with dots is cut to its last part, A.B to B.
    const auto isEmpty = [](const QString& table) {
        return sql(
            "SanadYear=%n And Not Exists(Select DocCode From Documents d Where d.SanadYear=%n And d.SanadNum=%c.SanadNum)",
            session().ActiveYear, session().ActiveYear, table.section(u'.', -1));
    };
    // Headers are deleted, while the rows of the history, Factor and Sahm stay and only have their
    // number set to 0.
    books.RunSQL(sql("Delete From Sanads Where %c", isEmpty("Sanads")));
    for (const QString& table : {historyTable(), QStringLiteral("Factor"), QStringLiteral("Sahm")})
        books.RunSQL(sql("Update %c Set SanadNum=0 Where SanadNum<>0 And %c", table, isEmpty(table)));
}

// `order` gives positions in the Select of numbersInOrder: 1 the number, 2 the date. If 4, 7 and 9
// exist and 9 has the earliest date, "1" turns them into 1, 2 and 3, while "2,1" makes 9 the first
// and, when 4 and 7 share a date, 4 the second. Both phrases must be set, since sortVouchers
// dereferences one of them.
struct SortRule {
    const char* order = "";
    const char* copyColumn = "";  // of the header; takes the new number too
    const Phrase* done = nullptr;
    const Phrase* unchanged = nullptr;
};

// Lines that have lost their header, and numbers that are reserved for a date, count as a voucher: none joins another.
NewNumbers numbersInOrder(const SortRule& rule) {
    const QString& year = session().ActiveYear;
    // The date comes from the header, else from the lines, else from the reservation. Union lists
    // a number once however many lines it has. A header with neither lines nor a reservation is
    // left out, as renumberYear deletes it.
    TZyQuery vouchers = companyRecords(
        sql("Select v.SanadNum,IsNull((Select Min(h.SanadDate) From Sanads h Where h.SanadYear=%n And "
            "h.SanadNum=v.SanadNum),IsNull((Select Min(d.SanadDate) From Documents d Where d.SanadYear=%n And "
            "d.SanadNum=v.SanadNum),(Select Min(r.SanadDate) From SanadsDate r Where r.AcTiveYear=%n And "
            "r.SanadNum=v.SanadNum))) As VoucherDate From (Select SanadNum From Documents Where SanadYear=%n "
            "And SanadNum<>0 Union Select SanadNum From SanadsDate Where AcTiveYear=%n) v Order By %c",
            year, year, year, year, year, rule.order));
    NewNumbers numbers;
    // recNo counts from 1, so the position in the order is the new number and no gap remains.
    for (; !vouchers.atEnd(); vouchers.next()) numbers.insert(vouchers.integer(u"SanadNum"), vouchers.recNo());
    return numbers;
}

// A closed voucher keeps its number, and one that is still empty may be waiting for its first line.
bool mayRenumber(const Call& call, const NewNumbers& numbers) {
    // Asks only about closed vouchers that would move. A number missing from the map gives 0, so a
    // closed header without lines counts as moving and is asked about before it could be deleted.
    TZyQuery closed = companyRecords(sql("Select SanadNum From Sanads Where SanadYear=%n And %c Order By SanadNum",
                                         session().ActiveYear, ofClosedHeaders()));
    for (; !closed.atEnd(); closed.next())
        if (const int number = closed.integer(u"SanadNum");
            numbers.value(number) != number && !mayChangeVoucher(call, number))
            return false;  // no refusal: only a store's voucher of that number is closed, not the ledger's
    return true;
}

// Empty vouchers go before the numbers change, and the copy column is filled last, from the final
// numbers.
void renumberYear(const NewNumbers& numbers, const SortRule& rule) {
    TZyQuery books = companyQuery();
    const WaitBoxGuard wait(2);
    sqlserver::Transaction transaction(DmHesab().connection());
    forgetEmptyVouchers(books);
    StepWaitBox(1);
    applyNumbers(numbers);
    books.RunSQL(sql("Update Sanads Set %i=SanadNum Where SanadYear=%n", rule.copyColumn, session().ActiveYear));
    transaction.commit();
}

void sortVouchers(Call& call, const SortRule& rule) {
    if (!mayChange(call, Right::Edit)) return;
    if (call.p1.trimmed() != u"1" && !confirm(backUpFirst, messageText(messages::attention))) return;
    const NewNumbers numbers = numbersInOrder(rule);
    if (!mayRenumber(call, numbers)) return;
    renumberYear(numbers, rule);
    // QMap gives its keys in ascending order and its values in the order of the keys, so equal
    // lists mean that no number moved. Empty vouchers may have been dropped even then.
    ShowAlert(numbers.keys() == numbers.values() ? *rule.unchanged : *rule.done);
}

void swapVouchers(Call& call) {
    if (!mayChange(call, Right::Edit)) return;
    // 0 stands for a question without an answer and ends the command before anything is written.
    // The same number entered twice leaves one pair in the map, which changes nothing.
    const int source = askWholeNumber(call, askSource, voucherNumber).value_or(0);
    const int target = source == 0 ? 0 : askWholeNumber(call, askTarget, voucherNumber).value_or(0);
    if (target == 0 || !mayChangeVoucher(call, source) || !mayChangeVoucher(call, target)) return;
    sqlserver::Transaction transaction(DmHesab().connection());
    applyNumbers({{source, target}, {target, source}});
    transaction.commit();
    ShowInfoBox(swapped);
}

}  // namespace

extern const Commands renumberingFunctions = {
    {"DateSortingSanad", In::Library, "1 not to ask", "Drops empty vouchers and closes the gaps in the year's numbers",
     with(sortVouchers, {.order = "1", .copyColumn = "SanadNumNew", .done = &gapsClosed, .unchanged = &gapsClosed})},
    {"DateSorting", In::Library, "1 not to ask", "Drops empty vouchers and numbers the year's others by their dates",
     with(sortVouchers, {.order = "2,1", .copyColumn = "SanadChap", .done = &sortedByDate, .unchanged = &wereSorted})},
    {"MoveSanad", In::Library, "", "Asks for two vouchers of the year and swaps their numbers", swapVouchers},
};
