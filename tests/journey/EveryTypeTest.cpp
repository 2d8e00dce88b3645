// Each Type of a definition has its window in the whole program, also those that no starter definition uses.
#include "catalog/DmLocal.h"
#include "forms/FormWindow.h"
#include "session/Services.h"
#include "support/WholeProgram.h"
#include "toolkit/values/Texts.h"

#include <QDialog>
#include <QTimer>

#include <gtest/gtest.h>

namespace {

constexpr int lastType = 28, blankPageType = 2;
// These need more than a list: MenuTest opens the menu and the named windows, the cases open trees, reconciliation and
// tabs.
const QSet<int> openedElsewhere{1, 5, 3, 14, 13, 22, 23};

// A list of the accounts, which most kinds of window can show.
QString defineAccounts(int type) {
    const QString name = QStringLiteral("OfType%1").arg(type);
    DmLocal().connection().run(
        sql("Insert Into Objects(Name,Caption,Model,[Type],DataSet) Values(%s,%s,1,%n,'Subject') "
            "Insert Into ObjectRows(ObjectID,ClassName,RowName,FieldName,RowCaption,RowType,RowWidth,RowTops,OrderRow) "
            "Select ObjectID,'Row','SubjectCode','SubjectCode','Code','EtText',100,0,1 From Objects Where Name=%s",
            name, name, type, name));
    return name;
}

QList<QWidget*> windowsOnShow() {
    QList<QWidget*> windows = QApplication::allWidgets();
    windows.removeIf([](QWidget* widget) {
        return !widget->isVisible() || !(dynamic_cast<FormWindow*>(widget) || qobject_cast<QDialog*>(widget));
    });
    return windows;
}

TEST(EveryType, OpensAWindow) {
    WholeProgram program;
    program.openCompany();
    for (int type = 0; type <= lastType; ++type) {
        if (openedElsewhere.contains(type)) continue;
        SCOPED_TRACE(type);
        const QList<QWidget*> before = windowsOnShow();
        QStringList shown;
        const auto closeNewWindows = [&] {
            for (QWidget* window : windowsOnShow()) {
                if (before.contains(window)) continue;
                shown << window->windowTitle();
                window->close();
            }
        };
        QTimer user;
        user.callOnTimeout(closeNewWindows);
        user.start(10);
        const QString name = defineAccounts(type);
        ShowObject(name);
        closeNewWindows();  // those that don't block
        EXPECT_EQ(shown.size(), 1) << shown.join(u'|').toStdString();
        if (type == blankPageType) continue;  // it has no title
        EXPECT_TRUE(shown.value(0).contains(name)) << shown.value(0).toStdString();
    }
}

}  // namespace
