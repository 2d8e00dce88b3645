// Last year's books keep the codes of their day, and accounts may have been moved or merged since.
#pragma once

#include <QString>

// In a statement on the open books: what they call an account of last year's, which stands in `column`.
QString accountNow(const QString& column);
