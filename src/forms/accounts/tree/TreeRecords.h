// The commands of the tree editor and of the settings window.
#pragma once

#include "forms/accounts/tree/TreeCall.h"

void storeOptions(const TFormInfo& form, const QMap<QString, QString>& values);  // by DicCode; they hold at once
