// Numbered findings of a check as text that can be read, copied and kept.
#pragma once

#include <QString>
#include <QStringList>

void showFindings(const QString& title, const QStringList& lines);
void keepAndShowFindings(const QString& title, const QStringList& lines);  // also as the file Err.txt
