/*
 * Counts open elements, beginning with the one already entered, and gathers text until the count
 * is 0 or the document ends.
 */
#include "comm/web/ElementText.h"

#include <QXmlStreamReader>

QString elementText(QXmlStreamReader& xml) {
    QString text;
    for (int depth = 1; depth > 0 && !xml.atEnd();) {
        xml.readNext();
        if (xml.isStartElement()) ++depth;
        if (xml.isEndElement()) --depth;
        if (xml.isCharacters() || xml.isEntityReference()) text += xml.text();
    }
    return text;
}
