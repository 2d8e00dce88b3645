// What the functions that bring rows from the second database share.
#pragma once

#include "actions/ScriptError.h"
#include "catalog/DmHesab.h"
#include "session/Services.h"

inline sqlserver::Connection& secondBooks() {
    constexpr Phrase notConnected{u"بانک اطلاعاتی دوم باز نیست (ConnectDataBase).",
                                  u"No second database is open (ConnectDataBase).",
                                  u"قاعدة البيانات الثانية غير مفتوحة (ConnectDataBase)."};
    if (!DmHesab().QryNewTable.connection()) throw ScriptError(notConnected);
    return *DmHesab().QryNewTable.connection();
}

inline void tellRowsWritten(const QString& table, qint64 rows) {
    constexpr Phrase written{u"%1 سطر در جدول %2 نوشته شد", u"%1 rows were written into the table %2",
                             u"تمت كتابة %1 سطرا في الجدول %2"};
    ShowAlert(written.text().arg(QString::number(rows), table.trimmed()));
}
