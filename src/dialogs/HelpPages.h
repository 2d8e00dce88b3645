// The pages of doc/ that the program carries in its three languages: help for the windows that no definition describes,
// and what its own help leads to.
#pragma once

#include "session/Texts.h"

class QTextBrowser;

struct HelpTopic {
    Phrase title;
    QString page;
};
const QList<HelpTopic>& helpTopics();

QString helpPageOf(const QString& definition);                  // "": the definition's window has no page
bool showHelpPage(QTextBrowser& browser, const QString& page);  // false: no such page
