// Ed25519 signatures of update files. A signature covers the file's name and content, so that a signed file can't be
// passed off under another name. Keys and signatures are texts in Base64.
#pragma once

#include <QString>

struct SigningKeys {
    QByteArray publicKey, secretKey;
};

inline const QString SignatureEnding = QStringLiteral(".sig");

SigningKeys makeSigningKeys();
bool isPublicKey(const QByteArray& text);
// Throws if `secretKey` is no secret key.
QByteArray signatureOf(const QString& name, const QByteArray& content, const QByteArray& secretKey);
bool isSigned(const QString& name, const QByteArray& content, const QByteArray& signature, const QByteArray& publicKey);
