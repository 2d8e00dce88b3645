// Short text by which a carry-over recognises a longer one, such as a cheque's state or a notice.
#pragma once

#include <QCryptographicHash>
#include <QString>

inline QString checksumOf(const QString& text) {
    return QString::fromLatin1(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5).toHex());
}
