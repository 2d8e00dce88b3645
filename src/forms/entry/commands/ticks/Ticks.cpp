// A tick is a short mark that rows share because they belong together: setting it, totalling by it, and what follows
// from it. Also the average due date of the rows.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "dialogs/DialogFrame.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Guards.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QFormLayout>
#include <QLabel>
#include <QPushButton>

namespace {

using sqlserver::withPersianLetters;

// Digits typed in Persian or Arabic form become Latin ones, so that callers can compare the answer
// with cell texts and read it as a number.
QString ask(const Phrase& title, const Phrase& label, const QString& preset = {}) {
    return latinDigits(askValue(title, label, preset)).trimmed();
}

void showSums(const QString& mark, Amount debit, Amount credit) {
    const auto money = [](Amount amount) {
        return FormatThousands(FormatRoundFactor(WholeNumber, amount.toDouble())) + u' ' +
               placeholderNamed(u"MoneyName");
    };
    const QString debitWord = messageText(messages::debit), creditWord = messageText(messages::credit);
    DialogFrame window(QStringLiteral("calculator"));
    window.setHeading(Phrase{u"بررسي علامت: ", u"Tick: ", u"العلامة: "}.text() + mark);
    auto* lines = new QFormLayout;
    lines->addRow(fieldLabel(debitWord), new QLabel(money(debit)));
    lines->addRow(fieldLabel(creditWord), new QLabel(money(credit)));
    // The smaller side is taken from the larger one, so the balance is never negative and the word
    // tells its side: debit 500 and credit 700 show 200 with the word for credit. Equal sides show
    // zero with the word for debit.
    lines->addRow(fieldLabel(Phrase{u"مانده", u"Balance", u"الرصيد"}),
                  new QLabel(debit >= credit ? money(debit - credit) + " - " + debitWord
                                             : money(credit - debit) + " - " + creditWord));
    window.body().addLayout(lines);
    window.run(window.addButton(Phrase{u"بستن پنجره", u"Close", u"إغلاق"}, "Esc", [&] { window.reject(); }));
}

// Serves ticks and cheque amounts alike: the field in the first parameter is compared as text, and
// only the question differs between the commands.
void totalByMark(EntryCall& call, const Phrase& question) {
    GridTable& grid = call.grid();
    const QString mark = ask(question, {u"عبارت", u"Text", u"العبارة"});
    const Column tick = Column::byField(grid, call.p1), debit = Column::byField(grid, u"Bedehkar"),
                 credit = Column::byField(grid, u"Bestankar");
    Amount debits, credits;
    bool found = false;
    for (const int row : grid.dataRows()) {
        // Cell and answer must go through the same changes of digits and letters, or texts that
        // look alike but use other forms of a letter wouldn't match. The answer's digits were
        // already changed in ask.
        if (withPersianLetters(latinDigits(tick.text(row))) != withPersianLetters(mark)) continue;
        found = true;
        debits += debit.amount(row);
        credits += credit.amount(row);
    }
    // The flag, not the sums, decides whether the window opens, so rows that add up to zero are
    // still shown. Without a match only the focus goes back to the grid.
    if (found) showSums(mark, debits, credits);
    call.entry.focusGrid();
}

// Each side is computed from the field of the same name with Ex behind it: 20 in BedehkarEx at a
// rate of 50000 puts 1000000 into Bedehkar. What stood in the two target cells is replaced.
void convertAtRate(GridTable& grid, int row, Amount rate) {
    for (const QString side : {"Bedehkar", "Bestankar"})
        grid.SetByField(side, row, (Column::byField(grid, QString(side + "Ex")).amount(row) * rate).text());
    markEdited(grid, row);
}

void askRate(EntryCall& call) {
    // Static, so the last rate is proposed again for other rows and other windows until the
    // program ends.
    static QString lastRate;
    const QString answer =
        ask({u"ریت محاسبه :", u"Rate of exchange", u"سعر الصرف"}, {u"ریت", u"Rate", u"السعر"}, lastRate);
    if (answer.isEmpty()) return;
    const Amount rate = amountOrError(answer);
    // The text written back comes from the parsed amount, not from what was typed. The same text
    // goes into the row's rate field and becomes the next proposal.
    call.setField(call.p1.trimmed(), lastRate = rate.text());
    convertAtRate(call.grid(), call.row(), rate);
}

// Rows whose rate is zero are left alone; converting them would overwrite amounts entered directly
// with zero.
void convertRowsWithRate(Call& call) {
    const Column rate = Column::byField(call.grid(), call.p1);
    for (const int row : call.grid().dataRows())
        if (!rate.amount(row).isZero()) convertAtRate(call.grid(), row, rate.amount(row));
}

struct SearchRule {
    bool numbersTicks = true;  // false: each tick becomes "0000", even where another tick stands
};

// A row is found if its note contains the text or if one of its amounts equals it. The number for
// the ticks is kept in the call's state, so each successful search marks its rows with a number of
// its own.
void tickFoundRows(EntryCall& call, const SearchRule& rule) {
    static constexpr Phrase clash{u"تلاقی با ردیف %1 تیک %2", u"Row %1 has the tick %2 already",
                                  u"السطر %1 يحمل العلامة %2"},
        counted{u"تعداد %1 مورد پیدا شد", u"Found: %1", u"عدد النتائج: %1"},
        none{u"موردی پیدا نشد", u"Nothing was found", u"لم يعثر على شيء"};
    GridTable& grid = call.grid();
    const QString text =
        withPersianLetters(ask({u"عبارت مورد جستجو", u"Text or amount to find", u"عبارة البحث"},
                               {u"(**)حذف کلیه تیکها", u"** clears all ticks", u"** يمسح كل العلامات"}));
    if (text.isEmpty()) return;
    const Column tick = Column::byField(grid, call.p1), note = Column::byField(grid, u"DocNote");
    // Clearing also sets the counter back, so the next search numbers its rows 0001 again.
    if (text == u"**") {
        for (const int row : grid.dataRows()) tick.set(row, {});
        call.state.Shomarandeh = 1;
        return;
    }
    // An amount must match as a whole and is compared without its separators: 1250000 finds
    // 1,250,000, but 1250 doesn't. Notes are matched by any part of them.
    const auto holdsAmount = [&](QStringView side, int row) {
        return StripSeparators(grid.GetByField(side, row)) == text;
    };
    QStringList report;
    std::vector<int> found;
    for (const int row : grid.dataRows()) {
        if (!withPersianLetters(latinDigits(note.text(row))).contains(text) && !holdsAmount(u"Bedehkar", row) &&
            !holdsAmount(u"Bestankar", row))
            continue;
        found.push_back(row);
        // A row that has a tick already keeps it and is only reported, though it still counts as
        // found. Otherwise the number is cut to its last four digits: 7 gives 00007 and so 0007.
        // Without numbering the row gets 0000 whatever it held.
        if (rule.numbersTicks && !tick.text(row).isEmpty())
            report << clash.text().arg(row).arg(tick.text(row));
        else
            tick.set(row, QStringLiteral("0000%1").arg(rule.numbersTicks ? call.state.Shomarandeh : 0).right(4));
    }
    call.entry.focusGrid();
    if (found.empty()) return ShowInfoBox(none);
    // Counted up only after a find, so a search without a result uses up no number.
    ++call.state.Shomarandeh;
    grid.setCurrentRow(found.front());
    // At most 20 clashes are listed, to keep the box readable; the count behind them covers all
    // found rows.
    ShowInfoBox((report.mid(0, 20) << counted.text().arg(found.size())).join(u'\n'));
}

// The mark matters to finalizeTickedVouchers, which takes only a star for a tick. The 0 that one
// command writes therefore unticks a row.
struct ReceiptRule {
    const char* mark = "*";
    bool everyRow = false;
};

// Sets the rule's mark in IdDos for the rows whose receipt is that of the current row, or for all
// rows. If the current row has no receipt, the rows without one are its equals.
void tickReceipt(EntryCall& call, const ReceiptRule& rule) {
    const Column receipt = Column::byField(call.grid(), u"RasIdNum"), tick = Column::byField(call.grid(), u"IdDos");
    const QString own = receipt.text(call.row());
    for (int row = lastRowToFill(call); row >= 1; --row)
        if (rule.everyRow || receipt.text(row) == own) tick.set(row, rule.mark);
}

void finalizeTickedVouchers(EntryCall& call) {
    constexpr int finalKind = 3, temporaryKind = 0, sortColumn = 5;
    if (!mayChange(call, Right::Edit)) return;
    GridTable& grid = call.grid();
    const Column number = Column::byField(grid, u"SanadNum"), tick = Column::byField(grid, u"IdDos");
    // One entry per voucher, which starts as false and turns true at the first row without a star.
    // Ticks of *, * and 0 on voucher 12 make it lack a tick, so the whole voucher becomes
    // temporary. Rows without a number are left out.
    std::map<qint64, bool> lacksTick;
    for (const int row : grid.dataRows())
        if (!number.text(row).isEmpty()) lacksTick[CleanTextToInt64(number.text(row))] |= tick.text(row) != u"*";
    TZyQuery books = call.books();
    sqlserver::Transaction transaction(*books.connection());
    // Voucher numbers are looked up in the active year only, and each voucher of the grid is
    // written, whether its kind changes or not.
    for (const auto& [voucher, lacks] : lacksTick)
        books.RunSQL(sql("Update Sanads Set SanadKind=%n,KindBefore=Null Where SanadNum=%n And SanadYear=%n",
                         lacks ? temporaryKind : finalKind, voucher, session().ActiveYear));
    transaction.commit();
    // The column exists only if the grid has more than five, as columns count from 0. The sort
    // moves rows, so the cursor is then put on the first one.
    if (grid.columnCount() > sortColumn) grid.Sort(sortColumn);
    grid.placeCursor(grid.currentCol(), 1);
}

enum class DaysFrom {
    Earliest,        // days from the earliest date, which counts as day 1
    Reference,       // days from the date in Main.BedF11, before or after it
    ReferenceToMean  // days from the date in Main.BedF11 to the average date
};

// Averages the dates weighted by their amounts: each date becomes a distance in days from a base,
// and the sum of amount times days is divided by the sum of the amounts. The same date and days
// then go into all rows.
void averageDueDate(EntryCall& call, const DaysFrom& from) {
    static constexpr Phrase noDate{u"تاریخ معتبر نیست", u"The date is not valid", u"التاريخ غير صحيح"};
    GridTable& grid = call.grid();
    // Set before the checks, so the script has its result even when a date is rejected.
    call.result = call.value(call.p3);
    const Column date = Column::byField(grid, call.p1), amount = Column::byField(grid, call.p2);
    const auto dayOf = [](const QString& text) {
        return IsValidDateText(text.trimmed()) ? ShamsiTextToDate(text.trimmed()) : QDate();
    };
    std::vector<std::pair<QDate, Amount>> cheques;
    for (const int row : grid.dataRows()) {
        // Rows without an amount have no weight and are skipped before their date is checked, so a
        // blank row doesn't stop the command.
        if (amount.amount(row).isZero()) continue;
        if (!dayOf(date.text(row)).isValid()) return reject(call, Refuse::info, {noDate, call.p1.trimmed(), row});
        cheques.emplace_back(dayOf(date.text(row)), amount.amount(row));
    }
    if (cheques.empty()) return;
    const auto earliest = std::ranges::min_element(cheques, {}, &std::pair<QDate, Amount>::first);
    const QDate reference = from == DaysFrom::Earliest ? earliest->first : dayOf(call.value("Main.BedF11"));
    if (!reference.isValid()) return reject(call, Refuse::info, {noDate, "BedF11"});
    // ReferenceToMean also averages from the earliest date. It needs the reference only at the
    // end, to count the days from there to the average.
    const QDate base = from == DaysFrom::Reference ? reference : earliest->first;
    // With several cheques the earliest amount starts the sum once, as one day: 300 on the
    // earliest date and 100 ten days later give 300 + 1000 = 1300, divided by 400 is 3.25 days. A
    // lone cheque starts from zero and so keeps its own date.
    Amount total, weighted = from == DaysFrom::Earliest && cheques.size() > 1 ? earliest->second : Amount();
    for (const auto& [due, sum] : cheques) {
        // The distance has no sign, so in the Reference mode a date five days before the reference
        // weighs as much as one five days after it. In the other modes no date lies before the
        // base.
        weighted += sum * Amount(double(std::abs(base.daysTo(due))));
        total += sum;
    }
    // Amounts of opposite sign can cancel out, and the division below needs a total that isn't
    // zero.
    if (total.isZero()) return;
    const double days = (weighted / total).toDouble();
    // The fraction is cut off, not rounded: 3.25 and 3.9 both give the third day after the base.
    const QDate mean = base.addDays(qint64(days));
    for (int row = lastRowToFill(call); row >= 1; --row) {
        // ReferenceToMean shows whole days between two dates, negative if the average lies before
        // the reference. The other modes show the weighted average itself.
        grid.SetByName(
            u"Rooz", row,
            FormatRoundFactor(WholeNumber, from == DaysFrom::ReferenceToMean ? double(reference.daysTo(mean)) : days));
        grid.SetByName(u"Tarikh", row, DateToCalendarText(mean));
    }
    if (from == DaysFrom::Earliest) call.entry.loadTopPanel();
}

constexpr auto dueParameters = "date field; amount field; value that is the result";
constexpr auto ticksFound = "Asks for a text or an amount and ticks the rows that hold it";

}  // namespace

