// New numbers for the vouchers of the active year. Headers, lines, their history and the documents that name a voucher
// change together or not at all; headers that share a number go on sharing one.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/library/books/AskNumber.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "posting/vouchers/History.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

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

using NewNumbers = QList<std::pair<int, int>>;  // old, new

void applyNumbers(const NewNumbers& numbers) {
    TZyQuery books = companyQuery();
    books.RunSQL("Create Table #NewNumbers(OldNum int Primary Key, NewNum int)");
    for (const auto& [old, now] : numbers) books.RunSQL(sql("Insert Into #NewNumbers Values(%n,%n)", old, now));
    const auto renumber = [&](const QString& table, const char* further) {
        books.RunSQL(sql(
            "Update t Set SanadNum=n.NewNum%c From %c t Join #NewNumbers n On n.OldNum=t.SanadNum Where t.SanadYear=%n",
            further, table, session().ActiveYear));
    };
    renumber("Sanads", ",SanadNumC=n.NewNum");
    for (const QString& lines : {QStringLiteral("Documents"), historyTable()})
        renumber(lines, ",SanadNumC=n.NewNum,SanadNumNew=n.NewNum");
    for (const char* documents : {"Factor", "Sahm"}) renumber(documents, ",SanadNumNew=n.NewNum");
    books.RunSQL("Drop Table #NewNumbers");
}

// What still names a voucher without lines would belong to the one that gets its number.
void forgetEmptyVouchers(TZyQuery& books) {
    const auto isEmpty = [](const QString& table) {
        return sql(
            "SanadYear=%n And Not Exists(Select DocCode From Documents d Where d.SanadYear=%n And d.SanadNum=%c.SanadNum)",
            session().ActiveYear, session().ActiveYear, table.section(u'.', -1));
    };
    books.RunSQL(sql("Delete From Sanads Where %c", isEmpty("Sanads")));
    for (const QString& table : {historyTable(), QStringLiteral("Factor"), QStringLiteral("Sahm")})
        books.RunSQL(sql("Update %c Set SanadNum=0 Where SanadNum<>0 And %c", table, isEmpty(table)));
}

struct SortRule {
    const char* order = "";
    const char* copyColumn = "";  // of the header; takes the new number too
    const Phrase* done = nullptr;
    const Phrase* unchanged = nullptr;
};

// Lines that have lost their header count as a voucher, so that they join no other.
NewNumbers numbersInOrder(TZyQuery& books, const SortRule& rule) {
    books.ExecSQL(
        sql("Select v.SanadNum,IsNull((Select Min(h.SanadDate) From Sanads h Where h.SanadYear=%n And "
            "h.SanadNum=v.SanadNum),(Select Min(d.SanadDate) From Documents d Where d.SanadYear=%n And "
            "d.SanadNum=v.SanadNum)) As VoucherDate From (Select Distinct SanadNum From Documents Where SanadYear=%n "
            "And SanadNum<>0) v Order By %c",
            session().ActiveYear, session().ActiveYear, session().ActiveYear, rule.order));
    NewNumbers numbers;
    for (; !books.atEnd(); books.next())
        if (books.integer(u"SanadNum") != books.recNo()) numbers.append({books.integer(u"SanadNum"), books.recNo()});
    return numbers;
}

bool renumberYear(const SortRule& rule) {
    TZyQuery books = companyQuery();
    const WaitBoxGuard wait(2);
    sqlserver::Transaction transaction(DmHesab().connection());
    forgetEmptyVouchers(books);
    const NewNumbers numbers = numbersInOrder(books, rule);
    StepWaitBox(1);
    applyNumbers(numbers);
    books.RunSQL(sql("Update Sanads Set %i=SanadNum Where SanadYear=%n", rule.copyColumn, session().ActiveYear));
    transaction.commit();
    return !numbers.isEmpty();
}

void sortVouchers(Call& call, const SortRule& rule) {
    if (!mayChange(call, Right::Edit)) return;
    if (call.p1.trimmed() != u"1" && !confirm(backUpFirst, messageText(3))) return;
    ShowAlert(renumberYear(rule) ? *rule.done : *rule.unchanged);
}

void swapVouchers(Call& call) {
    if (!mayChange(call, Right::Edit)) return;
    const int source = askWholeNumber(call, askSource, voucherNumber).value_or(0);
    const int target = source == 0 ? 0 : askWholeNumber(call, askTarget, voucherNumber).value_or(0);
    if (target == 0) return;
    sqlserver::Transaction transaction(DmHesab().connection());
    if (source != target) applyNumbers({{source, target}, {target, source}});
    transaction.commit();
    ShowInfoBox(swapped);
}

const Command commands[] = {
    {"DateSortingSanad", In::Library, "1 not to ask", "Drops empty vouchers and closes the gaps in the year's numbers",
     with(sortVouchers, {.order = "1", .copyColumn = "SanadNumNew", .done = &gapsClosed, .unchanged = &gapsClosed})},
    {"DateSorting", In::Library, "1 not to ask", "Drops empty vouchers and numbers the year's others by their dates",
     with(sortVouchers, {.order = "2,1", .copyColumn = "SanadChap", .done = &sortedByDate, .unchanged = &wereSorted})},
    {"MoveSanad", In::Library, "", "Asks for two vouchers of the year and swaps their numbers", swapVouchers},
};

}  // namespace

CommandFamily renumberingFunctions() {
    return {"Voucher numbers", commands};
}
