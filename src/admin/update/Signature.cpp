/*
 * Signs update files and checks such signatures with libsodium. Keys and signatures come and go as
 * Base64 text, and are turned into raw bytes of a fixed length before libsodium gets a bare
 * pointer to them. Signing and checking build the covered bytes with the same helper, so a change
 * to that text makes all earlier signatures invalid.
 */
#include "admin/update/Signature.h"

#include <sodium.h>

#include <stdexcept>

namespace {

// sodium_init returns 1 if the library has been started before, so repeated calls are fine; only a
// negative result is a failure.
void startSodium() {
    if (sodium_init() < 0) throw std::runtime_error("libsodium can't start");
}

uchar* bytes(QByteArray& buffer) {
    return reinterpret_cast<uchar*>(buffer.data());
}

const uchar* bytes(const QByteArray& buffer) {
    return reinterpret_cast<const uchar*>(buffer.constData());
}

// Bytes of a Base64 text; empty if it isn't Base64 or doesn't give `size` bytes.
QByteArray decoded(const QByteArray& text, qsizetype size) {
    // Trimming matters: signatureOf ends its text with a line break, which strict decoding would
    // refuse.
    const QByteArray raw = QByteArray::fromBase64(text.trimmed(), QByteArray::AbortOnBase64DecodingErrors);
    return raw.size() == size ? raw : QByteArray();
}

// Text that is signed: the file's name, then the BLAKE2b sum of its content.
QByteArray signedText(const QString& name, const QByteArray& content) {
    startSodium();
    QByteArray sum(crypto_generichash_BYTES_MAX, '\0');
    crypto_generichash(bytes(sum), size_t(sum.size()), bytes(content), size_t(content.size()), nullptr, 0);
    return name.toUtf8() + '\n' + sum;
}

}  // namespace

SigningKeys makeSigningKeys() {
    startSodium();
    QByteArray publicKey(crypto_sign_PUBLICKEYBYTES, '\0'), secretKey(crypto_sign_SECRETKEYBYTES, '\0');
    crypto_sign_keypair(bytes(publicKey), bytes(secretKey));
    return {publicKey.toBase64(), secretKey.toBase64()};
}

bool isPublicKey(const QByteArray& text) {
    return !decoded(text, crypto_sign_PUBLICKEYBYTES).isEmpty();
}

QByteArray signatureOf(const QString& name, const QByteArray& content, const QByteArray& secretKey) {
    const QByteArray key = decoded(secretKey, crypto_sign_SECRETKEYBYTES), text = signedText(name, content);
    // This must precede the signing call, which reads crypto_sign_SECRETKEYBYTES bytes from the
    // pointer, however short the buffer is.
    if (key.isEmpty()) throw std::runtime_error("That is no secret key.");
    QByteArray signature(crypto_sign_BYTES, '\0');
    crypto_sign_detached(bytes(signature), nullptr, bytes(text), size_t(text.size()), bytes(key));
    return signature.toBase64() + '\n';
}

bool isSigned(const QString& name, const QByteArray& content, const QByteArray& signature,
              const QByteArray& publicKey) {
    const QByteArray key = decoded(publicKey, crypto_sign_PUBLICKEYBYTES), mark = decoded(signature, crypto_sign_BYTES),
                     text = signedText(name, content);
    // The tests for empty values come first, since the verification reads a whole key and a whole
    // signature from its pointers.
    return !key.isEmpty() && !mark.isEmpty() &&
           crypto_sign_verify_detached(bytes(mark), bytes(text), size_t(text.size()), bytes(key)) == 0;
}
