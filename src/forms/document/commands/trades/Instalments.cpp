// Schedules of monthly instalments, and steps from date to date.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/Ticks.h"
#include "catalog/ActiveYear.h"
#include "catalog/BookLanguage.h"
#include "catalog/formulas/Formula.h"
#include "forms/document/commands/LookUps.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/Services.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

constexpr Phrase noDate{u"«%1» تاریخ معتبری نیست", u"\"%1\" is not a valid date", u"«%1» ليس تاريخا صالحا"},
    paidMore{u"%1 پرداخت شده است، بیشتر از مبلغ کل", u"%1 has been paid, which is more than the total",
             u"دفع %1، وهو أكثر من المبلغ الكلي"},
    noCount{u"تعداد اقساط را بنویسید: یک عدد صحیح، از 1 به بالا",
            u"Type the number of instalments: a whole number, 1 or more", u"اكتب عدد الأقساط: عدد صحيح، 1 أو أكثر"},
    ticksBookNothing{
        u"تیک پولی ثبت نمی‌کند: آنچه %1 پرداخته است را در «دریافت نقد» وارد کنید.",
        u"Ticks book no money: enter what %1 has paid under \"Cash received\".",
        u"العلامات لا تقيد مالا: أدخل ما دفعه %1 في «قبض نقدي»."},
    instalmentOf{u"قسط وام %1 شماره %2", u"Instalment of loan %2 (%1)", u"قسط قرض %1 رقم %2"};

// Same day of the next month, or the last day of a shorter month. The last month of a year counts 29 days here, even in
// a leap year. Each due date follows from the one before, so later dates don't go back to the 31st.
QString nextMonth(const QString& date) {
    QStringList parts = SplitText(date, u"/");
    const auto isNumber = [](const QString& part) { return part.toInt() > 0; };
    if (parts.size() != 3 || !isNumber(parts[1]) || !isNumber(parts[2])) throw ScriptError(noDate.text().arg(date));
    const int month = parts[1].toInt() >= 12 ? 1 : parts[1].toInt() + 1, day = parts[2].toInt();
    if (month == 1) parts[0] = QString::number(parts[0].toInt() + 1);
    parts[1] = QString::number(month).rightJustified(2, u'0');
    if (month >= 7 && month <= 11 && day == 31) parts[2] = "30";
    if (month == 12 && day == 30) parts[2] = "29";
    return parts.join(u'/');
}

struct Loan {  // names of the values that describe a loan
    explicit Loan(const Items& names)
        : count(names[0]),
          firstDate(names[1]),
          instalment(names[2]),
          number(names[3]),
          borrower(names[4]),
          lastDate(names[5]),
          startDate(names[6]),
          total(names.value(7)) {}

    QString count, firstDate, instalment, number, borrower, lastDate, startDate, total;
};

// Whether an instalment is ticked as paid. A tick without an amount doesn't count: it mostly stands in the empty last
// row.
bool isPaid(const Column& tick, const Column& amount, int row) {
    return tick.exists() && (tick.text(row) == u"-" || isTrue(tick.text(row))) && !amount.amount(row).isZero();
}

// Paid instalments of a plan that is made anew. If there are any, their rows stay, only the rest is divided, and open
// instalments keep their due dates, so that a late one doesn't move into the future.
struct Paid {
    Paid(const GridTable& grid, const Column& tick, const Column& date, const Column& amount) {
        for (const int row : grid.dataRows()) {
            if (amount.amount(row).isZero()) continue;
            lastDate = std::max(lastDate, date.text(row));
            if (!isPaid(tick, amount, row)) {
                openDates << date.text(row);
                continue;
            }
            ++rows;
            sum += amount.amount(row);
        }
    }

    int rows = 0;
    Amount sum;
    QStringList openDates;
    QString lastDate;  // latest due date of paid and open instalments
};

