/*
 * Hands places to the desktop and fetches files over the network. A download is written part by
 * part as it arrives, and the target is committed only after the reply and all writes have
 * succeeded.
 */
#include "comm/web/Outside.h"

#include "session/UserPath.h"
#include "session/WholeFile.h"

#include <QDesktopServices>
#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QUrl>

namespace {

constexpr int longestSilence = 30000;  // milliseconds without a byte

}  // namespace

bool ShellApi(const QString& destination) {
    const QString place = destination.trimmed();
    const QUrl address(place);
    const bool isAddress = address.scheme().size() > 1;  // "C:\…" is a path
    return QDesktopServices::openUrl(isAddress ? address : QUrl::fromLocalFile(userPath(place)));
}

bool DownloadFile(const QString& address, const QString& file) {
    WholeFile target(userPath(file));
    if (!target.open(QIODevice::WriteOnly)) return false;
    QNetworkRequest request{QUrl(address.trimmed())};
    // After this silence Qt aborts the reply, which then finishes with an error. The loop below
    // relies on that, having no timer of its own.
    request.setTransferTimeout(longestSilence);
    QNetworkAccessManager network;
    const std::unique_ptr<QNetworkReply> reply(network.get(request));
    bool written = true;
    const auto store = [&] {
        const QByteArray part = reply->readAll();
        // After one failed write the flag stays false and later parts are read but no longer
        // written.
        written = written && target.write(part) == part.size();
    };
    QEventLoop waiting;
    QObject::connect(reply.get(), &QNetworkReply::readyRead, &waiting, store);
    QObject::connect(reply.get(), &QNetworkReply::finished, &waiting, &QEventLoop::quit);
    if (!reply->isFinished()) waiting.exec(QEventLoop::ExcludeUserInputEvents);
    // Takes what is still in the buffer once the loop has ended or was never entered.
    store();
    return reply->error() == QNetworkReply::NoError && written && target.commit();
}
