/*
 * Takes three packed parameter texts apart once, in the constructor, so that their user reads
 * plain fields. The text for the level is chosen first, and whatever is read from the first
 * parameter comes from that text alone.
 */
#include "forms/accounts/editor/EditRequest.h"

#include "actions/engines/loading/LoadWords.h"
#include "catalog/FormInfo.h"
#include "toolkit/values/Texts.h"

namespace {

// A level without a text of its own takes the first one.
QString textOfLevel(const QString& texts, int level) {
    if (!texts.contains(u'^')) return texts;
    // "^00A^01B" splits into "", "00A" and "01B". The piece before the first mark is dropped, and
    // level 1 gets "B".
    const QStringList segments = texts.split(u'^').mid(1);
    for (const QString& segment : segments)
        if (segment.left(2).toInt() == level) return segment.mid(2);
    return segments.first().mid(2);
}

QString fieldIfWanted(const QString& item) {
    const qsizetype bracket = item.indexOf(u'[');
    if (bracket < 0) return item;
    const QString value = ResolvePlaceholder(item.mid(bracket)).toLower();
    // An unwanted field stays in the list with its bracket. An empty list would mean all of the
    // group.
    return value == u"yes" || value == u"on" ? item.left(bracket) : item;
}

}  // namespace

EditRequest::EditRequest(const QString& first, const QString& second, const QString& third, int level) {
    const QString ofLevel = textOfLevel(first, level);
    const QStringList code = SplitText(ofLevel, u"-"), caption = SplitText(second, u"-"), kind = SplitText(third, u"-");
    buildsFullName = ofLevel.contains(u'$');
    if (!code.value(1).isEmpty())
        for (const QString& item : SplitText(code[1], u",")) fields << fieldIfWanted(item).remove(u'$');
    heading = noteInLanguage(caption[0]);
    if (caption.value(1) != u"0") group = caption.value(1);
    // A table named in the second parameter goes before that of the first.
    table = caption.size() == 3 ? caption[2] : code.value(2);
    relation = kind[0];
    makesGroup = sameName(relation, u"group");
    longCodes = sameName(kind.value(1), u"parent");
}
