#include "dialogs/ReplaceWindow.h"

#include "dialogs/DialogFrame.h"
#include "toolkit/values/Texts.h"

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>

namespace {

class TFrmChangeCode : public DialogFrame {
public:
    TFrmChangeCode(const QString& columnTitle, const QString& preset) : DialogFrame(QStringLiteral("pencil-square")) {
        setHeading(Phrase{u"عمليات تبديل کد به کد", u"Replace values", u"استبدال القيم"});
        auto* fields = new QGridLayout;
        body().addLayout(fields);
        addField(*fields, {u"ستون انتخابي براي جستجو : ", u"Column", u"العمود"}, new QLabel(columnTitle));
        addField(*fields, {u"تغيير عبارت از ", u"Replace", u"استبدال"}, cbfrom);
        addField(*fields, {u"به ", u"With", u"بـ"}, cbto);
        addField(*fields, {u"نوع جستجو", u"Match", u"نوع البحث"}, RdbWhole);
        fields->addWidget(new QRadioButton(Phrase{u"جستجوي عبارت مشابه ", u"Cells that contain the text", u"نص مشابه"}),
                          fields->rowCount(), 1);
        RdbWhole->setChecked(true);
        cbfrom->setText(preset);
        cbfrom->selectAll();
        enterWalk = {cbfrom, cbto};
        addOkAndCancel();
    }

    QLineEdit* const cbfrom = new QLineEdit(this);
    QLineEdit* const cbto = new QLineEdit(this);
    QRadioButton* const RdbWhole =
        new QRadioButton(Phrase{u"جستجوي دقيق عبارت ", u"Exactly this text", u"نص مطابق"}, this);

private:
    static void addField(QGridLayout& fields, const Phrase& caption, QWidget* field) {
        const int row = fields.rowCount();
        fields.addWidget(fieldLabel(caption), row, 0);
        fields.addWidget(field, row, 1);
    }
};

}  // namespace

std::optional<Replacement> askReplacement(const QString& columnTitle, const QString& preset) {
    TFrmChangeCode window(columnTitle, preset);
    if (!window.run(window.cbfrom)) return {};
    return Replacement{latinDigits(window.cbfrom->text()), latinDigits(window.cbto->text()),
                       window.RdbWhole->isChecked()};
}
