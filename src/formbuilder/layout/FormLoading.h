// Fills a form's context from its definition.
#pragma once

#include "catalog/FormInfo.h"

void LoadFormInfo(TFormInfo& form);  // by its ObjectId; without such a definition the context stays as it was made