QStringList dueDates(const Call& call, const Loan& loan, bool fromStart, const Paid& paid) {
    static constexpr Phrase tooMany{u"تعداد اقساط بیش از %1 است", u"There are more than %1 instalments",
                                    u"عدد الأقساط أكثر من %1"};
    constexpr int mostInstalments = 1200;  // an amount typed for the count by mistake must not block the window
    const qint64 count = CleanTextToInt64(call.value(loan.count));
    if (count > mostInstalments) throw ScriptError(tooMany.text().arg(mostInstalments));
    QStringList dates;
    for (qint64 left = paid.rows == 0 ? count : std::max(count - paid.rows, qint64(1)); left > 0; --left) {
        if (paid.rows > 0 && dates.size() < paid.openDates.size())
            dates << paid.openDates[dates.size()];
        else if (paid.rows > 0)
            dates << nextMonth(std::max(paid.lastDate, dates.value(dates.size() - 1)));
        else if (!dates.isEmpty())
            dates << nextMonth(dates.last());
        else
            dates << (fromStart ? nextMonth(call.value(loan.startDate)) : call.value(loan.firstDate));
    }
    if (!dates.isEmpty()) call.setValue(loan.firstDate, dates.first());
    if (dates.size() > 1) call.setValue(loan.lastDate, dates.last());
    return dates;
}

struct ScheduleRule {
    // True: the first instalment is due a month after the loan's start. False: only if the script says so, else on the
    // typed date.
    bool alwaysFromStart = false;
};

// Rounds an instalment down to whole thousands. An instalment below 1000 is rounded like an amount of an invoice, and
// so are all if invoices have decimals.
Amount roundInstalment(const Amount& amount) {
    const Amount thousands = (amount / Amount(1000)).truncated() * Amount(1000);
    return thousands.isZero() || numberFormat().roundFactor > 0 ? asInvoiced(amount) : thousands;
}

void fillSchedule(Call& call, const ScheduleRule& rule) {
    const Loan loan(itemsOf(call.p1, u"-"));
    const Items targets = itemsOf(call.p2, u"-"), third = itemsOf(call.p3.section(u'*', 0, 0), u"-");
    GridTable& grid = call.grid();
    const Column code = Column::byName(grid, targets[0]), date = Column::byName(grid, targets[1]),
                 amount = Column::byName(grid, targets[2]), note = Column::byName(grid, targets[3]);
    call.result = call.value(third[0]);
    const Column tick = Column::byName(grid, targets.value(6));
    const Amount count = amountOf(call, loan.count);
    if (tick.exists() && (count < Amount(1) || count != count.truncated())) {
        ShowInfoBox(noCount);  // no plan can be made, and the existing rows stay
        return call.stop();
    }
    const Paid paid(grid, tick, date, amount);
    if (paid.rows > 0 && paid.sum > amountOf(call, loan.total)) {
        ShowInfoBox(paidMore.text().arg(FormatThousands(paid.sum.text())));
        return call.stop();
    }
    QStringList dates = dueDates(call, loan, rule.alwaysFromStart || third.value(2) == u"0", paid);
    if (paid.rows > 0 && paid.sum == amountOf(call, loan.total)) dates.clear();
    const bool inOneRow = call.p3.contains(u'*');
    if (inOneRow) dates = {dates.isEmpty() ? call.value(loan.lastDate) : dates.last()};
    const bool hasTotal = inOneRow || (!loan.total.isEmpty() && !call.value(loan.total).trimmed().isEmpty());
    const Amount left = hasTotal ? amountOf(call, loan.total) - paid.sum : Amount();
    const Amount instalment = paid.rows > 0 && !dates.isEmpty() ? roundInstalment(left / Amount(double(dates.size())))
                                                                : amountOf(call, loan.instalment);
    const Amount last = hasTotal ? left - instalment * Amount(double(dates.size() - 1)) : instalment;
    const QString description =
        phraseIn(booksLanguage(), instalmentOf).arg(call.value(loan.borrower), call.value(loan.number));
    // The instalments get the item codes behind this one.
    const qint64 base = CleanTextToInt64(lastGoodsCode("Material", third.value(1)));

    const QScopedValueRollback quiet(grid.FirstShow, false);
    if (paid.rows > 0) {
        keepRows(grid, [&](int row) { return isPaid(tick, amount, row); });
        grid.AppendRow();
    } else {
        grid.Clear();
        grid.setRowCount(2);
    }
    for (int index = 1; index <= dates.size(); ++index) {
        const int row = paid.rows + index;
        code.set(row, QString::number(base + index));
        date.set(row, dates[index - 1]);
        amount.set(row, (index == dates.size() ? last : instalment).text());
        note.set(row, description);
        if (!inOneRow) grid.AppendRow();
    }
    if (!inOneRow) grid.placeCursor(1, 1);
    grid.Modify = true;
    grid.CalCulateFooter();
    if (targets.size() > 4) call.setValue(targets[4], call.value(loan.firstDate));
    if (targets.size() > 5) call.setValue(targets[5], call.value(loan.lastDate));
}

