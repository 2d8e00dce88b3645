/*
 * Typed columns, numbers, dates and a null pointer give false.
 */
#include "toolkit/table/PastedColumns.h"

#include "toolkit/table/ZyColumn.h"

bool isKnownText(const TZyColumn* column) {
    return column && column->ReadOnly && !column->isNumber() && !column->isDate();
}
