// Balances and reminders for the accounts of ticked rows, noted in the table SMS to be sent later.
#include "actions/Command.h"
#include "actions/engines/accounts/AccountMessages.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/WholeRows.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Writes messages to be sent later for the accounts of ticked rows that the grid shows. Both
// commands walk the rows through forTickedRows, which puts the cursor on a row before its work
// runs, because note takes account, price and text from the values the form has at that moment. A
// row that was noted then gets a '-' from markNoted, in the grid and in Documents. Notices wait
// until the walk is over. With language 5, balances leave out the notice about unreachable
// accounts.
constexpr int languageWithoutNotice = 5;
constexpr Phrase noneTicked{u"کاربر محترم: لطفاً حساب یا حساب هاییی مورد نظظر خود را انتخاب نمائید",
                            u"Please tick the accounts first", u"يرجى اختيار الحسابات أولا"},
    balancesNoted{u"حساب هـای انتخابـی جهت ارســال پیـام (مـانده حساب) به لیست اضافه گردید.",
                  u"The balances of the ticked accounts were added to the messages to send.",
                  u"أضيفت أرصدة الحسابات المختارة إلى قائمة الإرسال."},
    remindersNoted{u"اطلاعات جهت ارسال پیام یادآوری به لیست اضافه گردید.",
                   u"The reminders were added to the messages to send.", u"أضيفت التذكيرات إلى قائمة الإرسال."};

// For the account that the form's values name now. False: it takes no messages.
bool note(Call& call, const Items& target, const QString& priceName) {
    // Three parts of which the last is 1, as in Code-2-1, look the account up in SubjectFree;
    // Code-2 looks in Subject. The size is tested first because the third part is optional.
    const AccountTable table =
        target.size() == 3 && target[2] == u"1" ? AccountTable::SubjectFree : AccountTable::Subject;
    const MessageAccount account = findMessageAccount(call.value(target[0]).trimmed(), table);
    if (!account.isReachable()) return false;
    noteMessage(call.form, account, messageFromTemplate(call.form, call.p2),
                amountOrZero(call.value(priceName.trimmed())), target.value(1));
    return true;
}

// Marks all voucher lines of a cheque, which share five fields. A line without any of these fields is marked alone.
void markNoted(Call& call, int row) {
    GridTable& grid = call.grid();
    // The cell is marked before DocCode is looked at, so a row without a line number shows '-'
    // although no table is updated.
    Column::byName(grid, u"F50").set(row, QStringLiteral("-"));
    const Amount line = Column::byField(grid, u"DocCode").amount(row);
    if (line.isZero()) return;
    QStringList tests;
    QString all;
    for (const QString field : {"F8", "F9", "F10", "F12", "F4"}) {
        const QString value = Column::byField(grid, field).text(row);
        // An empty cell has to match both NULL and '' in the table, hence IsNull.
        tests += sql("IsNull(%c,'')=%u", field, value);
        all += value;
    }
    // With all five fields blank the joined tests would fit every other line where they are blank
    // too, so the update keeps to this one DocCode.
    sourceQuery(call.form).RunSQL(sql("Update Documents Set F50='-' Where %c",
                                      all.isEmpty() ? sql("DocCode=%n", line.text()) : tests.join(u" And ")));
}

// False: none is ticked.
bool forTickedRows(GridTable& grid, const Column& tick, const std::function<void(int)>& work) {
    bool any = false;
    for (const int row : grid.dataRows()) {
        if (tick.text(row).isEmpty() || grid.rowState(row).Hidden) continue;
        // Set before the work runs: the result speaks of ticks, not of whether a message was
        // noted.
        any = true;
        grid.placeCursor(grid.currentCol(), row);
        work(row);
    }
    return any;
}

void noteBalances(Call& call) {
    if (!showsRows(call, NeededRows::Changed)) return;
    const Items target = itemsOf(call.p1, u"-"), names = itemsOf(call.p3, u"-");
    const QString &amountName = names[1], &sideName = names[2];
    static_cast<void>(target[1]);  // the kind may not be left out
    GridTable& grid = call.grid();
    const Column tick = Column::byField(grid, u"Selected"), debit = Column::byField(grid, u"Mondeh");
    bool noted = false, refused = false;
    const bool ticked = forTickedRows(grid, tick, [&](int row) {
        // A Mondeh of 1,500,000 is sent as a debt of that amount. At 0 or below, the amount comes
        // from SubjectBes and the side is the creditor's.
        const bool owes = debit.amount(row) > Amount();
        const Column balance = owes ? debit : Column::byField(grid, u"SubjectBes");
        call.setValue(amountName, FormatThousands(StripSeparators(balance.text(row))));
        call.setValue(sideName, owes ? QStringLiteral("بدهکار") : QStringLiteral("بستانکار"));
        // A refused row keeps its tick and gets no '-', and the walk goes on with the next one.
        if (!note(call, target, names[0])) return void(refused = true);
        noted = true;
        markNoted(call, row);
        tick.set(row, {});
    });
    if (!ticked) ShowInfoBox(noneTicked);
    if (refused && session().CurrentLanguageId != languageWithoutNotice) ShowInfoBox(phrases::unreachable);
    if (noted) ShowInfoBox(balancesNoted);
}

void noteReminders(Call& call) {
    if (!showsRows(call, NeededRows::Changed)) return;
    const Items target = itemsOf(call.p1, u"-");
    const Column tick = Column::byName(call.grid(), u"Selected");
    bool noted = false;
    const bool ticked = forTickedRows(call.grid(), tick, [&](int row) {
        if (note(call, target, call.p3)) {
            noted = true;
            markNoted(call, row);
        }
        // Unlike in noteBalances, the tick goes even when the account can't be reached.
        tick.set(row, {});
    });
    // Without ticks the account on which the form stands is noted, and no row is marked.
    if (!ticked) noted = note(call, target, call.p3);
    if (noted || !ticked) ShowInfoBox(noted ? remindersNoted : phrases::unreachable);
}

}  // namespace

extern const Commands listReminderCommands = {
    {"SendSmsPersonalFS", In::List,
     "account-kind[-1 for a detail account]; text; price-name for the balance-name for its side",
     "Notes a message with its balance for each ticked account, to be sent later", noteBalances},
    {"SendSmsPersonal", In::PlainLists, "account[-kind[-1 for a detail account]]; text; price",
     "Notes a reminder for each ticked row, or for the current account", noteReminders, threePacked},
};
