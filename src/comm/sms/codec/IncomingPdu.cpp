#include "comm/sms/codec/IncomingPdu.h"

#include "comm/sms/codec/SmsText.h"

namespace {

// Reading past the end gives zeros, and is remembered.
class OctetReader {
public:
    explicit OctetReader(QByteArray octets) : m_octets(std::move(octets)) {}
    QByteArray take(qsizetype count) {
        QByteArray piece = m_octets.mid(m_position, count);
        m_position += count;
        return piece.leftJustified(count, '\0');
    }
    int next() { return uchar(take(1)[0]); }
    bool atEnd() const { return m_position >= m_octets.size(); }
    bool cutShort() const { return m_position > m_octets.size(); }

private:
    QByteArray m_octets;
    qsizetype m_position = 0;
};

enum Kind { Deliver, Submit, Report };
enum class TextCoding { Gsm, EightBit, Ucs2 };

bool isHex(const QByteArray& text) {
    return std::ranges::all_of(text, [](char letter) { return std::isxdigit(uchar(letter)) != 0; });
}

QString UnswapSemiOctets(const QByteArray& octets) {
    QByteArray hex = octets.toHex();
    for (qsizetype at = 0; at < hex.size(); at += 2) std::swap(hex[at], hex[at + 1]);
    return QString::fromLatin1(hex).remove(u'f');
}

QString readAddress(OctetReader& reader) {
    const int digits = reader.next(), type = reader.next();
    const QByteArray octets = reader.take((digits + 1) / 2);
    const bool isName = (type & 0x70) == 0x50;
    return isName ? gsmText(Unpack7Bit(octets, digits * 4 / 7)) : UnswapSemiOctets(octets);
}

QString readTime(OctetReader& reader) {
    const QString digits = UnswapSemiOctets(reader.take(7));
    const auto pair = [&](int index) { return digits.mid(index * 2, 2); };
    return QString("%1/%2/%3 %4:%5:%6").arg(pair(0), pair(1), pair(2), pair(3), pair(4), pair(5));
}

TextCoding codingOf(int scheme) {
    const int group = scheme >> 4;
    if (group == 0xF) return scheme & 4 ? TextCoding::EightBit : TextCoding::Gsm;
    if (group == 0xE) return TextCoding::Ucs2;
    if (group > 7) return TextCoding::Gsm;
    return scheme & 8 ? TextCoding::Ucs2 : scheme & 4 ? TextCoding::EightBit : TextCoding::Gsm;
}

QString chainOf(const QByteArray& elements) {
    for (OctetReader reader(elements); !reader.atEnd();) {
        const int kind = reader.next();
        OctetReader element(reader.take(reader.next()));
        if (kind != 0 && kind != 8) continue;
        int reference = element.next();
        if (kind == 8) reference = reference << 8 | element.next();
        const int parts = element.next(), part = element.next();
        return QString("%1,%2,%3").arg(reference).arg(part).arg(parts);
    }
    return {};
}

void readUserData(OctetReader& reader, TextCoding coding, bool hasHeader, ShortMessage& message) {
    const int length = reader.next();
    const QByteArray data = reader.take(coding == TextCoding::Gsm ? (length * 7 + 7) / 8 : length);
    const int header = hasHeader && !data.isEmpty() ? uchar(data[0]) + 1 : 0;
    message.concatenated = chainOf(data.left(header).mid(1));
    if (coding == TextCoding::Gsm) message.text = gsmText(Unpack7Bit(data, length, (header * 8 + 6) / 7));
    if (coding == TextCoding::Ucs2) message.text = ucs2Text(data.mid(header));
}

void readReport(OctetReader& reader, ShortMessage& message) {
    message.isReport = true;
    readTime(reader);  // time at which the centre got the message
    message.time = readTime(reader);
    const int status = reader.next();
    message.deliveryStatus = status == 0 ? 1 : status < 0x20 ? 2 : status < 0x40 ? 0 : 3;
}

// Fields: status, number, name, time. The text is whatever follows.
ShortMessage textModeMessage(const QList<QByteArray>& fields, const QList<QByteArray>& body) {
    static const QList<QByteArray> states{"REC UNREAD", "REC READ", "STO UNSENT", "STO SENT"};
    ShortMessage message;
    message.status = int(states.indexOf(fields.value(0))) + 1;
    message.number = QString::fromLatin1(fields.value(1)).remove(u'+');
    message.time = QString::fromLatin1(fields.value(3).left(17)).replace(u',', u' ');
    message.text = QString::fromLatin1(body.join('\n'));
    // In text mode modems write a message outside their alphabet as UCS-2 in hex. Arabic script gives it away.
    const QByteArray first = body.value(0);
    if (body.size() == 1 && first.size() % 4 == 0 && isHex(first) && first.startsWith("06") && first.size() > 4) {
        const QString wide = ucs2Text(QByteArray::fromHex(first));
        const auto plausible = [](QChar letter) {
            return letter.row() == 0 || letter.row() == 6 || letter.row() == 0x20;
        };
        if (std::ranges::all_of(wide, plausible)) message.text = wide;
    }
    return message;
}

std::optional<ShortMessage> storedMessage(const QByteArray& head, const QList<QByteArray>& body) {
    QList<QByteArray> fields = answerFields(head);
    const int location = head.startsWith("+CMGL:") ? fields.takeFirst().toInt() : 0;
    bool pduMode = false;
    const int status = fields.value(0).toInt(&pduMode);
    auto message = pduMode ? DecodePUD(body.value(0)) : textModeMessage(fields, body);
    if (message) message->location = location;
    if (message && pduMode) message->status = std::clamp(status, 0, 3) + 1;
    return message;
}

}  // namespace

