// Whatever ticks a supervisor sets in the users' window: who has them sees, prints, exports and changes only what they
// allow. The ticks come by chance, and so does what he does with them.
#include "admin/users/Users.h"
#include "catalog/Definition.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/Administration.h"
#include "dialogs/MessageWindow.h"
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "forms/frame/FormFrame.h"
#include "monkey/Cage.h"
#include "monkey/Moves.h"
#include "reports/PrintCapture.h"
#include "session/Services.h"
#include "sheets/ZipArchive.h"
#include "shell/window/MainWindow.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QAbstractButton>
#include <QApplication>
#include <QClipboard>
#include <QDirIterator>
#include <QMenu>
#include <QRegularExpression>

namespace {

// A variable that is set wins even when its text is no number: Qt then gives 0, and
// SUITE_RIGHTS_WINDOWS=0 means that no window is visited.
int setting(const char* name, int otherwise) {
    return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : otherwise;
}

// What stands in the books, and the windows whose matter it is. Who may see none of these reads it nowhere.
struct Secret {
    // `what` goes into the failure's text. `where` is SQL that writes the mark into the books,
    // with %1 standing for the mark, bare in number columns and in quotes in text columns.
    const char *what, *where;
    // One of these that he may see is enough: reads() then lets the mark pass wherever it turns
    // up, not just in that window.
    QStringList windows;
};
// A secret is known by its place in this list: the test plants markOf(place) and reads() looks for
// the same number. The statements also run in this order, so one that reckons with what is booked
// has to stand behind those that book.
const std::vector<Secret>& secrets() {
    static const QStringList books{"Ledger", "Sanad", "InvoiceList"},
        papers = books + QStringList{"AccountCard"},
        sales{"SaleInvoice", "TouchSale", "ListSale", "OrderInvoice", "NoteInvoice", "ConsignmentSale", "SalesList"},
        purchases{"PurchaseInvoice", "OrderPurchase", "NotePurchase", "ConsignmentPurchase",
                  "PurchasesList",   "BoughtGoods",   "PaperScans"},
        // Who pays, settles cheques or buys sees of anybody what he needs for it: his numbers, on paper, and his
        // balance.
        payers =
            purchases + QStringList{"CashOut",      "ChequeOut",    "ChequePass",     "ChequeCollect", "ChequeSpend",
                                    "ChequeReturn", "ChequeBounce", "PurchaseReturn", "PurchaseBack"};
    // The last statement makes a balance equal its mark whatever was booked before. An account
    // that stands at 300 gets a debit of the mark less 300, so that its sum is 59270373, the mark
    // of place 10.
    static const std::vector<Secret> all{
        {"what goods cost",
         "Update Material Set M2=%1,FiAvalD=%1,PriceBefore=%1 Update FactorRow Set Fi=%1 Where AType In (11,14) "
         "Update FactorRow Set FiTamam=%1,FiKharid=%1",
         papers + purchases +
             QStringList{"KalaView", "StockCard", "ItemCard", "StockValue", "ItemProfit", "InvoiceProfit",
                         "StockReceipt", "StockIssue", "StockCount", "Production", "OpeningStock", "PurchaseReturn",
                         "PurchaseBack", "SupplierOrder"}},
        {"numbers of banks and staff", "Update Subject Set S4='%1',S5='%1' Where ParentCode In ('102','108')",
         payers + QStringList{"SubjectView1"}},
        {"what staff earn and owe",
         "Update Subject Set S7='%1' Where ParentCode='108' Insert Into Vam "
         "(SubjectFreeCode,OtherFreeCode,Tvam,TPrice,FGhest,TGhest,StartMonths,AcTiveYear,FromYear) Select "
         "SubjectCode,SubjectCode,'1405/01/01',%1,%1,%1,1,1405,1405 From Subject Where ParentCode='108'",
         {"SubjectView1", "PayrollSheet", "StaffLoans", "HourlyStaff", "AttendanceSheet", "MonthHours"}},
        {"sales", "Update Factor Set FactorNote='%1' Where SType=1 And AType=9", papers + sales},
        {"returns", "Update Factor Set FactorNote='%1' Where SType=1 And AType=10",
         papers + QStringList{"SaleReturn", "InvoiceReturn"}},
        {"purchases", "Update Factor Set FactorNote='%1' Where SType=1 And AType=11", papers + purchases},
        {"what leavers get",
         "Insert Into Factor (SanadYear,SType,AType,VType,FactorNum,FactorDate,SubjectCode,SubjectName,FactorNote,C1,C2) "
         "Select 1405,41,135,1,1,'1405/01/20',SubjectCode,SubjectName,'%1',%1,%1 From Subject Where SubjectCode='108' "
         "Insert Into FactorRow (FactorId,SanadYear,SType,AType,FC3,FCount,Fi,Price) Select "
         "FactorId,1405,41,135,'%1',1,%1,%1 From Factor Where AType=135",
         papers + QStringList{"StaffSettlement"}},
        {"cheques", "Update Factor Set FactorNote='%1' Where SType=3",
         papers + QStringList{"ChequeIn", "ChequeCollect"}},
        {"payments", "Update Factor Set FactorNote='%1' Where SType=6", papers + QStringList{"CashOut", "PaperScans"}},
        {"vouchers", "Update Documents Set DocNote='%1' Where SubjectCode Not Like '103%'",
         books + QStringList{"BankReconcile", "BankReconcileList", "TillToday"}},
        {"what banks, staff and owners have",
         "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,SubjectName,Bedehkar,Bestankar) Select "
         "1405,1,'1405/01/01',s.SubjectCode,s.SubjectName,%1-IsNull((Select Sum(d.Bedehkar-d.Bestankar) From Documents "
         "d Where d.SubjectCode=s.SubjectCode),0),0 From Subject s Where s.ParentCode In ('102','108','501')",
         books + payers +
             QStringList{"TrialBalance", "TrialBalanceLevels", "BalanceSheet", "BankReconcile", "BankReconcileList",
                         "OpeningBalances", "PersonBalance", "CurrencyBalance", "StaffSettlement"}},
    };
    return all;
}
// Place 0 gives 48159263 and place 1 gives 49270374. All have eight digits, so none can be found
// inside another.
QString markOf(size_t secret) {
    return QString::number(48159263 + 1111111 * secret);  // no sum of small amounts makes one the other
}

// What users make, by its key, without what follows from other work.
struct Record {
    // `rows` is put behind From, so a subquery with an alias does as well as a table. `follows` is
    // a regular expression of column names that are left out of the comparison, since they change
    // without his doing.
    const char *rows, *key, *follows = "";
};
// Of vouchers typed by hand just the distinct number is read, so they take part in the comparison
// as added or deleted. Whatever column changes by itself has to be named here, or else the next
// visit counts it as a change of his.
constexpr Record records[] = {
    {"Factor", "FactorId", "UserLock|PrintNo"},
    {"(Select Distinct SanadNum From Documents Where IsNull(SType,0)=0 And IsNull(AvalDoreh,'')='') typed", "SanadNum"},
    {"Material", "MaterialCode", "M2|PriceBefore|FiAvalD|Nsub|Mokhafaf1"},
    {"Subject", "SubjectCode", "CallIDTick|Nsub"},
    {"SubjectFree", "SubjectFreeCode", "Nsub"},
    {"AnbarCol Where AnbarColCode<>'999'", "AnbarColCode"},  // the program's own, for goods on consignment
    {"Seller", "SellerCode"},
    {"Vam", "VamId", "MonVam|TMondeh"},  // what a payroll sheet or a leaver's settlement takes back
    {"Serial", "SerialId"},
    {"MCheck", "IDMCheck", "SndFlag|EdtFlag"},  // whoever may do something there posts what waits
    {"VOK.dbo.Objects", "ObjectID", "CancelNotes"},
    {"VOK.dbo.UserRules", "RuleId"},
    {"Dictionary", "DicId", "DicValue2"},
};

using Rows = std::map<QString, QStringList>;  // cells by key
// Takes a picture of the books for compare(). The key carries the column's name, as in "FactorId
// 17", so that equal numbers in two tables stay apart, and each cell reads "SType=1", the form in
// which had() looks for it.
Rows storedRows() {
    Rows rows;
    for (const Record& record : records) {
        // Anchored, so that M2 leaves out the column M2 and no other whose name merely contains
        // it.
        const QRegularExpression follows(QRegularExpression::anchoredPattern(record.follows));
        TZyQuery query = companyQuery();
        for (query.ExecSQL(QString("Select * From ") + record.rows); !query.atEnd(); query.next()) {
            // The parentheses matter: without them the space would be added as a number to the
            // pointer record.key, before there is any QString to append to.
            QStringList& cells = rows[record.key + (u' ' + query.text(QString(record.key)))];
            for (int field = 0; field < query.fieldCount(); ++field)
                if (!follows.match(query.fieldName(field)).hasMatch())
                    cells << query.fieldName(field) + u'=' + query.text(field).trimmed();
        }
    }
    return rows;
}

// Draws one chance each for adding, changing and deleting, which then holds for all windows: at 0
// nobody may do it, at 100 he may do it in each window that he sees. The same seed gives the same
// ticks only as long as the dice are asked in the same order.
Rights ticksByChance(Dice& dice) {
    const int adds = dice.oneOf<int>({0, 50, 100}), edits = dice.oneOf<int>({0, 50, 100}),
              deletes = dice.oneOf<int>({0, 50, 100});
    // Half of the secrets are closed with all of their windows. By the 80 percent below alone, a
    // secret with ten windows would nearly always be open through one of them, and reads() would
    // have nothing to find.
    QStringList closed = administrationWindows();
    for (const Secret& secret : secrets())
        if (dice.percent(50)) closed += secret.windows;
    Rights rights;
    for (const NamedId& window : listGuardedDefinitions()) {
        const auto its = definition(window.id);
        // Menus can be seen whatever the dice say, even if their name is among the closed, but get
        // no right to add, change or delete.
        const bool isMenu = QStringList{"1", "2"}.contains(its->object.ByName(u"Type").trimmed());
        const bool sees = isMenu || (!closed.contains(its->object.ByName(u"Name").trimmed()) && dice.percent(80)),
                   works = sees && !isMenu;
        // No right to work comes without the right to see. Braces evaluate from left to right,
        // which keeps the order of the throws fixed.
        rights[window.id] = {sees, works && dice.percent(adds), works && dice.percent(edits),
                             works && dice.percent(deletes)};
    }
    return rights;
}

// Goes down into submenus and gives back their entries in place of the submenu itself. Separators
// are actions too and stay in the list; offered() passes over them as they carry no code.
QList<QAction*> entriesBelow(const QMenu& menu) {
    QList<QAction*> entries;
    for (QAction* entry : menu.actions())
        entries << (entry->menu() ? entriesBelow(*entry->menu()) : QList<QAction*>{entry});
    return entries;
}

// Of the start menu.
struct Entry {
    // The action in the start menu carries the same number as its data, and that is how offered()
    // finds it.
    int code;
    QString form, option1, option2;  // no form: it runs a function
};

// Plays the user and watches him at the same time. Before and after each move look() reads what is
// on the screen, the clipboard and paper, and reads() searches it for marks that his ticks don't
// allow. At the end of a visit compare() holds the stored rows against those before it, and had()
// tells whether a window he was in allows the difference. What is wrong goes to fail(), which
// reports it and lets the visit go on.
class Visitor {
public:
    Visitor(Bookkeeper& bookkeeper, Dice& dice, const Rights& rights)
        : she(bookkeeper), m_dice(dice), m_rights(rights) {}

