// Functions on the active fiscal year: its first and last day, and stepping to its neighbour in the same books.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "catalog/DmHesab.h"
#include "pickers/GetDate.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase rangeChanged{u"بازه تاریخی بروز شد", u"The range of dates was changed", u"تم تحديث نطاق التواريخ"},
    rangeMade{u"بازه تاریخی ایجاد گردید", u"The range of dates was stored", u"تم إنشاء نطاق التواريخ"},
    yearChanged{u"تغییر سال مالی به %1", u"The fiscal year is now %1", u"تم تغيير السنة المالية إلى %1"},
    noDirection{u"پارامتر باید n (سال بعد) یا p (سال قبل) باشد.",
                u"The parameter is n for the next year or p for the one before.",
                u"المعامل هو n للسنة التالية أو p للسابقة."};

void limitDates(Call&) {
    const QString year = session().ActiveYear;
    TFrmGetDate& period = FrmGetDate();
    TZyQuery query(&DmHesab().connection());
    const bool stored = query.ExecSQL(sql("Select * From [Year] Where YearNum=%n", year)) > 0;
    if (stored) {
        period.EdtT1 = query.text(u"AzTarikh");
        period.EdtT2 = query.text(u"TaTarikh");
    }
    if (period.ShowForm() != AnswerYes) return;
    query.RunSQL(sql(stored ? "Update [Year] Set AzTarikh=%s, TaTarikh=%s Where YearNum=%n"
                            : "Insert Into [Year](AzTarikh, TaTarikh, YearNum) Values(%s,%s,%n)",
                     period.TT1, period.TT2, year));
    ShowInfoBox(stored ? rangeChanged : rangeMade);
}

// The connection stays: a year in a database of its own is opened from the list of companies.
void stepYear(Call& call) {
    const QString direction = call.p1.trimmed().toLower();
    if (direction != u"n" && direction != u"p") throw ScriptError(noDirection);
    const QString year = QString::number(CleanTextToInt64(session().ActiveYear) + (direction == u"n" ? 1 : -1));
    const QString offered =
        sql("Select y.MenuNum From MenuProgram y Join MenuProgram c On c.ParentCode=y.ParentCode And "
            "c.AppForm=y.AppForm Where c.MenuNum=%n And y.YearName=%s",
            session().ActiveMenuNum, year);
    if (DmLocal().connection().select(offered).rowCount() == 0) return;
    session().ActiveYear = year;
    services().definitions->run("RefreshCaption", {}, {}, {});
    ShowInfoBox(yearChanged.text().arg(year));
}

const Command commands[] = {
    {"LimitDate", In::Library, "", "Asks for the first and last day of the active year and stores them", limitDates},
    {"SelectYear", In::Library, "n or p", "Makes the company's next or previous year the active one, in the same books",
     stepYear},
};

}  // namespace

CommandFamily yearFunctions() {
    return {"The fiscal year", commands};
}
