// How well a name fits what was typed. A list keeps its order, and its cursor starts on the best.
#pragma once

#include "pickers/TypedText.h"

enum class NameMatch { Whole, Start, Word, Other };  // Word: a later word of the name

inline NameMatch nameMatch(const QString& name, const QString& typed) {
    if (startsWithTyped(name, typed))
        return startsWithTyped(typed, name.trimmed()) ? NameMatch::Whole : NameMatch::Start;
    // Texts are compared without their outer blanks, so a word's ends need a mark of their own.
    const auto fenced = [](QString words) { return u'|' + words.replace(u' ', u'|') + u'|'; };
    return containsTyped(fenced(name), fenced(typed)) ? NameMatch::Word : NameMatch::Other;
}
