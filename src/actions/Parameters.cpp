/*
 * Cuts parameter texts into items and guards the access by index: a negative index or one past the
 * end throws a ScriptError that tells the index, where value() answers a default.
 */
#include "actions/Parameters.h"

#include "actions/ScriptError.h"
#include "catalog/formulas/Scripts.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

const QString& Items::operator[](qsizetype index) const {
    static constexpr Phrase missing{u"پارامتر فرمان کامل نیست", u"A script parameter is missing", u"معامل الأمر ناقص"};
    if (index < 0 || index >= size())
        throw ScriptError(missing.text() + QStringLiteral(": List index out of bounds (%1)").arg(index));
    return m_items[index];
}

Items commaItems(const QString& text) {
    return Items(SplitLinesAndCommas(text));
}

Items itemsOf(QStringView text, QStringView separator) {
    return Items(SplitText(text, separator));
}
