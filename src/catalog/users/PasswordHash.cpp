#include "catalog/users/PasswordHash.h"

#include "session/SettingsFile.h"
#include "toolkit/values/Scrambler.h"

#include <sodium.h>

#include <new>

namespace {

// The same letter typed on two keyboards may arrive composed or in parts.
QString composed(const QString& password) {
    return password.normalized(QString::NormalizationForm_C);
}

// Nobody sees which digits his keyboard writes into a field of dots.
QByteArray bytesOf(const QString& password) {
    QString text = composed(password);
    for (QChar& letter : text)
        if (letter.isDigit()) letter = QChar(u'0' + letter.digitValue());
    return text.toUtf8();
}

bool isHashOf(const QString& stored, const QByteArray& bytes) {
    return crypto_pwhash_str_verify(stored.toLatin1().constData(), bytes.constData(), size_t(bytes.size())) == 0;
}

}  // namespace

QString hashPassword(const QString& password) {
    char hash[crypto_pwhash_STRBYTES];
    const QByteArray bytes = bytesOf(password);
    if (sodium_init() < 0 ||
        crypto_pwhash_str(hash, bytes.constData(), size_t(bytes.size()), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                          crypto_pwhash_MEMLIMIT_INTERACTIVE) != 0)
        throw std::bad_alloc();  // the only way it fails
    return QString::fromLatin1(hash);
}

// The scrambler's alphabet has no "$", so the hash's own beginning tells them apart.
bool isPasswordHash(const QString& stored) {
    return stored.startsWith(QLatin1String(crypto_pwhash_STRPREFIX));
}

bool passwordMatches(const QString& password, const QString& stored) {
    if (!isPasswordHash(stored) || sodium_init() < 0) return false;
    const QByteArray bytes = bytesOf(password), asTyped = composed(password).toUtf8();
    return isHashOf(stored, bytes) || (asTyped != bytes && isHashOf(stored, asTyped));  // as older hashes have it
}

bool acceptPassword(const QString& password, QString& stored) {
    if (isPasswordHash(stored)) return passwordMatches(password, stored);
    if (stored.isEmpty() || UnscrambleText(stored, setting(Setting::CipherKey)) != password) return false;
    stored = hashPassword(password);
    return true;
}
