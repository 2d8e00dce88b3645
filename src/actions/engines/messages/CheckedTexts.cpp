#include "actions/engines/messages/CheckedTexts.h"

#include "actions/ScriptError.h"
#include "session/Texts.h"

Amount checkedAmount(const QString& text) {
    return amountOrError(text);
}

Amount checkedAmount(const Column& column, int row) {
    static constexpr Phrase noAmount{u"رديف %1: «%2» مبلغ نیست", u"Row %1: \"%2\" is not an amount",
                                     u"السطر %1: «%2» ليس مبلغا"};
    const QString text = column.text(row);
    if (text.isEmpty()) return {};
    if (const std::optional<Amount> amount = Amount::parseGrouped(text)) return *amount;
    throw ScriptError(noAmount.text().arg(row).arg(text));
}

QString checkedTableEnding(const QString& text) {
    static constexpr Phrase noName{u"«%1» بخشی از نام جدول نیست", u"\"%1\" can't be part of a table's name",
                                   u"«%1» ليس جزءا من اسم جدول"};
    const QString ending = text.trimmed();
    const auto fits = [](QChar letter) { return letter.isLetterOrNumber() || letter == u'_'; };
    if (!std::ranges::all_of(ending, fits)) throw ScriptError(noName.text().arg(ending));
    return ending;
}
