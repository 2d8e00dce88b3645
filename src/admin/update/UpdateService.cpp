/*
 * Talks to the update service: builds the requests, checks the names in its lists and returns a
 * file only after its signature has been confirmed. All requests pass through ask, which adds the
 * common headers and the progress function and turns a refusal into an exception. Lists go through
 * names, downloads through fetch, and publish applies the same checks to a local file before it
 * sends anything. The address and key are read once, in the constructor, so an object doesn't
 * notice later changes of the settings.
 */
#include "admin/update/UpdateService.h"

#include "admin/definitions/Package.h"
#include "admin/update/Signature.h"
#include "session/Session.h"
#include "session/SettingsFile.h"

#include <QRegularExpression>
#include <QUuid>

namespace {

constexpr Phrase noFileName{u"«\u2066%1\u2069» نام مجازی برای فایل نیست.",
                            u"\"%1\" is not allowed as the name of a file.", u"«\u2066%1\u2069» ليس اسما مسموحا لملف."},
    wrongSignature{u"امضای فایل \u2066%1\u2069 درست نیست: فایل تغییر کرده یا با کلید دیگری امضا شده است.",
                   u"The signature of %1 is wrong: the file was changed, or signed with another key.",
                   u"توقيع الملف \u2066%1\u2069 غير صحيح: تم تغييره أو وقع بمفتاح آخر."},
    refused{u"سرور درخواست \u2066%1\u2069 را با کد %2 رد کرد.", u"The server refused %1 (code %2).",
            u"رفض الطلب \u2066%1\u2069 بالرمز %2."},
    unreadable{u"فایل \u2066%1\u2069 خوانده نشد.", u"%1 can't be read.", u"تعذرت قراءة الملف \u2066%1\u2069."};

// Upper limits for answers in bytes: 256 KiB for a list, 4 KiB for a signature and 512 MiB for a
// file.
constexpr qint64 longestList = 256 << 10, longestSignature = 4 << 10, longestFile = 512 << 20;

QString encoded(const QString& value) {
    return QString::fromLatin1(QUrl::toPercentEncoding(value.trimmed()));
}

// Refuses empty names, a leading dot, two dots in a row, path separators and other characters that
// file names can't hold on Windows. The limit counts UTF-8 bytes, not letters: 101 Persian letters
// of two bytes each make 202 and are refused. The message shows the first 60 characters at most.
void checkName(const QString& name) {
    static const QRegularExpression unfit(R"(^$|^\.|\.\.|[/\\:"<>|?*\x00-\x1f])");
    if (name.contains(unfit) || name.toUtf8().size() > 200) throw DeviceError(noFileName.text().arg(name.left(60)));
}

QByteArray contentOf(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) throw DeviceError(unreadable.text().arg(QFileInfo(path).fileName()));
    return file.readAll();
}

}  // namespace

// The array follows the order of UpdateKind.
QString typeName(UpdateKind kind) {
    return std::array{"sql", "xml", "exe"}[size_t(kind)];
}

bool UpdateService::isAddress(const QString& text) {
    try {
        // An address that parses but has another scheme than https is refused as well, so updates
        // can't be set up over plain HTTP.
        return serviceAddress(text).scheme() == u"https";
    } catch (const DeviceError&) {
        return false;
    }
}

bool UpdateService::isSetUp() {
    return isAddress(setting("update", "address")) && isPublicKey(setting("update", "publicKey").toLatin1());
}

// Without an installation code the requests carry "0000". The check in the body comes before
// serviceAddress, so that missing settings give the message about the setup.
UpdateService::UpdateService()
    : installation(installationCode().isEmpty() ? QStringLiteral("0000") : installationCode()),
      program(session().StartFormName.trimmed()),
      m_publicKey(setting("update", "publicKey").toLatin1()) {
    if (!isSetUp()) throw DeviceError(notSetUp);
    m_address = serviceAddress(setting("update", "address"));
}

QByteArray UpdateService::ask(const QString& target, HttpTransfer request) const {
    // A query or fragment in the configured address would end up in the middle of the joined one,
    // so both are dropped. The target is already percent-encoded by the callers; fromEncoded keeps
    // it from being encoded twice.
    const QByteArray root = m_address.toEncoded(QUrl::RemoveQuery | QUrl::RemoveFragment);
    request.address = QUrl::fromEncoded(root + (root.endsWith('/') ? "ws/" : "/ws/") + target.toLatin1());
    request.headers += {{"Accept", "text/html, */*"}, {"User-Agent", "Mozilla/3.0 (compatible; Indy Library)"}};
    request.progress = progress;
    HttpAnswer answer = transfer(request);
    // The message names the last part of the path without the query, such as wsUpdateClient.php.
    if (!answer.ok())
        throw serviceError(m_address, refused.text().arg(request.address.fileName(), QString::number(answer.status)));
    return std::move(answer.body);
}

