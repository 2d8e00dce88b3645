/*
 * Builds the menu as a row of tabs above pages of buttons, with one page visible at a time. show()
 * fills the drop-down menu and the pages from the same entries; the buttons carry the actions that
 * MenuActions hands out, so a click runs the action itself. Tabs and m_pages run in parallel: the
 * index that the tab bar reports is the index of the page that showPage() brings up. The helper
 * classes at the top handle scrolling to the focused entry, a shortened company name and the line
 * between groups.
 */
#include "shell/window/RibbonBar.h"

#include "dialogs/DialogLook.h"
#include "formbuilder/layout/MenuWidgets.h"
#include "session/Services.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Theme.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>
#include <QScrollArea>
#include <QScrollBar>
#include <QTabBar>
#include <QToolButton>

namespace {

// Qt scrolls to the entry with the keyboard as if the first stood on the left, also where it stands on the right.
class EntryRow : public QScrollArea {
public:
    using QScrollArea::QScrollArea;

protected:
    bool focusNextPrevChild(bool next) override {
        if (!QScrollArea::focusNextPrevChild(next)) return false;
        const QWidget* entry = widget()->focusWidget();
        if (!entry || !isRightToLeft()) return true;
        // The pixels between the right end of the content and the entry, which is how the scroll
        // bar counts here. With content 1000 wide and the entry's right edge at x 899 this is 100;
        // for an entry 80 wide in a viewport of 300 the value is kept between -120 and 100, so 250
        // becomes 100 and 0 stays.
        const int before = widget()->width() - entry->mapTo(widget(), entry->rect().topRight()).x() - 1;
        horizontalScrollBar()->setValue(
            std::clamp(horizontalScrollBar()->value(), before + entry->width() - viewport()->width(), before));
        return true;
    }
};

// A long name gives way to the pages. Its end is the year.
class CompanyName : public QLabel {
public:
    explicit CompanyName(QWidget* parent) : QLabel(parent) {
        // With the width ignored, the label's text never forces the window wider; the layout gives
        // it what the tabs leave.
        setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.drawText(rect(), trailingEdge(layoutDirection()),
                         fontMetrics().elidedText(text(), Qt::ElideMiddle, width()));
    }
};

constexpr int tabHeight = 36, rowHeight = 82, iconSize = 24, widestButton = 170, smallHeight = 28, smallIconSize = 16;
constexpr Phrase menuCaption{u"منو", u"Menu", u"القائمة"};

class GroupLine : public QWidget {
public:
    using QWidget::QWidget;
    QSize sizeHint() const override { return {9, rowHeight}; }
    // The line starts 10 pixels from the top and ends 14 above the bottom: at a height of 82 it is
    // 58 long.
    void paintEvent(QPaintEvent*) override { QPainter(this).fillRect(width() / 2, 10, 1, height() - 24, theme().line); }
};

enum ButtonSize { LabelSize = 2, IconOnly = 3 };
enum IconPlace { IconLeft = 2, IconRight = 3 };

// A large button with its icon above the text, unless the entry says otherwise.
void shapeButton(QToolButton& button, const MenuEntry& entry) {
    const RibbonCode size = ribbonCode(entry.BtnStyle);
    const int place = ribbonCode(entry.BtnImgPos).kind;
    const bool isSmall = size.kind == LabelSize || size.kind == IconOnly;
    const bool hasSide = place == IconLeft || place == IconRight;
    // An entry that wants only its icon but has none falls through to the text style, otherwise
    // its button would be blank.
    button.setToolButtonStyle(size.kind == IconOnly && !button.icon().isNull() ? Qt::ToolButtonIconOnly
                              : isSmall || hasSide                             ? Qt::ToolButtonTextBesideIcon
                                                                               : Qt::ToolButtonTextUnderIcon);
    // The side of the icon comes from the button's own direction, whatever the direction of the
    // window.
    if (hasSide) button.setLayoutDirection(place == IconLeft ? Qt::LeftToRight : Qt::RightToLeft);
    button.setIconSize(isSmall ? QSize(smallIconSize, smallIconSize) : QSize(iconSize, iconSize));
    button.setFixedHeight(isSmall ? smallHeight : rowHeight - 10);
    // A width in the entry wins. Without one only the large buttons with the icon on top are
    // limited; the others grow with their text.
    if (size.width > 0)
        button.setFixedWidth(size.width);
    else if (!isSmall && !hasSide)
        button.setMaximumWidth(widestButton);
}

}  // namespace

