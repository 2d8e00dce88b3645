#include "sqlserver/Error.h"

namespace sqlserver {

Error::Error(ErrorKind errorKind, const QString& message, int textPosition)
    : std::runtime_error(message.toStdString()), m_kind(errorKind), m_message(message), m_position(textPosition) {}

void Error::locate(const QString& batch) {
    if (m_line == 0 && m_position >= 0) m_line = int(batch.left(m_position).count(QLatin1Char('\n'))) + 1;
}

}  // namespace sqlserver
