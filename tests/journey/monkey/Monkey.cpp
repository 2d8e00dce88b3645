/*
 * Plays at random through the whole program for one outing and reports what goes wrong as test
 * failures. run prepares language, user and options, then its script acts through m_turns: it
 * draws menu entries from three decks, makes random moves in the window that opens, and leaves it
 * again. look checks what the screen shows before a move is chosen, and audit checks the books
 * between visits. The members carry the step count, the faults already told and whether something
 * was designed. A false result from visit, open or leave ends the work.
 */
#include "Monkey.h"

#include "../driver/Screen.h"
#include "../driver/Turns.h"
#include "../driver/Years.h"
#include "Audit.h"
#include "Cage.h"
#include "Moves.h"
#include "Others.h"
#include "Quiet.h"
#include "Trail.h"
#include "admin/users/Users.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "dialogs/AlertCard.h"
#include "dialogs/MessageWindow.h"
#include "dialogs/prompts/ErrorWindow.h"
#include "reports/PrintCapture.h"
#include "shell/window/MainWindow.h"
#include "support/WholeProgram.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QAbstractButton>
#include <QMenu>
#include <QRegularExpression>

namespace {

constexpr int triesToLeave = 80;
// open finds no action for this number and triggers nothing, and visit then lets moves go on
// without another window.
constexpr int mainWindowItself = -1;  // in place of a menu entry
constexpr int backup = 6506, restore = 6507;
constexpr int sharedScripts = 6532;  // as good as a designer

// Settings and the ways out come last, and what was designed there is no fault of the program's.
bool changesTheRules(int entry) {
    return entry / 100 == 65 || entry / 100 == 67;
}

// Also some updates, and the catalog's optimiser, close the program.
bool mayEndOuting(int entry) {
    return entry / 100 == 67 || entry / 10 == 656 || entry == 6571 || entry == mainWindowItself;
}

// Decides on the deck of an entry, on how long a visit may last, and on whether it ends with
// attempts to save.
bool writesDocuments(int entry) {
    static const QSet<int> entries{6101, 6102, 6103, 6104, 6151, 6152, 6153, 6154, 6201, 6202, 6203, 6204, 6206, 6207,
                                   6208, 6209, 6210, 6281, 6306, 6307, 6308, 6331, 6403, 6471, 6481, 6670, 6672, 6674};
    return entries.contains(entry);
}

// Goes down into submenus and keeps the menu's order; an entry that is hidden or disabled for this
// user isn't returned.
QList<QAction*> entriesBelow(const QMenu& menu) {
    QList<QAction*> entries;
    for (QAction* entry : menu.actions()) {
        if (entry->menu())
            entries << entriesBelow(*entry->menu());
        else if (!entry->isSeparator() && entry->isVisible() && entry->isEnabled())
            entries << entry;
    }
    return entries;
}

// The owner is used as he is; for another role a new user is saved after logging in as owner. A
// Clerk gets the owner's rights, so he is another person who may do the same.
int hire(Role role) {
    if (role == Role::Owner) return WholeProgram::owner;
    logIn(WholeProgram::owner);
    User user = readUser(0);
    user.name = "sara";
    user.newPassword = "s3cret";
    user.rights = role == Role::Clerk ? readUser(WholeProgram::owner).rights : rightsOf(role);
    return saveUser(user);
}

class Monkey {
public:
    // Role and language go into the seed, so outings of one seed differ: seed 3, role 1 and
    // language 2 give 48 + 4 + 2 = 54. Two combinations can't meet while role and language stay
    // below 4.
    Monkey(const Outing& outing, const QString& folder)
        : m_outing(outing),
          m_dice(outing.seed * 16 + unsigned(outing.role) * 4 + unsigned(outing.language)),
          m_trail(QString("The last keys of SUITE_MONKEY_SEED=%1 SUITE_MONKEY_STEPS=%2:")
                      .arg(outing.seed)
                      .arg(outing.steps),
                  outing.aloud),
          m_program(folder),
          m_quiet(outing.folder) {}

