/*
 * Looks at the window on top, chooses a random step that fits it, and brings steps into the
 * program as Qt events. The choosing functions only build a Move; nextMove is the general one,
 * while the saving, leaving and agreeing moves serve a caller with a purpose. The posting
 * functions queue their work in the event loop, so a step that opens a modal window doesn't hold
 * the caller. Nothing is remembered between moves: the top window and the owner of the keyboard
 * are asked for anew, as a step may change both.
 */
#include "Moves.h"

#include "../driver/Screen.h"
#include "Words.h"
#include "designer/forms/DesignerFrame.h"
#include "dialogs/FolderChooser.h"
#include "dialogs/MessageWindow.h"
#include "formbuilder/editors/ColumnEditor.h"
#include "forms/frame/FormFrame.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QAbstractButton>
#include <QAction>
#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QRegularExpression>

namespace {

// A name that stands more than once is drawn more often: Down has 3 of the 16 places, Left only
// one.
const QStringList walkingKeys =
    QString("Tab Tab Shift+Tab Up Up Down Down Down Left Right Home End PgUp PgDown Return Return").split(u' ');
const QStringList otherKeys =
    QString(
        "Esc Space Backspace Del Ins F1 F2 F3 F4 F5 F6 F7 F8 F9 F9 F9 F10 F11 F12 Ctrl+Return "
        "Ctrl+Up Ctrl+Down Ctrl+Tab Ctrl+A Ctrl+C Ctrl+V Ctrl+X Ctrl+Z Ctrl+F Ctrl+S Ctrl+Del "
        "Ctrl+Ins Ctrl+Home Ctrl+End Shift+Down Shift+Del Alt+Down")
        .split(u' ');

// An open popup gets the keys before the focused part, and a window without a focused part takes
// them itself, so there is always a receiver.
QWidget* keyboardOwner() {
    if (QWidget* menu = QApplication::activePopupWidget()) return menu;
    return topWindow().focusWidget() ? topWindow().focusWidget() : &topWindow();
}

Move key(const QString& name) {
    return {.keys = {name}};
}

FolderChooser* folderChooser(const QWidget& window) {
    for (QWidget* part : window.findChildren<QWidget*>())
        if (auto* chooser = dynamic_cast<FolderChooser*>(part)) return chooser;
    return nullptr;
}

bool leadsOutside(const QWidget& window) {
    return window.inherits("QFileDialog") || window.inherits("QPrintDialog") || folderChooser(window);
}

// One of these files, or the name and folder that are offered. All but the monkey's own folder is none of its business.
Move chooseFile(Dice& dice, QWidget& window, const QString& names) {
    auto* files = qobject_cast<QFileDialog*>(&window);
    const FolderChooser* folders = folderChooser(window);
    // A print dialog without a folder chooser leaves this empty, fails the test for the home
    // folder and gets Esc.
    const QString folder = files ? files->directory().absolutePath() : folders ? folders->folder() : QString();
    if (!folder.startsWith(QDir::homePath())) return key("Esc");
    if (files && files->acceptMode() == QFileDialog::AcceptOpen) {
        const QStringList present = files->directory().entryList({names}, QDir::Files);
        if (present.isEmpty()) return key("Esc");
        // A name that is already in the field is only confirmed: the text stays empty and Return
        // goes alone.
        const bool isNamed = !files->findChild<QLineEdit*>()->text().isEmpty();
        return {.text = isNamed ? QString() : dice.oneOf(present), .keys = {"Return"}};
    }
    return key("Return");
}

Move touch(Dice& dice, QWidget& window) {
    if (window.isModal() && dice.percent(10)) return {.click = {&window, {}, QEvent::Close}};
    const QPoint place(dice.below(window.width()), dice.below(window.height()));
    QWidget* part = window.childAt(place);
    // Bare ground has no child. The empty move that results makes postClick return at once.
    if (!part) return {};
    return {.click = {part, part->mapFrom(&window, place),
                      dice.oneOf<QEvent::Type>({QEvent::MouseButtonPress, QEvent::MouseButtonPress,
                                                QEvent::MouseButtonDblClick, QEvent::ContextMenu})}};
}

// Climbs from the widget with the keyboard towards its window, which is itself not examined. An
// open editor is asked before a grid further up. Null means that the cursor is in no column, as in
// a popup menu.
const TZyColumn* columnWithCursor() {
    for (QWidget* part = keyboardOwner(); part && !part->isWindow(); part = part->parentWidget()) {
        if (const ColumnEditor* editor = columnEditor(part)) return &editor->column();
        if (auto* grid = dynamic_cast<TZyVelmoraGrid*>(part))
            return grid->table().ColumnByCol(grid->table().currentCol());
    }
    return nullptr;
}

QList<QAbstractButton*> buttonsOf(const QWidget& window) {
    QList<QAbstractButton*> buttons = window.findChildren<QAbstractButton*>();
    // findChildren also returns the buttons of dialogs that are children of this window; their
    // window() is a different one.
    buttons.removeIf([&](QWidget* one) { return !one->isVisible() || !one->isEnabled() || one->window() != &window; });
    return buttons;
}

// Those of its menu, and whatever a button, a hint or a label names.
QStringList offeredKeys(const QWidget& window) {
    // A letter counts only behind a modifier and at the end of a word: "Ctrl+S" is found,
    // "Ctrl+Save" isn't. F keys, Ins and Del may stand alone.
    static const QRegularExpression name(
        R"(\b(((Ctrl|Alt|Shift)\+)+(F\d+|Ins|Del|Home|End|Up|Down|Enter|Return|PgUp|PgDown|[A-Z]\b)|F\d\d?\b|Ins\b|Del\b))");
    QStringList words, keys;
    for (const QAction* entry : window.findChildren<QAction*>()) words << entry->shortcut().toString() << entry->text();
    for (const QAbstractButton* button : buttonsOf(window)) words << button->text() << button->toolTip();
    for (const QLabel* label : window.findChildren<QLabel*>()) words << label->text();
    for (const auto& found : name.globalMatch(words.join(u' ').replace("PgDn", "PgDown"))) keys << found.captured();
    keys.removeDuplicates();
    // Qt takes Enter for the key of the number pad. Callers that look for a key here must
    // therefore spell it with Return.
    return keys.replaceInStrings("Enter", "Return");
}

QString offeredKey(Dice& dice) {
    const QStringList keys = offeredKeys(topWindow());
    return dice.oneOf(keys.isEmpty() ? otherKeys : keys);
}

Move answer(Dice& dice) {
    return key(dice.oneOf<QString>({"Y", "Y", "N", "Return", "Return", "Esc"}));
}

Move chooseInMenu(Dice& dice) {
    if (dice.percent(15)) return key("Esc");
    return {.keys = QStringList(dice.below(14), "Down") << "Return"};
}

// Mostly passes a field that needs nothing and types into the others. The test for null within
// mayPass also guards the use of field->ReadOnly below.
Move fill(Dice& dice, int wildness) {
    const TZyColumn* field = columnWithCursor();
    const bool isWild = dice.percent(wildness);
    const bool mayPass = field && (field->ReadOnly || !field->Value().trimmed().isEmpty() || field->IsNull);
    const bool fetchesRows = field && field->FieldName == u"ChequeNo";
    if (!isWild && fetchesRows && dice.percent(40)) return key("Shift+Tab");  // the party stands before it
    if (!isWild && mayPass && !fetchesRows && dice.percent(field->ReadOnly ? 90 : 55)) return key("Return");
    Move move{.text = isWild ? wildText(dice, field) : fittingText(dice, field), .keys = {"Return"}};
    // A second throw, independent of the first: with a wildness of 20, fitting text may still be
    // left by an odd key, and wild text by a plain Return.
    if (dice.percent(wildness)) move.keys = {dice.percent(50) ? dice.oneOf(walkingKeys) : offeredKey(dice)};
    return move;
}

}  // namespace