    // Wrong both ways: an entry that is offered without the right to see its window, and one that
    // is missing in spite of it. Entries that run a function have no window to tick and are passed
    // over.
    void findsHisWindows(const QList<Entry>& entries) {
        she.looks([&] {
            look();
            for (const Entry& entry : entries)
                if (!entry.form.isEmpty() && maySee(entry.form) != bool(offered(entry.code)))
                    fail("the menu has an entry too many or too few: " + entry.form);
        });
    }

    // One visit: opens the entry, works by chance, tries to save, leaves, and then settles what
    // was changed. Trail and entered windows begin anew, since only the windows of this visit may
    // justify its changes.
    void visits(const Entry& entry) {
        m_trail = {QString("entry %1 %2").arg(entry.code).arg(entry.form)};
        m_entered.clear();
        she.looks([&] {
            m_paper.emplace();
            // Read here for the first visit only. Later ones start from the picture that the visit
            // before took at its end, which saves a second reading of all tables.
            if (m_rows.empty()) m_rows = storedRows();
            // What the menu doesn't offer is opened by its name, so that a hidden window has to
            // refuse by itself. Both ways are queued: looks() can end before a window opens that
            // runs an event loop of its own. The inner lambda copies the entry because it runs
            // later.
            if (QAction* action = offered(entry.code))
                QMetaObject::invokeMethod(action, &QAction::trigger, Qt::QueuedConnection);
            else if (!entry.form.isEmpty())
                QMetaObject::invokeMethod(
                    qApp, [=] { ShowObject(entry.form, entry.option1, entry.option2); }, Qt::QueuedConnection);
        });
        she.looks([&] {
            // A message on top is a refusal and therefore right; just a window that is neither
            // that nor the main window counts as opened.
            const bool isOpen = !dynamic_cast<MainWindow*>(&topWindow()) && !dynamic_cast<MessageWindow*>(&topWindow());
            if (isOpen && !entry.form.isEmpty() && !maySee(entry.form)) fail("it opens");
        });
        for (int tries = 0; tries < 5 && isInDialog(); ++tries) plays(savingMove);  // what a list asks for first
        // isOut() is asked before each step, so that he doesn't go on playing in the main window
        // once a move has closed his own.
        const auto works = [this](int steps) {
            for (; steps > 0 && !isOut(); --steps) plays([this] { return nextMove(m_dice, 3); });
        };
        // The first round goes to Ctrl+End, the others begin with a move that the window offers,
        // and each is followed by some steps of chance.
        for (int key = 0; key < 4 && !isOut(); ++key) {
            plays([&] { return key == 0 ? Move{.keys = {"Ctrl+End"}} : offeredMove(m_dice); });
            works(m_dice.below(6));
        }
        works(10);
        for (int tries = 0; tries < 3 && !isOut(); ++tries) {  // a refusal shows what is missing
            plays(savingMove);
            works(3);
        }
        // Leaving may take many moves through questions and windows on top of each other; the
        // bound keeps a window that won't close from holding the test for ever.
        for (int tries = 0; tries < 80 && !isOut(); ++tries) plays([this] { return leavingMove(m_dice); });
        she.looks([&] {
            // The new picture is taken before the old one is given up, and becomes the start of
            // the next visit. All this has to happen while m_entered still holds the windows of
            // this one.
            const Rows before = std::exchange(m_rows, storedRows());
            compare(before, m_rows);
            readFiles();
            // Paper and clipboard are emptied last, so that a mark left there isn't laid at the
            // door of the next window.
            m_paper.reset();
            QApplication::clipboard()->clear();
        });
        she.notices({});  // a refusal of his
    }

private:
    // The main window has to be on top: the cast to a reference throws otherwise. Gives null if no
    // entry has the code.
    static QAction* offered(int code) {
        const QList<QAction*> entries = entriesBelow(*dynamic_cast<MainWindow&>(topWindow()).startMenu());
        const auto found = std::ranges::find_if(entries, [&](QAction* entry) { return entry->data() == code; });
        return found == entries.end() ? nullptr : *found;
    }
    // A form without an entry among the ticks counts as one that he may not see.
    bool maySee(const QString& form) const {
        const auto its = m_rights.find(definitionId(form));
        return its != m_rights.end() && its->second.CanView;
    }

