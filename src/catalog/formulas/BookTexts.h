// Forms describe voucher lines in Persian: "فاکتور فروش [Master.FactorNum] - [Master.SubjectName]". Books in another
// language get the words between the fields in that one, whoever's form it is. Words that aren't known here stay.
#pragma once

#include <QString>

QString descriptionIn(int language, const QString& description);  // 1 Persian, 2 English, 3 Arabic
