/*
 * Reduces a typed password to the keys behind it before hashing, and checks a login by trying
 * several readings of the typed text against the stored hash. acceptPassword takes both kinds of
 * stored value and passes hashes on to passwordMatches. The session's language decides how the
 * keys are read when a hash is made.
 */
#include "catalog/users/PasswordHash.h"

#include "session/Session.h"
#include "session/SettingsFile.h"
#include "toolkit/values/LatinKeys.h"
#include "toolkit/values/Scrambler.h"
#include "toolkit/values/Texts.h"

#include <sodium.h>

#include <algorithm>
#include <new>

namespace {

// The same letter typed on two keyboards may arrive composed or in parts.
QString composed(const QString& password) {
    return password.normalized(QString::NormalizationForm_C);
}

bool writesArabic() {
    return session().CurrentLanguageId == 3;
}

bool isHashOf(const QString& stored, const QByteArray& bytes) {
    return crypto_pwhash_str_verify(stored.toLatin1().constData(), bytes.constData(), size_t(bytes.size())) == 0;
}

}  // namespace

QString keysOfPassword(const QString& password) {
    return latinDigits(latinKeys(composed(password), writesArabic()));
}

// The first reading is what hashPassword uses under the present language; the second finds a hash
// that was made under the other one.
QStringList passwordsMeant(const QString& typed) {
    const QString text = composed(typed);
    const bool isArabic = writesArabic();
    QStringList meant{latinDigits(latinKeys(text, isArabic)), latinDigits(latinKeys(text, !isArabic)),
                      latinDigits(text), text};  // the last two as former versions have it
    // Each reading costs passwordMatches a slow hash, so equal ones are tried once.
    meant.removeDuplicates();
    return meant;
}

QString hashPassword(const QString& password) {
    char hash[crypto_pwhash_STRBYTES];
    const QByteArray bytes = keysOfPassword(password).toUtf8();
    // sodium_init gives 1 when it has already run, so only a negative result is a failure.
    if (sodium_init() < 0 ||
        crypto_pwhash_str(hash, bytes.constData(), size_t(bytes.size()), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                          crypto_pwhash_MEMLIMIT_INTERACTIVE) != 0)
        throw std::bad_alloc();  // the hash fails only for lack of memory
    return QString::fromLatin1(hash);
}

// The scrambler's alphabet has no "$", so the hash's own beginning tells them apart.
bool isPasswordHash(const QString& stored) {
    return stored.startsWith(QLatin1String(crypto_pwhash_STRPREFIX));
}

bool passwordMatches(const QString& password, const QString& stored) {
    if (!isPasswordHash(stored) || sodium_init() < 0) return false;
    return std::ranges::any_of(passwordsMeant(password),
                               [&](const QString& meant) { return isHashOf(stored, meant.toUtf8()); });
}

bool acceptPassword(const QString& password, QString& stored) {
    if (isPasswordHash(stored)) return passwordMatches(password, stored);
    // An empty stored value lets nobody in, not even with an empty password. The old form is
    // compared with the text as typed, and `stored` changes only after a match.
    if (stored.isEmpty() || UnscrambleText(stored, setting(Setting::CipherKey)) != password) return false;
    stored = hashPassword(password);
    return true;
}
