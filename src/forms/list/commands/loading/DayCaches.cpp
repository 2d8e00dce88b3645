// Reports that start from the rows of an earlier day. The option Beroozresan names that day; the first run loads up to
// it and writes the file when the list closes.
#include "actions/Command.h"
#include "catalog/Options.h"
#include "forms/list/ListRows.h"
#include "forms/list/engines/DayCache.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QDir>

namespace {

constexpr Phrase firstRun{u"برای سرعت گزارش ابتدا گزارش خاص تولید میشود ، از گزارش خارج شوید",
                          u"This run prepares the report, so that later ones are quick. Close it when it shows.",
                          u"هذا التشغيل يُعدّ التقرير ليكون أسرع لاحقا. أغلقه عندما يظهر."};
constexpr Phrase reportOfDay{u"%1 گزارش در تاریخ ", u"Report of %1", u"تقرير بتاريخ %1"};

void startFromCache(ListCall& call) {
    ListState& state = call.state;
    const QString date = optionText(u"Beroozresan");
    // A first run that is filtered afterwards must not store its few rows as the whole day.
    if (call.p3.isEmpty()) state.writesDayCache = false;
    if (date.isEmpty() || state.SqlCommandFilter.trimmed() != u"1=1") return;
    const bool isCached = QFile::exists(dayCacheFile(call.form.ObjectId, date));
    if (!isCached) ShowInfoBox(firstRun);
    state.appendsRows = isCached;
    state.writesDayCache = !isCached;
    state.SqlCommandFilter = isCached ? sql("SanadDate>%s", date) : sql("SanadDate<=%s", date);

    // Days count as plain numbers: the one before the first of a month has no file.
    const int step = call.p3 == u"N" ? 1 : call.p3 == u"P" ? -1 : 0;
    QString& day = state.SpeedCacheDay;
    if (call.p3.isEmpty()) day.clear();
    if (step != 0) day = QString::number(CleanTextToInt64(day.isEmpty() ? date : day) + step);
    state.LblLogo = reportOfDay.text().arg(day);

    const QString file = dayCacheFile(call.form.ObjectId, day.isEmpty() ? date : day);
    if (!QFile::exists(file)) return;
    readDayCache(file, call.grid(), call.memory());
    if (step != 0) moveMemoryToGrid(call);
}

void listCacheFiles(ListCall& call) {
    const QString list = GlobalVariables().ByName(u"ObjectId").trimmed();
    const QStringList files = QFileInfo(dayCacheFile(list.toInt(), {}))
                                  .dir()
                                  .entryList(QStringList(list + QStringLiteral("_*")), QDir::Files, QDir::Name);
    GridTable& grid = call.grid();
    call.memory().Assign(grid);
    call.list.rowsReplaced();
    emptyGrid(grid);
    grid.setRowCount(std::max(2, int(files.size()) + 1));
    for (int row = 1; row <= files.size(); ++row) grid.setShown(grid.RealToColumn(1), row, files[row - 1]);
}

}  // namespace

extern const Commands listDayCacheCommands = {
    {"FillGridSpeed",
     In::List,
     "(unused); (unused); nothing, P or N",
     "Without a filter, starts from the stored rows of an earlier day; P and N show the day before or after",
     startFromCache,
     {3, 3, true}},
    {"SaveGridText", In::List, "", "Stores the rows on show as those of the working date",
     [](ListCall& call) { writeDayCache(call.grid(), dayCacheFile(call.form.ObjectId, session().WorkingDate)); }},
    {"LoadGlobalPage", In::List2, "", "Lists the stored days of the report that the variable ObjectId names",
     listCacheFiles},
};
