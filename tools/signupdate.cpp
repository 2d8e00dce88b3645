// Makes the key that updates are signed with, and signs their files.
#include "admin/update/Signature.h"

#include <QFile>
#include <QFileInfo>

#include <cstdio>

namespace {

constexpr char usage[] =
    "signupdate key KEYFILE           writes a new secret key and prints the public key for the installations\n"
    "signupdate sign KEYFILE FILE...  writes FILE.sig; it holds for this content under this file name\n";

[[noreturn]] void fail(const QFile& file) {
    throw std::runtime_error((file.fileName() + ": " + file.errorString()).toStdString());
}

QByteArray read(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) fail(file);
    return file.readAll();
}

// Tests for an open file as well, so callers may ignore what open() returns: its error is still in
// the file and is reported here. The flush brings out errors of buffered data, which the
// destructor would swallow.
void write(QFile& file, const QByteArray& content) {
    if (!file.isOpen() || file.write(content) != content.size() || !file.flush()) fail(file);
}

// Never over an older key: the installations that trust it couldn't be updated any more.
void makeKey(const QString& path) {
    const SigningKeys keys = makeSigningKeys();
    QFile file(path);
    // NewOnly makes opening fail if the file exists, and write() then throws. The public key is
    // therefore printed only once its secret key has been written.
    file.open(QIODevice::WriteOnly | QIODevice::NewOnly, QFile::ReadOwner | QFile::WriteOwner);
    write(file, keys.secretKey + '\n');
    std::puts(keys.publicKey.constData());
}

// Only the last part of the path is signed: for out/a.zip it is a.zip, so the file may move to
// another folder but not change its name. An older signature file is overwritten.
void sign(const QByteArray& key, const QString& path) {
    const QByteArray signature = signatureOf(QFileInfo(path).fileName(), read(path), key);
    QFile file(path + SignatureEnding);
    file.open(QIODevice::WriteOnly);
    write(file, signature);
}

}  // namespace

int main(int argc, char** argv) {
    QStringList words;
    for (int index = 1; index < argc; ++index) words += QFile::decodeName(argv[index]);
    try {
        if (words.size() == 2 && words[0] == u"key") {
            makeKey(words[1]);
        } else if (words.size() > 2 && words[0] == u"sign") {
            // The first file that fails ends the loop; those before it keep their new signatures.
            for (const QString& path : words.mid(2)) sign(read(words[1]), path);
        } else {
            std::fputs(usage, stderr);
            return 2;
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
