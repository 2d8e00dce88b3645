/*
 * Drives the whole program with posted key and mouse events and checks what its windows show.
 * works() sets up a desk, runs the journey and reports a Stuck as a test failure at the journey's
 * line. Steps go through looks(), which does its work in a turn of the program and makes a Stuck
 * of a failed require(). The desk keeps what the steps share, above all the named windows and the
 * last unread error. A window has to be named, by isIn(), reads() or isInMainWindow(), before keys
 * or clicks go to it.
 */
#include "Bookkeeper.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/AtWork.h"

#include "Screen.h"
#include "Turns.h"
#include "dialogs/MessageWindow.h"
#include "forms/frame/FormFrame.h"
#include "shell/window/MainWindow.h"
#include "sqlserver/Collation.h"
#include "support/Spot.h"
#include "support/WholeProgram.h"

#include <gtest/gtest.h>
#include <QKeyEvent>
#include <QMenu>
#include <QMouseEvent>
#include <QWindow>

namespace {

// Not a std::exception, so a handler for those lets it pass on its way to works().
struct Stuck {
    Bookkeeper::Line line;
    std::string what;
};

// Belongs inside looks(), which catches the exception and adds the line, the picture and the words
// on top.
void require(bool holds, const QString& otherwise) {
    if (!holds) throw std::runtime_error(otherwise.toStdString());
}

// Evens out both sides of a comparison: "1,500" equals "1500", and differences in spacing don't
// count. Commas between words go too.
QString plain(QString text) {
    return sqlserver::withPersianLetters(text.remove(u',')).simplified();
}

QString captionOf(const QAction& entry) {
    return entry.text().section(u'\t', 0, 0).section(u'-', -1).trimmed();  // caption without the entry's number and key
}

// A submenu is replaced by the entries below it, at any depth, so its own caption isn't in the
// list.
QStringList entriesOf(const QAction& entry) {
    if (!entry.menu()) return entry.isSeparator() || !entry.isVisible() ? QStringList() : QStringList{captionOf(entry)};
    QStringList entries;
    for (const QAction* below : entry.menu()->actions()) entries << entriesOf(*below);
    return entries;
}

}  // namespace

struct Bookkeeper::Desk : Alerts {
    explicit Desk(const Workplace& place) : program(place.folder), turns(place.patience) {
        for (const ProgramLanguage& language : programLanguages())
            if (language.LanguageId == place.language) chooseLanguage(language);
    }

    // Only the latest error is kept; a notice that is no error leaves it as it is.
    void show(const QString& text, const QString& header, bool error) override {
        if (error) unreadError = text;
        cards->show(text, header, error);
    }
    // Whatever alerts are in place become the cards behind the desk. Without the test, a second
    // call would make the desk its own cards, and show() would call itself without end.
    void listen() {
        if (services().alerts != this) cards = std::exchange(services().alerts, this);
    }

    WholeProgram program;
    Turns turns;
    // A QPointer turns null when its window is deleted, so a new window at the same address
    // doesn't pass for a named one.
    QList<QPointer<QWidget>> named;
    Alerts* cards = nullptr;
    QString unreadError;
};

