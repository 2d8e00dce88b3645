// Times of day and minutes, for attendance sheets.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "forms/entry/engines/Guards.h"
#include "toolkit/values/Texts.h"

#include <QTime>

namespace {

// Calculates with times of day as minutes since midnight. minutesOf turns text into minutes,
// timeText turns minutes back into text, and the two commands do their sums in between. One shifts
// a time by some minutes; the other splits a working day into time worked, shortfall and overtime.
constexpr int minutesOfDay = 24 * 60;

// Hours and minutes count and seconds are dropped, so "08:30:15" gives 510. Text that is no time
// of day, empty text included, ends in a ScriptError.
int minutesOf(const QString& text) {
    const QTime time = QTime::fromString(text.trimmed().section(u':', 0, 1), QStringLiteral("H:m"));
    if (!time.isValid()) throw ScriptError(phrases::noTime.text().arg(text));
    return time.hour() * 60 + time.minute();
}

// Goes around at midnight: 1470 gives "00:30" and -30 gives "23:30".
QString timeText(int minutes) {
    return QTime(0, 0).addSecs(minutes * 60).toString(QStringLiteral("HH:mm"));
}

void shiftTime(Call& call) {
    static constexpr Phrase tooLong{u"%1 دقیقه در یک روز نمی‌گنجد",
                                    u"A day has fewer than %1 minutes", u"%1 دقيقة لا تدخل في يوم واحد"};
    const Items items = itemsOf(commaItems(call.p1).all().join(u','), u",");
    call.result = call.value(items[2]);
    const qint64 minutes = CleanTextToInt64(call.result);
    // Comes before the time is read, so a row without minutes may also lack the time; its target
    // is emptied.
    if (minutes == 0) return call.setValue(items[0], {});
    if (std::abs(minutes) >= minutesOfDay) throw ScriptError(tooLong.text().arg(minutes));
    // A sign other than "+" subtracts. 23:30 and 45 minutes with "+" make 00:15.
    call.setValue(items[0], timeText(minutesOf(call.value(items[1])) + int(items[3] == u"+" ? minutes : -minutes)));
}

void splitWorkingTime(EntryCall& call) {
    // Positions in the parameter list. The three results take two places each, the time and then
    // its minutes, which is why the numbers jump.
    enum Item { In, Out, Worked, Shortfall = 4, Overtime = 6, Standard = 8 };
    static constexpr Phrase leavesEarlier{u"لطفاً ساعت خروج را صحیح وارد نمائید",
                                          u"The time of leaving lies before that of coming",
                                          u"وقت الخروج قبل وقت الدخول"};
    const Items items = commaItems(call.p1);
    const auto write = [&](int item, int minutes) {
        call.setField(items[item].trimmed(), timeText(minutes));
        call.setField(items[item + 1].trimmed(), QString::number(minutes));
    };
    if (const TZyColumn* column = call.grid().ColumnByCol(call.grid().currentCol())) call.result = column->Value();
    if (TZyColumn* held = call.entry.eventColumn()) held->IsMove = true;
    const int worked = minutesOf(call.field(items[Out].trimmed())) - minutesOf(call.field(items[In].trimmed()));
    const int beyond = worked - minutesOf(items[Standard]);
    // Written before the order of the times is checked, so a wrong pair shows 0 worked. Shortfall
    // and overtime then keep their old values. Leaving after midnight counts as a wrong pair.
    write(Worked, std::max(worked, 0));
    if (worked < 0) return reject(call, {.holdsCaret = true, .icon = BoxIcon::Information}, {leavesEarlier});
    // At most one of the two is above zero. From 08:00 to 17:30 with a standard of 08:00, 570
    // minutes were worked, so the overtime is 90 and the shortfall 0.
    write(Shortfall, std::max(-beyond, 0));
    write(Overtime, std::max(beyond, 0));
}

}  // namespace

extern const Commands entryTimeCommands = {
    {"MathTime", In::Entries, "target,time,minutes,+ or -",
     "A time so many minutes later or earlier; without minutes none", shiftTime},
    {"HourSpan", In::Entries, "in,out,worked,its minutes,shortfall,its minutes,overtime,its minutes,the standard time",
     "The current row's working time, and how far it is from the standard", splitWorkingTime},
};
