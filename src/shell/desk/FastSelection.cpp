/*
 * Shows a search box over its parent and turns what is typed into menu entries to run. Each change
 * of the text goes through find() to list(), which keeps the actions in m_found in the order of
 * the rows; keys and clicks then pick from m_found by row. For the start menu, digits aren't
 * searched but wait for Enter, when runNumbered() reads them as page, button and item. A choice
 * ends in run(), which opens a submenu in the list or closes the box and triggers the action. The
 * box also closes when the focus leaves it.
 */
#include "shell/desk/FastSelection.h"

#include "dialogs/DialogFrame.h"
#include "session/Texts.h"
#include "shell/desk/SearchedLines.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypedWords.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QPainter>
#include <QVBoxLayout>

#include <algorithm>

namespace {

constexpr Phrase ofMenu{u"انتخاب سريع", u"Fast Selection", u"اختيار سريع"},
    ofBooks{u"شرکت و سال", u"Company and year", u"الشركة والسنة"},
    noEntry{u"در منو «%1» نیست", u"The menu has no \"%1\"", u"ليس في القائمة «%1»"},
    onlyOptions{u"فقط تنظیمات، با ↓ یا کلیک:", u"Only options, with ↓ or a click:", u"خيارات فقط، بـ ↓ أو بنقرة:"},
    onlySimilar{u"فقط سطرهای شبیه، با ↓ یا کلیک:", u"Only similar lines, with ↓ or a click:",
                u"أسطر مشابهة فقط، بـ ↓ أو بنقرة:"};
constexpr int boxWidth = 460, listHeight = 300, fromTop = 130, iconSize = 16;
constexpr qsizetype mostNumbers = 10;

// An empty text counts as a number, too, so an emptied box lists nothing for the start menu.
bool isNumber(const QString& typed) {
    return std::ranges::all_of(typed, [](QChar letter) { return letter.isDigit(); });
}

// Names stand in one line, also those of entries that have no icon.
QIcon iconOrRoom(const QAction& entry) {
    if (!entry.icon().isNull()) return entry.icon();
    QPixmap room(iconSize, iconSize);
    room.fill(Qt::transparent);
    return room;
}

}  // namespace

FastSelection::FastSelection(const QMenu& entries, QWidget* parent)
    : QFrame(parent),
      m_entries(entries),
      m_lines(new SearchedLines(entries, this)),
      m_title(fieldLabel({})),
      m_text(new QLineEdit(this)),
      m_note(fieldLabel({})),
      m_list(new QListWidget(this)) {
    auto* all = new QVBoxLayout(this);
    for (QWidget* part : std::initializer_list<QWidget*>{m_title, m_text, m_note, m_list}) all->addWidget(part);
    for (QWidget* part : std::initializer_list<QWidget*>{m_text, m_list}) part->installEventFilter(this);
    m_note->setWordWrap(true);
    m_list->setFixedHeight(listHeight);
    m_list->setIconSize({iconSize, iconSize});
    m_list->setWordWrap(true);
    connect(m_text, &QLineEdit::textChanged, this, &FastSelection::find);
    connect(m_list, &QListWidget::itemClicked, this, [this] { run(m_found.value(m_list->currentRow())); });
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
        if (!isAncestorOf(now)) hide();
    });
    hide();
}

void FastSelection::start(const QString& typed, const QMenu* books) {
    m_focusBefore = window()->focusWidget();
    m_books = books;
    m_title->setText(books ? ofBooks : ofMenu);
    // Before the text changes, since find() would otherwise search what was read for an earlier
    // start.
    m_lines->forget();
    // setText() is silent when the text stays the same, so clearing first makes sure that find()
    // runs for a letter that was typed the last time, too.
    m_text->clear();
    m_text->setText(typed);
    show();
    raise();
    m_text->setFocus();
    m_text->end(false);
}

void FastSelection::place() {
    layout()->activate();
    setGeometry((parentWidget()->width() - boxWidth) / 2, fromTop, boxWidth, sizeHint().height());
}

void FastSelection::dismiss() {
    // Before hiding, as Qt would otherwise pass the focus of a hidden widget on to the next one.
    if (m_focusBefore) m_focusBefore->setFocus();
    hide();
}

void FastSelection::run(QAction* entry) {
    if (entry && entry->menu()) {
        list({entriesOf(entry->menu())});
        return m_list->setFocus();
    }
    if (!entry) m_focusBefore = focusWithoutEntry;
    dismiss();
    // Queued, so that the key or click is done with before the entry runs.
    if (entry) QMetaObject::invokeMethod(entry, &QAction::trigger, Qt::QueuedConnection);
}

