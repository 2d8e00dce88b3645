/*
 * Lets the user change the captions, keys, looks and order of a definition's menu entries, in one
 * grid for each of two menu types. The grids are filled from MenuDesign, and their keys and values
 * are recorded before the window runs. On confirmation, keys that differ from the record are
 * checked against the window's own keys and against both grids. Saving compares the entries with
 * the same record, writes the changed ones, and raises the definition's design version if there
 * were any.
 */
#include "admin/definitions/HotKeyWindow.h"

#include "admin/definitions/Design.h"
#include "catalog/Definition.h"
#include "catalog/DmLocal.h"
#include "catalog/Languages.h"
#include "catalog/OwnQueries.h"
#include "catalog/menus/MenuActions.h"
#include "dialogs/DialogFrame.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QColorDialog>
#include <QFontDatabase>
#include <QPushButton>
#include <QTabWidget>
#include <QVBoxLayout>

namespace {

// Describes an editable column. The name serves both as the grid's field and as the column of
// MenuDesign in the SQL; numbers are centred and stored without quotes.
struct Field {
    const char* name;
    Phrase title;
    int width, longest;
    bool isNumber = false;
};
// The caption has to stay first, because entriesOf recognizes it by its place.
constexpr Field fields[] = {{"MenuCaption", {u"عنوان فارسي", u"Caption", u"العنوان"}, 210, 100},
                            {"ShortCut", {u"کليد ميانبر", u"Key", u"المفتاح"}, 110, 50},
                            {"MenuFont", {u"نام فونت", u"Font", u"الخط"}, 130, 50},
                            {"MenuFontSize", {u"اندازه فونت", u"Size", u"الحجم"}, 80, 3, true},
                            {"MenuFontStyle", {u"شيوه فونت", u"Style", u"النمط"}, 90, 30},
                            {"MenuColor", {u"رنگ", u"Colour", u"اللون"}, 90, 8, true}};
constexpr Phrase noKey{u"«%1» نام یک کلید نیست", u"\"%1\" is not the name of a key", u"«%1» ليس اسم مفتاح"},
    keyTaken{u"کلید %1 برای «%2» به کار رفته است", u"The key %1 belongs to \"%2\"", u"المفتاح %1 مستخدم لـ «%2»"};

// Keys that windows use themselves: the user can't give them to menu entries of these windows.
struct WindowKey {
    Qt::Key key;
    bool everywhere;  // true: refused to the menu entries of all windows; false: only to those of the main window
    Phrase use;
};
constexpr WindowKey windowKeys[] = {
    {Qt::Key_F9, true, {u"منوها", u"Menus", u"القوائم"}},
    {Qt::Key_F1, false, {u"راهنما", u"Help", u"المساعدة"}},
    {Qt::Key_F4, false, {u"سال‌های مالی", u"Fiscal years", u"السنوات المالية"}},
    {Qt::Key_F8, false, {u"منوی برنامه", u"Program menu", u"قائمة البرنامج"}}};
constexpr Phrase typing{u"نوشتن و جابه‌جایی", u"Typing and moving", u"الكتابة والتنقل"};

QString useInWindow(QKeyCombination key, bool isMainWindow) {
    // A combination with Ctrl, Alt or Shift is never one of the window's own keys.
    if (key.keyboardModifiers()) return {};
    for (const WindowKey& own : windowKeys)
        if (own.key == key.key() && (own.everywhere || isMainWindow)) return own.use;
    // Qt numbers the keys that type a character below Key_Escape. So A is refused in every window,
    // Delete only in the main window, and F5 in none.
    const bool isLetter = key.key() < Qt::Key_Escape, isFunction = key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F35;
    return isLetter || (isMainWindow && !isFunction) ? typing.text() : QString();
}

void offerNames(TZyColumn& column, const QStringList& choices) {
    column.ColumnModel = EmComboBox;
    column.DefaultCombo = false;
    // The empty choice in front lets the user clear the cell again.
    column.PickList = column.IndexList = QStringList{QString()} + choices;
}

// The number holds red in its lowest byte, then green, then blue: 255 is pure red and 16711680
// pure blue. If the user cancels, the cell keeps its value.
QString chooseColour(TZyColumn& column, int, int) {
    const int stored = int(CleanTextToInt64(column.Value()));
    const QColor chosen = QColorDialog::getColor(QColor(stored & 0xFF, stored >> 8 & 0xFF, stored >> 16 & 0xFF));
    return chosen.isValid() ? QString::number(chosen.red() | chosen.green() << 8 | chosen.blue() << 16)
                            : column.Value();
}

// Starts from StoredCaption, since the visible cell holds a translation or what the user has
// typed.
QString shownCaption(const GridTable& table, int row, const CaptionTable& captions) {
    return captions.shown(table.GetByField(u"MenuCode", row).toInt(),
                          table.GetByField(u"StoredCaption", row).trimmed());
}

TZyStringGrid* newMenuGrid(int objectId, int menuType) {
    auto* grid = new TZyStringGrid;
    GridTable& table = grid->table();
    if (table.columnCount() == 0) table.addColumn();
    // The entry's code and its untranslated caption sit in the row itself, so they go along when
    // the row is moved.
    for (const char* name : {"MenuCode", "StoredCaption"}) {
        TZyColumn& hidden = table.addColumn();
        hidden.FieldName = hidden.DisplayName = name;
        hidden.setVisible(false);
    }
    for (const Field& field : fields) {
        TZyColumn& column = table.addColumn();
        column.FieldName = column.DisplayName = field.name;
        column.Title = field.title;
        column.Width = field.width;
        column.MaxLength = field.longest;
        column.Alignment = field.isNumber                             ? taCenter
                           : session().BiDiModeText == u"LeftToRight" ? taLeftJustify
                                                                      : taRightJustify;
    }
    table.ColumnByField(u"ShortCut")->Language = laEnglish;
    offerNames(*table.ColumnByField(u"MenuFont"), QFontDatabase::families());
    offerNames(*table.ColumnByField(u"MenuFontStyle"), {"Bold", "Italic", "Underline"});
    table.ColumnByField(u"MenuColor")->ColumnModel = EmButton;
    table.ColumnByField(u"MenuColor")->OnButtonClick = chooseColour;
    table.columnsChanged();
    table.AdvOptions = EnterNext;
    TZyQuery rows = mainQuery();
    rows.ExecSQL(
        sql("Select *,MenuCaption As StoredCaption From MenuDesign Where ObjectID=%n And MenuType=%n And "
            "ParentCode%%10000<>9999 Order By %cMenuOrder,MenuCode",
            objectId, menuType, menuType == 1 ? "ParentCode," : ""));  // keeps the entries of a submenu together
    table.FillGrid(rows, false);
    const CaptionTable captions(u"MenuDesign");
    // Replaces the captions by what the user's language shows; the untranslated ones remain in
    // StoredCaption.
    for (const int row : table.dataRows()) table.SetByField(u"MenuCaption", row, shownCaption(table, row, captions));
    table.Modify = false;
    table.FirstShow = true;
    return grid;
}

QKeySequence keyIn(const GridTable& table, int row) {
    return storedKey(table.GetByField(u"ShortCut", row));
}

// Filed by the entry's code and not by its row, so that a moved entry is still compared with its
// own former key.
QHash<QString, QKeySequence> keysByEntry(const GridTable& table) {
    QHash<QString, QKeySequence> keys;
    for (const int row : table.dataRows()) keys[table.GetByField(u"MenuCode", row)] = keyIn(table, row);
    return keys;
}

// Entries begin at row 1, so 0 as `exceptRow` leaves none out; this is how the other menu is
// searched.
QString ownerOf(const QKeySequence& key, const GridTable& table, int exceptRow) {
    for (const int row : table.dataRows())
        if (row != exceptRow && keyIn(table, row) == key) return table.GetByField(u"MenuCaption", row);
    return {};
}

// Objection to a changed key in `table`, such as one that the window's other menu (pop-up or main menu) has, too; "":
// none.
QString faultOfKeys(const GridTable& table, const GridTable& otherMenu, const QHash<QString, QKeySequence>& before,
                    bool isMainWindow) {
    for (const int row : table.dataRows()) {
        const QString text = table.GetByField(u"ShortCut", row).trimmed();
        const QKeySequence key = keyIn(table, row);
        // Keys that were there before are accepted even if they clash. Otherwise an old clash
        // would keep the user from saving anything else.
        if (text.isEmpty() || key == before.value(table.GetByField(u"MenuCode", row))) continue;
        // The count is tested before key[0] is read, since an unreadable text may give no key at
        // all. A sequence of two strokes, such as "Ctrl+K, Ctrl+C", has the count 2 and is refused
        // as well.
        if (key.count() != 1 || key[0].key() == Qt::Key_unknown) return noKey.text().arg(text);
        const QStringList owners{useInWindow(key[0], isMainWindow), ownerOf(key, table, row),
                                 ownerOf(key, otherMenu, 0)};
        for (const QString& owner : owners)
            if (!owner.isEmpty()) return keyTaken.text().arg(text, owner);
    }
    return {};
}

// Caption to store for a menu entry: the typed one. If the user left the shown translation alone, the stored original
// stays.
QString captionToStore(const GridTable& table, int row, const CaptionTable& captions) {
    // If the Farsi original is shown as "Sales" and the user leaves it, the original is stored
    // again; if he types "Sale", that text replaces it. Without this, merely saving would
    // overwrite originals with translations.
    const QString text = table.GetByField(u"MenuCaption", row).trimmed();
    return text == shownCaption(table, row, captions) ? table.GetByField(u"StoredCaption", row).trimmed() : text;
}

// Two entries are equal if their code and the whole SQL of their values are, so comparing them
// tells whether anything has to be stored.
struct Entry {
    QString code, values;
    bool operator==(const Entry&) const = default;
};

// Menu entries of the table in their order, each with the SQL that sets its columns.
std::vector<Entry> entriesOf(const GridTable& table) {
    const CaptionTable captions(u"MenuDesign");
    std::vector<Entry> entries;
    // Ends at the first row without a code, such as the blank row of an empty grid.
    for (int row = 1; row < table.rowCount() && !table.GetByField(u"MenuCode", row).isEmpty(); ++row) {
        QStringList values;
        for (const Field& field : fields) {
            const bool isCaption = &field == fields;
            const QString text =
                isCaption ? captionToStore(table, row, captions) : table.GetByField(QString(field.name), row).trimmed();
            values << (field.isNumber ? sql("%c=%n", field.name, CleanTextToInt64(text))
                                      : sql("%c=%u", field.name, text));
        }
        entries.push_back({table.GetByField(u"MenuCode", row), values.join(u',')});
    }
    return entries;
}

// Stores the changed menu entries. The others are left alone, since somebody else may have changed them meanwhile. Only
// after a move all are stored, with their new places. False: nothing was changed.
bool store(const std::vector<Entry>& entries, const std::vector<Entry>& before) {
    // Compares the sequence of codes alone; changed values don't count as a move.
    const bool isMoved = !std::ranges::equal(entries, before, {}, &Entry::code, &Entry::code);
    int place = 0;
    for (const Entry& entry : entries) {
        ++place;
        // The place is counted before this test, so it equals the entry's position in the grid.
        // After a move even unchanged entries are written, because one moved row shifts the places
        // of others.
        if (!isMoved && std::ranges::find(before, entry) != before.end()) continue;
        DmLocal().connection().run(sql("Update MenuDesign Set %c%c Where MenuCode=%n", entry.values,
                                       isMoved ? sql(",MenuOrder=%n", place) : QString(), entry.code));
    }
    return entries != before;
}

}  // namespace

