#include "admin/update/UploadWindow.h"

#include "session/Services.h"
#include "toolkit/look/Fonts.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

namespace {

constexpr Phrase uploadHeading{u"ارسال به روزرسانی به سرور", u"Publish an update", u"نشر تحديث"},
    programCaption{u"نام Select", u"Select Name", u"اسم Select"}, serialCaption{u"سریال", u"Serial", u"الرقم التسلسلي"},
    sendCaption{u"ارسال", u"Send", u"إرسال"}, makeCaption{u"xml توليد", u"Make a package", u"إنشاء حزمة"},
    noProgram{u"نام Select را وارد نمایید", u"Enter the Select name", u"أدخل اسم Select"},
    needsSignatures{u"امضای هر فایل باید با پسوند sig کنار آن باشد.",
                    u"Each file needs its signature beside it, as NAME.sig.",
                    u"يجب أن يكون توقيع كل ملف بجانبه بالامتداد sig."};

struct Choice {
    UpdateKind kind;
    const char* key;
    const char* filter;
};
constexpr Choice choices[] = {{UpdateKind::Package, "Ctrl+1", "DLL (*.dll)"},
                              {UpdateKind::Script, "Ctrl+2", "SQL (*.sql);;TXT (*.txt)"},
                              {UpdateKind::Program, "Ctrl+3", "* (*)"}};

}  // namespace

UploadWindow::UploadWindow()
    : TransferWindow("cloud-arrow-up", uploadHeading),
      m_program(new QLineEdit(m_service.program, this)),
      m_installation(new QLineEdit(m_service.installation, this)) {
    m_service.progress = gauge();
    auto* addressee = new QHBoxLayout;
    for (const auto& [caption, editor] : {std::pair{programCaption, m_program}, {serialCaption, m_installation}}) {
        editor->setLayoutDirection(Qt::LeftToRight);
        editor->setFont(latinFont(10));
        connect(editor, &QLineEdit::textEdited, this, [this] { refuse({}); });
        addressee->addWidget(fieldLabel(caption));
        addressee->addWidget(editor, 1);
    }
    auto* adding = new QHBoxLayout;
    for (const Choice& choice : choices) {
        adding->addWidget(makeButton("+ " + kindCaption(choice.kind), choice.key,
                                     [this, &choice] { pickFiles(choice.kind, choice.filter); }));
    }
    adding->addStretch();
    body().insertLayout(0, addressee);
    body().insertLayout(1, adding);
    addOkAndCancel("Enter", sendCaption);
    addButton(makeCaption, "Ctrl+N", [] { ShowObject("FormWizard", {}, "6"); });  // page 6 makes packages
    mayConfirm = [this] {
        send();
        return false;
    };
    setStatus(needsSignatures);
    m_program->setFocus();
}

void UploadWindow::send() {
    m_service.program = m_program->text().trimmed();
    m_service.installation = m_installation->text().trimmed();
    if (m_service.program.isEmpty()) return refuse(noProgram);
    runJob([this] {
        for (UpdateFile& file : m_files) {
            if (file.state == UpdateFile::Done) continue;
            try {
                m_service.publish(file.kind, file.path);
                setState(file, UpdateFile::Done);
            } catch (const DeviceError& error) {
                addFailure(file, error);
            }
        }
    });
}