void Bookkeeper::works(const Workplace& place, const std::function<void(Bookkeeper&)>& journey) {
    Desk desk(place);
    MessageWindow::typingPauseMs = 0;  // she reads a message before she answers
    Bookkeeper she(desk);
    // Only queued, so works() goes on to start the journey without waiting until the company is
    // open.
    QMetaObject::invokeMethod(&desk.turns, [&] { desk.program.openCompany(place.user); }, Qt::QueuedConnection);
    try {
        desk.turns.run([&] {
            journey(she);
            she.isInMainWindow();
        });
    } catch (const Stuck& stuck) {
        ADD_FAILURE_AT(stuck.line.file_name(), int(stuck.line.line())) << stuck.what;
    }
    signOut();  // as if the program had ended
    for (QWidget* left : QApplication::topLevelWidgets()) left->hide();
    // Carries out what deleteLater() has put off while the desk and its program still exist; both
    // end with this function.
    QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

void Bookkeeper::looks(const std::function<void()>& look, Line line) {
    // Set before the turns are taken, so it names this step while they are still under way.
    m_desk.turns.lastStep = std::string(line.file_name()) + ':' + std::to_string(line.line());
    m_desk.turns.take(activateTopWindow);
    m_desk.turns.take([&] {
        try {
            m_desk.listen();
            require(WholeProgram::unknownCommands().isEmpty(), WholeProgram::unknownCommands().join(u'\n'));
            look();
        } catch (const std::exception& error) {
            // The picture is taken before the menus are closed, so it still shows them.
            saveScreen("stuck");
            while (QWidget* menu = QApplication::activePopupWidget()) menu->close();
            throw Stuck{line, (reasonOf(error) + "\non top: " + wordsIn(topWindow())).toStdString()};
        }
    });
}

// Press and release are separate looks, so the program can react in between. Events are posted,
// not sent: the look ends before the key is handled, even if that opens a window which waits for
// an answer.
void Bookkeeper::strike(int key, Qt::KeyboardModifiers modifiers, const QString& text, Line line) {
    const auto post = [&](QEvent::Type type) {
        // Looked up anew for each event: an open menu comes first, then the widget with the focus,
        // then the window itself.
        QWidget* target = QApplication::activePopupWidget();
        if (!target) target = QApplication::focusWidget() ? QApplication::focusWidget() : &topWindow();
        QApplication::postEvent(target, new QKeyEvent(type, key, modifiers, text));
    };
    looks(
        [&] {
            require(m_desk.unreadError.isEmpty(), "an error notice: " + m_desk.unreadError);
            require(m_desk.named.contains(&topWindow()), "an unexpected window");
            letNoticePass();
            post(QEvent::KeyPress);
        },
        line);
    // No check for a named window here, because the press may just have opened one that the
    // journey can name only after this step.
    looks([&] { post(QEvent::KeyRelease); }, line);
}

Bookkeeper& Bookkeeper::presses(const QString& keys, Line line) {
    for (QString name : keys.split(u' ')) {
        // To Qt, "Enter" is the key on the number pad, hence "Return". Apart from the space, keys
        // carry no text, so writing into a field is left to types().
        const QKeyCombination key = QKeySequence(name.replace("PgDn", "PgDown").replace("Enter", "Return"))[0];
        strike(key.key(), key.keyboardModifiers(), key.key() == Qt::Key_Space ? " " : "", line);
    }
    return *this;
}

Bookkeeper& Bookkeeper::clicks(const QString& place, int row, Line line) {
    return press(Qt::LeftButton, place, row, line);
}

Bookkeeper& Bookkeeper::opensMenuOn(const QString& place, int row, Line line) {
    return press(Qt::RightButton, place, row, line);
}

// The place is worked out once, at the press, and used again for the release. The events go to the
// native window, and Qt finds the widget under the point.
Bookkeeper& Bookkeeper::press(Qt::MouseButton button, const QString& place, int row, Line line) {
    QPointer<QWindow> window;
    QPointF inWindow, onScreen;
    const auto post = [&](QEvent::Type type, Qt::MouseButtons held) {
        // The press may have closed the window; then the release is dropped.
        if (window) QApplication::postEvent(window, new QMouseEvent(type, inWindow, onScreen, button, held, {}));
    };
    looks(
        [&] {
            require(m_desk.named.contains(&topWindow()), "an unexpected window");
            letNoticePass();
            const Spot spot = spotOf(topWindow(), place, row);
            window = topWindow().windowHandle();
            inWindow = spot.part->mapTo(&topWindow(), spot.place);
            onScreen = topWindow().mapToGlobal(inWindow);
            post(QEvent::MouseButtonPress, button);
        },
        line);
    looks([&] { post(QEvent::MouseButtonRelease, Qt::NoButton); }, line);
    return *this;
}

Bookkeeper& Bookkeeper::types(const QString& text, Line line) {
    // Qt's codes for Latin letters are those of the capitals: "a" is struck as Key_A with the text
    // "a".
    for (const QChar letter : text) strike(letter.toUpper().unicode(), {}, letter, line);
    return *this;
}

Bookkeeper& Bookkeeper::enters(const QStringList& texts, Line line) {
    for (const QString& text : texts) {
        if (text.startsWith(u'@'))
            goesOnTo(text.mid(1), line);
        else
            types(text, line).presses("Enter", line);
    }
    return *this;
}

// Looks before it strikes, so a cursor that is already there stays. After 60 Enters without
// arriving, the step fails instead of going round for ever.
void Bookkeeper::goesOnTo(const QString& field, Line line) {
    for (int presses = 0;; ++presses) {
        QString place;
        looks([&] { place = fieldWithCursor(); }, line);
        if (place == field) return;
        looks([&] { require(presses < 60, "Enter doesn't lead to " + field + ", but to " + place); }, line);
        strike(Qt::Key_Return, {}, {}, line);
    }
}

Bookkeeper& Bookkeeper::chooses(const QString& entry, Line line) {
    return isInMainWindow(line).presses("F9", line).takes(entry, line);
}

// Strikes one key per round. For an entry in a submenu, Down is struck until the submenu's line is
// active, Enter opens it, and the same search goes on in the menu that is now on top.
Bookkeeper& Bookkeeper::takes(const QString& entry, Line line) {
    for (bool isChosen = false; !isChosen;) {
        bool leadsThere = false;
        looks(
            [&] {
                const auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
                require(menu && entriesOf(*menu->menuAction()).contains(entry), "the menu doesn't offer " + entry);
                leadsThere = menu->activeAction() && entriesOf(*menu->activeAction()).contains(entry);
                // Decided before the key is struck, because the menu is gone after Enter on the
                // entry itself.
                isChosen = leadsThere && !menu->activeAction()->menu();
            },
            line);
        presses(leadsThere ? "Enter" : "Down", line);
    }
    return *this;
}

Bookkeeper& Bookkeeper::opens(const QString& entry, Line line) {
    return chooses(entry, line).isIn(entry, line);
}

Bookkeeper& Bookkeeper::goesTo(const QString& field, const QString& text, Line line) {
    // The distance is measured again after each arrow, and more arrows than there are rows mean
    // that the cursor is not getting there.
    for (qsizetype presses = 0;; ++presses) {
        qsizetype ahead = 0;
        looks(
            [&] {
                const QStringList cells = rowsOnTop({field}).replaceInStrings(u",", u"");
                require(cells.contains(plain(text)), "no row " + text + " among " + cells.join(u", "));
                require(presses <= cells.size(), "the arrows don't lead to " + text);
                // List positions count from 0, grid rows from 1: text at position 4 with the
                // cursor in row 2 gives 3, so Down. Of equal rows, the first is meant.
                ahead = cells.indexOf(plain(text)) + 1 - gridOnTop().currentRow();
            },
            line);
        if (ahead == 0) return *this;
        strike(ahead > 0 ? Qt::Key_Down : Qt::Key_Up, {}, {}, line);
    }
}

// Adds the window to the named ones. An empty title fits whatever window is on top.
Bookkeeper& Bookkeeper::isIn(const QString& title, Line line) {
    looks(
        [&] {
            require(topWindow().windowTitle().contains(title), "expected the window " + title);
            m_desk.named << &topWindow();
        },
        line);
    return *this;
}

Bookkeeper& Bookkeeper::isInMainWindow(Line line) {
    looks(
        [&] {
            require(m_desk.unreadError.isEmpty(), "an error notice: " + m_desk.unreadError);
            require(&topWindow() == m_desk.program.opening().window(), "expected the main window");
            // Forgets the other windows, so a form that is still open behind has to be named
            // again.
            m_desk.named = {&topWindow()};
        },
        line);
    return *this;
}

Bookkeeper& Bookkeeper::isAt(const QString& field, Line line) {
    looks([&] { require(fieldWithCursor() == field, "the cursor is at " + fieldWithCursor() + ", not " + field); },
          line);
    return *this;
}

Bookkeeper& Bookkeeper::reads(const QString& words, Line line) {
    looks([&] { require(wordsIn(topWindow()).contains(words), "expected to read " + words); }, line);
    // Names the window that was read, so the next key may answer it.
    return isIn({}, line);
}

Bookkeeper& Bookkeeper::notices(const QString& words, Line line) {
    looks(
        [&] {
            require(noticeOnTop().contains(words), "the notice reads \"" + noticeOnTop() + "\", not " + words);
            // From here on keys are allowed again. Empty words fit any error.
            if (m_desk.unreadError.contains(words)) m_desk.unreadError.clear();
        },
        line);
    return *this;
}

Bookkeeper& Bookkeeper::sees(const QString& valueName, const QString& value, Line line) {
    looks(
        [&] {
            auto* form = dynamic_cast<FormFrame*>(&topWindow());
            require(form, "expected a form with " + valueName);
            const QString found = form->FormInfo.GetValue(valueName);
            // The whole value has to match, not a part of it.
            require(plain(found) == plain(value), valueName + " is \"" + found + "\", not " + value);
        },
        line);
    return *this;
}

Bookkeeper& Bookkeeper::seesRows(const QString& fields, const QStringList& rows, Line line) {
    looks(
        [&] {
            const QStringList found = rowsOnTop(fields.simplified().split(QStringLiteral(" | ")));
            // Number and order of the rows count as well.
            require(std::ranges::equal(found, rows, {}, plain, plain), "other rows:\n" + found.join(u'\n'));
        },
        line);
    return *this;
}

Bookkeeper& Bookkeeper::picture(const QString& name) {
    looks([&] { saveScreen(name); });
    return *this;
}

QStringList Bookkeeper::menuEntries() {
    QStringList entries;
    looks([&] { entries = entriesOf(*m_desk.program.opening().window()->startMenu()->menuAction()); });
    return entries;
}

QStringList Bookkeeper::books(const QString& statement) {
    QStringList rows;
    looks([&] {
        // The case matters: a statement that doesn't begin with exactly "Select" is run as a
        // command and answers no rows.
        if (statement.startsWith(u"Select"))
            rows = inBooks(statement);
        else
            companyQuery().RunSQL(statement);
    });
    return rows;
}
