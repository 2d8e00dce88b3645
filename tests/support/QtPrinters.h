// Lets a failing test show Qt's texts and dates instead of their bytes.
#pragma once

#include <QDate>
#include <QString>
#include <QStringList>

#include <ostream>

inline void PrintTo(const QString& text, std::ostream* out) {
    *out << '"' << text.toStdString() << '"';
}
inline void PrintTo(const QStringList& list, std::ostream* out) {
    PrintTo(list.join(QStringLiteral(" | ")), out);
}
inline void PrintTo(const QDate& date, std::ostream* out) {
    PrintTo(date.toString(Qt::ISODate), out);
}
