#include "sqlserver/Error.h"

#include <QLoggingCategory>

namespace sqlserver {

// QT_LOGGING_RULES=suite.sql=true prints every error, also those that their caller expects; suite.sql.debug=true only
// those of statements, not of files.
Q_LOGGING_CATEGORY(errorLog, "suite.sql", QtWarningMsg)

Error::Error(ErrorKind errorKind, const QString& message, int textPosition)
    : std::runtime_error(message.toStdString()), m_kind(errorKind), m_message(message), m_position(textPosition) {
    if (errorKind == ErrorKind::Storage)
        qCInfo(errorLog).noquote() << message;
    else if (errorKind != ErrorKind::Raised)
        qCDebug(errorLog).noquote() << message;
}

void Error::locate(const QString& batch) {
    if (m_line == 0 && m_position >= 0) m_line = int(batch.left(m_position).count(QLatin1Char('\n'))) + 1;
}

}  // namespace sqlserver
