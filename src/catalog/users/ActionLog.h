// What users do with definitions, as rows of Log, while the installation has its log switched on.
#pragma once

#include "catalog/FormInfo.h"

void WriteActionLog(TFormInfo& form, const QString& action);