void stepMonth(Call& call) {
    call.result = call.value(call.p3);
    call.setValue(call.p1, nextMonth(call.value(call.p2)));
}

struct DueRule {
    bool countsBack = false;  // a count of -2 takes 30 days off the term; false: counts as 0
};

void averageDueDate(Call& call, const DueRule& rule) {
    const Items names = itemsOf(call.p1, u"-");
    const int count = int(CleanTextToInt64(call.value(names[0])));
    call.setValue(names[2],
                  AddDaysToDateText(call.value(names[1]), 30 + 15 * (rule.countsBack ? count : std::max(count, 0))));
}

void convertDate(Call& call) {
    const Items source = itemsOf(call.p1, u"-");
    const QString date = call.value(source[0]), mode = source.value(1);
    call.setValue(call.p2, mode == u"1"   ? ShamsiTextToMiladiText(date)
                           : mode == u"2" ? MiladiTextToShamsiText(date)
                                          : QString());
    call.result = call.value(call.p3);
}

void cutToThousands(Call& call) {
    const QString name = itemsOf(call.p1, u"-")[0];
    const Amount amount = amountOf(call, name);
    if (call.p2.trimmed().isEmpty()) return call.setValue(name, (amount / Amount(1000)).truncated().text() + "000");
    if (const Amount instalment = roundInstalment(amount); !instalment.isZero()) call.setValue(name, instalment.text());
}

void warnOfOrder(Call& call) {
    if (call.value(call.p1).trimmed() >= call.value(call.p2).trimmed()) ShowInfoBox(call.p3);
}

// Tells in passing if more instalments are ticked than the party has paid. What was paid with an invoice (SType 1)
// doesn't count, since it was for goods. Wages from which an instalment was kept back do count. Payments for an earlier
// year's plan may stand in that year's books, so such a plan isn't checked.
void tellUnpaidTicks(DocumentCall& call) {
    if (!isInFiscalYear(call.header(u"FactorDate"))) return;
    const TZyQuery paid = companyRecords(
        sql("Select Sum(Bestankar) From Documents Where SubjectCode=%s And SanadDate>=%s And IsNull(SType,0)<>1 And %c",
            call.header(u"SubjectCode"), call.header(u"FactorDate"), inActiveYear()));
    if (sumOfTicked(call.grid(), call.p1).total > amountOrZero(paid.text(0)))
        ShowAlert(ticksBookNothing.text().arg(call.header(u"SubjectName")));
}

constexpr const char* dueForm = "value of the count-of the date-that takes the due date";

}  // namespace

extern const Commands documentInstalmentCommands = {
    {"FillAghsat", In::Document,
     "values: count-first date-instalment-loan number-borrower-last date-start date[-total]; "
     "columns: code-date-amount-note[-value for the first date-for the last[-tick of the paid ones, which stay]]; "
     "result[-parent code[-0]][*]",
     "The rows become monthly instalments, the last with the rest of the total; with \"*\" one row for all",
     with(fillSchedule, {})},
    {"FillAghsat", In::Document2,
     "values: count-first date-instalment-loan number-borrower-last date-start date[-total]; "
     "columns: code-date-amount-note[-value for the first date-for the last[-tick of the paid ones, which stay]]; result",
     "The rows become monthly instalments, from a month after the start",
     with(fillSchedule, {.alwaysFromStart = true})},
    {"Date+30", In::Document, "value to set; value of the date; value that is the result",
     "The date a month later, on the same day where the month has it", stepMonth},
    {"IIF", In::Document, dueForm, "The date plus 30 days, and 15 for each of the count", with(averageDueDate, {})},
    {"IIF", In::Document2, dueForm,
     "The date plus 30 days, and 15 for each of the count; a count below 0 shortens the term",
     with(averageDueDate, {.countsBack = true})},
    {"ChangeTarikh", In::Document, "value of the date-1 or 2; value to set; value that is the result",
     "1: a Solar Hijri date as a Gregorian one; 2: the other way", convertDate},
    {"rond", In::FullDocuments, "value; [1]",
     "Cuts the amount to whole thousands; with \"1\" a smaller one keeps the decimals of invoices, as all do where those "
     "have any",
     cutToThousands},
    {"ControlDate", In::Document, "value of a date; value of a later one; message",
     "Shows the message unless the first date is the earlier one", warnOfOrder},
    {"TellUnpaidTicks", In::Documents, "column of boxes,column of amounts",
     "Tells in passing when more is ticked than the party has paid since the document's day", tellUnpaidTicks},
};
