#include "dialogs/WaitNotices.h"

#include "dialogs/SharedWindow.h"

namespace {

QPointer<WaitWindow> firstBox, secondBox, notice;

// Each has a place of its own above the plain box, since they are open together.
WaitWindow& box(QPointer<WaitWindow>& window, int level) {
    sharedWindow(window).setLevel(level);
    return *window;
}

void closeIfMade(WaitWindow* window) {
    if (window) window->close();
}

}  // namespace

WaitWindow& FrmWaitD() {
    return box(firstBox, 1);
}
void ShowWaitDProgress(int maximum) {
    FrmWaitD().open(maximum);
}
void SetWaitDProgress(int value) {
    FrmWaitD().step(value, {});
}
void SetWaitDProgressText(int value, const QString& text) {
    FrmWaitD().step(value, text);
}
void CloseWaitD() {
    closeIfMade(firstBox);
}

WaitWindow& FrmWaitN() {
    return box(secondBox, 2);
}
void ShowWaitNProgress(int maximum) {
    FrmWaitN().open(maximum);
}
void SetWaitNProgressText(int value, const QString& text) {
    FrmWaitN().step(value, text);
}
void CloseWaitN() {
    closeIfMade(secondBox);
}

WaitWindow& FrmWaitWeb() {
    return box(notice, 3);
}
void ShowWaitWeb(const QString& text, const QString& caption) {
    FrmWaitWeb().openNotice(text, caption);
}
void CloseWaitWeb() {
    closeIfMade(notice);
}

void closeWaitBoxes() {
    CloseWaitBox();
    CloseWaitD();
    CloseWaitN();
    CloseWaitWeb();
}
