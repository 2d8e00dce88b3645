#include "admin/definitions/StarterScripts.h"

#include <QCryptographicHash>
#include <QHash>
#include <QStringList>

int starterEdition(const QString& number, const QString& script) {
    // Checksums of the starter's shared scripts, computed without blanks: one for each edition of a script, the newest
    // last. A stored script with an older sum hasn't been changed by the shop, so an update may renew it.
    // clang-format off
    static const QHash<QString, QStringList> sums{
        {"1", {"8dada973", "8bbcd887", "d2f37148"}},
        {"2", {"8b274273", "c905f3f2", "deb83b06", "f348f52d", "b5556168", "0da3a8db"}},
        {"3", {"6a1e7cde", "382506cf"}},
        {"4", {"9834660c", "2ed1a98b", "8d69a62f", "9b3c6b90"}},
        {"5", {"ef00e9b0"}},
        {"6", {"765f8b73", "5e8abb94"}},
        {"7", {"ec8d4132", "4d82c548", "1478928d", "86dac517"}},
        {"8", {"c1450ffc", "9461ca30", "95ecbdaf"}},
        {"9", {"b8b19f95"}},
        {"10", {"766e745d", "ed7b36e1", "9df2ab3c", "17a4d0cf"}},
        {"11", {"2a4f7ef1"}},
        {"12", {"c58706e6", "7712a1a9", "aee2ef0f", "7ccc4c53", "921e582b", "b7248ebe"}},
        {"13", {"46447fa6"}}};
    // clang-format on
    const QByteArray text = script.simplified().remove(u' ').toUtf8();
    const QByteArray sum = QCryptographicHash::hash(text, QCryptographicHash::Md5).toHex().first(8);
    return int(sums.value(number.trimmed()).indexOf(QString::fromLatin1(sum)));
}
