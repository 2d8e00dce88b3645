/*
 * Keeps the caller's rows, shows in a grid those that hold the typed words, and reports the chosen
 * one by its place in the caller's list. setRows() stores the rows and fills the grid through
 * showRows(), which runs again after typing when names are sought. Grid row 0 has the titles and
 * column 0 is for the numbers, so m_shown and the caller's columns are shifted by one against the
 * grid. Keys reach takeKey() through the event filter; choosing ends in take(), leaving in
 * reject(), and the caller's functions may replace the closing in both.
 */
#include "dialogs/ChoiceWindow.h"

#include "dialogs/DialogLook.h"
#include "dialogs/keyboard/KeyLetters.h"
#include "dialogs/keyboard/TypingGuard.h"
#include "session/Direction.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/TypedWords.h"

#include <QKeyEvent>
#include <QPainter>
#include <QPushButton>

#include <utility>

namespace {

constexpr int footHeight = 41, numberWidth = 40, fewestRows = 5, mostRows = 14;
constexpr Phrase rowTitle{u"ردیف", u"No.", u"رقم"}, chooseCaption{u"انتخاب", u"Choose", u"اختيار"},
    backCaption{u"بازگشت", u"Back", u"رجوع"},
    numberHint{u"برای انتخاب، شمارهٔ ردیف را بنویسید", u"Type a row's number to choose it", u"اكتب رقم السطر لاختياره"},
    typedName{u"نام: %1", u"Name: %1", u"الاسم: %1"},
    nameHint{u"برای یافتن، بخشی از نام را بنویسید", u"Type a part of the name to find it",
             u"اكتب جزءا من الاسم للبحث عنه"};

}  // namespace

ChoiceWindow::ChoiceWindow(const QString& title, const QString& iconName, const QList<ListColumn>& columns,
                           QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      m_icon(iconName),
      m_grid(new TZyStringGrid(this)),
      m_ok(new QPushButton(this)),
      m_back(new QPushButton(this)) {
    setLayoutDirection(sessionDirection());
    GridTable& table = m_grid->table();
    // A column that the table already has becomes the number column. The caller's columns follow
    // it, and the + 1 in setColumnTitle() and showRows() relies on that.
    TZyColumn& number = table.columnCount() == 0 ? table.addColumn() : table.column(0);
    number.Width = numberWidth;
    int width = numberWidth;
    for (const ListColumn& column : columns) {
        TZyColumn& field = table.addColumn();
        field.Title = column.title;
        field.Width = column.width;
        if (column.isAmount) field.ColumnType = EtCurency;
        field.ReadOnly = true;
        field.MoveOnly = true;
        field.Alignment = layoutDirection() == Qt::RightToLeft ? taRightJustify : taLeftJustify;
        width += column.width;
    }
    table.columnsChanged();
    table.Readonly = true;
    colourRows(table);
    m_grid->setDefaultRowHeight(Measure::tallRow);
    m_grid->setFrameShape(QFrame::NoFrame);
    // setRows() puts the focus on the grid, so takeKey() must see the keys before the grid uses
    // them itself.
    m_grid->installEventFilter(this);
    setFixedWidth(width + 2);
    setTitle(title);
    speak();

    setFirstAction(m_ok);
    setKeyName(m_ok, QStringLiteral("Enter"));
    setKeyName(m_back, QStringLiteral("Esc"));
    // An auto-default button of a QDialog answers Enter by itself; here Enter belongs to
    // takeKey().
    for (QPushButton* button : {m_ok, m_back}) button->setAutoDefault(false);
    connect(m_ok, &QPushButton::clicked, this, [this] { take(); });
    connect(m_back, &QPushButton::clicked, this, [this] { reject(); });
    connect(m_grid, &TZyVelmoraGrid::doubleClicked, this, [this](int, int row) {
        if (row > 0) take();
    });
    // `passed` gets a place in the caller's list, not a grid row, and -1 on the blank row of an
    // empty list.
    connect(m_grid, &TZyVelmoraGrid::currentChanged, this, [this](int, int row) {
        if (passed && row > 0) passed(current());
    });
}

void ChoiceWindow::guard() {
    m_isGuarded = true;
    guardFromTyping({m_grid});
    speak();
}

void ChoiceWindow::findNames() {
    m_findsNames = true;
    speak();
}

// The guard is asked first, so its empty hint wins over that of findNames(). Heading and other
// column titles are the caller's to translate, with setTitle() and setColumnTitle().
void ChoiceWindow::speak() {
    m_hint = m_isGuarded ? QString() : m_findsNames ? nameHint : numberHint;
    m_ok->setText(chooseCaption);
    m_back->setText(backCaption);
    m_grid->table().column(0).Title = rowTitle;
    m_grid->table().columnsChanged();
    update();
}

void ChoiceWindow::setTitle(const QString& title) {
    m_title = title;
    setWindowTitle(title);
    update();
}

void ChoiceWindow::setColumnTitle(int index, const QString& title) {
    m_grid->table().column(index + 1).Title = title;
    m_grid->table().columnsChanged();
}

void ChoiceWindow::setRows(const QList<QStringList>& rows) {
    m_rows = rows;
    // Must be emptied before showRows(), else the new rows would be sifted by words typed for the
    // old ones.
    m_typed.clear();
    showRows();
    fitHeight();
    m_grid->setFocus();
}

// Joins the cells of each row into one line to match the typed words against. If only places 2 and
// 5 of m_rows remain, m_shown is {2, 5}, grid row 1 shows m_rows[2], and current() gives 2 there.
void ChoiceWindow::showRows() {
    QStringList lines;
    for (const QStringList& row : std::as_const(m_rows)) lines << row.join(u' ');
    m_shown = linesWithTyped(lines, m_typed);
    GridTable& table = m_grid->table();
    // One row stays below the titles even when nothing is found. It is blank, current() is -1 on
    // it, and take() does nothing.
    table.setRowCount(std::max(2, int(m_shown.size()) + 1));
    table.ClearAll();
    for (int row = 0; row < m_shown.size(); ++row) {
        const QStringList& cells = m_rows[m_shown[row]];
        for (int column = 0; column < cells.size(); ++column) table.setCell(column + 1, row + 1, cells[column]);
    }
    table.placeCursor(1, 1);
    update();
}

// The title row is not counted: 3 rows get the height of 5, and 20 rows that of 14. Only setRows()
// calls this, so the window keeps its height while typing narrows the list.
void ChoiceWindow::fitHeight() {
    const int rows = std::clamp(m_grid->table().rowCount() - 1, fewestRows, mostRows);
    setFixedHeight(Measure::titleStrip + Measure::columnTitles + rows * Measure::tallRow + footHeight + 2);
}

void ChoiceWindow::resizeEvent(QResizeEvent*) {
    m_grid->setGeometry(0, Measure::titleStrip, width(), height() - Measure::titleStrip - footHeight);
    const int y = height() - footHeight + 6;
    // At a width of 400 the buttons start at 12 and 116, or at 290 and 188 from right to left,
    // with a gap of 6 both ways.
    const bool rightToLeft = layoutDirection() == Qt::RightToLeft;
    m_ok->setGeometry(rightToLeft ? width() - 12 - 98 : 12, y, 98, 28);
    m_back->setGeometry(rightToLeft ? width() - 12 - 98 - 102 : 116, y, 96, 28);
}

void ChoiceWindow::reject() {
    if (leave) return leave();
    QDialog::reject();
}

// With `choose` set the window stays open until that function closes it.
void ChoiceWindow::take() {
    if (current() < 0) return;
    if (choose) return choose(current());
    accept();
}

// True means that the key is used up and the grid doesn't get it.
bool ChoiceWindow::takeKey(const QKeyEvent& event) {
    GridTable& table = m_grid->table();
    const int last = table.rowCount() - 1, row = table.currentRow();
    const int key = latinKey(event);
    switch (key) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            take();
            return true;
        case Qt::Key_Escape:
            reject();
            return true;
        case Qt::Key_Up:
            table.setCurrentRow(row <= 1 ? last : row - 1);
            return true;
        case Qt::Key_Down:
            table.setCurrentRow(row >= last ? 1 : row + 1);
            return true;
        default:
            break;
    }
    // Stands before the numbers, so that digits and letters go into the typed words. Each change
    // puts the cursor back on the first row.
    if (m_findsNames) {
        if (typesText(event))
            m_typed += event.text();
        else if (key == Qt::Key_Backspace)
            m_typed.chop(1);
        else
            return false;
        showRows();
        return true;
    }
    // A is row 10 and Z row 35. In a list of 8 rows B asks for row 11 and is swallowed without
    // effect. Only letters are refused with modifiers: digits of the number pad carry one of their
    // own.
    int wanted = 0;
    if (key >= Qt::Key_1 && key <= Qt::Key_9) wanted = key - Qt::Key_0;
    if (key >= Qt::Key_A && key <= Qt::Key_Z && !event.modifiers()) wanted = key - Qt::Key_A + 10;
    if (wanted == 0) return false;
    if (wanted <= last && !m_isGuarded) {
        table.setCurrentRow(wanted);
        take();
    }
    return true;
}