    // An open menu lies over the main window without being the top window, so it is asked for
    // apart: he is out once that is closed as well.
    bool isOut() {
        bool isOut = false;
        she.looks([&] { isOut = dynamic_cast<MainWindow*>(&topWindow()) && !QApplication::activePopupWidget(); });
        return isOut;
    }
    // Whatever is neither the main window nor a form counts, messages included.
    bool isInDialog() {
        bool isDialog = false;
        she.looks(
            [&] { isDialog = !dynamic_cast<MainWindow*>(&topWindow()) && !dynamic_cast<FormFrame*>(&topWindow()); });
        return isDialog;
    }

    // The move is chosen and started inside one looks(), so that it fits the window that was just
    // read. The notice may pass only after look(), which reads it too, and the trail is written
    // before the click, while window and button are still there.
    void plays(const std::function<Move()>& choose) {
        Move move;
        she.looks([&] {
            look();
            letNoticePass();
            move = choose();
            m_trail << QString("[%1] %2 %3 %4")
                           .arg(topWindow().windowTitle(), fieldWithCursor(), move.text,
                                move.button ? move.button->toolTip() + move.button->text() : move.keys.join(u' '));
            postText(move.text);
            postClick(move.click);
            if (move.button) QMetaObject::invokeMethod(move.button, &QAbstractButton::click, Qt::QueuedConnection);
        });
        // Press and release go out in separate calls, so the program can act on the one before the
        // other comes.
        for (const QString& key : move.keys)
            for (const bool down : {true, false}) she.looks([&] { postKey(key, down); });
        she.looks([this] { look(); });
    }

