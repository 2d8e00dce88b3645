/*
 * Shows a small window with two numbers, "so many of this currency = so many of the base", and
 * hands them back as a ratio. The stored ratio fills the fields, confirming needs both numbers
 * above 0, and cancelling gives no value, so a caller can tell it from an answer.
 */
#include "forms/entry/commands/currencies/RateWindow.h"

#include "dialogs/DialogFrame.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>

namespace {

class TFrmExchange : public DialogFrame {
public:
    TFrmExchange(const QString& currency, const QString& base, RateRatio stored)
        : DialogFrame(QStringLiteral("cash-coin")) {
        setHeading(Phrase{u"تنظيمات ارز", u"Rate of exchange", u"سعر الصرف"});
        auto* line = new QHBoxLayout;
        body().addLayout(line);
        for (QWidget* part :
             std::initializer_list<QWidget*>{edt1, new QLabel(currency), new QLabel("="), edt7, new QLabel(base)})
            line->addWidget(part);
        edt1->setText(stored.ofCurrency.text());
        edt7->setText(stored.ofBase.text());
        edt1->selectAll();
        enterWalk = {edt1, edt7};
        addOkAndCancel("Enter", Phrase{u"ذخيره", u"Save", u"حفظ"});
        mayConfirm = [this] {
            // Testing the smaller number covers both. Text that can't be read counts as 0 and is
            // refused too.
            const bool isSound = std::min(ratio().ofCurrency, ratio().ofBase) > Amount();
            refuse(isSound ? QString()
                           : Phrase{u"هر دو عدد باید بیشتر از صفر باشند", u"Both numbers must be above 0",
                                    u"يجب أن يكون العددان أكبر من صفر"}
                                 .text());
            return isSound;
        };
    }

    RateRatio ratio() const {
        // Digits typed in Persian or Arabic script are turned into Latin ones before parsing.
        const auto numberIn = [](const QLineEdit* edit) { return amountOrZero(latinDigits(edit->text())); };
        return {numberIn(edt1), numberIn(edt7)};
    }

    // Initialised before the constructor's body runs, which already places and fills both fields.
    QLineEdit* const edt1 = new QLineEdit(this);
    QLineEdit* const edt7 = new QLineEdit(this);
};

}  // namespace

std::optional<RateRatio> askRateRatio(const QString& currency, const QString& base, RateRatio stored) {
    TFrmExchange window(currency, base, stored);
    return window.run(window.edt1) ? std::optional(window.ratio()) : std::nullopt;
}