RibbonBar::RibbonBar(QWidget* parent)
    : QWidget(parent),
      m_menuButton(new QToolButton(this)),
      m_tabs(new QTabBar(this)),
      m_company(new CompanyName(this)),
      m_row(new QHBoxLayout),
      m_menu(new QMenu(this)) {
    m_menuButton->setIcon(icon(QStringLiteral("grid-3x3-gap-fill")));
    m_menuButton->setText(menuCaption);
    m_menuButton->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    m_menuButton->setAutoRaise(true);
    m_menuButton->setFocusPolicy(Qt::TabFocus);
    // From right to left the menu's right edge is laid under that of the button: a button 80 wide
    // and a menu 200 wide give an offset of -120.
    connect(m_menuButton, &QToolButton::clicked, this, [this] {
        m_menu->popup(m_menuButton->mapToGlobal(
            QPoint(layoutDirection() == Qt::RightToLeft ? m_menuButton->width() - m_menu->sizeHint().width() : 0,
                   m_menuButton->height())));
    });
    m_tabs->setDrawBase(false);
    m_tabs->setExpanding(false);
    m_tabs->setFocusPolicy(Qt::TabFocus);
    m_company->setTextFormat(Qt::PlainText);
    m_company->setFont(textFont(9));

    auto* top = new QHBoxLayout;
    top->setContentsMargins(12, 2, 12, 0);
    top->setSpacing(12);
    top->addWidget(m_menuButton);
    top->addWidget(m_tabs);
    top->addWidget(m_company, 1);
    m_row->setContentsMargins(8, 10, 8, 0);
    m_row->setSpacing(2);
    auto* all = new QVBoxLayout(this);
    // The single pixel at the bottom stays free for the line that paintEvent() draws there; the
    // fixed height below counts it, too.
    all->setContentsMargins(0, 0, 0, 1);
    all->setSpacing(0);
    all->addLayout(top);
    all->addLayout(m_row);
    setFixedHeight(tabHeight + rowHeight + 1);
    connect(m_tabs, &QTabBar::currentChanged, this, [this](int index) { showPage(index); });
}

void RibbonBar::setCompany(const QString& title) {
    constexpr int leastOfLongName = 120;
    m_company->setText(title);
    // A short name is shown whole, a long one may shrink to 120 pixels: a wish of 80 gives 80, one
    // of 300 gives 120.
    m_company->setMinimumWidth(std::min(leastOfLongName, m_company->sizeHint().width()));
}

// The tabs go before the pages: removing the current tab calls showPage(), which still reaches
// into m_pages.
void RibbonBar::clear() {
    m_menu->clear();
    while (m_tabs->count() > 0) m_tabs->removeTab(m_tabs->count() - 1);
    qDeleteAll(m_pages);
    m_pages.clear();
}

void RibbonBar::show(const std::vector<MenuEntry>& pages, MenuActions& actions) {
    clear();
    fillMenu(m_menu, pages, actions);
    for (const MenuEntry& page : pages) {
        // Skipped for tab and page alike, so that their indexes stay the same.
        if (page.isSeparator() || page.Caption.trimmed().isEmpty()) continue;
        // The page comes before its tab, because the first addTab() already reports index 0 to
        // showPage().
        m_pages.append(newPage(page, actions));
        m_tabs->addTab(page.Caption);
    }
    m_tabs->setCurrentIndex(0);
    // Called directly, since setting an index that is already current sends no signal.
    showPage(0);
}

// Where the window is narrower than its entries, they scroll.
QWidget* RibbonBar::newPage(const MenuEntry& page, MenuActions& actions) {
    auto* place = new EntryRow(this);
    auto* content = new QWidget;
    content->setMinimumHeight(rowHeight);  // also without a line between groups
    auto* row = new QHBoxLayout(content);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(2);
    // A top entry without entries below it is its own button.
    const std::vector<MenuEntry> alone{page};
    for (const MenuEntry& entry : page.children.empty() ? alone : page.children) {
        if (entry.isSeparator()) {
            row->addWidget(new GroupLine(content));
        } else {
            row->addWidget(newButton(entry, actions), 0, Qt::AlignTop);
        }
    }
    row->addStretch();
    place->setWidget(content);
    place->setWidgetResizable(true);
    place->setFrameShape(QFrame::NoFrame);
    place->setFocusPolicy(Qt::NoFocus);
    place->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    place->viewport()->setAutoFillBackground(false);
    // Has to follow setWidget(), which turns this filling on; without it the bar's surface would
    // be covered.
    content->setAutoFillBackground(false);
    place->hide();
    m_row->addWidget(place);
    return place;
}

QToolButton* RibbonBar::newButton(const MenuEntry& entry, MenuActions& actions) {
    auto* button = new QToolButton(this);
    QAction* action = actions.action(entry);
    button->setDefaultAction(action);
    button->setText(action->iconText());
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::TabFocus);
    // Comes after setDefaultAction(), because the shape depends on whether the button has an icon.
    shapeButton(*button, entry);
    if (action->menu()) button->setPopupMode(QToolButton::InstantPopup);
    return button;
}

void RibbonBar::showPage(int index) {
    for (QWidget* page : std::as_const(m_pages)) page->hide();  // two at once would widen the window beyond the screen
    // Index -1, sent when the last tab goes, and an empty list both give null here, and nothing is
    // shown.
    if (QWidget* page = m_pages.value(index)) page->show();
}

void RibbonBar::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), theme().surface);
    painter.fillRect(0, height() - 1, width(), 1, theme().edge);
}
