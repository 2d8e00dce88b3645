#pragma once

class TZyColumn;

bool isKnownText(const TZyColumn* column);  // true: the row fills the column by itself
