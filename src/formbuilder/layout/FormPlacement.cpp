#include "formbuilder/layout/FormPlacement.h"

#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScreen>

namespace {

constexpr int smallest = 200;                     // smaller windows were squeezed by accident
constexpr int nearlyWide = 60, nearlyHigh = 130;  // a window that is smaller by no more than this counts as full

bool isUsable(QSize size) {
    return size.width() >= smallest && size.height() >= smallest;
}

bool isFull(QSize size, QSize mainWindow) {
    return size.width() + nearlyWide >= mainWindow.width() && size.height() + nearlyHigh >= mainWindow.height();
}

// A full window is stored without a size: the next screen may be larger.
QRect restored(QRect saved, QSize mainWindow) {
    return isFull(saved.size(), mainWindow) || !isUsable(saved.size()) ? QRect(QPoint(0, 0), mainWindow) : saved;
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
            sql("Insert Into FormInf(FrmName,FrmWidth,FrmHeight,FrmLeft,FrmTop) Select %s,0,0,0,0 "
                "Where Not Exists(Select 1 From FormInf Where FrmName=%s)",
                name, name));
        return;
    }
    if (what == Placement::Restore) {
        window.setGeometry(restored(QRect(query.integer(u"FrmLeft"), query.integer(u"FrmTop"),
                                          query.integer(u"FrmWidth"), query.integer(u"FrmHeight")),
                                    mainWindow));
    } else if (isUsable(window.size())) {
        const QRect place = isFull(window.size(), mainWindow) ? QRect() : QRect(window.pos(), window.size());
        query.RunSQL(sql("Update FormInf Set FrmWidth=%n,FrmHeight=%n,FrmLeft=%n,FrmTop=%n Where FrmName=%s",
                         place.width(), place.height(), place.x(), place.y(), name));
    }
}
