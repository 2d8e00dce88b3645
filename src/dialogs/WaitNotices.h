// The wait boxes beside the plain one of session/Services.h: two with a gauge, so that a long job can run inside
// another, and a notice without. All close themselves at their maximum; steps are cheap enough for every row.
#pragma once

#include "dialogs/WaitWindow.h"

WaitWindow& FrmWaitD();
void ShowWaitDProgress(int maximum);
void SetWaitDProgress(int value);
void SetWaitDProgressText(int value, const QString& text);
void CloseWaitD();

WaitWindow& FrmWaitN();
void ShowWaitNProgress(int maximum);
void SetWaitNProgressText(int value, const QString& text);
void CloseWaitN();

WaitWindow& FrmWaitWeb();
void ShowWaitWeb(const QString& text = {}, const QString& caption = {});
void CloseWaitWeb();

void closeWaitBoxes();  // all four, after an error
