// The row in which one more piece of an item is counted, when it is scanned or touched again.
#pragma once

#include "forms/document/DocumentCall.h"

class Column;

// 0: no such row, so the item gets a new one.
int rowOfItem(const DocumentCall& call, const Column& item, const QString& code);
