/*
 * Sends an SQL statement as the single parameter "sql" of an RPC-style SOAP call and answers the
 * text of the result; records in it are ignored. Failures of callSoap() pass through to the
 * caller.
 */
#include "comm/web/RemoteSql.h"

#include "comm/web/Soap.h"
#include "session/Markers.h"
#include "session/Texts.h"

namespace {

constexpr Phrase notSetUp{
    u"فایل تنظیمات وب‌سرویس نیست یا کمتر از چهار سطر دارد: \u2066%1\u2069",
    u"The settings of the remote SQL service are missing or have fewer than four lines: %1",
    u"ملف إعدادات خدمة الويب مفقود أو فيه أقل من أربعة أسطر: \u2066%1\u2069"};

}  // namespace

QString VelmoraWebService::call(const QString& operation, const QString& statement) const {
    const QString space = "urn:MySOAPWebServiceIntf-VelmoraWebService";
    // The action is the namespace and the operation, such as
    // "urn:MySOAPWebServiceIntf-VelmoraWebService#SqlExec".
    return callSoap({.address = m_address,
                     .space = space,
                     .operation = operation,
                     .action = space + u'#' + operation,
                     .parameters = {{"sql", statement}},
                     .rpcStyle = true})
        .text;
}

VelmoraWebService GetVelmoraWebService() {
    const QStringList lines = markerLines(Marker::WebService);  // description, address, service, port
    if (lines.size() < 4) throw DeviceError(notSetUp.text().arg(markerPath(Marker::WebService)));
    // Only the address is used, although all four lines are demanded. An address that is empty or
    // malformed throws here, before any call.
    return VelmoraWebService(serviceAddress(lines[1]));
}
