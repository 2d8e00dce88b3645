// Lists of another program have codes of their own, which may be somebody else's here.
#pragma once

#include <QString>

QString bareName(const QString& text);                         // the same for names that differ in spelling alone
bool areOtherNames(const QString& one, const QString& other);  // false: one is empty, or they differ in spelling alone
