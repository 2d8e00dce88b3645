// Receipts, payments and sales of several people, one after the other in their windows, by clicks and typed values
// alone, with corrections between them: each paper is in the books once, as it was meant last.
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "formbuilder/editors/ColumnEditor.h"
#include "forms/document/DocumentWindow.h"
#include "monkey/Dice.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QtTest/qtestspontaneevent.h>
#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>

#include <gtest/gtest.h>

namespace {

// As from a person: the press gives the keyboard, and a question that it brings up takes the release.
void click(QWidget& part, const QPoint& place) {
    // Both events are queued, so click() returns before either arrives, and a question opened by
    // the press can receive events while the press is still being handled. As the part is the
    // context object, calls still waiting are dropped if it is destroyed.
    for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease})
        QMetaObject::invokeMethod(
            &part,
            [type, place, &part] {
                // A question has come up in front since the press, so the part never sees the
                // release.
                if (type == QEvent::MouseButtonRelease && part.window() != &topWindow()) return;
                // On release the left button is the one that changed, but none is held down any
                // more.
                QMouseEvent event(type, place, part.mapToGlobal(QPointF(place)), Qt::LeftButton,
                                  type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
                // Marks the event as coming from the window system. It goes through notify()
                // directly because sendEvent() would clear the mark again.
                QSpontaneKeyEvent::setSpontaneous(&event);
                qApp->notify(&part, &event);
            },
            Qt::QueuedConnection);
}

struct Window {
    const char *form, *group, *named, *figure;  // the row's cells
    int kind;
};
// The figure is both the field that is clicked and the column of FactorRow that is read at the
// end, so its name has to fit both.
const Window windows[] = {{"CashIn", "103", "", "Price", 1},
                          {"CashOut", "301", "", "Price", 2},
                          {"SaleInvoice", "103", "MaterialCode", "FCount", 9}};

class Clicker {
public:
    explicit Clicker(Bookkeeper& bookkeeper) : she(bookkeeper) {}

    void types(const char* place, const QString& text) {
        she.looks([&] {
            DocumentWindow& papers = *documentOnTop();
            // Only the last part of the name counts: "Master.SubjectCode" is the place
            // "SubjectCode".
            if (fieldWithCursor().section(u'.', -1) == QString(place)) return;  // he is there already
            if (QString(place) != u"SubjectCode") {
                const TZyColumn* column = papers.grid().table().ColumnByField(QString(place));
                // Row 1 is enough, since each paper here has a single row. The cell's rectangle is
                // in the coordinates of the viewport, so the click goes there and not to the grid.
                return click(*papers.grid().viewport(), papers.grid().cellRect(column->RealCol(), 1).center());
            }
            // Fields of the header are widgets of their own, found by the column that they edit.
            for (QWidget* part : papers.findChildren<QWidget*>())
                if (const ColumnEditor* field = columnEditor(part);
                    field && field->column().FieldName == QString(place))
                    click(*part, part->rect().center());
        });
        // The click may have brought up a question, which would otherwise take the typed text.
        reads();
        she.isIn({}).notices({}).types(text);
    }

    void saves() {
        she.looks([&] {
            for (auto* key : documentOnTop()->findChildren<QAbstractButton*>())
                if (key->isVisible() && key->text().contains("Ctrl+S")) click(*key, key->rect().center());
        });
        reads();
    }

    // Yes while a new paper is entered after a saved one, no while the saved one is corrected.
    bool begins = false;  // what he answers

private:
    void reads() {
        // Goes on until no message is left. One with other words fails the test but is answered
        // too, so the loop does not stick at it.
        for (std::optional<ReadMessage> message;;) {
            she.looks([&] { message = messageOnTop(); });
            if (!message) return;
            EXPECT_TRUE(message->words.contains("begin the next one")) << qPrintable(message->words);
            she.isIn({}).presses(begins ? "Y" : "N");
        }
    }

    Bookkeeper& she;
};

// SUITE_CLICKS_SEED and SUITE_CLICKS_PAPERS make other and more of them.
TEST(Mouse, EachPaperOfSeveralPeopleIsInTheBooksOnce) {
    Dice dice(qEnvironmentVariableIntValue("SUITE_CLICKS_SEED"));
    // Fewer than 5, or an unset variable, gives 5.
    const int papers = std::max(qEnvironmentVariableIntValue("SUITE_CLICKS_PAPERS"), 5);
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        hasAllKindsOfBusiness(she);
        she.books("Update Dictionary Set DicValue='0' Where DicName='VatPercent'");
        for (const Window& window : windows) {
            QStringList people, written;
            for (const char* code : {"011", "012", "013"}) {
                people << QString(window.group) + code;
                // Two of the windows share the group 103, so the second of them finds its people
                // there already.
                she.books(
                    QStringLiteral("If Not Exists(Select * From Subject Where SubjectCode='%1') "
                                   "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('%1','n%1','%2')")
                        .arg(people.last(), window.group));
            }
            opensForm(she, window.form);
            Clicker he(she);
            QString party;
            for (int paper = 1; paper <= papers; ++paper) {
                // Leaves out the present party, so that a change is a real one, and remembers the
                // new one. Before the first paper party is empty, and all three can be drawn.
                const auto other = [&] {
                    QStringList others = people;
                    others.removeAll(party);
                    return party = dice.oneOf(others);
                };
                const auto figure = [&] { return QString::number(dice.between(1, 40)); };
                he.begins = true;
                he.types("SubjectCode", (dice.percent(50) ? "" : "n") + other());  // or his name
                if (*window.named) he.types(window.named, "100001");
                QString amount = figure();
                he.types(window.figure, amount);
                he.saves();
                // None, one or two corrections. Each is saved, and party and amount keep what was
                // typed last.
                for (int corrections = dice.below(3); corrections > 0; --corrections) {
                    he.begins = false;
                    if (dice.percent(50))
                        he.types("SubjectCode", other());
                    else
                        he.types(window.figure, amount = figure());
                    he.saves();
                }
                written << party + " | " + amount;
            }
            leavesAll(she);
            // Papers come in the order of their numbers, which is the order of writing. One that
            // was booked twice would add a line, a lost one would lack its line, and a correction
            // that went astray would show an old party or figure.
            EXPECT_EQ(she.books(QStringLiteral("Select h.SubjectCode,%1 From Factor h Join FactorRow r On "
                                               "r.FactorId=h.FactorId Where h.AType=%2 Order By h.FactorNum")
                                    .arg(window.figure)
                                    .arg(window.kind))
                          .join(u'\n')
                          .toStdString(),
                      written.join(u'\n').toStdString())
                << window.form;
        }
    });
}

}  // namespace
