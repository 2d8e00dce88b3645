// The text of an element and of all inside it, from its start to its end. The reader's own function calls itself for
// every level, so an answer of a few megabytes could end the program.
#pragma once

#include <QString>

class QXmlStreamReader;

QString elementText(QXmlStreamReader& xml);
