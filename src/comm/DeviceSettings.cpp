#include "comm/DeviceSettings.h"

#include "dialogs/DialogFrame.h"
#include "session/SettingsFile.h"

#include <QFormLayout>
#include <QLineEdit>
#include <QTabWidget>

namespace {

struct Field {
    const char* group;
    const char* key;
    Phrase caption;
};

constexpr Phrase address{u"نشانی", u"Address", u"العنوان"}, space{u"فضای نام", u"Namespace", u"نطاق الأسماء"},
    user{u"نام کاربری", u"User name", u"اسم المستخدم"}, password{u"رمز", u"Password", u"كلمة المرور"},
    senderNumber{u"شماره فرستنده", u"Sender's number", u"رقم المرسل"},
    library{u"فایل کتابخانه", u"Library file", u"ملف المكتبة"}, unchanged{u"بدون تغییر", u"unchanged", u"دون تغيير"};

class SettingsWindow : public DialogFrame {
public:
    SettingsWindow() : DialogFrame("sliders") {
        setHeading(Phrase{u"تنظیمات دستگاه‌ها و سرویس‌ها", u"Devices and services",
                          u"الأجهزة والخدمات"});
        body().addWidget(m_pages);
        addPage({u"کارت‌خوان", u"Card terminal", u"جهاز البطاقات"},
                {{"libraries", "PcPos.dll", library},
                 {"cardTerminal", "address", address},
                 {"cardTerminal", "port", {u"درگاه", u"Port", u"المنفذ"}}});
        addPage({u"سرویس پیامک", u"SMS provider", u"مزود الرسائل"},
                {{"smsProvider", "address", address},
                 {"smsProvider", "namespace", space},
                 {"smsProvider", "domain", {u"دامنه", u"Domain", u"النطاق"}}});
        addPage({u"پنل پیامک", u"SMS panel", u"لوحة الرسائل"}, {{"smsPanel", "address", address},
                                                                {"smsPanel", "namespace", space},
                                                                {"smsPanel", "user", user},
                                                                {"smsPanel", "password", password},
                                                                {"smsPanel", "sender", senderNumber}});
        addPage({u"پیامک دسته‌ای", u"SMS batches", u"دفعات الرسائل"},
                {{"smsBatch", "address", address},
                 {"smsBatch", "dtd", {u"نشانی DTD", u"DTD address", u"عنوان DTD"}},
                 {"smsBatch", "company", {u"شرکت", u"Company", u"الشركة"}},
                 {"smsBatch", "user", user},
                 {"smsBatch", "password", password},
                 {"smsBatch", "sender", senderNumber}});
        addPage({u"فکس", u"Fax", u"الفاكس"}, {{"libraries", "ProjectFax.dll", library}});
        addOkAndCancel();
        setMinimumWidth(580);
        m_editors.front().second->setFocus();
    }

    void accept() override {
        for (const auto& [field, editor] : m_editors)
            if (editor->isModified()) setSetting(field.group, field.key, editor->text());
        DialogFrame::accept();
    }

private:
    void addPage(const Phrase& title, std::initializer_list<Field> fields) {
        auto* page = new QWidget(m_pages);
        auto* lines = new QFormLayout(page);
        for (const Field& field : fields) {
            auto* editor = new QLineEdit(page);
            editor->setLayoutDirection(Qt::LeftToRight);
            if (qstrcmp(field.key, "password") == 0) {  // a stored one never comes back to the screen
                editor->setEchoMode(QLineEdit::Password);
                editor->setPlaceholderText(unchanged);
            } else {
                editor->setText(setting(field.group, field.key));
            }
            lines->addRow(field.caption, editor);
            m_editors.emplace_back(field, editor);
        }
        m_pages->addTab(page, title);
    }

    QTabWidget* m_pages = new QTabWidget(this);
    std::vector<std::pair<Field, QLineEdit*>> m_editors;
};

}  // namespace

void showDeviceSettings() {
    SettingsWindow().exec();
}
