// What may be typed into the settings, and as an account of a user's own. Documents are booked on these accounts
// without a further look.
#pragma once

#include <QMap>
#include <QString>

QString objectionToAccount(const QString& option, const QString& code);  // in the user's words; "" without one
QString objectionToOption(const QString& option, const QString& value);
QString doubtOfOptions(const QMap<QString, QString>& values);  // by their names; a question, or ""
bool isPlainOption(const QString& option);                     // a code or number: stored in Latin digits
