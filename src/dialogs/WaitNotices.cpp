/*
 * Gives the gauge box and the notice a window each, which every call fetches through atLevel(), so
 * that its place is set before it opens.
 */
#include "dialogs/WaitNotices.h"

#include "dialogs/SharedWindow.h"

namespace {

QPointer<WaitWindow> box, notice;

// Each has a place of its own above the plain box, since they are open together.
WaitWindow& atLevel(int level, QPointer<WaitWindow>& window) {
    sharedWindow(window).setLevel(level);
    return *window;
}

// Closing goes by the pointer and not through FrmWaitN() or FrmWaitWeb(), so a box that doesn't
// exist is left alone.
void closeIfMade(WaitWindow* window) {
    if (window) window->close();
}

}  // namespace

WaitWindow& FrmWaitN() {
    return atLevel(1, box);
}
void ShowWaitNProgress(int maximum) {
    FrmWaitN().open(maximum);
}
void SetWaitNProgressText(int value, const QString& text) {
    FrmWaitN().step(value, text);
}
void CloseWaitN() {
    closeIfMade(box);
}

WaitWindow& FrmWaitWeb() {
    return atLevel(2, notice);
}
void ShowWaitWeb(const QString& text, const QString& caption) {
    FrmWaitWeb().openNotice(text, caption);
}
void CloseWaitWeb() {
    closeIfMade(notice);
}

void closeWaitBoxes() {
    CloseWaitBox();
    CloseWaitN();
    CloseWaitWeb();
}
