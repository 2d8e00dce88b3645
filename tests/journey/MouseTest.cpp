// Who has only a mouse gets as far as with the keys.
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QApplication>
#include <QMouseEvent>

#include <gtest/gtest.h>

namespace {

void doubleClick(QWidget& part, const QPoint& place) {
    for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease, QEvent::MouseButtonDblClick,
                                    QEvent::MouseButtonRelease})
        QApplication::postEvent(
            &part, new QMouseEvent(type, place, part.mapToGlobal(QPointF(place)), Qt::LeftButton,
                                   type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier));
}

TEST(Mouse, ADoubleClickOnARowOfAListOpensItsDocument) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
        she.opens("Purchase invoice")
            .enters({"103001", "@MaterialCode", "100001", "10", "700", ""})
            .presses("Ctrl+S Esc");
        she.opens("Purchases list").presses("Ctrl+Enter").isIn("Purchases list");
        she.looks([] {
            auto* grid = topWindow().findChild<TZyStringGrid*>();
            doubleClick(*grid->viewport(), grid->cellRect(2, 1).center());
        });
        she.isIn("Purchase invoice").sees("Master.FactorNum", "1").presses("Esc").isIn("Purchases list").presses("Esc");
    });
}

}  // namespace
