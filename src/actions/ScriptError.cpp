#include "actions/ScriptError.h"

#include "sqlserver/Error.h"

ScriptError::ScriptError(const QString& reason, const QString& place)
    : std::runtime_error((place.isEmpty() ? reason : reason + u'\n' + place).toStdString()),
      m_hasPlace(!place.isEmpty()) {}

QString reasonOf(const std::exception& error) {
    const auto* database = dynamic_cast<const sqlserver::Error*>(&error);
    return database ? database->message() : QString::fromUtf8(error.what());
}