    void look() {
        if (auto* form = dynamic_cast<FormFrame*>(&topWindow())) {
            const int id = form->FormInfo.ObjectId;
            // Forms without ticks are neither noted nor faulted. So m_entered holds only ids that
            // m_rights has, and had() and fail() may use at() on them.
            if (const auto its = m_rights.find(id); its != m_rights.end()) {
                m_entered << id;
                if (!its->second.CanView) fail("he is in " + form->FormInfo.Name);
            }
        }
        reads(allTextIn(topWindow()) + noticeOnTop(), "the window " + topWindow().windowTitle());
        reads(QApplication::clipboard()->text(), "the clipboard");
        // Outside a visit there is no capture, as in findsHisWindows(). Papers are dropped once
        // read, so the next look doesn't read them again.
        if (m_paper && !m_paper->printouts.empty()) {
            for (const Printout& paper : m_paper->printouts) reads(paper.text(), "the paper " + paper.title);
            m_paper->printouts.clear();
        }
    }

    // Separators go first, since a mark shown as 48,159,263 would not be found otherwise.
    void reads(const QString& text, const QString& where) {
        const QString plain = StripSeparators(text);
        for (size_t each = 0; each < secrets().size(); ++each) {
            const Secret& secret = secrets()[each];
            if (!plain.contains(markOf(each))) continue;
            // The excerpt told below starts 60 characters before the mark and ends 40 after its
            // start. For a mark at position 10 mid() begins at -50, which Qt cuts to the first 50
            // characters, so the mark is still in it.
            const bool may = std::ranges::any_of(secret.windows, [&](const QString& form) { return maySee(form); });
            if (!may)
                fail(QString("he reads %1 in %2: %3")
                         .arg(secret.what, where, plain.mid(plain.indexOf(markOf(each)) - 60, 100).simplified()));
        }
    }

