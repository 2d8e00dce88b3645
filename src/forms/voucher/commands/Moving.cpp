// From one voucher to another, to its earlier states, and to the document behind a line. Each way asks about what isn't
// saved.
#include "actions/Script.h"
#include "actions/engines/messages/Refusals.h"
#include "dialogs/ChoiceWindow.h"
#include "forms/voucher/VoucherCall.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

constexpr Phrase noSuchVoucher{u"سند %1 در سال مالی %2 وجود ندارد", u"There is no voucher %1 in the fiscal year %2",
                               u"لا يوجد قيد %1 في السنة المالية %2"},
    noFurther{u"سند دیگری در این جهت نیست", u"There is no further voucher", u"لا يوجد قيد آخر"},
    saveFirst{u"پیش از باز کردن برگه، سند ذخیره شود؟", u"Save the voucher before the document opens?",
              u"هل تريد حفظ القيد قبل فتح المستند؟"},
    goTo{u"برو به سند", u"Go to voucher", u"انتقال إلى قيد"}, numberLabel{u"شماره سند", u"Number", u"رقم القيد"},
    earlierTitle{u"وضعیت‌های پیشین سند", u"Earlier states of the voucher", u"الحالات السابقة للقيد"},
    noEarlier{u"سطر دستی از وضعیت پیشین این سند نگهداری نشده است",
              u"No earlier lines typed by hand are kept for this voucher", u"لا توجد أسطر يدوية سابقة لهذا القيد"};

void startVoucher(VoucherCall& call) {
    // The right is checked first, so nobody is asked to discard changes for a voucher he may not
    // start.
    if (mayChange(call, Right::Insert) && mayLeave(call)) call.sheet.startNew();
}

// A new voucher stands behind the last one.
void step(VoucherCall& call, const Neighbour& which) {
    // A new voucher has the number 0, which would put it before the first one. INT_MAX puts it at
    // the end instead: with 40 as the last voucher, Previous leads to 40 and Next finds nothing.
    const int number = neighbourOf(call.sheet.number() == 0 ? INT_MAX : call.sheet.number(), which);
    if (number == 0) return call.window.showProblem(noFurther);
    goToVoucher(call, number);
}

// A number given with the command is used without asking. A blank one, given or typed, leaves the
// window as it is.
void goToNumber(VoucherCall& call) {
    const QString number = call.p1.isEmpty() ? askValue({.title = goTo, .label = numberLabel, .picker = "ListSanad"})
                                             : call.value(call.p1);
    // Persian digits are turned into Latin ones before the text is read, so ۱۲ goes to voucher 12.
    if (!number.trimmed().isEmpty()) goToVoucher(call, int(CleanTextToInt64(latinDigits(number))));
}

void chooseEarlierState(VoucherCall& call) {
    const std::vector<EarlierState> states = earlierStates(call.sheet.number());
    if (states.empty()) return ShowInfoBox(noEarlier);
    ChoiceWindow choice(earlierTitle, QStringLiteral("clock-history"),
                        {{Phrase{u"تاریخ", u"Date", u"التاريخ"}, 100},
                         {Phrase{u"ساعت", u"Time", u"الوقت"}, 80},
                         {Phrase{u"کاربر", u"User", u"المستخدم"}, 140},
                         {Phrase{u"سطرها", u"Lines", u"الأسطر"}, 60},
                         {Phrase{u"جمع بدهکار", u"Debits", u"المدين"}, 130, true}},
                        call.window.widget());
    QList<QStringList> rows;
    // The rows keep the order of the states, because the chosen row's index is used below to pick
    // the state. Sorting or leaving out rows here would bring back the wrong one.
    for (const EarlierState& state : states)
        rows << QStringList{state.date, state.time, state.user, state.lines, FormatThousands(state.debit)};
    choice.setRows(rows);
    // Unsaved changes and the right to edit are dealt with in recoverVoucher, so the list can be
    // looked at without either question.
    if (choice.exec() == QDialog::Accepted) recoverVoucher(call, call.sheet.number(), states[size_t(choice.current())]);
}

