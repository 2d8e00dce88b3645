// The row in which one more piece of an item is counted, when it is scanned or touched again.
#pragma once

#include "forms/document/DocumentCall.h"

class Column;

int rowOfItem(const DocumentCall& call, const Column& item, const QString& code);  // 0: the item gets a new row
