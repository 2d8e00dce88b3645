#include "Years.h"

#include "Screen.h"
#include "admin/backup/Backup.h"

#include <gtest/gtest.h>
#include <QApplication>
#include <QMenu>

namespace {

// In the menu of companies and years.
void picks(Bookkeeper& she, const QString& books) {
    for (int steps = 0;; ++steps) {
        bool isThere = false;
        she.looks([&] {
            const auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            if (!menu || steps > menu->actions().size()) throw std::runtime_error("these books aren't offered");
            isThere = menu->activeAction() && menu->activeAction()->text().endsWith(books);
        });
        she.presses(isThere ? "Enter" : "Down");
        if (isThere) return;
    }
}

}  // namespace

void startsIn(Bookkeeper& she, const QString& books) {
    she.isInMainWindow().presses("F4");
    picks(she, books);
    she.isInMainWindow();
}

void leavesFor(Bookkeeper& she, const QString& books) {
    she.chooses("تعویض شرکت یا سال").isIn("پشتیبان").presses("Esc");
    picks(she, books);
}

void changesTo(Bookkeeper& she, const QString& books) {
    leavesFor(she, books);
    she.isInMainWindow();
}

Bookkeeper& carriesOver(Bookkeeper& she) {
    return she.chooses("سال مالی جدید").isIn("سال مالي جديد").presses("Ctrl+Enter");
}

Bookkeeper& carriesOverAgain(Bookkeeper& she) {
    return carriesOver(she).reads("قبلاً").presses("Y");
}

QString backsUp(Bookkeeper& she, const QString& folder) {
    QString result;
    she.looks([&] { BackupCompanyDatabase(folder, result); });
    EXPECT_EQ(result, "");
    return backupState().backupDir + '/' + backupState().backupFName + ".Vok";
}

Bookkeeper& choosesBackup(Bookkeeper& she, const QString& backup) {
    return she.chooses("بازگرداندن پشتیبان").isIn("انتخاب فایل پشتیبان").presses("Ctrl+A").enters({backup});
}

void restores(Bookkeeper& she, const QString& backup) {
    choosesBackup(she, backup).reads("به جای").presses("Y").isInMainWindow();
}