// The document is posted into this voucher again, which is read anew afterwards: so it must hold nothing unsaved.
void showDocument(VoucherCall& call) {
    VoucherSheet& sheet = call.sheet;
    const int row = sheet.lines().currentRow();
    // A line typed by hand has no document that would post again, so nothing is saved before or
    // read anew after.
    if (!sheet.isPosted(row)) return services().vouchers->DocumentDetail({&sheet.lines(), row});
    // The line is remembered by its code, because saving reads the sheet anew and may move it to
    // another row. selectLine finds it again below.
    const QString line = sheet.text(u"DocCode", row);
    // A no to the question and a failed save both end here, before any document is opened.
    if (sheet.isChanged() && !(confirm(saveFirst) && saveVoucher(call))) return;
    sheet.selectLine(line);
    {
        // The posting state is shared, so the voucher's number stands in it only while the
        // document is open. The rollback restores the former value even when an exception leaves
        // the block, and the block ends before the sheet is read again.
        const QScopedValueRollback source(postingState().DocumentDetailSanadNum, sheet.number());
        services().vouchers->DocumentDetail(
            {.Grid = &sheet.lines(), .Row = sheet.lines().currentRow(), .SanadFound = true});
    }
    // The voucher may no longer open after the document was changed; the window then shows a new
    // one.
    if (!sheet.open(sheet.number())) return sheet.startNew();
    // The document may have come back with fewer lines. From row 9 in a grid that now has 6 rows,
    // the cursor goes to 5, the last.
    sheet.lines().placeCursor(1, std::min(row, sheet.lines().rowCount() - 1));
}

void runSteps(Call& call) {
    runScript(call.window, scriptSteps(call.p1, call.form), call.window.scriptPolicy(), call.result);
}

}  // namespace

// True only when the voucher is loaded. The number is looked up before mayLeave asks, because a
// yes there also drops copied lines: a mistyped number must cost neither the changes nor the
// copies. Going to the voucher already shown reads it anew.
bool goToVoucher(VoucherCall& call, int number) {
    const bool exists = readVoucherHeader(number).recordCount() > 0;
    if (!exists) refuse(call, {noSuchVoucher.text().arg(number).arg(session().ActiveYear)});
    return exists && mayLeave(call) && call.sheet.open(number);
}

int recoverVoucher(VoucherCall& call, int number, const EarlierState& state) {
    // The voucher is loaded first even if it is already shown, so the earlier lines meet its
    // stored state and not unsaved changes. mayEdit comes second because it judges the voucher on
    // the sheet.
    if (!goToVoucher(call, number) || !mayEdit(call)) return 0;
    // The count is also the answer to the caller; 0 stands for a refusal as well as for a state
    // without lines.
    const int lines = call.sheet.recover(state);
    if (lines == 0) ShowInfoBox(noEarlier);
    return lines;
}

extern const Commands voucherMovingCommands = {
    {"NewSanad", In::Voucher, "", "Starts a new voucher, which gets its number when it is saved", startVoucher},
    {"FirstSanad", In::Voucher, "", "Shows the first voucher of the year", with(step, Neighbour::First)},
    {"PriorSanad", In::Voucher, "", "Shows the voucher before this one", with(step, Neighbour::Previous)},
    {"NextSanad", In::Voucher, "", "Shows the voucher after this one", with(step, Neighbour::Next)},
    {"LastSanad", In::Voucher, "", "Shows the last voucher of the year", with(step, Neighbour::Last)},
    {"GoToSanad", In::Voucher, "number", "Shows the voucher of that number; without one it is asked for", goToNumber},
    {"EarlierStates", In::Voucher, "", "Lists the earlier saves of the voucher and brings back the lines of one",
     chooseEarlierState},
    {"DocumentDetail", In::Voucher, "", "Opens the document that posted the current line", showDocument},
    {"Functions", In::Voucher, "script", "Runs a script, which may use the commands of this window", runSteps},
    {"FunctionsSelect", In::Voucher, "script", "Runs a script for the current line: a voucher has no ticked rows",
     runSteps},
};
