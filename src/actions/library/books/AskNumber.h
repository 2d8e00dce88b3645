// The number of a voucher or document, typed into a box.
#pragma once

#include "actions/engines/messages/Refusals.h"
#include "session/Prompts.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

// Nothing when the box is cancelled; what is no number is refused too.
inline std::optional<int> askWholeNumber(const Call& call, const QString& title, const QString& label) {
    constexpr Phrase noNumber{u"«%1» شماره معتبری نیست", u"\"%1\" is not a valid number", u"«%1» ليس رقما صالحا"};
    const QString typed = latinDigits(askValue(title, label).trimmed());
    bool isNumber = false;
    if (const int number = typed.toInt(&isNumber); isNumber && number >= 0) return number;
    if (!typed.isEmpty()) refuse(call, {noNumber.text().arg(typed)});
    return std::nullopt;
}
