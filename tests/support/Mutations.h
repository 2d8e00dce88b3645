// Good input made bad, the same way in every run: for whatever arrives from outside.
#pragma once

#include <QByteArray>
#include <QRandomGenerator>

// Makes one to four changes, each on the result of the one before, with every choice drawn from
// `random`.
inline QByteArray mutated(QByteArray bytes, QRandomGenerator& random) {
    for (int changes = 1 + random.bounded(4); changes > 0; --changes) {
        // The place may be just behind the last byte, so empty input works too: bounded(1) gives
        // 0.
        const int at = random.bounded(int(bytes.size()) + 1), length = 1 + random.bounded(12);
        switch (random.bounded(5)) {
            case 0:
                bytes.remove(at, length);
                break;
            case 1:
                bytes.insert(at, bytes.mid(random.bounded(int(bytes.size()) + 1), length));
                break;
            case 2:
                // Thirteen characters are written out; index 13 is the zero byte that ends the
                // literal.
                bytes.insert(at, "'\"%_[]<>&,@\r\n"[random.bounded(14)]);
                break;
            case 3:
                bytes.replace(at, 1, QByteArray(1, char(random.bounded(256))));
                break;
            default:
                bytes.truncate(at + length);
        }
    }
    return bytes;
}
