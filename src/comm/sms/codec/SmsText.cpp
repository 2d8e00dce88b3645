#include "comm/sms/codec/SmsText.h"

namespace {

constexpr char escape = 0x1B;
constexpr QStringView alphabet =
    u"@£$¥èéùìòÇ\nØø\rÅåΔ_ΦΓΛΩΠΨΣΘΞ\x1BÆæßÉ !\"#¤%&'()*+,-./0123456789:;<=>?"
    u"¡ABCDEFGHIJKLMNOPQRSTUVWXYZÄÖÑÜ§¿abcdefghijklmnopqrstuvwxyzäöñüà";
static_assert(alphabet.size() == 128);
// Letters that are written as the escape and a second septet.
constexpr QStringView escapedLetters = u"\f^{}\\[~]|€";
constexpr std::string_view escapedCodes = "\x0A\x14\x28\x29\x2F\x3C\x3D\x3E\x40\x65";

template <class Pieces>
QString countText(const Pieces& pieces, int room, const char* coding) {
    const qsizetype left = room - (pieces.isEmpty() ? 0 : pieces.last().size());
    return QString("%1,%2,%3").arg(pieces.size()).arg(left).arg(coding);
}

}  // namespace

QByteArray ucs2Octets(const QString& text) {
    QByteArray octets;
    for (const QChar letter : text) octets.append(char(letter.row())).append(char(letter.cell()));
    return octets;
}

QString ucs2Text(const QByteArray& octets) {
    QString text;
    for (qsizetype at = 0; at + 1 < octets.size(); at += 2) text += QChar(uchar(octets[at + 1]), uchar(octets[at]));
    return text;
}

QString TextToUcs2Hex(const QString& text) {
    return QString::fromLatin1(ucs2Octets(text).toHex().toUpper());
}

std::optional<QByteArray> gsmSeptets(const QString& text) {
    QByteArray septets;
    for (const QChar letter : text) {
        const qsizetype plain = alphabet.indexOf(letter), escaped = escapedLetters.indexOf(letter);
        if (escaped >= 0)
            septets.append(escape).append(escapedCodes[size_t(escaped)]);
        else if (plain >= 0 && plain != escape)
            septets.append(char(plain));
        else
            return std::nullopt;
    }
    return septets;
}

QString gsmText(const QByteArray& septets) {
    QString text;
    bool escaped = false;
    for (const char septet : septets) {
        const size_t special = escaped ? escapedCodes.find(septet) : std::string_view::npos;
        escaped = septet == escape;
        if (escaped) continue;
        text += special != std::string_view::npos ? escapedLetters[qsizetype(special)] : alphabet[septet & 0x7F];
    }
    return text;
}

QByteArray Pack7Bit(const QByteArray& septets, int skipped) {
    QByteArray octets(((skipped + septets.size()) * 7 + 7) / 8, '\0');
    for (qsizetype bit = 0; bit < septets.size() * 7; ++bit) {
        const qsizetype place = skipped * 7 + bit;
        if (septets[bit / 7] >> (bit % 7) & 1) octets[place / 8] = char(octets[place / 8] | 1 << (place % 8));
    }
    return octets;
}

QByteArray Unpack7Bit(const QByteArray& octets, int count, int skipped) {
    const qsizetype present = std::min<qsizetype>(count, octets.size() * 8 / 7);
    QByteArray septets(std::max<qsizetype>(0, present - skipped), '\0');
    for (qsizetype bit = 0; bit < septets.size() * 7; ++bit) {
        const qsizetype place = skipped * 7 + bit;
        if (octets[place / 8] >> (place % 8) & 1) septets[bit / 7] = char(septets[bit / 7] | 1 << (bit % 7));
    }
    return septets;
}

QStringList cutUcs2(const QString& text, int units) {
    QStringList pieces;
    for (qsizetype at = 0; at < text.size(); at += pieces.last().size()) {
        const bool splitsLetter = at + units < text.size() && text[at + units - 1].isHighSurrogate();
        pieces << text.mid(at, units - splitsLetter);
    }
    return pieces;
}

QList<QByteArray> cutSeptets(const QByteArray& septets, int count) {
    QList<QByteArray> pieces;
    for (qsizetype at = 0; at < septets.size(); at += pieces.last().size()) {
        const bool splitsLetter = at + count < septets.size() && septets[at + count - 1] == escape;
        pieces << septets.mid(at, count - splitsLetter);
    }
    return pieces;
}

QString CountSMSText(const QString& text, bool concatenated) {
    if (const auto septets = gsmSeptets(text)) {
        const int room = concatenated && septets->size() > 160 ? 153 : 160;
        return countText(cutSeptets(*septets, room), room, "GSM");
    }
    const int room = concatenated && text.size() > 70 ? 67 : 70;
    return countText(cutUcs2(text, room), room, "UCS2");
}
