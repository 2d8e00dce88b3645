#include "sqlserver/Error.h"

#include <QLoggingCategory>

namespace sqlserver {

// QT_LOGGING_RULES=suite.sql.debug=true prints every error, also those that their caller expects.
Q_LOGGING_CATEGORY(errorLog, "suite.sql", QtWarningMsg)

Error::Error(ErrorKind errorKind, const QString& message, int textPosition)
    : std::runtime_error(message.toStdString()), m_kind(errorKind), m_message(message), m_position(textPosition) {
    if (errorKind != ErrorKind::Raised) qCDebug(errorLog).noquote() << message;
}

void Error::locate(const QString& batch) {
    if (m_line == 0 && m_position >= 0) m_line = int(batch.left(m_position).count(QLatin1Char('\n'))) + 1;
}

}  // namespace sqlserver
