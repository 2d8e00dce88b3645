/*
 * Builds the widgets that the designer windows share: fields written from the left, lists with a
 * common row height, and a search box tied to a list. Text typed in the box goes to filterList,
 * which normalises it and sends each top-level row through filterRow; that hides rows and notes
 * the one to make current. The box keeps a plain reference to its list, so the list must exist as
 * long as the box takes keys.
 */
#include "designer/forms/DesignerParts.h"

#include "dialogs/keyboard/KeyLetters.h"
#include "session/Direction.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QScreen>
#include <QStyledItemDelegate>
#include <QTreeWidget>

namespace {

// Rows as high as those of the grids; a cell of Latin names keeps its digits and its order.
class ListCells : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        return {QStyledItemDelegate::sizeHint(option, index).width(), Measure::row};
    }

    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
        QStyledItemDelegate::initStyleOption(option, index);
        // "Code12" counts as a name; "12" and an empty cell don't. The test for empty text comes
        // first because text[0] needs a character.
        const bool isName = !option->text.isEmpty() && option->text[0].isLetter() && !option->text.isRightToLeft();
        if (!isName || option->direction == Qt::LeftToRight) return;
        option->font = latinFont(9, option->font.bold());
        option->fontMetrics = QFontMetrics(option->font);
        // The marks embed the text from left to right; without them the closing bracket of
        // "Name(1)" would jump to the other end in a right-to-left cell. Only the painted text
        // gets them, not the model's.
        option->text = u'\u202A' + option->text + u'\u202C';
    }
};

class SearchBox : public QLineEdit {
public:
    explicit SearchBox(QTreeWidget& list) : m_list(list) {}

private:
    void keyPressEvent(QKeyEvent* event) override {
        if (event->key() != Qt::Key_Up && event->key() != Qt::Key_Down) return QLineEdit::keyPressEvent(event);
        QApplication::sendEvent(&m_list, event);
    }

    QTreeWidget& m_list;
};

// Answers whether the row stays; `best` is the first that does, unless one matches whole.
bool filterRow(QTreeWidgetItem& row, const QString& text, QTreeWidgetItem*& best) {
    bool stays = false;
    // `|=` doesn't stop at the first match, so every child is filtered. A parent stays when one of
    // its children does; its own title isn't compared.
    for (int index = 0; index < row.childCount(); ++index) stays |= filterRow(*row.child(index), text, best);
    for (int column = 0; row.childCount() == 0 && column < row.columnCount(); ++column) {
        const QString cell = persianLetters(row.text(column));
        if (!cell.contains(text, Qt::CaseInsensitive)) continue;
        stays = true;
        // The first match is kept until a whole match replaces it: for "code", the row "CodeName"
        // gives way to a later "Code".
        if (!best || cell.compare(text, Qt::CaseInsensitive) == 0) best = &row;
    }
    row.setHidden(!stays);
    return stays;
}

}  // namespace

void writeFromLeft(QWidget& widget) {
    widget.setLayoutDirection(Qt::LeftToRight);
    widget.setFont(latinFont(9.5));
}

QPlainTextEdit* codeLines() {
    auto* lines = asCode(new QPlainTextEdit);
    QTextOption option = lines->document()->defaultTextOption();
    option.setTextDirection(Qt::LeftToRight);
    // The document has a text direction apart from the widget's layout, so a line that begins with
    // Persian would otherwise run from the right.
    lines->document()->setDefaultTextOption(option);
    lines->setTabChangesFocus(true);
    return lines;
}

void dressList(QTreeWidget& list, const QStringList& titles) {
    list.setHeaderLabels(titles);
    list.setRootIsDecorated(false);
    list.setUniformRowHeights(true);
    list.setAllColumnsShowFocus(true);
    list.setIndentation(14);
    list.setItemDelegate(new ListCells(&list));
    list.header()->setSectionsMovable(false);
}

QTreeWidget* recordList(const QStringList& titles) {
    auto* list = new QTreeWidget;
    dressList(*list, titles);
    return list;
}

QTreeWidgetItem* addSection(QTreeWidget& list, const QString& title) {
    auto* section = new QTreeWidgetItem(&list, {title});
    section->setFirstColumnSpanned(true);
    section->setFont(0, sessionDirection() == Qt::RightToLeft ? textFont(10, true) : latinFont(10, true));
    section->setForeground(0, theme().accent);
    return section;
}

QLineEdit* searchBox(QTreeWidget& list, const QString& hint) {
    auto* box = new SearchBox(list);
    box->setPlaceholderText(hint);
    box->addAction(icon(QStringLiteral("search")), QLineEdit::LeadingPosition);
    QObject::connect(box, &QLineEdit::textChanged, &list, [&list](const QString& text) { filterList(list, text); });
    return box;
}

void filterList(QTreeWidget& list, const QString& text) {
    const QString wanted = persianLetters(text.trimmed());
    QTreeWidgetItem* best = nullptr;
    for (int index = 0; index < list.topLevelItemCount(); ++index) filterRow(*list.topLevelItem(index), wanted, best);
    // Without a match `best` is null and no row stays current, so Enter can't act on a hidden one.
    // Empty text shows all rows and leaves the current one alone.
    if (!wanted.isEmpty()) list.setCurrentItem(best);
}

bool isControlKey(const QKeyEvent& event, int key) {
    return event.modifiers() == Qt::ControlModifier && latinKey(event) == key;
}

void fitToScreen(QWidget& window, const QSize& wanted) {
    // On 1366 x 728 available pixels, a wish for 1280 x 760 becomes 1280 x 680.
    window.resize(wanted.boundedTo(window.screen()->availableSize() - QSize(24, 48)));
}
