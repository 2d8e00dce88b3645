// What every window gets when it opens.
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

#include <QtWidgets>

#include <gtest/gtest.h>

namespace {

// SetUp runs before every test, so the look is installed before any of that test's windows is
// built.
class WindowCare : public testing::Test {
protected:
    void SetUp() override { installLook(); }
};

TEST_F(WindowCare, ADialogHigherThanTheScreenKeepsItsButtonsAndScrollsItsFields) {
    QDialog dialog;
    auto* all = new QVBoxLayout(&dialog);
    auto* fields = new QFormLayout;
    // Sixty rows of line edits should ask for more height than the screen has; on a screen that
    // held them all, the checks below would prove nothing.
    for (int line = 0; line < 60; ++line) fields->addRow(QString("Line %1").arg(line), new QLineEdit);
    all->addLayout(fields);
    auto* save = new QPushButton("Save");
    all->addWidget(save);
    activate(&dialog);
    const QRect screen = dialog.screen()->availableGeometry();
    EXPECT_TRUE(screen.contains(dialog.geometry())) << dialog.height();
    // The button's geometry is relative to its parent, so this comparison holds only while the
    // button stays a direct child of the dialog.
    EXPECT_TRUE(dialog.rect().contains(save->geometry()));

    auto* last = dialog.findChildren<QLineEdit*>().last();
    last->setFocus();
    QApplication::processEvents();
    // A field that an ancestor clips away entirely has an empty visible region, so focus alone
    // must have scrolled it into view.
    EXPECT_FALSE(last->visibleRegion().isEmpty()) << "the sheet follows the cursor";
}

TEST_F(WindowCare, FieldsAreNamedByTheLabelsBesideOrAboveThem) {
    QDialog dialog;
    auto* all = new QGridLayout(&dialog);
    auto *beside = new QLineEdit, *above = new QLineEdit;
    all->addWidget(new QLabel("Name *"), 0, 0);
    all->addWidget(beside, 0, 1);
    // This label stands in column 1, right over the field in row 2, which has nothing beside it.
    // The marks are dropped from both names: "Name *" gives "Name" and "Town:" gives "Town".
    all->addWidget(new QLabel("Town:"), 1, 1);
    all->addWidget(above, 2, 1);
    activate(&dialog);
    EXPECT_EQ(beside->accessibleName(), "Name");
    EXPECT_EQ(above->accessibleName(), "Town");
}

TEST_F(WindowCare, TheSecondClickOfADoubleClickDoesntReachTheNewWindow) {
    const int pause = QGuiApplication::styleHints()->mouseDoubleClickInterval() + 20;
    // Either condition alone must let the second click through: waiting 20 ms past the
    // double-click interval at the same spot, or clicking 60 pixels away at once.
    for (const auto& [waits, moves] : {std::pair(pause, 0), std::pair(0, 60)}) {
        QDialog dialog;
        auto* leave = new QPushButton("Close", &dialog);
        leave->setGeometry(0, 0, 200, 100);
        int clicks = 0;
        QObject::connect(leave, &QPushButton::clicked, [&] { ++clicks; });
        dialog.resize(200, 100);
        activate(&dialog);
        // This puts the mouse cursor at (50, 50) inside the dialog, the very point of the first
        // click.
        dialog.move(QCursor::pos() - QPoint(50, 50));
        const auto clickThroughWindow = [&](const QPointF& place) {
            for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
                QMouseEvent event(type, place, dialog.mapToGlobal(place), Qt::LeftButton,
                                  type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
                // The events go to the native window's handle, not to the button, so they take the
                // whole path through the window.
                QApplication::sendEvent(dialog.windowHandle(), &event);
            }
        };
        clickThroughWindow({50, 50});
        EXPECT_EQ(clicks, 0);
        QThread::msleep(unsigned(waits));
        // At most x is 110, still inside the button's width of 200, so a missing click can't come
        // from missing the button.
        clickThroughWindow({50.0 + moves, 50});
        EXPECT_EQ(clicks, 1) << waits;
    }
}

TEST_F(WindowCare, WindowsFollowTheirScreen) {
    QWidget sheet(nullptr, Qt::Dialog), note(nullptr, Qt::Dialog);
    const QRect room = sheet.screen()->availableGeometry();
    sheet.setGeometry(room);
    activate(&sheet);
    note.resize(200, 100);
    activate(&note);
    note.move(room.bottomRight() + QPoint(500, 0));  // there was another one
    sheet.resize(room.size() * 2);
    // The signal is emitted by hand, since no real screen changes here. The answer may come later
    // through the event loop, hence the polling for up to five seconds.
    Q_EMIT sheet.screen()->availableGeometryChanged(room);
    QDeadlineTimer patience(5000);
    while (!room.contains(note.geometry()) && !patience.hasExpired()) QApplication::processEvents();
    EXPECT_TRUE(room.contains(note.geometry()));
    // The note fits the screen and may only be moved, while the sheet, asked to be twice the
    // screen's size, has to shrink.
    EXPECT_EQ(note.size(), QSize(200, 100));
    EXPECT_TRUE(room.contains(sheet.geometry()));
}

TEST_F(WindowCare, AClosedListBoxLeavesTheKeysOfItsWindowAlone) {
    struct Dialog : QDialog {
        int saves = 0;
        // The comparison adds 1 for S and 0 for other keys. A key reaches this handler only if the
        // focused box leaves it unaccepted, because Qt then passes it to the parent.
        void keyPressEvent(QKeyEvent* event) override { saves += event->key() == Qt::Key_S; }
    } dialog;
    auto* box = new QComboBox(&dialog);
    box->addItems({"one", "seven"});
    activate(&dialog);
    box->setFocus();
    QKeyEvent save(QEvent::KeyPress, Qt::Key_S, Qt::ControlModifier,
                   "\x13");  // with the letter that a desktop gives it
    QApplication::sendEvent(box, &save);
    EXPECT_EQ(dialog.saves, 1);
    // Without a modifier the letter still belongs to the box, which picks the entry that starts
    // with it.
    typeText("s");
    EXPECT_EQ(box->currentText(), "seven");
}

TEST_F(WindowCare, AMessageAndItsWindowThatCloseTogetherHandTheKeyboardBack) {
    QWidget desk;
    activate(&desk);
    QDialog dialog(&desk), message(&dialog);
    activate(&dialog);
    activate(&message);
    // The message closes first, so the next window in line is its parent dialog, which vanishes at
    // once too; the keyboard has to end up at the desk.
    message.hide();
    dialog.hide();
    QDeadlineTimer patience(5000);
    while (QApplication::activeWindow() != &desk && !patience.hasExpired()) QApplication::processEvents();
    EXPECT_EQ(QApplication::activeWindow(), &desk);
}

}  // namespace