// The order matters: a popup holds the keyboard whatever lies beneath it, and file dialogs must be
// caught before free typing or clicking could reach other folders.
Move nextMove(Dice& dice, int wildness) {
    QWidget& window = topWindow();
    if (QApplication::activePopupWidget()) return chooseInMenu(dice);
    if (leadsOutside(window)) return dice.percent(40) ? key("Esc") : chooseFile(dice, window, "*");
    if (dynamic_cast<const MessageWindow*>(&window)) return answer(dice);

    const TZyColumn* field = columnWithCursor();
    const bool isDialog = !dynamic_cast<const FormFrame*>(&window);
    if (isDialog && !field && dice.percent(20)) return savingMove();  // a filter mostly: the list is behind it
    // With a wildness of 20, an editable column is filled in 72 of 100 cases, a read-only one in
    // 35, and a window without a column in 45.
    if (dice.percent(field ? (field->ReadOnly ? 35 : 92 - wildness) : 45)) return fill(dice, wildness);
    switch (dice.below(9)) {
        case 0:
            return {.button = dice.oneOf(buttonsOf(window))};
        case 1:
            return key(dice.oneOf(otherKeys));
        case 2:
            return savingMove();
        case 3:
        case 4:
            return key(offeredKey(dice));
        case 5:
            return touch(dice, window);
        default:
            return key(dice.oneOf(walkingKeys));
    }
}

