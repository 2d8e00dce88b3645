/*
 * Floats a column of buttons over the cheques and enables those whose operation can follow at
 * least one of the cheques' states. fill() builds the buttons from the menu tree and has to run
 * before offer(), which can only enable, place and focus the buttons that exist. Each button is
 * kept with the code of its operation, and that code is looked up in a fixed table of what each
 * state closes. While the panel is open, takeKey() moves the focus between enabled buttons, and
 * leave() returns it to the widget that offer() was given.
 */
#include "forms/list/tabbed/OperationsPanel.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QPushButton>

#include <algorithm>

namespace {

constexpr QSize buttonSize{220, 40};

// From a cheque's state to the operations that can't follow it.
const QHash<int, QList<int>>& closedOperations() {
    static const QList<int> settled{1, 3, 5, 6, 7, 8, 17}, paid{7, 18, 20, 99};
    static const QHash<int, QList<int>> table{
        {1, {5, 8}},
        {14, {5, 8}},
        {3, {1, 6, 7, 17}},
        {5, settled},
        {6, settled},
        {17, settled},
        {7, settled + QList<int>{20}},
        {8, {1, 5, 8}},
        {18, {0, 1, 18, 99}},
        {20, paid},
        {99, paid},
    };
    return table;
}

}  // namespace

OperationsPanel::OperationsPanel(QWidget* parent) : QFrame(parent) {
    setObjectName(QStringLiteral("NxHeaderPanel"));
    setFrameShape(QFrame::Box);
    setAutoFillBackground(true);
    new QVBoxLayout(this);
}

void OperationsPanel::fill(const std::vector<MenuEntry>& entries, const std::function<void(int)>& run) {
    // The list is emptied before the old buttons go, so m_buttons never holds one that is waiting
    // to be deleted.
    for (const auto& [code, button] : std::exchange(m_buttons, {})) {
        button->hide();
        button->deleteLater();  // the running click may be this button's own
    }
    addButtons(entries, run);
}

void OperationsPanel::addButtons(const std::vector<MenuEntry>& entries, const std::function<void(int)>& run) {
    for (const MenuEntry& entry : entries) {
        // Children come first, so the buttons of a submenu stand above that of the entry that
        // holds them. An entry without a code gets no button, but its children still do.
        addButtons(entry.children, run);
        if (entry.Shakhes == 0) continue;
        auto* button = new QPushButton(entry.Caption.trimmed(), this);
        button->setObjectName(QStringLiteral("Nx%1").arg(entry.Shakhes));
        button->setMinimumSize(buttonSize);
        layout()->addWidget(button);
        connect(button, &QPushButton::clicked, this, [run, code = entry.MenuCode] { run(code); });
        m_buttons.append({entry.Shakhes, button});
    }
}

void OperationsPanel::offer(const QList<int>& chequeStates, QWidget& over) {
    m_over = &over;
    const auto isKnown = [](int state) { return closedOperations().contains(state); };
    // A button stays enabled if one state leaves it open. States 5 and 6 both close 7, so 7 is
    // disabled; with 5 and 18 it is enabled, as 18 doesn't close it. An unknown state beside a
    // known one closes nothing, which enables every button.
    if (std::ranges::any_of(chequeStates, isKnown))
        for (const auto& [code, button] : std::as_const(m_buttons))
            button->setEnabled(std::ranges::any_of(
                chequeStates, [&](int state) { return !closedOperations().value(state).contains(code); }));
    show();
    adjustSize();
    const QPoint middle = over.geometry().center() - rect().center();
    // A panel taller than the grid starts at the grid's top edge instead of rising above it.
    move(middle.x(), std::max(middle.y(), over.y()));
    raise();
    focusFrom(-1, 1);
}

// Passes over disabled buttons. If none is enabled in that direction, the focus stays where it is.
void OperationsPanel::focusFrom(qsizetype index, int step) {
    for (index += step; index >= 0 && index < m_buttons.size(); index += step)
        if (m_buttons[index].second->isEnabled()) return m_buttons[index].second->setFocus(Qt::TabFocusReason);
}

void OperationsPanel::leave() {
    if (m_over && isVisible()) m_over->setFocus();
    hide();
}

bool OperationsPanel::takeKey(const QKeyEvent& event) {
    if (event.key() == Qt::Key_Escape) return leave(), true;
    if (event.key() != Qt::Key_Up && event.key() != Qt::Key_Down) return false;
    for (qsizetype index = 0; index < m_buttons.size(); ++index)
        if (m_buttons[index].second == window()->focusWidget())
            return focusFrom(index, event.key() == Qt::Key_Down ? 1 : -1), true;
    // With the focus outside the buttons, the arrows are left to the caller.
    return false;
}