QStringList UpdateService::names(const QString& target) const {
    static const QRegularExpression separator("[*\r\n]");
    const QByteArray answer =
        ask(target, {.headers = {{"Content-Type", "text/xml; charset=utf-8"}, {"Accept-Charset", "UTF-8"}},
                     .longestAnswer = longestList});
    QStringList found;
    // Names are separated by asterisks or line breaks: "a.dll*a.dll.sig*b.dll" gives a.dll and
    // b.dll. A byte order mark would otherwise stick to the first name.
    for (const QString& piece : QString::fromUtf8(answer).remove(QChar::ByteOrderMark).split(separator)) {
        // Signatures are left out of the list, since each is fetched with its file.
        if (piece.trimmed().isEmpty() || piece.trimmed().endsWith(SignatureEnding)) continue;
        found += piece.trimmed();
        // One unfit name throws and so discards the whole list.
        checkName(found.last());
    }
    found.removeDuplicates();
    return found;
}

QStringList UpdateService::offered(UpdateKind kind, bool alsoOldOnes) const {
    // Program files are listed by the start form, scripts and packages by the installation code.
    const QString who = "&sysid=" + encoded(kind == UpdateKind::Program ? program : installation),
                  all = alsoOldOnes ? "&allupdate=1" : "&allupdate=0";
    // The order of the parameters depends on the kind: packages ask with typ, allupdate, sysid,
    // the others with typ, sysid, allupdate.
    return names("wsUpdateClient.php?typ=" + typeName(kind) + (kind == UpdateKind::Package ? all + who : who + all));
}

QStringList UpdateService::offeredAfterPackages() const {
    return names("wsUpdateServer.php?typ=xml&sysid=" + encoded(installation));
}

void UpdateService::checkSignature(const QString& name, const QByteArray& content, const QByteArray& signature) const {
    if (!isSigned(name, content, signature, m_publicKey)) throw DeviceError(wrongSignature.text().arg(name));
}

// Returns content only if the signature fits both it and the requested name. Packages lie in a
// folder named after the installation; scripts and program files in one named after the start
// form.
QByteArray UpdateService::fetch(UpdateKind kind, const QString& name) const {
    checkName(name);
    const QString target =
        typeName(kind) + u'/' + encoded(kind == UpdateKind::Package ? installation : program) + u'/' + encoded(name);
    // The small signature comes first: if the service has none, the request throws before a large
    // download begins.
    const QByteArray signature = ask(target + SignatureEnding, {.longestAnswer = longestSignature});
    const QByteArray content = ask(target, {.longestAnswer = longestFile});
    checkSignature(name, content, signature);
    return content;
}

void UpdateService::send(UpdateKind kind, const QString& name, const QByteArray& content) const {
    // A random boundary of 32 hex digits, which is most unlikely to occur in the content.
    const QByteArray boundary = QUuid::createUuid().toByteArray(QUuid::Id128);
    // The name goes between the quotes unescaped. This relies on checkName, which refuses quotes
    // and line breaks, so a new caller has to check the name first.
    const QByteArray head = "--" + boundary + "\r\nContent-Disposition: form-data; name=\"file\"; filename=\"" +
                            name.toUtf8() +
                            "\"\r\nContent-Type: " + (kind == UpdateKind::Script ? "txt/txt" : "dll/dll") + "\r\n\r\n";
    ask("up.php?typ=" + typeName(kind) + "&sysid=" + encoded(installation) + "&Selectid=" + encoded(program),
        {.body = head + content + "\r\n--" + boundary + "--\r\n",
         .headers = {{"Content-Type", "multipart/form-data; boundary=" + boundary}}});
}

// Sends a file and its signature. Throws if the name or the signature is wrong, since every installation would refuse
// such a file.
void UpdateService::publish(UpdateKind kind, const QString& file) const {
    const QString name = QFileInfo(file).fileName();
    checkName(name);
    // The signature must exist beside the file as NAME.sig; if either can't be read, nothing is
    // sent.
    const QByteArray content = contentOf(file), signature = contentOf(file + SignatureEnding);
    checkSignature(name, content, signature);
    send(kind, name, content);
    send(kind, name + SignatureEnding, signature);
}
