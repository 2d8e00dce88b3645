/*
 * Looks up the names that rules and definitions mention among the columns, header fields and
 * placeholders of a form. A rule is cut at its plus signs, each part is freed of its function, and
 * what remains is checked.
 */
#include "catalog/tokens/FormNames.h"

#include <algorithm>
#include <span>

namespace {

constexpr QStringView placesOfShownColumns[] = {u"Main", u"Bottom"}, placesOfColumns[] = {u"Top", u"Default"},
                      furtherPlaces[] = {u"Variable", u"Mem", u"Text", u"Info", u"Option"};

bool isOneOf(QStringView place, std::span<const QStringView> places) {
    return std::ranges::find(places, place) != places.end();
}

// "Sum(Price,3)", "Moein(X)" and "Kol(X)" read X.
QString withoutFunction(const QString& text) {
    // "Sum(Price,3)" loses "Sum(" and the bracket, then all from the comma on, which leaves
    // "Price".
    for (const QStringView function : {u"Sum(", u"Moein(", u"Kol("})
        if (text.startsWith(function, Qt::CaseInsensitive) && text.endsWith(u')'))
            return text.mid(function.size()).chopped(1).section(u',', 0, 0).trimmed();
    return text;
}

}  // namespace

bool FormNames::knows(QStringView name) const {
    name = name.trimmed();
    if (name.startsWith(u'[') && name.endsWith(u']')) return m_isPlaceholder(name.sliced(1).chopped(1));
    // The part before the first point picks the set to search. It is compared with case, the field
    // after it without.
    const qsizetype point = name.indexOf(u'.');
    if (point < 0) return hasColumn(name);
    const QStringView place = name.first(point), field = name.sliced(point + 1);
    if (place == u"Master") return hasHeaderField(field);
    if (isOneOf(place, placesOfShownColumns)) return hasShownColumn(field);
    // For the further places the field is not looked at, so "Variable.X" passes with any X; an
    // unlisted place fails.
    return isOneOf(place, placesOfColumns) ? hasColumn(field) : isOneOf(place, furtherPlaces);
}

QStringList unknownNamesInRule(const QString& text, const FormNames& names) {
    QStringList unknown;
    for (const QString& part : text.split(u'+')) {
        const QString name = withoutFunction(part.trimmed());
        const bool isSum = part.trimmed().startsWith(u"Sum(", Qt::CaseInsensitive);
        // Empty parts and those that begin with a digit or sign are no names. A bracket is let
        // through, as it opens a placeholder.
        if (!name.startsWith(u'[') && (name.isEmpty() || !name[0].isLetter())) continue;
        // A sum knows a column by its display name alone, so a field name that passes elsewhere is
        // reported here.
        if (isSum ? !names.hasShownColumn(name) : !names.knows(name)) unknown << name;
    }
    return unknown;
}
