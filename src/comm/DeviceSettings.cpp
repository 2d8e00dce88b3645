#include "comm/DeviceSettings.h"

#include "dialogs/DialogFrame.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Texts.h"

#include <QFormLayout>
#include <QLineEdit>

namespace {

struct Field {
    const char* group;
    const char* key;
    Phrase caption;
    bool isNumeric = false;
};

constexpr Field fields[] = {
    {"libraries",
     "PcPos.dll",
     {u"کتابخانه کارت‌خوان", u"Terminal's library", u"مكتبة جهاز البطاقات"}},
    {"cardTerminal",
     "address",
     {u"نشانی IP کارت‌خوان", u"Terminal's IP address", u"عنوان IP للجهاز"},
     true},
    {"cardTerminal", "port", {u"درگاه کارت‌خوان", u"Terminal's port", u"منفذ الجهاز"}, true},
    {"libraries", "ProjectFax.dll", {u"کتابخانه فکس", u"Fax library", u"مكتبة الفاكس"}},
};

class SettingsWindow : public DialogFrame {
public:
    SettingsWindow() : DialogFrame("credit-card") {
        setHeading(Phrase{u"کارت‌خوان و فکس", u"Card terminal and fax", u"جهاز البطاقات والفاكس"});
        auto* lines = new QFormLayout;
        body().addLayout(lines);
        for (const Field& field : fields) {
            QLineEdit* editor = m_editors.emplace_back(new QLineEdit(setting(field.group, field.key), this));
            editor->setLayoutDirection(Qt::LeftToRight);
            lines->addRow(field.caption, editor);
        }
        addOkAndCancel();
        setMinimumWidth(520);
        m_editors.first()->setFocus();
    }

    void accept() override {
        for (qsizetype index = 0; const Field& field : fields) {
            const QString typed = m_editors[index++]->text().trimmed();
            setSetting(field.group, field.key, field.isNumeric ? latinDigits(typed) : typed);
        }
        DialogFrame::accept();
    }

private:
    QList<QLineEdit*> m_editors;
};

}  // namespace

void showDeviceSettings() {
    SettingsWindow().exec();
}
