#pragma once

class TZyColumn;

bool mustBeFilled(const TZyColumn& column);  // required, and no tick, picture or button
