// In the language of the books: a name of the starter data, and what a form writes into its voucher lines.
#pragma once

#include "catalog/formulas/BookTexts.h"
#include "session/Session.h"
#include "session/Texts.h"

QString named(const char16_t* starterName);
template <class... Values>
QString described(const char16_t* description, const Values&... values) {
    QString text = descriptionIn(session().CurrentLanguageId, QString::fromUtf16(description));
    return text.remove(QLatin1Char('[')).remove(QLatin1Char(']')).arg(values...);
}
