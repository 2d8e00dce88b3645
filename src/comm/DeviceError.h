// A device or an outside service could not do what was asked. The text is the reason, in words for the user.
#pragma once

#include <QString>

#include <stdexcept>

class DeviceError : public std::runtime_error {
public:
    explicit DeviceError(const QString& reason) : std::runtime_error(reason.toStdString()) {}
    QString reason() const { return QString::fromUtf8(what()); }
};
