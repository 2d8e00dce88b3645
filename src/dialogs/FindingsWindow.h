// Numbered findings of a check as text that can be read, copied and kept.
#pragma once

#include <QString>
#include <QStringList>

void showFindings(const QString& title, const QStringList& lines);

// Into the one file for findings, in place of the earlier ones. Answers what to tell the user: where, or why not.
QString saveFindings(const QStringList& lines);
