// Names a paper in the question before it is deleted, or loses its changes.
#pragma once

#include "session/Texts.h"

#include <QStringList>

// "No. 5 - 1405/01/31 - Reza" on a line of its own; what is empty is left out.
inline QString paperName(const QString& number, const QString& date, const QString& party) {
    constexpr Phrase numbered{u"شماره %1", u"No. %1", u"رقم %1"};
    QStringList parts{number.isEmpty() ? number : numbered.text().arg(number), date, party};
    parts.removeAll(QString());
    return parts.isEmpty() ? QString() : parts.join(QStringLiteral(" - ")) + u'\r';
}

// Takes the place of the question whether to delete, where nothing is stored: the user must not believe that a paper is
// gone.
constexpr Phrase whetherToClear{
    u"این برگه ذخیره نشده است و دفترها چیزی از آن ندارند که حذف شود. پنجره خالی شود؟",
    u"This document isn't saved, so the books have nothing of it to delete. Clear the window?",
    u"هذا المستند غير محفوظ، فليس في الدفاتر منه ما يحذف. هل تفرغ النافذة؟"};
