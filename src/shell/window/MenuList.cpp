#include "shell/window/MenuList.h"

#include "catalog/DmLocal.h"
#include "dialogs/DialogLook.h"
#include "session/Services.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int listWidth = 312, numberWidth = 40;
constexpr Phrase program{u"نرم افزارهای مالی ولمورا", u"Corvanta Accounting Software", u"كورفانتا برامج المحاسبة"},
    numberTitle{u"ردیف", u"No.", u"رقم"}, captionTitle{u"عنوان", u"Entry", u"العنوان"};

constexpr const char16_t* modules[] = {
    u"حســابداري, خريد , فروش",       u"نرم افزار مدیریت مالی",
    u"نرم افزار نقد و بانک",          u"نرم افزار خرید و تدارکات",
    u"نرم افزار مدیریت فروش",         u"نرم افزار انبار کالا و مواد",
    u"مدیریت اموال و داراییهای ثابت", u"نرم افزار لــيست حقوق",
    u"دبیرخانه و پیگیری مکاتبات",     u"نرم افزار بایگانی تصویری",
    u"مدیریت بازاریابی و تبلیغات",    u"دفترچه تلفن ،ثبت تماسها",
    u"ثبت مراجعات ،جلسات ،مراسلات",   u"سررسید نامه و ارسال پیام کوتاه",
    u"تنظيمات کلي سيستم  ",           u"امکانات سيستم",
    u"درباره نرم افزار ...",          u"خـــــروج",
};

}  // namespace

MenuList::MenuList(QWidget* parent) : QWidget(parent), m_grid(new TZyStringGrid(this)) {
    resize(listWidth, 483);
    GridTable& table = m_grid->table();
    TZyColumn& number = table.columnCount() == 0 ? table.addColumn() : table.column(0);
    number.Title = numberTitle;
    number.Width = numberWidth;
    TZyColumn& caption = table.addColumn();
    caption.Title = captionTitle;
    caption.Width = listWidth - numberWidth;
    caption.ReadOnly = caption.MoveOnly = true;
    caption.Alignment = taRightJustify;
    table.Readonly = true;
    colourRows(table);
    table.columnsChanged();
    m_grid->setFrameShape(QFrame::NoFrame);
}

void MenuList::showCaptions(const QString& title, const QStringList& captions) {
    m_title = title;
    GridTable& table = m_grid->table();
    table.setRowCount(std::max(2, int(captions.size()) + 1));
    table.ClearAll();
    for (int row = 0; row < captions.size(); ++row) table.setCell(1, row + 1, captions[row]);
    update();
}

void MenuList::showModules() {
    QStringList captions;
    for (const char16_t* name : modules) captions << QString::fromUtf16(name);
    showCaptions(program, captions);
}

void MenuList::showEntriesOf(int objectId) {
    const QString title = DmLocal().QryObject.ExecSQLScaler(
        sql("Select Caption From Objects Where ObjectID=%n", objectId), QStringLiteral("Caption"));
    showCaptions(title, DmLocal().QryMenu.ExecSQL(
                            sql("Select MenuCaption From MenuDesignOrder Where MenuType=0 And ParentCode=0 And "
                                "ObjectID=%n Order By MenuOrder",
                                objectId),
                            QStringLiteral("MenuCaption")));
}

void MenuList::resizeEvent(QResizeEvent*) {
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
