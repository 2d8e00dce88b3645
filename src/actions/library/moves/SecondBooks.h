// What the functions that bring rows from the second database share.
#pragma once

#include "actions/ScriptError.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"

inline sqlserver::Connection& secondBooks() {
    return *booksQuery(true).connection();
}

inline void tellRowsWritten(const QString& table, qint64 rows) {
    constexpr Phrase written{u"%1 سطر در جدول %2 نوشته شد", u"Rows written into the table %2: %1",
                             u"الأسطر المكتوبة في الجدول %2: %1"};
    ShowAlert(written.text().arg(QString::number(rows), table.trimmed()));
}