    Harvest run() {
        for (const ProgramLanguage& language : programLanguages())
            if (language.LanguageId == m_outing.language) chooseLanguage(language);
        const int user = hire(m_outing.role);
        if (m_outing.allKinds)
            mainQuery().RunSQL(
                "Update VOKSimple.dbo.Dictionary Set DicValue='yes' Where DicParent=1700 Or DicName='MultiAnbar'");
        // Queued, so that it runs once m_turns.run handles events. Afterwards either a company is
        // open or a menu of books may be up, and the first turn deals with both.
        QMetaObject::invokeMethod(&m_turns, [&] { m_program.openCompany(user); }, Qt::QueuedConnection);
        m_turns.run([this] {
            m_turns.take([this] { enterFirstYear(); });
            m_turns.take([this] {
                const QString kind = m_outing.inNetwork ? "network" : "single";
                DmLocal().SetOption("SoftwareKind", kind);
                DmLocal().OptionList.SetByName(u"SoftwareKind", kind);
                readMenu();
                // Roles are compared by their order in the enum: Cashier and those after it are
                // watched. In company others change the books too, and their rows would be blamed
                // on him.
                if (m_outing.role >= Role::Cashier && !hasCompany()) m_notHis.emplace(m_outing.role);
            });
            if (m_outing.onlySettings || (work() && !hasCompany())) meddle();
            m_turns.take([this] {
                for (const QString& row : m_notHis ? m_notHis->changed() : QStringList())
                    fail("he changed what isn't his: " + row);
            });
            m_harvest.missed = (m_offered - m_visited).values();
        });
        for (QWidget* left : QApplication::topLevelWidgets()) left->hide();
        // The script is over, so what was marked for later deletion is deleted here, while
        // m_program still exists.
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        m_harvest.entries = int(m_visited.size());
        return m_harvest;
    }

private:
    MainWindow& mainWindow() { return *m_program.opening().window(); }

    // A start with several books opens none of them.
    void enterFirstYear() {
        if (DmHesab().isOpen()) return;
        while (QWidget* menu = QApplication::activePopupWidget()) menu->close();
        if (const auto company = companyOf("VOKSimple"))
            QMetaObject::invokeMethod(
                &m_turns, [this, company] { mainWindow().openCompany(*company); }, Qt::QueuedConnection);
    }

    void readMenu() {
        for (const QAction* action : entriesBelow(*mainWindow().startMenu())) {
            const int entry = action->data().toInt();
            if (m_outing.entry && entry != m_outing.entry) continue;
            // What may end the outing isn't counted as offered, so it can't be reported as missed.
            if (!mayEndOuting(entry)) m_offered << entry;
            (changesTheRules(entry) ? m_settings : writesDocuments(entry) ? m_documents : m_others).all << entry;
        }
        if (!m_outing.entry) m_settings.all << mainWindowItself;
    }

    // Every entry comes once before any comes again, and what may end the outing comes last.
    struct Deck {
        QList<int> all, left;
        bool isNew = true;
    };
    int draw(Deck& deck) {
        if (deck.left.isEmpty()) {
            deck.left = m_dice.shuffled(deck.all);
            // takeLast draws from the back, so what may end the outing moves to the front: 6571,
            // 6506, 6701, 6530 becomes 6571, 6701, 6506, 6530, and 6530 is drawn first. Being
            // stable, the partition keeps the shuffled order within both parts.
            std::ranges::stable_partition(deck.left, mayEndOuting);
        }
        const int entry = deck.left.takeLast();
        deck.isNew = deck.isNew && !deck.left.isEmpty();
        return entry;
    }

    // One who is alone doesn't stop before he was in every window.
    bool goesOn(int steps, const Deck& deck) const {
        // An empty deck stays new for good, so without the test of deck.all the loop in work would
        // not end.
        return m_step < steps || (deck.isNew && !deck.all.isEmpty() && !hasCompany());
    }

    // One who shares a book meets other windows whenever his companion is faster or slower, and a short outing may pass
    // without a document.
    bool hasSavedNothing(int steps) const { return hasCompany() && m_harvest.documents == 0 && m_step < steps * 10; }

