/*
 * Shows an editor for each device setting the user may change, and writes them back on OK. The
 * table `fields` drives both steps: the constructor pairs its entries with editors, and accept
 * goes through these pairs.
 */
#include "comm/DeviceSettings.h"

#include "dialogs/DialogFrame.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Texts.h"

#include <QFormLayout>
#include <QLineEdit>

namespace {

struct Field {
    const char* group;
    const char* key;
    Phrase caption;
    bool isLibrary = false;  // library that the program loads: only a supervisor sets the path
};

constexpr Field fields[] = {
    {"libraries",
     "PcPos.dll",
     {u"کتابخانه کارت‌خوان", u"Terminal's library", u"مكتبة جهاز البطاقات"},
     true},
    {"cardTerminal", "address", {u"نشانی IP کارت‌خوان", u"Terminal's IP address", u"عنوان IP للجهاز"}},
    {"cardTerminal", "port", {u"درگاه کارت‌خوان", u"Terminal's port", u"منفذ الجهاز"}},
    {"libraries", "ProjectFax.dll", {u"کتابخانه فکس", u"Fax library", u"مكتبة الفاكس"}, true},
};

class SettingsWindow : public DialogFrame {
public:
    SettingsWindow() : DialogFrame("credit-card") {
        setHeading(Phrase{u"کارت‌خوان و فکس", u"Card terminal and fax", u"جهاز البطاقات والفاكس"});
        auto* lines = new QFormLayout;
        body().addLayout(lines);
        for (const Field& field : fields) {
            // A skipped entry gets no editor, so accept leaves its stored path untouched.
            if (field.isLibrary && session().CurrentUserSupervisor != 1) continue;
            auto* editor = new QLineEdit(setting(field.group, field.key), this);
            editor->setLayoutDirection(Qt::LeftToRight);
            lines->addRow(field.caption, editor);
            m_editors.emplace_back(&field, editor);
        }
        addOkAndCancel();
        setMinimumWidth(520);
        // The terminal's address and port are open to every user, so the list has a front even
        // without the libraries.
        m_editors.front().second->setFocus();
    }

    void accept() override {
        for (const auto& [field, editor] : m_editors) {
            const QString typed = editor->text().trimmed();
            // Persian or Arabic digits become Latin in address and port. A path stays as typed,
            // since a file's name may contain such digits.
            setSetting(field->group, field->key, field->isLibrary ? typed : latinDigits(typed));
        }
        DialogFrame::accept();
    }

private:
    // The pointers lead into the constant table, which outlives the window; the window owns the
    // editors.
    std::vector<std::pair<const Field*, QLineEdit*>> m_editors;
};

}  // namespace

void showDeviceSettings() {
    SettingsWindow().exec();
}
