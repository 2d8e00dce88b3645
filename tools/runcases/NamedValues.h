// The values that a case sets and expects by name: the value names of scripts, and "State.X" for program-wide ones.
#pragma once

#include "catalog/FormInfo.h"

QString readValue(TFormInfo& form, const QString& name);
OpenedFor& toldToWindow();  // what the next window of the case is told; then what the last one was told
void writeValue(TFormInfo& form, const QString& name, const QString& value);