    // False, here and below: the outing can't go on.
    bool work() {
        m_turns.take([this] { noteGroups(); });
        if (m_documents.all.isEmpty() && m_others.all.isEmpty()) return true;
        // Of 1000 steps, work gets 850 and the settings the rest, as m_step counts on through
        // both.
        const int steps = m_settings.all.isEmpty() ? m_outing.steps : m_outing.steps * 85 / 100;
        m_quiet.whenAlone([this] { m_turns.take([this] { audit(); }); });
        while (goesOn(steps, m_documents) || goesOn(steps, m_others) || hasSavedNothing(steps)) {
            const bool writes = m_others.all.isEmpty() || (!m_documents.all.isEmpty() && m_dice.percent(45));
            const int entry = draw(writes ? m_documents : m_others), documents = m_harvest.documents;
            if (!visit(entry)) return false;
            checkBooks();
            // What follows compares the books before and after, which a companion's changes would
            // spoil.
            if (hasCompany()) continue;
            // The count grows in audit, not in visit, so this has to come after checkBooks.
            if (m_harvest.documents > documents && m_dice.percent(50)) {
                if (!saveAgain(entry)) return false;
                checkBooks();
            }
            if (m_outing.role == Role::Owner && !m_outing.entry && !keepBackup(steps)) return false;
        }
        if (hasCompany()) m_quiet.whenAlone([this] { m_turns.take([this] { audit(); }); });
        return true;
    }

    bool hasCompany() const { return !m_outing.folder.isEmpty(); }

    void checkBooks() {
        m_quiet.ifAlone([this] { m_turns.take([this] { audit(); }); });
    }

    // The last document, opened and saved once more with nothing typed, stays as it is; also in its voucher of another
    // day, when he is asked.
    bool saveAgain(int entry) {
        if (!open(entry)) return false;
        QStringList before, renamed;
        // Content and names are read right before the key is played, so the reading before Ctrl+S
        // replaces the one before Ctrl+End. When neither key is offered, `before` stays empty and
        // compare does nothing.
        const auto press = [&](const QString& key) {
            play([&]() -> std::optional<Move> {
                if (!otherWindow() || !isOffered(key)) return {};
                before = contentOfBooks();
                renamed = namesChangedSince();
                return Move{.keys = {key}};
            });
        };
        press("Ctrl+End");
        press("Ctrl+S");
        const auto no = [&]() -> std::optional<Move> {
            return dynamic_cast<MessageWindow*>(&topWindow()) ? std::optional(Move{.keys = {"N"}}) : std::nullopt;
        };
        for (int questions = 0; questions < 10 && play(no); ++questions) {
        }
        if (!leave()) return false;
        m_turns.take([&] { compare(before, "a document changes when it is saved again", renamed); });
        return true;
    }

    // Each save takes the names that the accounts have by now, also into the voucher. Old ones and new ones, the
    // longest first.
    static QStringList namesChangedSince() {
        QStringList names;
        for (const QString table : {"Factor", "Documents"})
            for (const QString name : {"d.SubjectName", "s.SubjectName"})
                names += inBooks("Select Distinct " + name + " From " + table +
                                 " d Join Subject s On s.SubjectCode=d.SubjectCode Where d.SubjectName<>s.SubjectName");
        // An empty name would match between any two characters when compare replaces it.
        names.removeAll(QString());
        // With Bank and Bank North, replacing the short name first would leave "(name) North",
        // which no longer matches the long one.
        std::ranges::sort(names, std::greater(), &QString::size);
        return names;
    }

