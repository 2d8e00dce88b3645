// What stands above a list, on the screen and on paper: its title, the stamps of date and user, the account's titles.
#include "actions/Command.h"
#include "actions/engines/loading/LoadWords.h"
#include "catalog/Options.h"
#include "forms/list/ListCall.h"
#include "posting/vouchers/Unbalanced.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

void askReportTitle(ListCall& call) {
    call.state.TitleReport = askValue(Phrase{u"اصلاح تیتر گزارش", u"Change the report's title", u"تعديل عنوان التقرير"},
                                      Phrase{u"تیتر گزارش", u"Title", u"عنوان التقرير"}, call.state.LblLogo.trimmed());
}

void fillTitle(ListCall& call) {
    if (call.state.LblLogo.contains(u'['))
        call.state.LblLogo = call.state.FirstCaption = ResolveFormTokens(call.form, call.p1);
}

void showStamps(ListCall& call) {
    QString kind = commaItems(call.p1)[0];
    if (optionIs(u"PrintDateTime", u"no")) kind = QStringLiteral("OnlyUser");
    if (optionIs(u"PrintOpt", u"no")) kind = QStringLiteral("Off");
    call.state.stamps = takeStamps(kind);
}

// Nothing but a draft can be saved out of balance, and looking at all lines of a year would take as long as the list.
void noteUnbalancedDrafts(ListCall& call) {
    constexpr int draft = 1;
    static constexpr Phrase unbalanced{u"اسناد تراز نشده: %1", u"Vouchers out of balance: %1", u"قيود غير متوازنة: %1"};
    const QStringList numbers = unbalancedVouchers(sql(
        "SanadNum In (Select SanadNum From Sanads Where SanadYear=%n And SanadKind=%n)", session().ActiveYear, draft));
    call.state.LblTed = numbers.isEmpty() ? QString() : unbalanced.text().arg(numbers.join(u", "));
}

}  // namespace

extern const Commands listTitleCommands = {
    {"TitleReport", In::Lists, "", "Asks for the title to print", askReportTitle},
    {"ChahngeLblLogo", In::List, "title with [tokens]", "Replaces a title that still holds a token", fillTitle},
    {"ShowDate", In::Lists, "On, Short, OnlyDate, OnlyUser or Off", "Stamps the list and its print with time and user",
     showStamps},
    {"NoteUnbalanced", In::PlainLists, "", "Names the year's drafts that don't balance, in the tool strip",
     noteUnbalancedDrafts},
    {"ShowDetail", In::Lists, "off or on", "Whether the titles of the account stand above a list of one account",
     [](ListCall& call) { call.state.ShowDetail = call.state.ShowSubjectTitles = call.p1.toLower() != u"off"; }},
    {"ShowAlert", In::PlainLists, "off or on", "Whether the user is told of a report without rows",
     [](ListCall& call) { call.state.ShowAlert = commaItems(call.p1)[0].toLower() != u"off"; }},
};
