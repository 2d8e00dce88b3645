// The web service that offers updates, reached over HTTPS at the address of the settings. Nothing of it is trusted: a
// list counts only if all its names are bare file names, a file only with a signature that the public key confirms.
#pragma once

#include "comm/web/Http.h"
#include "session/Texts.h"

#include <QStringList>

enum class UpdateKind { Script, Package, Program };  // kinds of updates, in the order in which they are applied

QString typeName(UpdateKind kind);  // name of a kind in the service: "sql", "xml", "exe"

// Requests throw DeviceError with the reason, or TransferCancelled.
class UpdateService {
public:
    static constexpr Phrase notSetUp{
        u"به روزرسانی از سرور راه‌اندازی نشده است: نشانی سرور و کلید عمومی را در «تنظیمات به روزرسانی» وارد کنید.",
        u"Updates aren't set up: enter the server's address and the public key under \"Update settings\".",
        u"لم يتم إعداد التحديثات: أدخل عنوان الخادم والمفتاح العام في «إعدادات التحديث»."};

    UpdateService();  // throws if updates aren't set up
    static bool isSetUp();
    static bool isAddress(const QString& text);

    QString installation;  // code of the installation that the updates are for
    QString program;       // start form of the company that the updates are for
    TransferProgress progress;

    QStringList offered(UpdateKind kind, bool alsoOldOnes) const;
    QStringList offeredAfterPackages() const;
    QByteArray fetch(UpdateKind kind, const QString& name) const;
    void publish(UpdateKind kind, const QString& file) const;  // sends a file with its signature, NAME.sig beside it

private:
    QByteArray ask(const QString& target, HttpTransfer request) const;
    QStringList names(const QString& target) const;
    void send(UpdateKind kind, const QString& name, const QByteArray& content) const;
    void checkSignature(const QString& name, const QByteArray& content, const QByteArray& signature) const;

    QUrl m_address;
    QByteArray m_publicKey;
};
