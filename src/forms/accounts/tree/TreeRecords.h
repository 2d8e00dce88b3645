// The commands of the tree editor and of the settings window.
#pragma once

#include "forms/accounts/tree/TreeCall.h"

QString optionCaption(const TZyQuery& option);

// By DicCode; they hold at once. False, and the user has read why, when one of them can't be used: none is stored.
bool storeOptions(const TFormInfo& form, const QMap<QString, QString>& values);