// What was typed stays to be mended, and what is offered stays on offer.
void FastSelection::sayNothingFound() {
    // Only the last line is kept, the heading of the offer; a second Enter thus replaces the
    // message before it instead of adding to it.
    const QString offer = m_found.isEmpty() ? QString() : u'\n' + m_note->text().section(u'\n', -1);
    m_note->setText(noEntry.text().arg(m_text->text().trimmed()) + offer);
    m_note->show();
    place();
    m_text->setFocus();
    m_text->selectAll();
}

void FastSelection::runNumbered(const QString& digits) {
    if (digits.isEmpty()) return run(nullptr);
    // "02031" gives page 1, then entry 2 of it and item 0, all counted from 0. One digit or more
    // than five give -1, for which value() returns null, as it does for "00".
    const int page = digits.size() >= 2 && digits.size() <= 5 ? digits.left(2).toInt() - 1 : -1;
    QAction* entry = entriesOf(&m_entries).value(page);
    if (!entry) return sayNothingFound();
    showPage(page);
    // Two or three digits only turn to the page.
    if (digits.size() < 4) return run(nullptr);
    entry = entriesOf(entry->menu()).value(digits.mid(2, 2).toInt() - 1);
    // With four digits, an entry that has a menu goes to run() as it is, which lists its items.
    if (entry && entry->menu() && digits.size() == 5)
        entry = entriesOf(entry->menu()).value(digits.right(1).toInt() - 1);
    entry ? run(entry) : sayNothingFound();
}

void FastSelection::find() {
    const QString typed = m_text->text();
    if (!m_books && isNumber(bareText(latinDigits(typed)))) return list({});
    list(m_books ? findBooks(*m_books, typed) : m_lines->find(typed));
}

void FastSelection::list(const FoundLines& found) {
    const QList<QAction*> all = found.lines + found.options + found.similar;
    m_found = {all.begin(), all.end()};
    m_meant = found.lines.size();
    // Rows 0 to 9 at most get a digit; options, similar lines and books get none.
    m_numbered = m_books ? 0 : std::min(m_meant, mostNumbers);
    m_list->clear();
    for (const QAction* entry : all) {
        const int row = m_list->count();
        const QString number = row < m_numbered ? QStringLiteral("(%1) ").arg(row) : QString();
        m_list->addItem(new QListWidgetItem(iconOrRoom(*entry), number + entry->iconText()));
        if (row >= m_meant) m_list->item(row)->setForeground(theme().text2);
    }
    // Mere suggestions get no current row, so none of them runs until the user chooses it.
    m_list->setCurrentRow(m_meant > 0 ? 0 : -1);
    m_list->setFocusPolicy(m_meant > 0 ? Qt::StrongFocus : Qt::ClickFocus);  // Tab ends cells as Enter does
    m_list->setVisible(!all.isEmpty());
    m_note->setText(found.similar.isEmpty() ? onlyOptions : onlySimilar);
    m_note->setVisible(m_meant == 0 && !all.isEmpty());
    place();
}

void FastSelection::search() {
    const QString typed = latinDigits(m_text->text().trimmed());
    if (typed.isEmpty() || (!m_books && isNumber(typed))) return runNumbered(typed);
    if (m_meant == 0) return sayNothingFound();
    // A book opens at once, while for the menu a second Enter runs the chosen line.
    m_books ? run(m_found.first()) : m_list->setFocus();
}

void FastSelection::goToLines() {
    m_list->setCurrentRow(0);
    m_list->setFocus();
}

bool FastSelection::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    const bool typesInList = watched == m_list && typesText(key);  // a letter there would choose an option
    // digitValue() knows the digits of other scripts, too, so a Persian ۲ picks row 2.
    const int digit = typesInList ? key.text()[0].digitValue() : -1;
    if (key.key() == Qt::Key_Escape)
        dismiss();
    else if (isEnter(key))
        watched == m_text ? search() : run(m_found.value(m_list->currentRow()));
    else if (watched == m_text && key.key() == Qt::Key_Down && !m_found.isEmpty())
        goToLines();
    else if (digit >= 0 && digit < m_numbered)
        run(m_found[digit]);
    else
        return typesInList;
    return true;
}

void FastSelection::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    drawBox(&painter, rect(), theme().surface, theme().accent, 1, Measure::floatRadius);
}
