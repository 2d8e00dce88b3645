// What the monkey types: what a field is there for, taken from the books, or what nobody should type into it.
#pragma once

#include "Dice.h"

#include <QStringList>

class TZyColumn;

QString fittingText(Dice& dice, const TZyColumn* field);  // null: a control without a column
QString wildText(Dice& dice, const TZyColumn* field);
