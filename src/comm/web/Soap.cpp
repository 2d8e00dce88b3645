/*
 * Writes the envelope, posts it and reads the answer in one forward pass. callSoap() then sorts
 * the outcome: a result is returned, a fault becomes a DeviceError with the service's own words,
 * and an answer that can't be used is a DeviceError or an UnknownFate, depending on whether the
 * server refused the request.
 */
#include "comm/web/Soap.h"

#include "comm/UnknownFate.h"
#include "comm/web/ElementText.h"
#include "session/Texts.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace {

constexpr Phrase unreadable{u"پاسخ خوانا نیست (HTTP %1).", u"The answer can't be read (HTTP %1).",
                            u"تعذرت قراءة الرد (HTTP %1)."};

constexpr QLatin1String envelope11("http://schemas.xmlsoap.org/soap/envelope/"),
    envelope12("http://www.w3.org/2003/05/soap-envelope"), encoding11("http://schemas.xmlsoap.org/soap/encoding/"),
    schema("http://www.w3.org/2001/XMLSchema"), schemaInstance("http://www.w3.org/2001/XMLSchema-instance");

QByteArray envelopeOf(const SoapCall& call) {
    QByteArray document;
    QXmlStreamWriter xml(&document);
    xml.writeStartDocument();
    xml.writeStartElement("SOAP-ENV:Envelope");
    xml.writeAttribute("xmlns:SOAP-ENV", call.version12 ? envelope12 : envelope11);
    xml.writeAttribute("xmlns:xsd", schema);
    xml.writeAttribute("xmlns:xsi", schemaInstance);
    xml.writeStartElement("SOAP-ENV:Body");
    if (call.rpcStyle) xml.writeAttribute("SOAP-ENV:encodingStyle", encoding11);
    xml.writeStartElement(call.rpcStyle ? "NS1:" + call.operation : call.operation);
    // With the prefix only the operation is in the namespace. Without it the namespace is the
    // default one, which the parameters inherit.
    xml.writeAttribute(call.rpcStyle ? "xmlns:NS1" : "xmlns", call.space);
    for (const auto& [name, value] : call.parameters) {
        xml.writeStartElement(name);
        if (call.rpcStyle) xml.writeAttribute("xsi:type", "xsd:string");
        xml.writeCharacters(xmlCharacters(value));
        xml.writeEndElement();
    }
    // Also closes the operation, the body and the envelope.
    xml.writeEndDocument();
    return document.replace('\r', "&#13;");  // a reader would turn a bare carriage return into a line feed
}

// Goes to the next child with one of the names and stays inside it, skipping others with all they
// hold, such as a header before the body. Prefixes don't count. False means that the surrounding
// element has ended.
bool enter(QXmlStreamReader& xml, std::initializer_list<QStringView> names) {
    while (xml.readNextStartElement()) {
        if (std::ranges::find(names, xml.name()) != names.end()) return true;
        xml.skipCurrentElement();
    }
    return false;
}

// Reads the result's element: its children are records, whose children are fields.
SoapAnswer readResult(QXmlStreamReader& xml) {
    SoapAnswer answer{SoapAnswer::Result};
    // The inner loop consumes each record's end, so the end that stops this one is the result's
    // own. "<r>5</r>" gives the text "5", and "<r><row><Id>7</Id></row></r>" one record with Id 7.
    while (!xml.atEnd() && xml.readNext() != QXmlStreamReader::EndElement) {
        if (xml.isCharacters()) answer.text += xml.text();
        if (!xml.isStartElement()) continue;
        SoapRecord& record = answer.records.emplaceBack();
        while (xml.readNextStartElement()) {
            const QString name = xml.name().toString();
            // Reads past the field's end, as the loop needs to find the next field. A name that
            // comes twice keeps its last value.
            record[name] = elementText(xml);
        }
    }
    return answer;
}

// A service may quote the request in its complaint.
QString withoutPassword(QString text, const SoapCall& call) {
    for (const auto& [name, value] : call.parameters)
        if (name == "password" && !value.isEmpty()) text.replace(value, "***");
    // Shortened only after the replacement, since a password cut in half would no longer be found.
    return text.simplified().left(300);
}

}  // namespace

QUrl soapAddress(const QString& stored, const QString& path) {
    QUrl address = serviceAddress(stored, path);
    if (address.query().compare("wsdl", Qt::CaseInsensitive) == 0) address.setQuery(QString());
    return address;
}

QString xmlBoolean(bool value) {
    return value ? "true" : "false";
}

QString xmlCharacters(QString text) {
    return text.removeIf([](QChar letter) {
        const char16_t code = letter.unicode();
        // Surrogates lie below 0xFFFE and stay, so characters beyond 16 bits survive.
        return (code < u' ' && code != u'\t' && code != u'\n' && code != u'\r') || code >= 0xFFFE;
    });
}

SoapAnswer readSoapAnswer(const QByteArray& document) {
    // An XML declaration must stand at the very beginning; a blank line before it would make the
    // document unreadable.
    QXmlStreamReader xml(document.trimmed());
    if (!enter(xml, {u"Envelope"}) || !enter(xml, {u"Body"}) || !xml.readNextStartElement()) return {};
    SoapAnswer answer{xml.name() == u"Fault" ? SoapAnswer::Fault : SoapAnswer::Result};
    // The body's child only wraps the result, which is its first child. An empty wrapper is a
    // valid result without text.
    if (answer.kind == SoapAnswer::Result && xml.readNextStartElement()) answer = readResult(xml);
    // SOAP 1.1 names the reason "faultstring", 1.2 "Reason" with the text one level deeper, which
    // elementText() gathers as well.
    if (answer.kind == SoapAnswer::Fault && enter(xml, {u"faultstring", u"Reason"})) answer.text = elementText(xml);
    // An answer that breaks off within the result must not pass for a shorter one.
    return xml.hasError() ? SoapAnswer() : answer;
}

SoapAnswer callSoap(const SoapCall& call) {
    const HttpAnswer answer = post(
        {call.address,
         envelopeOf(call),
         {{"Content-Type", "text/xml; charset=UTF-8"}, {"SOAPAction", '"' + call.action.simplified().toUtf8() + '"'}}});
    const SoapAnswer read = readSoapAnswer(answer.body);
    // Looked at before the status, because SOAP 1.1 sends its faults with HTTP 500.
    if (read.kind == SoapAnswer::Fault) throw serviceError(call.address, withoutPassword(read.text, call));
    if (read.kind != SoapAnswer::Unreadable && answer.ok()) return read;
    const DeviceError failure = serviceError(call.address, unreadable.text().arg(answer.status));
    if (answer.isRefusal()) throw failure;
    // A page of HTML with status 200, for example, doesn't tell whether the operation was carried
    // out.
    throw UnknownFate(failure);
}
