/*
 * Fills a list widget with names, keeps the value of each in its item's user data, and answers
 * which are ticked. add gives the rows the fixed height that showRows counts with. Typed letters
 * gather in m_typed until a pause, or a space in a list with ticks, starts a new word.
 */
#include "pickers/PickList.h"

#include "dialogs/DialogFrame.h"
#include "pickers/TypedText.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Theme.h"

#include <QKeyEvent>

namespace {
constexpr int pauseBetweenWords = 1000;  // milliseconds
}

PickList::PickList(Kind kind, QWidget* parent) : QListWidget(parent), m_kind(kind) {
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setUniformItemSizes(true);
    setEditTriggers(NoEditTriggers);
}

void PickList::add(const QString& name, const QString& value) {
    auto* line = new QListWidgetItem(name, this);
    line->setData(Qt::UserRole, value);
    line->setSizeHint({0, Measure::row});
    if (m_kind == Ticks) line->setCheckState(Qt::Unchecked);
    // The item is in the list since its constructor, so count() is 1 after the first one.
    if (count() == 1) setCurrentRow(0);
}

QStringList PickList::values() const {
    QStringList result;
    for (int row = 0; row < count(); ++row) result += value(row);
    return result;
}

QStringList PickList::tickedNames() const {
    QStringList result;
    for (int row = 0; row < count(); ++row)
        if (isTicked(row)) result += item(row)->text();
    return result;
}

QStringList PickList::tickedValues() const {
    QStringList result;
    for (int row = 0; row < count(); ++row)
        if (isTicked(row)) result += value(row);
    return result;
}

void PickList::setTickedValues(const QStringList& ticked) {
    // Rows that aren't named lose their tick; values that no row has are passed over.
    for (int row = 0; row < count(); ++row) setTicked(row, ticked.contains(value(row)));
}

void PickList::keyboardSearch(const QString& letters) {
    if (!m_lastLetter.isValid() || m_lastLetter.elapsed() > pauseBetweenWords) m_typed.clear();
    m_lastLetter.start();
    m_typed += letters;
    // The whole list is tried for a beginning before any row is tried for a part: "an" goes to
    // "anchor" even if "bank" stands above it. Without a match the cursor stays.
    for (const auto matches : {startsWithTyped, containsTyped})
        for (int row = 0; row < count(); ++row)
            if (matches(item(row)->text(), m_typed)) return setCurrentRow(row);
}

void PickList::showRows(int rows) {
    setFixedHeight(rows * Measure::row + 2 * frameWidth());
}

void PickList::keyPressEvent(QKeyEvent* event) {
    if (isEnter(*event)) return event->ignore();
    if (event->key() != Qt::Key_Space || m_kind != Ticks) return QListWidget::keyPressEvent(event);
    // The space doesn't join the searched word here, and the next letter starts a new one.
    m_typed.clear();
    if (currentRow() >= 0) setTicked(currentRow(), !isTicked(currentRow()));
}
