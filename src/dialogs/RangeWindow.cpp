#include "dialogs/RangeWindow.h"

#include "dialogs/DialogFrame.h"
#include "toolkit/values/Texts.h"

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpressionValidator>

namespace {

class TFrmMoveTable : public DialogFrame {
public:
    explicit TFrmMoveTable(const QString& title)
        : DialogFrame(QStringLiteral("funnel"), Phrase{u"بازيابي اطلاعات", u"Restore data", u"استعادة البيانات"}) {
        auto* fields = new QGridLayout;
        body().addWidget(new QLabel(title));
        body().addLayout(fields);
        addField(*fields, Phrase{u"از", u"From", u"من"}, EdtFrom);
        addField(*fields, Phrase{u"تا", u"To", u"إلى"}, EdtTo);
        layout()->setSizeConstraint(QLayout::SetFixedSize);
        enterWalk = {EdtFrom, EdtTo, &okButton()};
        mayConfirm = [this] {
            if (range().from <= range().to) return true;
            refuse(Phrase{u"پایان بازه پیش از آغاز آن است", u"The range ends before it begins",
                          u"نهاية المدى قبل بدايته"});
            EdtTo->setFocus(Qt::TabFocusReason);
            return false;
        };
    }
    MovedRange range() const {
        return {latinDigits(EdtFrom->text()).toLongLong(), latinDigits(EdtTo->text()).toLongLong()};
    }

    QLineEdit* const EdtFrom = new QLineEdit(QStringLiteral("0"), this);
    QLineEdit* const EdtTo = new QLineEdit(QStringLiteral("0"), this);

private:
    void addField(QGridLayout& fields, const QString& caption, QLineEdit* edit) {
        static const QRegularExpression digits(QStringLiteral("\\p{Nd}{0,10}"));
        const int row = fields.rowCount();
        fields.addWidget(fieldLabel(caption), row, 0);
        fields.addWidget(edit, row, 1);
        edit->setValidator(new QRegularExpressionValidator(digits, edit));
        edit->selectAll();
    }
};

}  // namespace

std::optional<MovedRange> askMovedRange(const QString& title) {
    TFrmMoveTable window(title);
    if (!window.run(window.EdtFrom) || window.EdtFrom->text().isEmpty() || window.EdtTo->text().isEmpty()) return {};
    const MovedRange range = window.range();
    return range.from == 0 && range.to == 0 ? std::nullopt : std::optional(range);
}
