// What users do with definitions, as rows of Log, while the installation has its log switched on.
#pragma once

#include "catalog/FormInfo.h"

#include <QObject>

void WriteActionLog(TFormInfo& form, const QString& action);
void WriteSenderActionLog(const QObject* sender, TFormInfo& form);  // the caption of a menu entry or button
