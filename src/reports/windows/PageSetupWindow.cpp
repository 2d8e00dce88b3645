/*
 * Lets the user change a report's page and printer in one modal window. ask() opens it with the
 * current values and, once it is accepted, passes them to the caller's page, to the station's
 * printer and, with the right to do so, to the stored report. The fields are the window's state:
 * page() reads them back into a ReportPage, which takePaper() uses for a new paper size and
 * accept() for its check. ShowForm() does the same for a report known by its id, starting from its
 * stored page.
 */
#include "reports/windows/PageSetupWindow.h"

#include "catalog/Definition.h"
#include "catalog/DmLocal.h"
#include "catalog/menus/Menus.h"
#include "reports/FrmReports.h"
#include "reports/Printing.h"
#include "toolkit/look/Fonts.h"

#include <QComboBox>
#include <QDoubleSpinBox>
#include <QGridLayout>
#include <QLabel>

namespace {
constexpr double leastPrintable = 15 * dotsPerMillimetre;
// Kept as the paper's name whatever the language; the list shows a translated word for it.
const QString custom = QStringLiteral("Custom");
}  // namespace

// Without a stored definition nothing is asked. The page handed in is not read, and is replaced
// only after OK.
bool TFrmPrinterOption::ShowForm(ReportPage& FQuickRep, int FReportID) {
    const auto stored = FReportID > 0 ? definition(FReportID) : nullptr;
    if (!stored) return false;
    ReportPage page = storedPage(stored->object);
    if (!PageSetupWindow::ask(page, FReportID, stored->object.ByName(u"Name"))) return false;
    FQuickRep = page;
    return true;
}

bool PageSetupWindow::ask(ReportPage& page, int reportId, const QString& reportName, QWidget* parent) {
    PageSetupWindow window(page, stationPrinter(reportName), parent);
    if (window.exec() != QDialog::Accepted) return false;
    const bool forEverybody = reportId > 0 && mayChangeForAll() && DmLocal().GetUserAccess(reportId).CanEdit;
    // Must come before `page` is overwritten, since it still holds the old values: an unchanged
    // page isn't stored again.
    if (forEverybody && window.page() != page) storePage(reportId, window.page());
    page = window.page();
    setStationPrinter(reportName, window.m_printer->currentData().toString());
    return true;
}

PageSetupWindow::PageSetupWindow(const ReportPage& page, const QString& printer, QWidget* parent)
    : DialogFrame(QStringLiteral("sliders"), parent),
      m_fields(new QGridLayout),
      m_paper(new QComboBox(this)),
      m_direction(new QComboBox(this)) {
    setHeading(
        Phrase{u"تنظیم صفحه (میلی‌متر)", u"Page set-up (millimetres)", u"إعداد الصفحة (مليمتر)"});
    body().addLayout(m_fields);
    m_fields->setSpacing(8);
    // Keeps the window at the size its fields need; it can't be resized.
    layout()->setSizeConstraint(QLayout::SetFixedSize);

    for (const QString& name : paperNames())
        m_paper->addItem(name == u"Roll" ? Phrase{u"رول", u"Roll", u"لفافة"}.text() : name, name);
    m_paper->addItem(Phrase{u"دلخواه", u"Custom", u"مخصص"}, custom);
    // A paper name that isn't in the list is shown as custom, with its measures kept.
    m_paper->setCurrentIndex(m_paper->findData(paperNames().contains(page.paperSize) ? page.paperSize : custom));
    m_direction->addItems({Phrase{u"عمودی", u"Portrait", u"عمودي"}, Phrase{u"افقی", u"Landscape", u"أفقي"}});
    m_direction->setCurrentIndex(page.landscape);
    addField(Phrase{u"کاغذ", u"Paper", u"الورق"}, m_paper, 0, 0);
    addField(Phrase{u"جهت", u"Direction", u"الاتجاه"}, m_direction, 0, 1);
    m_width = addMeasure(Phrase{u"عرض", u"Width", u"العرض"}, page.width, 2000, 1, 0);
    m_height = addMeasure(Phrase{u"طول", u"Height", u"الطول"}, page.height, 2000, 1, 1);
    // A spin box shows this text at its minimum, here 0, in place of the number.
    m_height->setSpecialValueText(Phrase{u"به اندازه متن", u"As needed", u"حسب الحاجة"});
    m_top = addMeasure(Phrase{u"حاشیه بالا", u"Top margin", u"الهامش العلوي"}, page.margins.top(), 200, 2, 0);
    m_bottom = addMeasure(Phrase{u"حاشیه پایین", u"Bottom margin", u"الهامش السفلي"}, page.margins.bottom(), 200, 2, 1);
    m_right = addMeasure(Phrase{u"حاشیه راست", u"Right margin", u"الهامش الأيمن"}, page.margins.right(), 200, 3, 0);
    m_left = addMeasure(Phrase{u"حاشیه چپ", u"Left margin", u"الهامش الأيسر"}, page.margins.left(), 200, 3, 1);
    // Connected after the fields are filled: choosing the stored paper above must not replace
    // stored measures, and takePaper() needs the boxes for width and height.
    connect(m_paper, &QComboBox::currentIndexChanged, this, [this] { takePaper(); });

    // A printer that is switched off just now stays the choice.
    QStringList printers = frmReports().Printers() << printer;
    // An empty name means the default printer, which has an item of its own.
    printers.removeAll(QString());
    printers.removeDuplicates();
    m_printer = new QComboBox(this);
    m_printer->addItem(Phrase{u"چاپگر پیش‌فرض", u"Default printer", u"الطابعة الافتراضية"}, QString());
    for (const QString& name : std::as_const(printers)) m_printer->addItem(name, name);
    // The default printer stands first, so the others are one further on. For an empty name
    // indexOf() gives -1, and -1 + 1 chooses the default.
    m_printer->setCurrentIndex(int(printers.indexOf(printer)) + 1);
    addField(Phrase{u"چاپگر", u"Printer", u"الطابعة"}, m_printer, 4, 0, 3);
    addOkAndCancel();
    m_paper->setFocus();
}