    // One is made after a third of the steps and restored after two thirds: the books are again as they were. A mark in
    // them tells whether they are those of the backup.
    bool keepBackup(int steps) {
        const auto agree = [this](int entry) {
            const auto yes = [this] {
                return otherWindow() ? std::optional(agreeingMove(m_dice, m_backupFile)) : std::nullopt;
            };
            bool goesOn = open(entry);
            for (int tries = 0; goesOn && tries < 10 && play(yes); ++tries) {
            }
            return goesOn && leave();
        };
        // The mark lies in Dictionary, a table that contentOfBooks doesn't read, so it can't show
        // up as a difference.
        const auto mark = [](const char* text) {
            companyQuery().RunSQL("Delete From Dictionary Where DicName='MonkeyMark'");
            companyQuery().RunSQL(sql("Insert Into Dictionary (DicName,DicValue) Values ('MonkeyMark',%s)", text));
        };
        if (m_backedUp.isEmpty() && m_step > steps / 3) {
            // The backup is made with "backed up" in it, and the live books get "went on" right
            // after. Finding "went on" after the restore means that the old books didn't come
            // back.
            m_turns.take([&] { mark("backed up"); });
            if (!agree(backup)) return false;
            m_turns.take([&] {
                m_backupFile = lastBackup().fileName();  // he may have made others
                m_backedUp = contentOfBooks();
                mark("went on");
            });
        } else if (!m_isRestored && m_step > steps * 2 / 3) {
            // Set before the attempt, so a restore is tried once. With 900 steps the backup comes
            // after step 300 and the restore after step 600.
            m_isRestored = true;
            if (!agree(restore)) return false;
            m_turns.take([this] {
                const QStringList found = inBooks("Select DicValue From Dictionary Where DicName='MonkeyMark'");
                if (found != QStringList("backed up")) return fail("the backup wasn't restored: " + found.join(u' '));
                compare(m_backedUp, "the restored backup differs");
            });
        }
        return true;
    }

    void compare(QStringList before, const QString& fault, const QStringList& equalNames = {}) {
        if (before.isEmpty()) return;
        QStringList now = contentOfBooks();
        for (QStringList* content : {&before, &now}) {
            // Both sides get the same word for a changed name. They are sorted again because this
            // can move rows, and differenceOf needs sorted lists.
            for (const QString& name : equalNames) content->replaceInStrings(name, "(name)");
            content->sort();
        }
        const QString difference = differenceOf(before, now);
        if (!difference.isEmpty()) fail(fault + u'\n' + difference);
    }

    void meddle() {
        m_meddles = true;
        m_turns.take([] { noteGroups(); });
        while (goesOn(m_outing.steps, m_settings) && !m_settings.all.isEmpty() && visit(draw(m_settings)))
            m_turns.take([this] {
                if (!m_hasDesigned && DmHesab().isOpen()) audit();
            });
    }

    bool visit(int entry) {
        const int wildness = m_dice.oneOf<int>({0, 5, 15, 40});
        // The visit itself counts as a step, so the outing advances even when a window allows no
        // move. From step 100 the end lies between 109 and 141 for a document, and between 109 and
        // 136 for another entry.
        const int end = ++m_step + m_dice.between(8, writesDocuments(entry) ? 40 : 35);
        if (!open(entry)) return false;
        m_hasDesigned = m_hasDesigned || entry == sharedScripts;
        bool isInside = true;
        // Once play finds no move, isInside stays false and the later calls do nothing, so a
        // closed window ends the visit. In a designer the move is one that leaves, unless settings
        // are being tried.
        const auto inside = [&](const std::function<Move()>& choose) {
            isInside = isInside && play([&]() -> std::optional<Move> {
                           if (entry != mainWindowItself && !otherWindow()) return {};
                           m_hasDesigned = m_hasDesigned || (isInDesigner() && m_meddles);
                           return isInDesigner() && !m_meddles ? leavingMove(m_dice) : choose();
                       });
        };
        while (isInside && m_step < end) inside([&] { return nextMove(m_dice, wildness); });
        for (int tries = writesDocuments(entry) ? 2 : 0; tries > 0; --tries) {  // a refusal shows what is missing
            for (int step = 0; step < 3; ++step) inside([&] { return nextMove(m_dice, 0); });
            inside(savingMove);
        }
        return leave();
    }

