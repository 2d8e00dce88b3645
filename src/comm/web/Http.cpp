/*
 * Sends a request and waits in a local event loop until the reply is finished, a time limit runs
 * out or too many bytes have come. The loop's end says nothing about success: answerOf() then
 * judges the reply's state and gives an answer or throws. post() limits the whole exchange, while
 * transfer() limits only the silence between bytes and can be cancelled.
 */
#include "comm/web/Http.h"

#include "comm/UnknownFate.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"

#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>

namespace {

constexpr Phrase failed{u"خطا در ارتباط با سرويس دهنده", u"The service could not be reached",
                        u"خطأ في الاتصال بمزود الخدمة"},
    noAddress{u"نشانی سرویس دهنده در تنظیمات وارد نشده یا نادرست است.",
              u"The address of the service is missing from the settings, or is not a web address.",
              u"عنوان الخدمة غير موجود في الإعدادات أو غير صحيح."},
    late{u"پاسخی به‌موقع نرسید.", u"No answer came in time.", u"لم يصل الرد في الوقت المحدد."},
    endless{u"پاسخ بیش از اندازه بزرگ است.", u"The answer is too long.", u"الرد طويل جدا."},
    untrusted{u"گواهی سرویس دهنده پذیرفته نشد.", u"No secure connection: the server's certificate was not accepted.",
              u"لم تقبل شهادة الخادم."},
    broken{u"ارتباط برقرار نشد یا نیمه‌کاره ماند.",
           u"The connection was refused or broke off.", u"رفض الاتصال أو انقطع."};

constexpr qint64 longestAnswer = 4 << 20;

// The caller's limit goes first, then the setting, then 20 seconds. A setting that is missing or
// no number reads as 0 and so gives the default.
int timeLimit(int wanted = 0) {
    if (wanted > 0) return wanted;
    const int stored = setting("web", "timeLimit").toInt();
    return stored > 0 ? stored : 20000;
}

// Qt reports a status from 400 on as an error, too; only those of the line itself leave us without an answer.
bool lineFailed(const QNetworkReply& reply, int status) {
    const bool ofTheLine =
        reply.error() != QNetworkReply::NoError && reply.error() < QNetworkReply::ContentAccessDenied;
    // A 404 carries an error beyond ContentAccessDenied and passes as an answer. Status 0 means
    // that no reply line came, and below 400 an error of any sort spoils the answer.
    return status == 0 || ofTheLine || (status < 400 && reply.error() != QNetworkReply::NoError);
}

QNetworkRequest headOf(const auto& request) {
    QNetworkRequest head(request.address);
    head.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::SameOriginRedirectPolicy);
    head.setMaximumRedirectsAllowed(5);
    for (const auto& [name, value] : request.headers) head.setRawHeader(name, value);
    return head;
}

HttpAnswer answerOf(QNetworkReply& reply, const QUrl& address, qint64 longest) {
    // The order decides the message. A reply given up for its size is unfinished too and would be
    // called late, and a refused certificate would count as a broken line.
    if (reply.bytesAvailable() > longest) throw serviceError(address, endless);
    if (!reply.isFinished()) throw serviceError(address, late);
    if (reply.error() == QNetworkReply::SslHandshakeFailedError) throw serviceError(address, untrusted);
    const int status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (lineFailed(reply, status)) throw serviceError(address, broken);
    return {status, reply.readAll()};
}

}  // namespace

DeviceError serviceError(const QUrl& address, const QString& reason) {
    return DeviceError(failed.text() + " (" + address.host() + "): " + reason);
}

QUrl serviceAddress(const QString& stored, const QString& path) {
    const QString text = stored.trimmed();
    // The search is for "://" and not for a scheme, because QUrl would take the host in
    // "localhost:8080" for one.
    QUrl address(text.contains("://") ? text : "https://" + text);
    if (!address.isValid() || address.host().isEmpty() || (address.scheme() != "https" && address.scheme() != "http"))
        throw DeviceError(noAddress);
    // A lone "/" counts as no path, so "example.com/" gets the given one and "example.com/api"
    // keeps its own.
    if (address.path().size() <= 1 && !path.isEmpty()) address.setPath(path);
    return address;
}

HttpAnswer post(const HttpPost& request) {
    QNetworkAccessManager network;
    const std::unique_ptr<QNetworkReply> reply(network.post(headOf(request), request.body));
    QEventLoop waiting;
    bool wentOut = false;
    // From here on the server may have acted on the request, so a later failure becomes
    // UnknownFate. An earlier one stays a plain DeviceError.
    QObject::connect(reply.get(), &QNetworkReply::requestSent, &waiting, [&] { wentOut = true; });
    QTimer::singleShot(timeLimit(request.withinMs), &waiting, &QEventLoop::quit);
    QObject::connect(reply.get(), &QNetworkReply::finished, &waiting, &QEventLoop::quit);
    // Ends the wait at once, so that an endless answer can't fill the memory until the time is up.
    QObject::connect(reply.get(), &QNetworkReply::readyRead, &waiting, [&] {
        if (reply->bytesAvailable() > longestAnswer) waiting.quit();
    });
    // A finished reply sends no further signal, and the loop would wait out the whole limit.
    if (!reply->isFinished()) waiting.exec(QEventLoop::ExcludeUserInputEvents);

    try {
        return answerOf(*reply, request.address, longestAnswer);
    } catch (const DeviceError& failure) {
        if (wentOut) throw UnknownFate(failure);
        throw;
    }
}

HttpAnswer transfer(const HttpTransfer& request) {
    QNetworkAccessManager network;
    const std::unique_ptr<QNetworkReply> reply(request.body ? network.post(headOf(request), *request.body)
                                                            : network.get(headOf(request)));
    QEventLoop waiting;
    QTimer silence, tick;
    qint64 done = 0, total = -1;
    const auto moved = [&](qint64 bytes, qint64 ofBytes) {
        done = bytes;
        total = ofBytes;
        // Starts the count again with the interval set below, so a slow transfer lasts as long as
        // something moves.
        silence.start();
        if (reply->bytesAvailable() > request.longestAnswer) waiting.quit();
    };
    const auto goesOn = [&] { return !request.progress || request.progress(done, total); };
    QObject::connect(reply.get(), &QNetworkReply::uploadProgress, &waiting, moved);
    QObject::connect(reply.get(), &QNetworkReply::downloadProgress, &waiting, moved);
    QObject::connect(reply.get(), &QNetworkReply::finished, &waiting, &QEventLoop::quit);
    silence.callOnTimeout(&waiting, &QEventLoop::quit);
    // Asks 25 times a second, even while no byte moves, so a stalled transfer can be cancelled
    // before its silence runs out.
    tick.callOnTimeout([&] {
        if (!goesOn()) waiting.quit();
    });
    silence.start(timeLimit());
    tick.start(40);
    if (!reply->isFinished()) waiting.exec();

    // The loop's end doesn't tell a cancellation from a timeout, so the callback is asked once
    // more and must still answer false. A false at this point also discards an answer that is
    // complete.
    if (!goesOn()) throw TransferCancelled();
    return answerOf(*reply, request.address, request.longestAnswer);
}