// Some names stand twice with different kinds of form, which is how the same script command
// numbers its ticks in one form and writes 0000 in another, or measures RasCheckMarja in two ways.
extern const Commands entryTickCommands = {
    {"ExeTick", In::PlainEntries, "tick field", "Asks for a tick and shows the sums of its rows",
     with(totalByMark, {u"عبارت مورد نظر جهت محاسبه", u"Total the rows with", u"اجمع السطور التي تحمل"})},
    {"MablaghTick", In::PlainEntries, "field",
     "Asks for the amount of a cheque and shows the sums of the rows that hold it",
     with(totalByMark, {u"مبلغ چک را وارد نمایید", u"Amount of the cheque", u"مبلغ الشيك"})},
    {"ExeTick2", In::Entry, "rate field",
     "Asks for the row's rate and computes its debit and credit from those in its currency", askRate},
    {"ExeTick3", In::Entry, "rate field",
     "Computes debit and credit from those in its currency in every row that has a rate", convertRowsWithRate},
    {"SelectTick", In::PlainEntries, "tick field", ticksFound, with(tickFoundRows, {})},
    {"SelectTick", In::TabbedEntry, "tick field", ticksFound, with(tickFoundRows, {.numbersTicks = false})},
    {"SelectTickRasId", In::Entry, "", "Ticks IdDos in all rows of the current row's receipt", with(tickReceipt, {})},
    {"SelectTickRasIdNot", In::Entry, "", "Takes the tick of IdDos out of all rows of the current row's receipt",
     with(tickReceipt, {.mark = "0"})},
    {"SelectTickRasIdTotal", In::Entry, "", "Ticks IdDos in every row", with(tickReceipt, {.everyRow = true})},
    {"TickSanad", In::Entry, "", "Vouchers whose rows are all ticked in IdDos become final, the others temporary",
     finalizeTickedVouchers},
    {"TickOne", In::Entry, "", "Puts every row into the group 1 of Tick3",
     [](EntryCall& call) {
         // Whatever group the rows had is overwritten, so a settlement by Tick3 then treats them
         // as one group.
         for (int row = lastRowToFill(call); row >= 1; --row) call.grid().SetByName(u"Tick3", row, "1");
     }},
    {"RasCheck", In::PlainEntries, dueParameters,
     "Tarikh and Rooz take the average due date, and its days from the earliest",
     with(averageDueDate, DaysFrom::Earliest), threePacked},
    {"RasCheckMarja", In::Entry, dueParameters,
     "Tarikh and Rooz take the average due date, and its days from Main.BedF11",
     with(averageDueDate, DaysFrom::ReferenceToMean)},
    {"RasCheckMarja", In::Picture | In::Entry2, dueParameters,
     "Tarikh and Rooz take the average due date, by each date's distance from Main.BedF11, and that average "
     "distance",
     with(averageDueDate, DaysFrom::Reference)},
};
