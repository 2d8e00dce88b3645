/*
 * Reduces names to Latin digits without spaces and zero-width non-joiners, so that plain
 * inequality tells different names apart.
 */
#include "toolkit/table/OtherNames.h"

#include "toolkit/values/SameWords.h"

QString bareName(const QString& text) {
    return latinDigits(comparableText(text)).remove(u'\u200c').remove(u' ');
}

bool areOtherNames(const QString& one, const QString& other) {
    const QString name = bareName(one), otherName = bareName(other);
    return !name.isEmpty() && !otherName.isEmpty() && name != otherName;
}
