/*
 * Encrypts settings with libsodium's secretbox and keeps them as text: the mark, then nonce and
 * box in hexadecimal digits. Writing goes through sealed, which makes the key file when there is
 * none; reading goes through opened, which only looks for the key. A value without the mark counts
 * as plain text.
 */
#include "comm/Secrets.h"

#include "comm/DeviceError.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"

#include <QDir>
#include <QStandardPaths>
#include <QTemporaryFile>

#include <sodium.h>

namespace {

constexpr Phrase noKey{u"کلید رمزها خوانده یا ساخته نشد: \u2066%1\u2069",
                       u"The key for passwords can't be read or made: %1",
                       u"تعذرت قراءة مفتاح كلمات المرور أو إنشاؤه: \u2066%1\u2069"};

constexpr QLatin1String sealedMark("sealed:");
// 24 bytes of nonce and 16 of authentication code make 40, so a secret of 4 bytes becomes 44, or
// 88 digits after the mark.
constexpr qsizetype nonceSize = crypto_secretbox_NONCEBYTES, overhead = nonceSize + crypto_secretbox_MACBYTES;

unsigned char* bytesOf(QByteArray& bytes) {
    return reinterpret_cast<unsigned char*>(bytes.data());
}

QByteArray randomBytes(qsizetype count) {
    QByteArray bytes(count, '\0');
    randombytes_buf(bytes.data(), size_t(count));
    return bytes;
}

// A temporary file is its owner's alone, and renaming never replaces the key of a program that was quicker.
void makeKeyFile(const QString& path) {
    QDir().mkpath(QFileInfo(path).path());
    QTemporaryFile file(path + ".XXXXXX");
    const QByteArray key = randomBytes(crypto_secretbox_KEYBYTES);
    // Only a completely written key gets the final name. If the renaming fails, the temporary file
    // is still removed.
    if (file.open() && file.write(key) == key.size() && file.flush()) file.setAutoRemove(!file.rename(path));
}

QString keyPath() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/business-suite/secrets.key";
}

// A file of the wrong length counts as no key too; sealed doesn't replace it but throws.
QByteArray storedKey() {  // empty: this machine has no key yet
    QFile file(keyPath());
    const QByteArray key = sodium_init() >= 0 && file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    return key.size() == crypto_secretbox_KEYBYTES ? key : QByteArray();
}

QString sealed(const QString& secret) {
    if (sodium_init() >= 0 && !QFile::exists(keyPath())) makeKeyFile(keyPath());
    // The key is read back from the file, because another program's key may have got there first.
    QByteArray key = storedKey(), plain = secret.toUtf8();
    if (key.isEmpty()) throw DeviceError(noKey.text().arg(keyPath()));
    // A fresh nonce each time is a condition of the cipher, and makes equal secrets look
    // different.
    QByteArray box = randomBytes(overhead + plain.size());  // begins with the nonce; the sealed text replaces the rest
    crypto_secretbox_easy(bytesOf(box) + nonceSize, bytesOf(plain), size_t(plain.size()), bytesOf(box), bytesOf(key));
    return sealedMark + QString::fromLatin1(box.toHex());
}

QString opened(const QString& stored) {
    QByteArray key = storedKey(), box = QByteArray::fromHex(stored.mid(sealedMark.size()).toLatin1());
    // Exactly 40 bytes would be an empty secret, which setSecretSetting stores unsealed.
    if (key.isEmpty() || box.size() <= overhead) return {};
    QByteArray plain(box.size() - overhead, '\0');
    const int failed = crypto_secretbox_open_easy(bytesOf(plain), bytesOf(box) + nonceSize,
                                                  size_t(box.size() - nonceSize), bytesOf(box), bytesOf(key));
    return failed ? QString() : QString::fromUtf8(plain);
}

}  // namespace

QString secretSetting(const QString& group, const QString& key, const QString& fallback) {
    const QString stored = setting(group, key);
    if (stored.isEmpty()) return setting(group, key, fallback);
    if (stored.startsWith(sealedMark)) return opened(stored);
    // Reading a plain value can therefore throw DeviceError, when there is no key to seal it with.
    setSecretSetting(group, key, stored);
    return stored;
}

void setSecretSetting(const QString& group, const QString& key, const QString& value) {
    setSetting(group, key, value.isEmpty() ? value : sealed(value));
}
