// A text that should be a number or a date and isn't one. Reaches the user like every other error of a script.
#pragma once

#include <QString>

#include <stdexcept>

class ConversionError : public std::runtime_error {
public:
    explicit ConversionError(const QString& message) : std::runtime_error(message.toStdString()), m_message(message) {}
    QString message() const { return m_message; }

private:
    QString m_message;
};
