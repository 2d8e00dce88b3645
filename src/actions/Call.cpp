/*
 * Gives a running command access to its window: the rows it works on, the window's other commands
 * and the script around it. grid() throws a ScriptError without a table, and rows() falls back to
 * it without a memory table.
 */
#include "actions/Call.h"

#include "actions/Script.h"
#include "actions/ScriptError.h"
#include "session/Texts.h"

GridTable& Call::grid() const {
    static constexpr Phrase noGrid{u"این فرمان به پنجره‌ای با جدول نیاز دارد",
                                   u"This command needs a window with a grid", u"هذا الأمر يحتاج إلى نافذة فيها جدول"};
    if (!form.Grid) throw ScriptError(noGrid);
    return *form.Grid;
}

GridTable& Call::rows() const {
    GridTable* memory = window.memoryRows();
    return memory ? *memory : grid();
}

QString Call::run(const QString& name, const QString& first, const QString& second, const QString& third) const {
    QString answer;
    window.ActionForm(name, first, second, third, answer);
    return answer;
}

void Call::stop() const {
    // Outside a script runningScript is null, and the window's own policy names the flag.
    stopScript(window.runningScript ? *window.runningScript : window.scriptPolicy());
}