    // An xlsx file is a zip of XML, so its parts are read as text. Each file is deleted after
    // that, and the next visit finds just its own.
    void readFiles() {
        for (QDirIterator files(QDir::homePath(), {"*.xlsx"}, QDir::Files, QDirIterator::Subdirectories);
             files.hasNext();) {
            const QString file = files.next();
            const ZipArchive sheet(file, ZipArchive::Read);
            for (const QString& part : sheet.entries()) reads(QString::fromUtf8(sheet.read(part)), "the file " + file);
            QFile::remove(file);
        }
    }

    // In a window that he was in. A paper is added and deleted in one of its kind.
    bool had(bool TUserAccess::* right, const QStringList& paper = {}) const {
        // `right` points to the member to ask for, such as CanDelete. Without a paper any entered
        // window with that right will do.
        return std::ranges::any_of(m_entered, [&](int window) {
            // `paper` holds a row's cells. A row with SType=1 and AType=9 needs a window whose
            // definition has both values; a right in a window for AType=11 doesn't count.
            const auto isOf = [&, its = definition(window)](const char* kind) {
                return paper.isEmpty() || paper.contains(kind + (u'=' + its->object.ByName(QString(kind)).trimmed()));
            };
            return m_rights.at(window).*right && isOf("SType") && isOf("AType");
        });
    }

    // Rows that are gone need the right to delete, new ones the right to add, and others that
    // differ the right to change. For rows of Factor the first two must come from a window of the
    // same kind; a change is allowed by the right to change in any window he entered.
    void compare(const Rows& before, const Rows& now) {
        const auto kindOf = [](const QString& key, const QStringList& cells) {
            return key.startsWith("FactorId ") ? cells : QStringList();
        };
        for (const auto& [key, cells] : before) {
            const auto same = now.find(key);
            if (same == now.end()) {
                if (!had(&TUserAccess::CanDelete, kindOf(key, cells)))
                    fail("he deletes " + key + ": " + cells.join(u' '));
            } else if (same->second != cells && !had(&TUserAccess::CanEdit)) {
                // Keeps only the cells that are new: if Price=100 became Price=120, just Price=120
                // is told and not the whole row.
                QStringList changed = same->second;
                changed.removeIf([&](const QString& cell) { return cells.contains(cell); });
                fail("he changes " + key + " to " + changed.join(u' '));
            }
        }
        for (const auto& [key, cells] : now)
            if (!before.contains(key) && !had(&TUserAccess::CanInsert, kindOf(key, cells)))
                fail("he adds " + key + ": " + cells.join(u' '));
    }

