// Lets a test see every text before a server of this process runs it.
#pragma once

#include <QString>

#include <functional>

namespace sqlserver {

inline std::function<void(const QString& batch)> batchWatcher;

}  // namespace sqlserver
