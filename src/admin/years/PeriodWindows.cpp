/*
 * Asks in small modal dialogs for a fiscal year with its dates, a reading period, or the two
 * months of a payroll copy. Each function fills a FieldDialog from its preset, runs it and turns
 * the typed text into a plain struct. An empty optional stands for a cancelled window. The fields
 * live only as long as the local window, so their text is read before the function returns.
 */
#include "admin/years/PeriodWindows.h"

#include "admin/years/FieldDialog.h"
#include "toolkit/fields/DateEdit.h"

#include <QComboBox>
#include <QKeyEvent>

namespace {

constexpr Phrase yearCaption{u"سال مالی", u"Fiscal year", u"السنة المالية"},
    twoMethods{
        u"ايجاد سال مالي جديد به دو روش امکان پذير است\n"
        u"در روش پيوسته در گزارش گيري همه سالها مشاهده ميگردند\n"
        u"در روش گسسته در گزارش گيري صرفا يکسال مشاهده ميگردد",
        u"There are two ways to open a new fiscal year.\nContinuous: reports show all years at once.\n"
        u"Separate: reports show one year.",
        u"هناك طريقين للسنة المالية الجديدة\nفي المتواصله يمكنك الإبلاغ عن كل السنوات في وقت واحد\n"
        u"في المنفصلة تعرض التقارير سنة واحدة"},
    badMonth{u"ماه وارد شده صحیح نمی باشد", u"The month is not valid", u"الشهر غير صحيح"},
    badYear{u"سال وارد شده صحیح نمی باشد", u"The year is not valid", u"السنة غير صحيحة"};

class TFrmDoreh : public FieldDialog {
public:
    explicit TFrmDoreh(const YearMonth& preset)
        : FieldDialog(QStringLiteral("calendar3"), Phrase{u"تغيير دوره", u"Change the period", u"تغيير الفترة"}),
          EdtYear(addNumber(yearCaption, QString::number(preset.year), 5)),
          EdtMonthV(addNumber(Phrase{u"دوره", u"Period", u"الفترة"}, QString::number(preset.month), 2)) {
        // The month is checked first, so if both fields are wrong only the month is reported. An
        // empty month reads as 0 and is refused like 13.
        mayConfirm = [this] {
            if (period().month < 1 || period().month > 12) return refuseAt(EdtMonthV, badMonth);
            // The length is tested on the typed text because period() doesn't shorten it: 14050
            // would otherwise pass as a year.
            return (period().year > 0 && typedText(EdtYear).size() <= 4) || refuseAt(EdtYear, badYear);
        };
    }
    YearMonth period() const {
        // Zeros are appended to a short year, not put before it: 14 and 140 both become 1400, and
        // an empty field becomes 0, which the check refuses.
        return {typedText(EdtYear).leftJustified(4, u'0').toInt(), typedText(EdtMonthV).toInt()};
    }

    // Members are initialised in the order of their declaration, so the year is added to the
    // window before the month. Swapping these two lines would swap the fields.
    QLineEdit* const EdtYear;
    QLineEdit* const EdtMonthV;

protected:
    void keyPressEvent(QKeyEvent* event) override {
        // Down gives 1 and Up gives -1, so Down turns 1404 into 1405. Any other key gives 0 and
        // goes on to the base class, as do both arrows outside the year field.
        const int step = (event->key() == Qt::Key_Down) - (event->key() == Qt::Key_Up);
        if (step == 0 || focusWidget() != EdtYear) return FieldDialog::keyPressEvent(event);
        EdtYear->setText(QString::number(typedText(EdtYear).toInt() + step));
    }
};

}  // namespace

std::optional<FiscalYearAnswer> askFiscalYear(const FiscalYearAnswer& preset) {
    FieldDialog window(QStringLiteral("calendar-plus"),
                       Phrase{u"ايجاد سال مالي جديد", u"Create new financial year", u"إنشاء سنة مالية جديدة"},
                       Phrase{u"ایجاد سال", u"Create the year", u"إنشاء السنة"});
    QLineEdit* year = window.addNumber(yearCaption, preset.year.trimmed(), 4);
    const auto addDate = [&](const QString& caption, const QString& date) {
        // The window is the parent and deletes the field with itself.
        auto* edit = new RURDateEdit(&window);
        // Only a full date of ten characters, such as 1405/01/31, is filled in. With any other
        // preset the field stays as it was constructed.
        if (date.trimmed().size() == 10) edit->setText(date.trimmed());
        window.addField(caption, edit);
        return edit;
    };
    const QLineEdit* from = addDate(Phrase{u"شروع دوره", u"Period start", u"بداية الفترة"}, preset.from);
    const QLineEdit* to = addDate(Phrase{u"پایان دوره", u"Period end", u"نهاية الفترة"}, preset.to);
    window.addNote(twoMethods);
    // A year that is empty, zero or not a number counts as no answer, even if the window was
    // confirmed. The dates are handed on as typed.
    if (!window.run(year) || typedText(year).toInt() == 0) return {};
    return FiscalYearAnswer{typedText(year), typedText(from), typedText(to)};
}

std::optional<YearMonth> askReadingPeriod(const YearMonth& preset) {
    TFrmDoreh window(preset);
    return window.run(window.EdtYear) ? std::optional(window.period()) : std::nullopt;
}

std::optional<MonthMove> askMonthMove(const MonthMove& preset) {
    FieldDialog window(QStringLiteral("calendar3"),
                       Phrase{u"انتقال اطلاعات پرسنل", u"Copy payroll data", u"نقل بيانات الموظفين"});
    QLineEdit* fromYear =
        window.addNumber(Phrase{u"سال مبدأ", u"From year", u"من سنة"}, QString::number(preset.from.year), 4);
    const QComboBox* fromMonth =
        window.addMonthChoice(Phrase{u"ماه مبداء", u"From month", u"من شهر"}, preset.from.month);
    const QLineEdit* toYear =
        window.addNumber(Phrase{u"سال مقصد", u"To year", u"إلى سنة"}, QString::number(preset.to.year), 4);
    const QComboBox* toMonth = window.addMonthChoice(Phrase{u"ماه مقصد", u"To month", u"إلى شهر"}, preset.to.month);
    if (!window.run(fromYear)) return {};
    // The list index starts at 0, so the first entry is month 1. With nothing chosen the index is
    // -1, which gives the month 0. A year without a number also becomes 0.
    return MonthMove{{typedText(fromYear).toInt(), fromMonth->currentIndex() + 1},
                     {typedText(toYear).toInt(), toMonth->currentIndex() + 1}};
}
