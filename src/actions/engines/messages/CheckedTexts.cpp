/*
 * Lets a parameter's text into a table's name only if it consists of letters, digits and
 * underscores. "1403" passes and "a b" throws; an empty text passes, too.
 */
#include "actions/engines/messages/CheckedTexts.h"

#include "actions/ScriptError.h"
#include "session/Texts.h"

QString checkedTableEnding(const QString& text) {
    static constexpr Phrase noName{u"«%1» بخشی از نام جدول نیست", u"\"%1\" can't be part of a table's name",
                                   u"«%1» ليس جزءا من اسم جدول"};
    const QString ending = text.trimmed();
    const auto fits = [](QChar letter) { return letter.isLetterOrNumber() || letter == u'_'; };
    if (!std::ranges::all_of(ending, fits)) throw ScriptError(noName.text().arg(ending));
    return ending;
}
