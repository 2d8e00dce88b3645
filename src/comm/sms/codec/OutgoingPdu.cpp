#include "comm/sms/codec/OutgoingPdu.h"

#include "comm/sms/codec/SmsText.h"
#include "toolkit/values/Texts.h"

#include <QRandomGenerator>

namespace {

enum Coding { Gsm = 0x00, EightBit = 0x04, Ucs2 = 0x08 };
constexpr int submit = 0x11, asksReport = 0x20, hasHeader = 0x40, flashClass = 0x10;
constexpr int international = 0x91, national = 0x81;

enum class Chain { None, ShortReference, LongReference };

struct Outgoing {
    QString centre = {}, number = {};
    bool report = false, flash = false;
    Coding coding = Ucs2;
    int validity = 0xFF;
    Chain chain = Chain::None;
    QByteArray header = {};  // elements that every part carries
};

QByteArray octets(std::initializer_list<qsizetype> values) {
    QByteArray bytes;
    for (const qsizetype value : values) bytes += char(value);
    return bytes;
}

QByteArray SwapSemiOctets(const QString& digits) {
    QByteArray hex = digits.toLatin1();
    if (hex.size() % 2) hex += 'F';
    for (qsizetype at = 0; at < hex.size(); at += 2) std::swap(hex[at], hex[at + 1]);
    return QByteArray::fromHex(hex);
}

QString digitsOf(const QString& number) {
    return dialNumber(number).remove(u'+');
}

QByteArray typedAddress(const QString& digits) {
    return char(digits.startsWith(u'0') ? national : international) + SwapSemiOctets(digits);
}

// The length counts septets in the GSM alphabet, and the header then fills whole septets.
QByteArray userData(Coding coding, const QByteArray& elements, const QByteArray& payload) {
    const QByteArray header = elements.isEmpty() ? QByteArray() : char(elements.size()) + elements;
    if (coding != Gsm) return char(header.size() + payload.size()) + header + payload;
    const int skipped = int(header.size() * 8 + 6) / 7;
    return char(skipped + payload.size()) + Pack7Bit(payload, skipped).replace(0, header.size(), header);
}

Pdu encode(const Outgoing& message, const QByteArray& elements, const QByteArray& payload) {
    const QString centreDigits = digitsOf(message.centre), digits = digitsOf(message.number);
    const QByteArray centre = centreDigits.isEmpty() ? QByteArray() : typedAddress(centreDigits);
    const int first = submit | (message.report ? asksReport : 0) | (elements.isEmpty() ? 0 : hasHeader);
    const QByteArray unit = octets({first, 0, digits.size()}) + typedAddress(digits) +
                            octets({0, message.coding | (message.flash ? flashClass : 0), message.validity}) +
                            userData(message.coding, elements, payload);
    const QByteArray whole = char(centre.size()) + centre + unit;
    return {whole.toHex().toUpper(), int(unit.size())};
}

QList<Pdu> encodeParts(const Outgoing& message, const QList<QByteArray>& payloads) {
    if (digitsOf(message.number).isEmpty() || payloads.size() > 255) return {};
    const int reference = QRandomGenerator::global()->bounded(32766);
    QList<Pdu> parts;
    for (const QByteArray& payload : payloads) {
        const qsizetype count = payloads.size(), part = parts.size() + 1;
        QByteArray elements = message.header;
        if (message.chain == Chain::ShortReference) elements += octets({0, 3, reference, count, part});
        if (message.chain == Chain::LongReference) elements += octets({8, 4, reference >> 8, reference, count, part});
        parts << encode(message, elements, payload);
    }
    return parts;
}

QList<QByteArray> ucs2Payloads(const QString& text, int units) {
    QList<QByteArray> payloads;
    for (const QString& piece : cutUcs2(text, units)) payloads << ucs2Octets(piece);
    return payloads;
}

Outgoing submitOf(const QString& number, const SendOptions& options, Coding coding) {
    constexpr std::array periods{11, 71, 167, 169, 173, 255};
    return {.number = number,
            .report = options.RequestDeliveryReport,
            .coding = coding,
            .validity = periods[size_t(std::clamp(options.SMSValidity, 1, 6) - 1)]};
}

}  // namespace

QList<Pdu> BuildPduParts(const QString& number, const QString& text) {
    return encodeParts({.number = number, .report = true, .chain = Chain::LongReference}, ucs2Payloads(text, 66));
}

QList<Pdu> singlePdu(const QString& centre, const QString& number, const QString& text, bool deliveryReport) {
    return encodeParts({.centre = centre, .number = number, .report = deliveryReport, .validity = 0},
                       ucs2Payloads(text, 70).mid(0, 1));
}

QList<Pdu> textPdus(const QString& number, const QString& text, const SendOptions& options) {
    const auto septets = gsmSeptets(text);
    Outgoing message = submitOf(number, options, septets ? Gsm : Ucs2);
    message.flash = options.IsFlashSMS;
    const bool chained = options.IsConcatenatedSMS && (septets ? septets->size() > 160 : text.size() > 70);
    if (chained) message.chain = Chain::ShortReference;
    return encodeParts(message,
                       septets ? cutSeptets(*septets, chained ? 153 : 160) : ucs2Payloads(text, chained ? 67 : 70));
}

// A service indication in binary XML, pushed to the telephone's browser port.
QList<Pdu> wapPushPdus(const QString& number, const QString& text, const QString& url, const SendOptions& options) {
    if (url.trimmed().isEmpty()) return {};
    const auto inlineText = [](QString words) { return '\x03' + words.remove(QChar()).toUtf8() + '\0'; };
    const QByteArray push = QByteArray::fromHex(
                                "010601AE"  // push of a service indication
                                "02056A00"  // document of the indication, in UTF-8
                                "45C60B") +
                            inlineText(url.trimmed()) + '\x01' + inlineText(text) + "\x01\x01";
    Outgoing message = submitOf(number, options, EightBit);
    message.header = QByteArray::fromHex("05040B8423F0");
    const qsizetype room = push.size() > 133 ? 128 : 133;
    if (push.size() > room) message.chain = Chain::ShortReference;
    QList<QByteArray> payloads;
    for (qsizetype at = 0; at < push.size(); at += room) payloads << push.mid(at, room);
    return encodeParts(message, payloads);
}