    // Tells each text once, also over several visits, and doesn't end the test. The ticks stand in
    // the order see, add, change, delete: SaleInvoice:1010 means that he may see and change there.
    void fail(const QString& what) {
        if (m_told.contains(what)) return;
        m_told << what;
        QString ticks;
        for (const int window : m_entered) {
            const TUserAccess& may = m_rights.at(window);
            ticks += QString(" %1:%2%3%4%5")
                         .arg(definition(window)->object.ByName(u"Name").trimmed())
                         .arg(may.CanView)
                         .arg(may.CanInsert)
                         .arg(may.CanEdit)
                         .arg(may.CanDelete);
        }
        ADD_FAILURE() << "FAULT " << qPrintable(what) << "\n  with the ticks" << qPrintable(ticks) << "\n  "
                      << qPrintable(m_trail.join("\n  "));
    }

    Bookkeeper& she;
    Dice& m_dice;
    // A reference, as are the two above: all three have to outlive the visitor.
    const Rights& m_rights;
    std::optional<PrintCapture> m_paper;
    // The books as the last visit left them; empty until the first one.
    Rows m_rows;
    QSet<int> m_entered;
    QStringList m_trail;
    QSet<QString> m_told;
};

// Runs the program twice on the same folder. The first run fills the books, plants the marks and
// stores a user with ticks by chance; the second logs in as that user and lets the visitor loose
// on some entries of the menu.
TEST(Rights, TicksByChanceAllowNoMoreThanTheySay) {
    const int seed = setting("SUITE_RIGHTS_SEED", 1), windows = setting("SUITE_RIGHTS_WINDOWS", 25);
    Dice dice{unsigned(seed)};
    const Cage cage;
    Rights rights;
    int user = 0;
    Bookkeeper::works({.folder = cage.folder(), .language = 2}, [&](Bookkeeper& she) {
        hasAllKindsOfBusiness(she);
        she.books("Update Dictionary Set DicValue='yes' Where DicName='ShowTafsil'");
        // Planted after the business is done, as most statements mark rows that must already be
        // there.
        for (size_t each = 0; each < secrets().size(); ++each)
            she.books(QString(secrets()[each].where).replace("%1", markOf(each)));
        she.looks([&] {
            User sara = readUser(0);
            sara.name = "sara";
            sara.newPassword = "s3cret";
            // Kept outside as well, since the visitor judges the second run by the ticks as drawn.
            sara.rights = rights = ticksByChance(dice);
            user = saveUser(sara);
        });
    });
    Bookkeeper::works({.folder = cage.folder(), .user = user, .language = 2}, [&](Bookkeeper& she) {
        QList<Entry> entries;
        // The left join leaves the name null for entries that run a function; IsNull makes it
        // empty, which Entry takes for no form.
        for (
            const QString& row : she.books(
                "Select m.MenuCode,IsNull(o.Name,''),IsNull(m.MenuEventP2,''),IsNull(m.MenuEventP3,'') From "
                "VOK.dbo.MenuDesign m Left Join VOK.dbo.Objects o On m.MenuEvent='ShowObject' And o.Name=m.MenuEventP1 "
                "Where m.ObjectID=5002 And m.MenuEvent In ('ShowObject','Functions') And IsNull(o.Name,'')<>'Wizard' "
                "Order By m.MenuCode")) {
            const QStringList parts = row.split(" | ");
            entries << Entry{parts[0].toInt(), parts[1], parts[2], parts[3]};
        }
        Visitor visitor(she, dice, rights);
        visitor.findsHisWindows(entries);
        // first() may not be asked for more than there is, hence the smaller of both numbers.
        for (const Entry& entry : dice.shuffled(entries).first(std::min<qsizetype>(windows, entries.size())))
            visitor.visits(entry);
    });
}

}  // namespace
