// Numbered findings of a check as text that can be read, copied and kept.
#pragma once

#include <QString>
#include <QStringList>

#include <functional>

void showFindings(const QString& title, const QStringList& lines);
void setFindingsViewer(std::function<void(const QString&, const QStringList&)> viewer);  // tests read the list instead
