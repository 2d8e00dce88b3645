// Translates the texts of voucher lines, which forms give in Persian: "فاکتور فروش [Master.FactorNum] -
// [Master.SubjectName]". Books in another language get the words between the fields in their own. Unknown words stay.
#pragma once

#include <QString>

QString descriptionIn(int language, const QString& description);  // 1 Persian, 2 English, 3 Arabic
