// A list may be read or sorted while a click waits for its turn: then it reaches a row that the user didn't aim at.
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QtTest/qtestspontaneevent.h>
#include <QApplication>
#include <QElapsedTimer>
#include <QMouseEvent>

#include <gtest/gtest.h>

namespace {

// A list of three rows with a text and a tick column. The helpers send their clicks to row 2, and
// "opened" collects the number of each row that a double click reached.
struct ClicksOnRows : testing::Test {
    ClicksOnRows() {
        GridTable& table = grid.table();
        table.addColumn();
        for (const auto& [name, type] : {std::pair("Number", EtText), std::pair("Paid", EtBoolean)}) {
            TZyColumn& column = table.addColumn();
            column.FieldName = column.DisplayName = name;
            column.ColumnType = type;
            column.ColumnModel = type == EtBoolean ? EmCheckbox : column.ColumnModel;
            column.Width = 100;
        }
        table.FirstShow = true;
        // The texts are the filter and the row: this gives 11, 12 and 13. The first digit thus
        // tells from which reading a row comes.
        read("1");
        grid.resize(400, 300);
        QObject::connect(&grid, &TZyStringGrid::doubleClicked, [this](int, int row) { opened << number(row); });
        // The grid takes clicks on a row only after it has been in view for about this long. With
        // a minute, rows that were just painted stay too new while the test runs.
        QApplication::setDoubleClickInterval(60000);
        activate(&grid);
    }
    // The interval belongs to the whole application. "usual" was read before the constructor's
    // body changed it, as members are initialised first.
    ~ClicksOnRows() override { QApplication::setDoubleClickInterval(usual); }

    QString number(int row) { return grid.table().cell(grid.table().fieldIndex(u"Number"), row); }
    QString paid(int row) { return grid.table().cell(grid.table().fieldIndex(u"Paid"), row); }

    void read(const QString& filter) {
        // Down to the title row first, so that the grid loses its old rows and gets new ones, not
        // just other texts.
        grid.table().setRowCount(1);
        grid.table().setRowCount(4);
        for (int row = 1; row <= 3; ++row) grid.table().SetByField(u"Number", row, filter + QString::number(row));
    }

    // As from a person: the events know where they come from.
    void sendMouse(std::initializer_list<QEvent::Type> types, int col) {
        const QPointF place = grid.cellRect(col, 2).center();
        for (const QEvent::Type type : types) {
            QMouseEvent event(type, place, grid.viewport()->mapToGlobal(place), Qt::LeftButton, Qt::LeftButton, {});
            // Events made by a program don't count as coming from the user. notify() is called
            // directly because sendEvent() would clear this mark again.
            QSpontaneKeyEvent::setSpontaneous(&event);
            qApp->notify(grid.viewport(), &event);
        }
    }
    void doubleClick() {
        sendMouse({QEvent::MouseButtonPress, QEvent::MouseButtonRelease, QEvent::MouseButtonDblClick,
                   QEvent::MouseButtonRelease},
                  1);
    }
    void tick() { sendMouse({QEvent::MouseButtonPress, QEvent::MouseButtonRelease}, 2); }

    TZyStringGrid grid;
    QStringList opened;
    const int usual = QApplication::doubleClickInterval();
};

TEST_F(ClicksOnRows, CountOnceTheUserHasSeenThem) {
    const auto clickInVain = [this](const char* when) {
        doubleClick();
        tick();
        EXPECT_EQ(opened, QStringList()) << when;
        EXPECT_EQ(paid(2), "") << when;
    };
    clickInVain("the list just appeared");
    read("2");
    clickInVain("others were read");
    // Now the rows are painted, but a moment ago: that alone isn't enough.
    QApplication::processEvents();
    clickInVain("these were painted");

    QApplication::setDoubleClickInterval(1);
    read("3");
    QElapsedTimer timer;
    timer.start();
    // Nobody can tell when the rows are painted and old enough, so double clicks are repeated
    // until one gets through, or five seconds are over. Each turn first lets the grid paint.
    while (opened.isEmpty() && timer.elapsed() < 5000) {
        QApplication::processEvents(QEventLoop::AllEvents, 20);
        doubleClick();
    }
    tick();
    // Row 2 of the third reading, and once: none of the earlier clicks was kept and carried out
    // later.
    EXPECT_EQ(opened, QStringList({"32"}));
    EXPECT_NE(paid(2), "");
}

}  // namespace
