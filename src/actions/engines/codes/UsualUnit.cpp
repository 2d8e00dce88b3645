/*
 * Takes the first unit offered for a new item and keeps it only if it is one of the known words
 * for a piece.
 */
#include "actions/engines/codes/UsualUnit.h"

#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

QString usualUnitOf(const QStringList& choices) {
    // The unit's names after a first start in each language.
    static constexpr QStringView pieces[] = {u"عدد", u"Piece", u"قطعة"};
    const QString first = choices.value(0);
    return std::ranges::find(pieces, first) == std::end(pieces) ? QString() : first;
}

QString usualUnitOfGoods() {
    TZyQuery units = companyRecords(
        "Select Top 1 DefaultRow From MaterialDetail Where FieldName='M1' And FormatType=0 Order By Sorting");
    // "\r\n" turns into two breaks; the empty choice between them is removed below, as are empty
    // lines.
    QStringList choices = SplitText(units.text(0).replace(u'\r', u'\n'), u"\n");
    choices.removeAll(QString());
    return usualUnitOf(choices);
}
