// One HTTP request, waited for: windows are painted meanwhile but take no input. Certificates are checked, a redirect
// is followed only on the same server, and no message names more of an address than its host.
#pragma once

#include "comm/DeviceError.h"

#include <QList>
#include <QUrl>

#include <functional>
#include <optional>

struct HttpPost {
    QUrl address;
    QByteArray body;
    QList<std::pair<QByteArray, QByteArray>> headers = {};
    int withinMs = 0;  // for the whole exchange; 0: the setting web/timeLimit, at first 20 seconds
};

struct HttpAnswer {
    int status = 0;
    QByteArray body;
    bool ok() const { return status >= 200 && status < 300; }
    bool isRefusal() const { return (status >= 400 && status < 500) || status == 503; }  // the server did nothing
};

// Whatever the server answers, also a refusal. DeviceError without a whole answer in time; UnknownFate when the server
// may have had the request.
HttpAnswer post(const HttpPost& request);

// Told the bytes so far and of how many (-1: unknown), many times a second. False cancels.
using TransferProgress = std::function<bool(qint64 done, qint64 total)>;

struct HttpTransfer {
    QUrl address = {};
    std::optional<QByteArray> body = {};  // sent by POST; without a body the request is a GET
    QList<std::pair<QByteArray, QByteArray>> headers = {};
    qint64 longestAnswer = 4 << 20;
    TransferProgress progress = {};
};

struct TransferCancelled : std::exception {};

// As post(), for files: it takes as long as bytes move, and windows get their input meanwhile, so that one can cancel.
HttpAnswer transfer(const HttpTransfer& request);

// An address as a setting holds it: HTTPS unless it says "http://", and `path` unless it has one of its own.
// DeviceError when it is empty or no web address.
QUrl serviceAddress(const QString& stored, const QString& path = {});

DeviceError serviceError(const QUrl& address, const QString& reason);
