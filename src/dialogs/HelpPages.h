// The pages of doc/ that the program carries in its three languages: help for the windows that no definition describes.
#pragma once

#include <QString>

class QTextBrowser;

QString helpPageOf(const QString& definition);                  // that of its window; "" where there is none
bool showHelpPage(QTextBrowser& browser, const QString& page);  // false: no such page