std::optional<ShortMessage> DecodePUD(const QByteArray& hex) {
    if (hex.size() % 2 || !isHex(hex)) return std::nullopt;
    OctetReader reader(QByteArray::fromHex(hex));
    ShortMessage message;
    message.centre = UnswapSemiOctets(reader.take(reader.next()).mid(1));
    const int first = reader.next(), kind = first & 3;
    if (kind != Deliver) reader.next();  // the sender's running number
    message.number = readAddress(reader);
    if (kind == Report) {
        readReport(reader, message);
    } else {
        reader.next();  // protocol
        const TextCoding coding = codingOf(reader.next());
        constexpr std::array validityOctets{0, 7, 1, 7};
        if (kind == Deliver) message.time = readTime(reader);
        if (kind == Submit) reader.take(validityOctets[first >> 3 & 3]);
        readUserData(reader, coding, first & 0x40, message);
    }
    if (kind > Report || reader.cutShort()) return std::nullopt;
    return message;
}

QList<ShortMessage> storedMessages(const QList<QByteArray>& lines) {
    const auto isHead = [](const QByteArray& line) { return line.startsWith("+CMGR:") || line.startsWith("+CMGL:"); };
    QList<ShortMessage> messages;
    for (auto head = std::ranges::find_if(lines, isHead); head != lines.end();) {
        const auto next = head->startsWith("+CMGR:") ? lines.end() : std::find_if(head + 1, lines.end(), isHead);
        if (const auto message = storedMessage(*head, {head + 1, next})) messages << *message;
        head = next;
    }
    return messages;
}

QList<QByteArray> answerFields(const QByteArray& line) {
    QList<QByteArray> fields(1);
    bool quoted = false;
    for (const char letter : line.mid(line.indexOf(':') + 1).trimmed()) {
        if (letter == '"')
            quoted = !quoted;
        else if (letter == ',' && !quoted)
            fields.emplace_back();
        else
            fields.last() += letter;
    }
    return fields;
}

QString ussdText(const QByteArray& line) {
    const QList<QByteArray> fields = answerFields(line);
    const QByteArray text = fields.value(1);
    const int scheme = fields.value(2).toInt();
    const bool wide = (scheme == 0x11 || (scheme & 0xCC) == 0x48) && isHex(text);
    return wide ? ucs2Text(QByteArray::fromHex(text)) : QString::fromLatin1(text);
}