bool ChoiceWindow::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::KeyPress && takeKey(*static_cast<QKeyEvent*>(event))) return true;
    return QDialog::eventFilter(watched, event);
}

void ChoiceWindow::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    painter.fillRect(rect(), theme().canvas);
    const QRect strip(0, 0, width(), Measure::titleStrip);
    drawHeadStrip(painter, strip);
    const bool rightToLeft = layoutDirection() == Qt::RightToLeft;
    // Already turned for the direction; without AlignAbsolute the painter would mirror it again.
    const int lead = (rightToLeft ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignAbsolute | Qt::AlignVCenter;
    const int trail = (rightToLeft ? Qt::AlignLeft : Qt::AlignRight) | Qt::AlignAbsolute | Qt::AlignVCenter;
    // The icon and both texts of the strip use the pen that drawHeadStrip() left, so the foot may
    // set its own only after them.
    drawIcon(&painter, m_icon, QRectF(rightToLeft ? width() - 34 : 14, 9, 18, 18), painter.pen().color());
    painter.setFont(textFont(12.5, true));
    painter.drawText(strip.adjusted(40, 0, -40, 0), lead, m_title);
    painter.setFont(textFont(9));
    painter.drawText(strip.adjusted(14, 0, -14, 0), trail, session().CurrentUserFullName);

    const QRect foot(0, height() - footHeight, width(), footHeight);
    painter.fillRect(foot.x(), foot.y(), foot.width(), 1, theme().line);
    painter.setPen(m_typed.isEmpty() ? theme().text3 : theme().text);
    painter.setFont(textFont(m_typed.isEmpty() ? 9 : 10.5, !m_typed.isEmpty()));
    painter.drawText(foot.adjusted(12, 0, -12, 0), trail, m_typed.isEmpty() ? m_hint : typedName.text().arg(m_typed));
}
