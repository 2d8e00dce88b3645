#include "formbuilder/layout/FormPlacement.h"

#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScreen>

namespace {

constexpr int smallest = 200;                     // smaller windows were squeezed by accident
constexpr int nearlyWide = 60, nearlyHigh = 130;  // so much less than the main window counts as full

bool isUsable(QSize size) {
    return size.width() >= smallest && size.height() >= smallest;
}

QRect restored(QRect saved, QSize mainWindow) {
    const bool nearlyFull =
        saved.width() + nearlyWide >= mainWindow.width() && saved.height() + nearlyHigh >= mainWindow.height();
    return nearlyFull || !isUsable(saved.size()) ? QRect(QPoint(0, 0), mainWindow) : saved;
}

}  // namespace

void SyncFormPlacement(QWidget& window, const TFormInfo& form, Placement what, QSize mainWindow) {
    const QString name = form.Name + session().LayoutCacheUserSuffix;
    TZyQuery query = mainQuery();
    if (query.ExecSQL(sql("Select FrmWidth,FrmHeight,FrmLeft,FrmTop From FormInf Where FrmName=%s", name)) == 0) {
        const QSize screen = window.screen()->availableSize();
        window.setGeometry(0, 0, screen.width(), screen.height() - 30);
        // Another program may open the same form for the first time.
        query.RunSQL(
            sql("Insert Into FormInf(FrmName,FrmWidth,FrmHeight,FrmLeft,FrmTop) Select %s,%n,%n,0,0 "
                "Where Not Exists(Select 1 From FormInf Where FrmName=%s)",
                name, window.width(), window.height(), name));
        return;
    }
    if (what == Placement::Restore) {
        window.setGeometry(restored(QRect(query.integer(u"FrmLeft"), query.integer(u"FrmTop"),
                                          query.integer(u"FrmWidth"), query.integer(u"FrmHeight")),
                                    mainWindow));
    } else if (isUsable(window.size())) {
        query.RunSQL(sql("Update FormInf Set FrmWidth=%n,FrmHeight=%n,FrmLeft=%n,FrmTop=%n Where FrmName=%s",
                         window.width(), window.height(), window.x(), window.y(), name));
    }
}
