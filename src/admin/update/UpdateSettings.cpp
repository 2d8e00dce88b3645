/*
 * Lets the user edit the address of the update service, the public key and the installation code
 * in one dialog. The typed values are checked when the user confirms, and reach the settings only
 * after that. An UpdateService reads them when it is constructed, so new values count from the
 * next one on.
 */
#include "admin/update/UpdateSettings.h"

#include "admin/definitions/Package.h"
#include "admin/update/Signature.h"
#include "admin/update/UpdateService.h"
#include "admin/years/FieldDialog.h"
#include "session/SettingsFile.h"
#include "toolkit/look/Fonts.h"

#include <QLineEdit>

namespace {

constexpr Phrase heading{u"تنظیمات به روزرسانی", u"Update settings", u"إعدادات التحديث"},
    addressCaption{u"نشانی سرور", u"Server's address", u"عنوان الخادم"},
    keyCaption{u"کلید عمومی", u"Public key", u"المفتاح العام"},
    codeCaption{u"کد نصب", u"Installation code", u"رمز التثبيت"},
    note{u"این‌ها را از پشتیبان نرم افزار بگیرید.",
         u"Ask whoever supports your program for these.", u"احصل عليها من الدعم الفني."},
    noAddress{u"نشانی باید یک نشانی HTTPS باشد.", u"The address must begin with https://", u"هذا ليس عنوان HTTPS."},
    noKey{u"این یک کلید عمومی نیست.", u"This is not a public key.", u"هذا ليس مفتاحا عاما."};

}  // namespace

void showUpdateSettings() {
    FieldDialog dialog("key", heading);
    QLineEdit* address = dialog.addText(addressCaption, setting("update", "address"));
    QLineEdit* key = dialog.addText(keyCaption, setting("update", "publicKey"));
    QLineEdit* code = dialog.addText(codeCaption, installationCode());
    // All three values are Latin text, which would be shown in a confusing order in a window that
    // runs from right to left.
    for (QLineEdit* editor : {address, key, code}) {
        editor->setLayoutDirection(Qt::LeftToRight);
        editor->setFont(latinFont(10));
    }
    key->setMinimumWidth(400);
    code->setMaxLength(4);
    dialog.addNote(note);
    // An empty address or key is allowed: it switches the updates from the web service off.
    dialog.mayConfirm = [&] {
        if (!typedText(address).isEmpty() && !UpdateService::isAddress(typedText(address)))
            return dialog.refuseAt(address, noAddress);
        // refuseAt is reached only for a key that is neither empty nor valid, since || stops at
        // the first true operand.
        return typedText(key).isEmpty() || isPublicKey(typedText(key).toLatin1()) || dialog.refuseAt(key, noKey);
    };
    // After a cancel all three settings keep their former values.
    if (!dialog.run(address)) return;
    setSetting("update", "address", typedText(address));
    setSetting("update", "publicKey", typedText(key));
    setSetting("packages", "installationCode", typedText(code));
}
