// A character is carried by its code's low four bits and the rest, each as a position in the key, which turns by one
// place after every character. Codes that two positions can't carry (Persian letters) travel as a mark and two bytes.
#include "toolkit/values/Scrambler.h"

#include <QRandomGenerator>

#include <algorithm>

namespace {

const QString alphabet = QStringLiteral("q8Zr3XkB0vTfN5wLhJ1sYcG7mPuD2eRaK9xQoHiW4bVzU6tFgSjMyCnOpElIdA_-");
constexpr int shortestKey = 16;
constexpr char16_t wideMark = 0x10;
const QString undecodable(QChar(1));

bool isUsable(const QString& key) {
    if (key.size() < shortestKey) return false;
    for (qsizetype i = 0; i < key.size(); ++i) {
        if (!alphabet.contains(key[i]) || key.indexOf(key[i], i + 1) >= 0) return false;
    }
    return true;
}

class TurningKey {
public:
    explicit TurningKey(const QString& key) : m_key(key) {}

    QChar at(int position) {
        const QChar found = m_key[position];
        turn();
        return found;
    }
    int positionOf(QChar character) {
        const int found = int(m_key.indexOf(character));
        turn();
        return found;
    }

private:
    void turn() { std::rotate(m_key.begin(), m_key.end() - 1, m_key.end()); }
    QString m_key;
};

QString withoutWide(const QString& text, int firstWide) {
    QString narrow;
    for (const QChar character : text) {
        const char16_t code = character.unicode();
        if (code >= firstWide || code == wideMark) {
            narrow += QChar(wideMark);
            narrow += QChar(char16_t(code >> 8));
        }
        narrow += QChar(char16_t(code < firstWide ? code : code & 0xff));
    }
    return narrow;
}

QString withWide(const QString& narrow) {
    QString text;
    for (qsizetype i = 0; i < narrow.size(); ++i) {
        if (narrow[i] == QChar(wideMark) && i + 2 < narrow.size()) {
            text += QChar(char16_t(narrow[i + 1].unicode() << 8 | narrow[i + 2].unicode()));
            i += 2;
        } else {
            text += narrow[i];
        }
    }
    return text;
}

}  // namespace

QString PickRandomChars(QString source, int count) {
    QString picked;
    for (; count > 0 && !source.isEmpty(); --count) {
        const int position = QRandomGenerator::global()->bounded(int(source.size()));
        picked += source[position];
        source.remove(position, 1);
    }
    return picked;
}

QString ScrambleText(const QString& text, const QString& key, int minFill, int maxFill) {
    if (!isUsable(key)) return {};
    if (minFill > maxFill) std::swap(minFill, maxFill);
    maxFill = std::clamp(maxFill, 0, 100);
    minFill = std::clamp(minFill, 0, maxFill);
    const int range = maxFill - minFill;

    QString filler = alphabet;
    filler.removeIf([&](QChar character) { return key.contains(character); });
    const auto someFiller = [&](int atLeast) {
        return PickRandomChars(filler, atLeast + (range > 0 ? QRandomGenerator::global()->bounded(range) : 0));
    };

    QString result = someFiller(minFill + 1);
    TurningKey turning(key);
    for (const QChar character : withoutWide(text, 16 * int(key.size()))) {
        result += turning.at(character.unicode() % 16) + someFiller(minFill);
        result += turning.at(character.unicode() / 16) + someFiller(minFill);
    }
    return result;
}

QString ScrambleName(const QString& name, const QString& key) {
    constexpr int room = 256;
    QString result = ScrambleText(name, key);
    for (int maxFill = 4; maxFill > 0 && result.size() > room; --maxFill) result = ScrambleText(name, key, 0, maxFill);
    return result;
}

QString UnscrambleText(const QString& scrambled, const QString& key) {
    if (!isUsable(key)) return undecodable;
    QString pairs = scrambled;
    pairs.removeIf([&](QChar character) { return !key.contains(character); });
    if (pairs.size() % 2 != 0) return undecodable;

    QString narrow;
    TurningKey turning(key);
    for (qsizetype i = 0; i < pairs.size(); i += 2) {
        const int low = turning.positionOf(pairs[i]);
        const int high = turning.positionOf(pairs[i + 1]);
        narrow += QChar(char16_t(low + high * 16));
    }
    return withWide(narrow);
}