// A column here is a pair in the grid, label and editor: column 1 takes the grid's columns 2 and
// 3. The span counts grid columns, so 3 stretches an editor below both pairs.
void PageSetupWindow::addField(const QString& label, QWidget* editor, int row, int column, int span) {
    editor->setMinimumWidth(120);
    m_fields->addWidget(fieldLabel(label), row, 2 * column);
    m_fields->addWidget(editor, row, 2 * column + 1, 1, span);
}

QDoubleSpinBox* PageSetupWindow::addMeasure(const QString& label, double value, double most, int row, int column) {
    auto* box = new QDoubleSpinBox(this);
    box->setLocale(QLocale::c());
    box->setFont(readsFromLeft() ? sessionFont() : amountFont());
    box->setAlignment(Qt::AlignRight | Qt::AlignAbsolute);
    box->setDecimals(1);
    // The range has to be set before the value: a new box ends at 99.99 and would cut a width of
    // 210 down to that.
    box->setRange(0, most);
    box->setValue(value);
    addField(label, box, row, column);
    return box;
}

// Takes just width and height from the chosen paper; margins and direction stay as entered.
void PageSetupWindow::takePaper() {
    ReportPage chosen = page();
    chosen.setPaper(m_paper->currentData().toString());
    m_width->setValue(chosen.width);
    m_height->setValue(chosen.height);
}

ReportPage PageSetupWindow::page() const {
    return {m_direction->currentIndex() == 1,
            m_paper->currentData().toString(),
            m_width->value(),
            m_height->value(),
            {m_left->value(), m_top->value(), m_right->value(), m_bottom->value()}};
}

void PageSetupWindow::accept() {
    const ReportPage chosen = page();
    // 100 mm of paper with side margins of 50 and 40 leaves 10, less than the 15 required. A roll
    // is checked for its width alone. When refused, the window stays open with the focus on a
    // margin to reduce.
    const bool narrow = chosen.printableWidth() < leastPrintable;
    if (!narrow && (chosen.isRoll() || chosen.printableHeight() >= leastPrintable)) return DialogFrame::accept();
    refuse(Phrase{u"میان حاشیه‌ها جایی برای چاپ نمی‌ماند",
                  u"The margins leave no room to print", u"لا تترك الهوامش مكانا للطباعة"});
    (narrow ? m_right : m_top)->setFocus();
}