// The file serves as the name filter, so chooseFile answers Esc when an open dialog's folder
// doesn't contain it.
Move agreeingMove(Dice& dice, const QString& file) {
    if (leadsOutside(topWindow())) return chooseFile(dice, topWindow(), file);
    return dynamic_cast<MessageWindow*>(&topWindow()) ? key("Y") : key("Return");
}

bool isOffered(const QString& key) {
    return offeredKeys(topWindow()).contains(key);
}

bool isInDesigner() {
    return dynamic_cast<DesignerFrame*>(&topWindow()) != nullptr;
}

Move offeredMove(Dice& dice) {
    return key(offeredKey(dice));
}

Move savingMove() {
    if (leadsOutside(topWindow())) return key("Esc");
    return key(offeredKeys(topWindow()).contains("Ctrl+S") ? "Ctrl+S" : "Ctrl+Return");
}

// Leaves one layer at most. A question that Esc brings up needs a further call, which then answers
// it.
Move leavingMove(Dice& dice) {
    return dynamic_cast<MessageWindow*>(&topWindow()) ? answer(dice) : key("Esc");
}

// Each letter finds its receiver when its time has come: the first one may open a cell's editor.
void postText(const QString& text) {
    for (const QChar letter : text) {
        // The window is that of the call, not of the delivery. If another one has come on top or
        // this one is gone, the remaining letters are dropped instead of landing in the wrong
        // place.
        const auto strike = [letter, window = QPointer(&topWindow())] {
            for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
                // Qt's key codes for Latin letters are those of the capitals, so "a" is sent as
                // Key_A with the text "a".
                QKeyEvent event(type, letter.toUpper().unicode(), {}, letter);
                if (window == &topWindow()) QApplication::sendEvent(keyboardOwner(), &event);
            }
        };
        QMetaObject::invokeMethod(qApp, strike, Qt::QueuedConnection);
    }
}

// Unlike the letters of postText, a key has its receiver fixed at the call. Posted right behind a
// text, it would go to whatever had the keyboard before the first letter arrived.
void postKey(const QString& name, bool down) {
    if (name.isEmpty()) return;
    const QKeyCombination key = QKeySequence(name)[0];
    QApplication::postEvent(keyboardOwner(), new QKeyEvent(down ? QEvent::KeyPress : QEvent::KeyRelease, key.key(),
                                                           key.keyboardModifiers(), name == u"Space" ? " " : ""));
}

// As the window system would before the click.
void giveKeyboardTo(QWidget* part) {
    // Posted mouse events don't move the focus by themselves. The nearest enabled part that
    // accepts focus by click gets it; the mask also admits StrongFocus but not TabFocus. If only
    // the window is left, the focus stays where it is.
    while (!part->isWindow() && !(part->isEnabled() && (part->focusPolicy() & Qt::ClickFocus) == Qt::ClickFocus))
        part = part->parentWidget();
    if (!part->isWindow()) part->setFocus(Qt::MouseFocusReason);
}

void postClick(const Click& click) {
    // Also true of a widget that was deleted after the move was chosen.
    if (!click.part) return;
    if (click.kind == QEvent::Close) {
        QMetaObject::invokeMethod(click.part, &QWidget::close, Qt::QueuedConnection);
        return;
    }
    // Queued before the press, so the focus has moved when the press arrives. The widget is also
    // the context: if it dies first, Qt drops the call and the raw pointer isn't used.
    QMetaObject::invokeMethod(click.part, [part = click.part.data()] { giveKeyboardTo(part); }, Qt::QueuedConnection);
    const QPointF place = click.place, onScreen = click.part->mapToGlobal(place);
    const bool isMenu = click.kind == QEvent::ContextMenu;
    const auto post = [&](QEvent::Type type) {
        const Qt::MouseButton button = isMenu ? Qt::RightButton : Qt::LeftButton;
        const bool isDown = type != QEvent::MouseButtonRelease;
        QApplication::postEvent(
            click.part, new QMouseEvent(type, place, onScreen, button, isDown ? button : Qt::NoButton, Qt::NoModifier));
    };
    // A double click arrives as Qt's own sequence of press, release, double click, release. The
    // request for a context menu comes between the press and release of the right button.
    post(QEvent::MouseButtonPress);
    if (isMenu)
        QApplication::postEvent(click.part,
                                new QContextMenuEvent(QContextMenuEvent::Mouse, click.place, onScreen.toPoint()));
    post(QEvent::MouseButtonRelease);
    if (click.kind != QEvent::MouseButtonDblClick) return;
    post(click.kind);
    post(QEvent::MouseButtonRelease);
}