void editHotKeys(int objectId) {
    DialogFrame window(QStringLiteral("key"), Phrase{u"تعريف کليدهاي ميانبر", u"Shortcut keys", u"مفاتيح الاختصار"},
                       Phrase{u"ذخيره", u"Save", u"حفظ"});
    auto* pages = new QTabWidget;
    const std::array grids{newMenuGrid(objectId, 0), newMenuGrid(objectId, 1)};
    pages->addTab(grids[0], Phrase{u"منوي اصلي", u"Keys and pop-up menu", u"القائمة الرئيسية"});
    pages->addTab(grids[1], Phrase{u"منوي امکانات", u"Menu", u"قائمة الأدوات"});
    // The second page shows first if the first page is empty or begins with a link to another menu, such as "[6100]".
    const QString first = grids[0]->table().GetByField(u"MenuCaption", 1);
    // The truth value is used as the page's number: true selects page 1.
    pages->setCurrentIndex(grids[0]->table().GetByField(u"MenuCode", 1).isEmpty() || first.startsWith(u'['));
    pages->setMinimumSize(800, 420);
    window.body().addWidget(pages);
    const auto addMove = [&](const Phrase& caption, const char* key, int step) {
        window.addButton(caption, key, [=] {
            TZyStringGrid& grid = *grids[size_t(pages->currentIndex())];
            const int row = grid.table().currentRow(), to = row + step;
            // Ends editing first, so that a half-typed text goes into its own row before the rows
            // change places. Row 0 is no entry, so nothing moves above row 1.
            if (!grid.finishEdit() || to < 1 || to >= grid.table().rowCount()) return;
            grid.table().MoveRow(row, to);
            grid.table().placeCursor(grid.table().currentCol(), to);
        });
    };
    addMove({u"بالا", u"Up", u"أعلى"}, "Ctrl+U", -1);
    addMove({u"پایین", u"Down", u"أسفل"}, "Ctrl+D", 1);
    // The function is called on the spot, which fixes the keys as they were before editing. Both
    // pages go into one table, as the codes are keys of MenuDesign.
    const auto keysBefore = [&] {
        auto keys = keysByEntry(grids[0]->table());
        keys.insert(keysByEntry(grids[1]->table()));
        return keys;
    }();
    // Built by the same function as the values to store, so an untouched row gives exactly the
    // same SQL later.
    const std::array before{entriesOf(grids[0]->table()), entriesOf(grids[1]->table())};
    const bool isMainWindow = definition(objectId)->object.ByName(u"Type").trimmed() == u"1";
    window.mayConfirm = [&] {
        for (TZyStringGrid* grid : grids) {
            if (!grid->finishEdit()) return false;
            // The comparison gives the index of the other grid: 1 for the first grid, 0 for the
            // second.
            const GridTable& otherMenu = grids[grid == grids[0]]->table();
            // Both grids are checked against the same former keys, and the first objection keeps
            // the window open.
            if (const QString fault = faultOfKeys(grid->table(), otherMenu, keysBefore, isMainWindow); !fault.isEmpty())
                return window.refuse(fault), false;
        }
        return true;
    };
    if (!window.run(pages->currentWidget())) return;
    sqlserver::Transaction transaction(DmLocal().connection());
    bool isChanged = false;
    // The operator |= evaluates its right side in any case, so the second page is stored even if
    // the first one has changed.
    for (size_t page = 0; page < grids.size(); ++page)
        isChanged |= store(entriesOf(grids[page]->table()), before[page]);
    // Shares the transaction with the entries, so the version rises only together with them. An
    // unchanged definition keeps its version and date.
    if (isChanged) UpdateDetail(objectId);
    transaction.commit();
    ShowAlert(Phrase{u"اطلاعات ذخیره گردید؛ از ورود بعدی به آن پنجره یا شرکت اثر دارد",
                     u"Saved; it holds from the next opening of that window or company",
                     u"تم الحفظ، ويسري عند الفتح التالي"});
}
