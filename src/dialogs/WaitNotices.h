// Two more wait boxes beside the plain one of session/Services.h: one with a gauge, for long jobs whose steps use the
// plain box, and a notice without a gauge. The gauge closes itself at its maximum; a step is cheap enough for each row.
#pragma once

#include "dialogs/WaitWindow.h"
#include "session/Markers.h"

WaitWindow& FrmWaitN();
void ShowWaitNProgress(int maximum);
void SetWaitNProgressText(int value, const QString& text);
void CloseWaitN();

WaitWindow& FrmWaitWeb();
void ShowWaitWeb(const QString& text = {}, const QString& caption = {});
void CloseWaitWeb();

struct FarBooksNotice {  // stays while it lives, where the books are far away
    const bool isShown = isSet(Marker::LocalServer);
    FarBooksNotice() { isShown ? ShowWaitWeb() : void(); }
    ~FarBooksNotice() { isShown ? CloseWaitWeb() : void(); }
};

void closeWaitBoxes();  // all three, after an error
