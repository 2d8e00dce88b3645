// The forms of an installation may be older than the program: the settings follow those that are there.
#pragma once

#include "toolkit/query/ZyQuery.h"

QString settingsOf(const QString& group);      // a condition on Dictionary
bool lacksWindow(const TZyQuery& option);      // the forms here have nothing for it
void tellOfMissing(const QStringList& kinds);  // how to get their windows
