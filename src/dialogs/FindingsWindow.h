// Numbered findings of a check as text that can be read, copied and kept.
#pragma once

#include <QString>
#include <QStringList>

void showFindings(const QString& title, const QStringList& lines);
