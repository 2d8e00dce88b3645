// Work that asks and tells, though it is one transaction, in which no window may open. What it tells is returned. A
// question undoes the work, which begins again once the user has answered.
#pragma once

#include <QStringList>

#include <functional>

namespace sqlserver {
class Connection;
}

// `work` may change the notices that it has left so far.
QStringList inOneTransaction(sqlserver::Connection& books, const std::function<void(QStringList& notices)>& work);
