/*
 * Draws a titled list of captions: a painted strip on top and a two-column grid below it. Two
 * sources feed it, a fixed table of module names and the top menu entries of one object in the
 * catalog, and both end in showCaptions, which keeps the title for paintEvent and refills the
 * grid. The main window docks it with the module names when no company is open.
 */
#include "shell/window/MenuList.h"

#include "catalog/Languages.h"
#include "catalog/OwnQueries.h"
#include "dialogs/DialogLook.h"
#include "session/Services.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int listWidth = 312, numberWidth = 40;
constexpr Phrase program{u"نرم افزارهای مالی ولمورا", u"Corvanta Accounting Software", u"كورفانتا برامج المحاسبة"},
    numberTitle{u"ردیف", u"No.", u"رقم"}, captionTitle{u"عنوان", u"Entry", u"العنوان"};

// The order here is the order on screen, as showModules copies the names from first to last.
constexpr Phrase modules[] = {
    {u"حســابداري, خريد , فروش", u"Accounting, purchases, sales", u"المحاسبة والمشتريات والمبيعات"},
    {u"نرم افزار مدیریت مالی", u"Financial management", u"الإدارة المالية"},
    {u"نرم افزار نقد و بانک", u"Cash and bank", u"النقد والبنك"},
    {u"نرم افزار خرید و تدارکات", u"Purchasing and supplies", u"المشتريات والتوريد"},
    {u"نرم افزار مدیریت فروش", u"Sales management", u"إدارة المبيعات"},
    {u"نرم افزار انبار کالا و مواد", u"Stores of goods and materials", u"مخازن البضائع والمواد"},
    {u"مدیریت اموال و داراییهای ثابت", u"Property and fixed assets", u"الممتلكات والأصول الثابتة"},
    {u"نرم افزار لــيست حقوق", u"Payroll", u"الرواتب"},
    {u"دبیرخانه و پیگیری مکاتبات", u"Correspondence", u"المراسلات"},
    {u"نرم افزار بایگانی تصویری", u"Picture archive", u"أرشيف الصور"},
    {u"مدیریت بازاریابی و تبلیغات", u"Marketing and advertising", u"التسويق والإعلان"},
    {u"دفترچه تلفن ،ثبت تماسها", u"Phone book and calls", u"دليل الهاتف والمكالمات"},
    {u"ثبت مراجعات ،جلسات ،مراسلات", u"Visits, meetings, mail", u"الزيارات والاجتماعات والبريد"},
    {u"سررسید نامه و ارسال پیام کوتاه", u"Diary and text messages", u"المفكرة والرسائل القصيرة"},
    {u"تنظيمات کلي سيستم  ", u"General settings", u"الإعدادات العامة"},
    {u"امکانات سيستم", u"Tools", u"الأدوات"},
    {u"درباره نرم افزار ...", u"About ...", u"حول البرنامج ..."},
    {u"خـــــروج", u"Exit", u"خروج"},
};

}  // namespace

MenuList::MenuList(QWidget* parent) : QWidget(parent), m_grid(new TZyStringGrid(this)) {
    resize(listWidth, 483);
    GridTable& table = m_grid->table();
    // The caption column must come out as column 1, where showCaptions writes, so a first column
    // that the grid already has is used for the numbers instead of adding another.
    TZyColumn& number = table.columnCount() == 0 ? table.addColumn() : table.column(0);
    number.Title = numberTitle;
    number.Width = numberWidth;
    TZyColumn& caption = table.addColumn();
    caption.Title = captionTitle;
    // The two widths fill the starting width exactly: 312 - 40 leaves 272 for the captions.
    caption.Width = listWidth - numberWidth;
    caption.ReadOnly = caption.MoveOnly = true;
    caption.Alignment = layoutDirection() == Qt::RightToLeft ? taRightJustify : taLeftJustify;
    table.Readonly = true;
    colourRows(table);
    table.columnsChanged();
    m_grid->setFrameShape(QFrame::NoFrame);
}

void MenuList::showCaptions(const QString& title, const QStringList& captions) {
    m_title = title;
    GridTable& table = m_grid->table();
    // Captions start at row 1, so the 18 modules take 19 rows. An empty list still gets two rows,
    // the second one blank.
    table.setRowCount(std::max(2, int(captions.size()) + 1));
    // Without this, a shorter list could leave captions of the longer one before it in the rows
    // that it doesn't fill.
    table.ClearAll();
    for (int row = 0; row < captions.size(); ++row) table.setCell(1, row + 1, captions[row]);
    // The title isn't part of the grid but painted by this widget, which has to be told to draw it
    // again.
    update();
}

void MenuList::showModules() {
    QStringList captions;
    for (const Phrase& name : modules) captions << name.text();
    showCaptions(program, captions);
}

void MenuList::showEntriesOf(int objectId) {
    const QString title = mainQuery().ExecSQLScaler(sql("Select Caption From Objects Where ObjectID=%n", objectId),
                                                    QStringLiteral("Caption"));
    const CaptionTable captions(u"MenuDesign");
    QStringList entries;
    TZyQuery menu = mainQuery();
    // ParentCode=0 keeps to the top level, so entries of submenus don't appear.
    menu.ExecSQL(
        sql("Select MenuCode,MenuCaption From MenuDesignOrder Where MenuType=0 And ParentCode=0 And "
            "ObjectID=%n Order By MenuOrder",
            objectId));
    for (; !menu.atEnd(); menu.next()) entries << captions.shown(menu.integer(u"MenuCode"), menu.text(u"MenuCaption"));
    showCaptions(CaptionTable(u"Objects").shown(objectId, title), entries);
}

void MenuList::resizeEvent(QResizeEvent*) {
    // The grid starts below the strip that paintEvent draws; both take its height from titleStrip,
    // or the grid would cover the title.
    m_grid->setGeometry(0, Measure::titleStrip, width(), height() - Measure::titleStrip);
}

void MenuList::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    const QRect strip(0, 0, width(), Measure::titleStrip);
    drawHeadStrip(painter, strip);
    painter.setFont(textFont(10.5, true));
    painter.drawText(strip.adjusted(12, 0, -12, 0), leadingEdge(layoutDirection()), m_title);
}