    // False when the main window or the books are gone. True doesn't promise an open window: the
    // entry may have left the menu, and then visit finds no move.
    bool open(int entry) {
        bool isOpen = false;
        m_turns.take([&] {
            isOpen = mainWindow().isVisible() && DmHesab().isOpen();
            if (!isOpen) return;
            m_paper.reset();
            if (m_dice.percent(50)) m_paper.emplace();  // else the real preview
            for (QAction* action : entriesBelow(*mainWindow().startMenu())) {
                if (action->data() != entry) continue;
                m_trail.add(QString("== %1 %2").arg(entry).arg(action->iconText()));
                // Queued, so that this turn ends before the window opens; one with an event loop
                // of its own would otherwise hold the turn.
                QMetaObject::invokeMethod(action, &QAction::trigger, Qt::QueuedConnection);
                m_visited << entry;
                ++m_harvest.visits;
                return;
            }
        });
        return isOpen;
    }

    // A popup comes first, then the top window, then a visible window that merely floats. Null
    // means that the main window stands alone, which is how visits and leave know that they are
    // done.
    QWidget* otherWindow() {
        if (QWidget* menu = QApplication::activePopupWidget()) return menu;
        if (&topWindow() != &mainWindow()) return &topWindow();
        for (QWidget* window : QApplication::topLevelWidgets())
            if (window->isVisible() && window != &mainWindow() && window->windowType() != Qt::ToolTip &&
                !dynamic_cast<AlertCard*>(window))
                return window;
        return nullptr;
    }

    bool leave() {
        int tries = 0;
        // In the second half of the tries, a message is answered with N at tries 42, 45 and so on
        // up to 78; the tries between still use leavingMove.
        const auto away = [&]() -> std::optional<Move> {
            if (!otherWindow()) return std::nullopt;
            // Who says Yes to saving what is incomplete stays. In the end one gives it up.
            const bool givesUp =
                tries > triesToLeave / 2 && tries % 3 == 0 && dynamic_cast<MessageWindow*>(&topWindow());
            return givesUp ? Move{.keys = {"N"}} : leavingMove(m_dice);
        };
        // away has no move once the main window stands alone, so a play that returns false is the
        // success here.
        for (; tries < triesToLeave; ++tries)
            if (!play(away)) return true;
        m_turns.take([this] { fail("Esc doesn't lead out of: " + wordsIn(topWindow()).left(300)); });
        return false;
    }

    // False: there was no move to make.
    bool play(const std::function<std::optional<Move>()>& choose) {
        std::optional<Move> move;
        // The window is activated in a turn of its own, so that focus can settle before the next
        // turn reads the screen and chooses. A popup is left as it is.
        m_turns.take([this] {
            QWidget* floating = &topWindow() == &mainWindow() ? otherWindow() : nullptr;
            floating&& floating != QApplication::activePopupWidget() ? floating->activateWindow() : activateTopWindow();
        });
        m_turns.take([&] {
            look();
            if (!(move = choose())) return;
            note(*move);
            postText(move->text);
            postClick(move->click);
            if (move->button) QMetaObject::invokeMethod(move->button, &QAbstractButton::click, Qt::QueuedConnection);
        });
        if (!move) return false;
        // Press and release are separate turns: a press may open or close a window, and the
        // release goes to what is there then.
        for (const QString& key : move->keys)
            for (const bool down : {true, false}) m_turns.take([&] { postKey(key, down); });
        return true;
    }

    // Counts the move, and runs before anything is posted, so the trail and lastStep already name
    // a move when it takes effect.
    void note(const Move& move) {
        const bool isMessage = dynamic_cast<MessageWindow*>(&topWindow()) || dynamic_cast<TFrmError*>(&topWindow());
        const QString place = isMessage ? wordsIn(topWindow()).left(200) : topWindow().windowTitle();
        QString line = QString("%1 [%2] %3 ").arg(++m_step).arg(place, fieldWithCursor());
        if (!move.text.isEmpty()) line += '"' + move.text.left(40) + "\" ";
        if (QWidget* part = move.click.part)
            line += QString("%1 on %2 ").arg(int(move.click.kind)).arg(part->metaObject()->className());
        if (move.button) line += "click " + move.button->text() + ' ' + move.button->toolTip();
        m_trail.add(line + move.keys.join(u' '));
        m_turns.lastStep = line.toStdString();
    }

