// Lets a test see every text before a server of this process runs it, also those that a batch puts together itself.
#pragma once

#include <QString>

#include <functional>

namespace sqlserver {

inline std::function<void(const QString& batch)> batchWatcher;

}  // namespace sqlserver