    void look() {
        const QString notice = noticeOnTop();
        if (!notice.isEmpty()) m_trail.add("   notice: " + notice.simplified());
        letNoticePass();
        const QString error = m_errors.among([&] { return wordsIn(topWindow()) + notice; });
        static const QRegularExpression ofTheLanguage(R"(std::|bad[_ ]|vector::|basic_string)");
        const QString told = (dynamic_cast<TFrmError*>(&topWindow()) ? wordsIn(topWindow()) : QString()) + notice;
        if (told.contains(ofTheLanguage)) fail("an error of the language is shown: " + told);
        if (const QString place = m_notHis ? m_notHis->shown(m_paper ? m_paper->last() : Printout()) : QString();
            !place.isEmpty())
            fail("he reads what isn't his in " + place);
        // Emptied whether or not it is reported. Once something was designed, unknown commands and
        // database errors no longer count, while the checks above still do.
        const QStringList unknown = std::exchange(WholeProgram::unknownCommands(), {});
        if (m_hasDesigned) return;
        if (!error.isEmpty()) fail("an error of the database is shown: " + error);
        for (const QString& command : unknown) fail(command);
    }

    void audit() {
        for (const QString& fault : faultsOfBooks()) fail(fault);
        // Counts the rows with a key above the highest one known. The first call counts 0 and
        // notes the highest; from 120, new rows 121 and 122 count as 2 and the mark moves to 122.
        // IsNull gives 0 for an empty table.
        const auto newRows = [](const QString& table, const QString& key, QString& newest) {
            const int count =
                newest.isEmpty() ? 0 : int(inBooks("Select 1 From " + table + " Where " + key + '>' + newest).size());
            newest = inBooks("Select IsNull(Max(" + key + "),0) From " + table)[0];
            return count;
        };
        m_harvest.documents += newRows("Factor", "FactorId", m_newestDocument);
        m_harvest.lines += newRows("Documents", "DocCode", m_newestLine);
    }

    // A fault of the books stays there: it is told once.
    void fail(const QString& fault) {
        if (m_told.contains(fault)) return;
        m_told << fault;
        // The trail is printed with the first fault of a step and not repeated for the next ones.
        // m_failedAt starts at -1, so step 0 counts as new too.
        const bool isNewPlace = std::exchange(m_failedAt, m_step) != m_step;
        ADD_FAILURE() << "FAULT " << qUtf8Printable(fault + u'\n' + (isNewPlace ? m_trail.end() : QString()));
    }

    // Has to stay above m_turns, which reads the patience from it while the members are built in
    // this order.
    Outing m_outing;
    Dice m_dice;
    Trail m_trail;
    WholeProgram m_program;
    DatabaseErrors m_errors;
    Turns m_turns{m_outing.patience};
    Quiet m_quiet;
    std::optional<PrintCapture> m_paper;
    std::optional<Others> m_notHis;
    Deck m_documents, m_others, m_settings;
    int m_step = 0, m_failedAt = -1;
    QStringList m_backedUp;  // the books as the backup holds them
    QString m_backupFile;
    bool m_isRestored = false;
    bool m_meddles = false;
    bool m_hasDesigned = false;  // what is typed in a designer is SQL by design, and its errors are meant to be read
    QSet<int> m_offered, m_visited;
    QSet<QString> m_told;
    QString m_newestDocument, m_newestLine;
    Harvest m_harvest;
};

}  // namespace

Harvest letMonkeyLoose(const Outing& outing) {
    // The cage outlives the Monkey, which is a temporary of the return statement, so the folder
    // lasts as long as the program needs it. The outing keeps its own folder: if that is empty the
    // monkey is alone, although the cage has made a temporary one.
    const Cage cage(outing.folder);
    return Monkey(outing, cage.folder()).run();
}
