/*
 * Reads the rows of MenuDesign and makes from them the menus, buttons and key commands that the
 * current user may use. readRows() loads rows and indexes them by code, parent and definition;
 * allRows() keeps the full set until forgetMenus(), while a window brings its own through
 * menusOf(). TreeBuilder turns rows into nested entries, following links and leaving out what
 * options, marks, groups or rights hide. Keys and menu codes lead to a MenuEvent, which
 * runMainWindowEvent() carries out for the main window.
 */
#include "catalog/menus/Menus.h"

#include "catalog/Definition.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/Languages.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Scripts.h"
#include "catalog/users/Administration.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QHash>

#include <algorithm>
#include <functional>
#include <set>

// One row as stored, with what decides whether it is shown beside the entry itself. areSame()
// relies on the comparison, so a new field takes part in it without further work.
struct MenuRow {
    MenuEntry entry;  // without children
    QString target;   // "[123]" stands for entry 123
    int objectId = 0, kind = 0, group = 0;
    QString hiddenFor;  // "#101#102#"
    QString shownBy;    // the option that must be "yes"; empty: always shown
    MenuEvent event;
    bool operator==(const MenuRow&) const = default;
};

// Rows of MenuDesign in their order: those of a window, or all.
struct MenuRows {
    // The hashes below hold positions in this vector, so rows must not be added, removed or sorted
    // once readRows() has filled them.
    std::vector<MenuRow> rows;
    QHash<int, int> byCode;
    QMultiHash<int, int> byParent;  // rows with the same parent code may belong to several definitions
    QMultiHash<int, int> byObject;
    int mainWindow = 0;              // the definition whose keys work everywhere
    // INT_MIN stands for no user yet, so that the first question loads the list. Both fields may
    // change although the rows are shared as const: they are only a memory for isOpenToUser().
    mutable int closedTo = INT_MIN;  // the user who may not view these
    mutable QSet<QString> closed;
};

namespace {

// goodsButtons() takes only entries directly below this code.
constexpr int goodsParent = 932263313;

// The dots go first, then everything up to the first "-": ".12-Sales." becomes "Sales". Without a
// "-", indexOf() gives -1 and nothing is removed. A caption that is just "-" is kept.
QString cleanCaption(QString caption) {
    if (caption.startsWith(u'.')) caption.remove(0, 1);
    if (caption.endsWith(u'.')) caption.chop(1);
    if (caption.size() > 1)
        caption.remove(0, caption.indexOf(u'-') + 1);  // a number that only sorts the designer's list
    return caption.trimmed();
}

// Pictures that tiles name by number.
QString tilePicture(const QString& stored) {
    // The order is the numbering: the first name belongs to 1. Adding or moving one shifts the
    // limits below and the pictures of stored tiles.
    static constexpr const char* files[] = {
        "DARYAFTE VAJ", "PARDAKHT N",   "D CHECK",         "P CHECK", "FISHE NAGHDI", "D HAVALEH", "E HAVALEH",
        "SABTE HAZINE", "S DARAMAD",    "ENTEGHAL",        "E CHECK", "V CHECK",      "V N CHECK", "STERDADE CH",
        "KHARJ",        "BARGASHTCHEK", "CH SUKHTE SHODE", "PAS CH",  "ES CHECK",     "FOROOSH",   "BARDASHT"};
    bool isNumber = false;
    const int number = stored.trimmed().toInt(&isNumber);
    if (!isNumber || number < 1 || number > 38) return stored;
    // 1 to 21 pick a name from the list, 22 to 38 become B1 to B17: "5" gives "Bin\FISHE
    // NAGHDI.png" and "22" gives "Bin\B1.png". Other numbers and texts are returned as they are
    // stored.
    const QString name = number <= 21 ? QString::fromLatin1(files[number - 1]) : QStringLiteral("B%1").arg(number - 21);
    return QStringLiteral("Bin\\") + name + QStringLiteral(".png");
}

MenuRow readRow(const TZyQuery& query, const CaptionTable& captions) {
    MenuRow row;
    MenuEntry& entry = row.entry;
    entry.MenuCode = query.integer(u"MenuCode");
    entry.ParentCode = query.integer(u"ParentCode");
    entry.Name = query.text(u"MenuName");
    const QString caption = captions.shown(entry.MenuCode, query.text(u"MenuCaption").trimmed());
    // A caption in brackets makes the row a link. It isn't cleaned, since it is no text to show
    // once build() has put the target's caption in its place.
    if (caption.startsWith(u'[') && caption.endsWith(u']')) row.target = caption.mid(1, caption.size() - 2);
    entry.Caption = row.target.isEmpty() ? cleanCaption(caption) : caption;
    entry.ShortCut = query.text(u"ShortCut").trimmed();
    entry.Hint = query.text(u"MenuHint");
    // 0 means no picture in the table, but would be a valid index for an icon; -1 says it clearly.
    entry.ImageIndex = query.integer(u"MenuImage") == 0 ? -1 : query.integer(u"MenuImage");
    entry.Color = query.integer(u"MenuColor");
    entry.Shakhes = query.integer(u"MenuShakhes");
    entry.MenuTop = query.integer(u"MenuTop");
    entry.FontName = query.text(u"MenuFont");
    entry.FontSize = query.integer(u"MenuFontSize");
    entry.FontStyle = query.text(u"MenuFontStyle");
    entry.BtnImgPos = query.integer(u"BtnImgPos");
    entry.BtnStyle = query.integer(u"BtnStyle");
    entry.Thumbnail = query.boolean(u"Thumbnail");
    entry.ThumbnailImage = tilePicture(query.text(u"ThumbnailImage"));
    entry.ThumbnailWidth = query.integer(u"ThumbnailWidth");
    entry.ThumbnailHeight = query.integer(u"ThumbnailHeight");
    entry.ThumbnailLeft = query.integer(u"ThumbnailLeft");
    entry.ThumbnailTop = query.integer(u"ThumbnailTop");
    row.objectId = query.integer(u"ObjectID");
    row.kind = query.integer(u"MenuType");
    row.group = query.integer(u"UserGroup1");
    row.hiddenFor = query.text(u"Opt");
    // A name in brackets is the name of an option, which isSwitchedOff() asks for.
    if (entry.Name.startsWith(u'[') && entry.Name.endsWith(u']'))
        row.shownBy = entry.Name.mid(1, entry.Name.size() - 2);
    // The event gets the caption before cleaning, with its dots and sorting number.
    row.event = {entry.MenuCode,
                 caption,
                 entry.ShortCut,
                 query.text(u"MenuEvent"),
                 query.text(u"MenuEventP1"),
                 query.text(u"MenuEventP2"),
                 query.text(u"MenuEventP3")};
    return row;
}

// The condition goes into the statements as it is, and twice, so it must be finished SQL on
// columns of MenuDesign.
std::shared_ptr<MenuRows> readRows(const QString& condition) {
    auto loaded = std::make_shared<MenuRows>();
    TZyQuery query = mainQuery();
    const CaptionTable captions(u"MenuDesign", sql("RowKey In (Select MenuCode From MenuDesign Where %c)", condition));
    loaded->rows.reserve(
        size_t(query.ExecSQL(sql("Select * From MenuDesign Where %c Order By MenuOrder,MenuCode", condition))));
    for (; !query.atEnd(); query.next()) loaded->rows.push_back(readRow(query, captions));
    // Rows 0, 1 and 2 are inserted as 2, 1, 0, and values() then answers 0, 1, 2, the order of the
    // menu. In byCode a later insert replaces an earlier one, so of rows with the same code the
    // first counts.
    for (int i = int(loaded->rows.size()) - 1; i >= 0; --i) {  // backwards: a multi hash answers the newest first
        const MenuRow& row = loaded->rows[size_t(i)];
        loaded->byCode.insert(row.entry.MenuCode, i);
        loaded->byParent.insert(row.entry.ParentCode, i);
        loaded->byObject.insert(row.objectId, i);
    }
    return loaded;
}

// The rows are shared, so whoever still holds them can finish with them after forgetMenus(). The
// main window is looked up only here; rows read for a single window leave it 0.
std::shared_ptr<const MenuRows> allRows() {
    auto& kept = DmLocal().menuRows;
    if (kept) return kept;
    const auto loaded = readRows(QStringLiteral("1=1"));
    loaded->mainWindow = definitionId(QStringLiteral("Main"));
    return kept = loaded;
}

// What an entry runs, as "DateSorting" and "ShowObject;Sanad".
QList<ScriptStep> stepsOf(const MenuEvent& event) {
    // "Functions" carries a whole script: "DateSorting##ShowObject#Sanad#" gives DateSorting
    // without parameters and ShowObject with "Sanad". Other events are one step, of which only the
    // first parameter counts here.
    if (sameName(event.name, u"Functions")) return ParseAlternatingList(event.param1, u'#');
    return {{event.name, event.param1}};
}

bool runsOneOf(const MenuRow& row, const QStringList& commands) {
    return std::ranges::any_of(stepsOf(row.event),
                               [&](const ScriptStep& step) { return commands.contains(step.name.trimmed()); });
}

bool isForEditors(const MenuRow& row) {
    static const QStringList commands{"Control",        "ControlLink",  "ControlMadarek", "ControlFactorBaSanad",
                                      "ControlBooks",   "DateSorting",  "ShowHotkey",     "DelCompany",
                                      "SmsBulkSender",  "SetMessage",   "SettingSMS",     "SettingPort",
                                      "SettingDevices", "SettingWebcam"};
    return runsOneOf(row, commands);
}

// The entry opens a definition that is closed to the user. In a window the steps before the opening count for
// themselves, such as a save, and keep the entry open, unless they only prepare the opening, as all do in the start
// menu.
bool opensClosedOne(const MenuRow& row) {
    static const QStringList opening{"ShowObject", "GoToArtikl", "ShowRowsBehind", "ShowRowsOf"},
        preparing{"SetVariable", "ControlSaved", "ControlHasRows"};
    const bool isStartMenu = row.objectId == session().SelectMenuObjectId;
    for (const ScriptStep& step : stepsOf(row.event)) {
        const QString command = step.name.trimmed();
        if (opening.contains(command, Qt::CaseInsensitive))
            return !isOpenToUser(step.params.section(u';', 0, 0).section(u',', 0, 0));
        // In a window, a script that first saves and then opens a closed definition stays usable.
        // The same script in the start menu is hidden, because there the loop passes over the
        // save.
        if (!isStartMenu && !preparing.contains(command, Qt::CaseInsensitive)) return false;
    }
    return false;
}

// Whether the user may change a menu itself, asked once however many entries it has.
class MenuEditing {
public:
    // The memory lasts as long as the object, which is made anew for each tree or key, so changed
    // rights count at the next one.
    bool isAllowed(int menu) {
        const auto known = m_known.find(menu);
        return known != m_known.end() ? *known : *m_known.insert(menu, DmLocal().GetUserAccess(menu).CanEdit);
    }

private:
    QHash<int, bool> m_known;
};

// Some functions are for supervisors, others for those who may change the menu itself.
bool isOutOfReach(const MenuRow& row, MenuEditing& editing) {
    static const QStringList forSupervisors{"Restore",          "RestoreAttachment", "NewSal",        "Company",
                                            "UpdateFromServer", "UpdateFromFiles",   "SettingUpdate", "Optimize"};
    // Being a supervisor lifts only the first of the three conditions. A closed definition or a
    // missing right to edit the menu hides the entry from supervisors as well.
    return (session().CurrentUserSupervisor != 1 && runsOneOf(row, forSupervisors)) || opensClosedOne(row) ||
           (isForEditors(row) && !editing.isAllowed(row.objectId));
}

// A group that was made in the designer says "ShowObject" without a name.
bool isMereGroup(const MenuRow& row) {
    return row.event.name.isEmpty() ||
           (sameName(row.event.name, u"ShowObject") && row.event.param1.trimmed().isEmpty());
}

// The option must be exactly what shownBy asks for; one that isn't "yes" hides the entry from
// everybody, whatever their rights.
bool isSwitchedOff(const MenuRow& row) {
    return !row.shownBy.isEmpty() && !optionIs(row.shownBy, u"yes");
}

// The users' marks hold only while each has rights of his own.
bool isMarkedFor(const MenuRow& row, int user) {
    // The "#" on both sides keep user 10 from matching "#101#".
    return row.hiddenFor.contains(u'#' + QString::number(user) + u'#') && !optionIs(u"UserControl", u"no");
}

bool isHiddenFrom(const MenuRow& row, int user, MenuEditing& editing) {
    return isSwitchedOff(row) || isMarkedFor(row, user) || isOutOfReach(row, editing);
}

bool hasShortCut(const MenuRow& row, const QString& shortCut) {
    return row.entry.ShortCut.compare(shortCut, Qt::CaseInsensitive) == 0;
}

// Lines that the hidden entries left without neighbours.
void dropLooseSeparators(std::vector<MenuEntry>& entries) {
    const auto bothSeparate = [](const MenuEntry& a, const MenuEntry& b) { return a.isSeparator() && b.isSeparator(); };
    // Repeated lines are merged first, so at most one is left at each end and a single removal is
    // enough: line, line, entry, line becomes just the entry. The emptiness is asked again because
    // removing the last may have removed the only one.
    entries.erase(std::ranges::unique(entries, bothSeparate).begin(), entries.end());
    if (!entries.empty() && entries.back().isSeparator()) entries.pop_back();
    if (!entries.empty() && entries.front().isSeparator()) entries.erase(entries.begin());
}

// Builds the tree below an entry. Links may point anywhere, so a code that is being built already isn't entered again.
class TreeBuilder {
public:
    explicit TreeBuilder(const MenuRows& all) : m_all(all), m_byGroup(optionIs(u"UserControl", u"Yes")) {}

    // The group of a row counts only while the option UserControl is "Yes", and group 0 is open to
    // all. The other reasons for hiding hold in either case.
    bool isShown(const MenuRow& row) const {
        const bool forEverybody = row.group == 0;
        if (m_byGroup && !forEverybody && row.group != session().CurrentUserGroup) return false;
        return !isHiddenFrom(row, session().CurrentUserId, m_editing);
    }

    // Nothing for an entry that the user may not see, nor for a mere group of such entries.
    std::optional<MenuEntry> build(const MenuRow& row, int levelsBelow = 100) {
        if (!isShown(row)) return std::nullopt;
        MenuEntry entry = row.entry;
        const MenuRow* source = &row;
        if (const MenuRow* target = targetOf(row)) {
            if (isSwitchedOff(*target)) return std::nullopt;
            // Code and caption come from the target, so choosing the link runs the target's event.
            // Key, font, colours and tile remain those of the link's own row.
            entry.MenuCode = target->entry.MenuCode;
            entry.Caption = target->entry.Caption;
            source = target;
            // A link shows at most two levels of its target: the children are built with 1 left
            // and their children with 0, which come back without any below them.
            levelsBelow = std::min(levelsBelow, 2);
        }
        // When the code is being built further up already, the entry is returned without children,
        // which ends a circle of links. The level is tested first, so that nothing is inserted
        // that the erase below wouldn't reach.
        if (levelsBelow == 0 || !m_open.insert(source->entry.MenuCode).second) return entry;
        const QList<int> below = m_all.byParent.values(source->entry.MenuCode);
        bool lostSome = false;
        for (const int index : below) {
            const MenuRow& child = m_all.rows[size_t(index)];
            // byParent mixes definitions, so a child must belong to that of its parent. The kind
            // must agree as well, except below a link, whose target may stand in a menu of another
            // kind.
            const bool sameMenu = child.objectId == source->objectId && (source != &row || child.kind == row.kind);
            if (!sameMenu) continue;
            if (auto built = build(child, levelsBelow - 1))
                entry.children.push_back(std::move(*built));
            else
                lostSome = true;
        }
        // Only the codes on the way down are barred, so the same submenu may appear again in
        // another branch.
        m_open.erase(source->entry.MenuCode);
        // Lines are tidied only where an entry was hidden; a menu shown whole keeps the lines it
        // was designed with.
        if (lostSome) dropLooseSeparators(entry.children);
        // A group disappears when hiding emptied it. One that had no children from the start
        // stays, and so does one that runs something itself.
        if (lostSome && isMereGroup(*source) && entry.children.empty()) return std::nullopt;
        return entry;
    }

private:
    // A link to a code that isn't among the rows, or that is no number, gives null, and build()
    // then treats the row as an ordinary entry.
    const MenuRow* targetOf(const MenuRow& row) const {
        const auto found = row.target.isEmpty() ? m_all.byCode.cend() : m_all.byCode.constFind(row.target.toInt());
        return found == m_all.byCode.cend() ? nullptr : &m_all.rows[size_t(*found)];
    }

    const MenuRows& m_all;
    bool m_byGroup;
    mutable MenuEditing m_editing;
    std::set<int> m_open;
};

template <class Wanted>
std::vector<MenuEntry> buttons(const TFormInfo& window, Wanted&& wanted) {
    // The shared pointer must outlive the builder, which keeps only a reference to the rows.
    const auto all = menusOf(window);
    const TreeBuilder builder(*all);
    std::vector<MenuEntry> entries;
    for (const MenuRow& row : all->rows) {
        const bool isOwn = row.objectId == window.ObjectId && row.kind == int(MenuKind::Popup);
        // The cheap tests come first, since isShown() asks for options and rights. The entries are
        // flat: children aren't added and links aren't followed.
        if (isOwn && std::invoke(wanted, row.entry) && builder.isShown(row)) entries.push_back(row.entry);
    }
    return entries;
}

std::vector<MenuEntry> entriesOf(const MenuRows& all, int objectId, MenuKind kind) {
    TreeBuilder builder(all);
    std::vector<MenuEntry> entries;
    const QList<int> own = all.byObject.values(objectId);
    for (const int index : own) {
        const MenuRow& row = all.rows[size_t(index)];
        // Only entries without a parent start a tree; the rest are reached through byParent in
        // build().
        const bool top = row.kind == int(kind) && row.entry.ParentCode == 0 && !row.entry.Caption.isEmpty();
        if (!top) continue;
        if (auto built = builder.build(row)) entries.push_back(std::move(*built));
    }
    return entries;
}

std::optional<MenuEvent> eventOf(const MenuRows& all, int menuCode) {
    const auto found = all.byCode.constFind(menuCode);
    if (found == all.byCode.cend()) return std::nullopt;
    return all.rows[size_t(*found)].event;
}

// The first row with the key decides. If it is hidden from the user, the search ends with nothing
// instead of going on to another row with the same key. The key must not be empty, or it would
// match the first row that has none.
std::optional<MenuEvent> eventOfKey(const MenuRows& all, int objectId, const QString& shortCut) {
    const QList<int> own = all.byObject.values(objectId);
    MenuEditing editing;
    for (const int index : own) {
        const MenuRow& row = all.rows[size_t(index)];
        if (!hasShortCut(row, shortCut)) continue;
        if (isHiddenFrom(row, session().CurrentUserId, editing)) return std::nullopt;
        return row.event;
    }
    return std::nullopt;
}

// Opening a definition is reported to menuOpened() first and then done directly. Other commands go
// to the definitions' own runner with their three parameters.
void runMainWindowEvent(const MenuEvent& event) {
    if (event.name.isEmpty() || event.name.compare(u"DeSelectAll", Qt::CaseInsensitive) == 0) return;
    if (event.name.compare(u"ShowObject", Qt::CaseInsensitive) != 0) {
        services().definitions->run(event.name, event.param1, event.param2, event.param3);
        return;
    }
    services().menuOpened(event);
    ShowObject(event.param1, event.param2, event.param3);
}

}  // namespace

// An entry may stand for one of another menu.
std::shared_ptr<const MenuRows> storedMenus(int objectId) {
    auto own = readRows(sql("ObjectID=%n", objectId));
    // The window's own rows suffice when the targets of its links are among them, because build()
    // takes only children of the target's definition. A single link to another menu makes it
    // necessary to read the whole table.
    const bool isWhole = std::ranges::all_of(own->rows, [&](const MenuRow& row) {
        return row.target.isEmpty() || own->byCode.contains(row.target.toInt());
    });
    return isWhole ? own : readRows(QStringLiteral("1=1"));
}

bool areSame(const MenuRows& a, const MenuRows& b) {
    // The indexes follow from the rows, and the list of closed definitions belongs to a user, so
    // neither is compared.
    return a.rows == b.rows;
}

std::vector<MenuEntry> menuEntries(const TFormInfo& window, MenuKind kind) {
    return entriesOf(*menusOf(window), window.ObjectId, kind);
}

std::vector<MenuEntry> menuEntries(int objectId, MenuKind kind) {
    return entriesOf(*allRows(), objectId, kind);
}

// Names what a user misses without the right to edit this menu. Entries that an option switches
// off are left out, since that right wouldn't bring them back.
QStringList entriesForEditors(int objectId) {
    QStringList captions;
    const auto all = allRows();
    for (const MenuRow& row : all->rows)
        if (row.objectId == objectId && isForEditors(row) && !isSwitchedOff(row))
            captions += row.entry.Caption.trimmed();
    captions.removeDuplicates();
    return captions;
}

bool mayChangeForAll() {
    const int menu = session().SelectMenuObjectId;
    // Without a start menu there is no right to ask for, so being a supervisor decides.
    return menu == 0 ? session().CurrentUserSupervisor == 1 : DmLocal().GetUserAccess(menu).CanEdit;
}

bool isOpenToUser(const QString& definition) {
    const auto all = allRows();
    // The exchange notes the current user and compares with the one before, so the list is loaded
    // once for each change of user and not for each entry of a menu.
    if (std::exchange(all->closedTo, session().CurrentUserId) != session().CurrentUserId)
        all->closed = closedDefinitions();
    // Switching user control off opens everything but the definitions of administration, which
    // still depend on the list.
    const bool isOpenToAll = session().UserControlOff && !isAdministration(definition);
    return isOpenToAll || !all->closed.contains(definition.trimmed().toLower());
}

bool isOfferedToUser(const QString& command) {
    const auto all = allRows();
    const TreeBuilder menu(*all);
    // Supervisors are offered every command, even one that no menu has. For others one visible row
    // that runs it is enough, in whichever menu it stands.
    return session().CurrentUserSupervisor == 1 || std::ranges::any_of(all->rows, [&](const MenuRow& row) {
               return runsOneOf(row, {command}) && menu.isShown(row);
           });
}

std::vector<MenuEntry> keyButtons(const TFormInfo& window) {
    return buttons(window, [](const MenuEntry& entry) { return entry.Shakhes != 0 && !entry.ShortCut.isEmpty(); });
}

std::vector<MenuEntry> goodsButtons(const TFormInfo& window) {
    return buttons(window, [](const MenuEntry& entry) {
        return entry.ParentCode == goodsParent && (entry.Shakhes == 2 || entry.Shakhes == 3);
    });
}

QString numberedCaption(const QString& caption, int position) {
    static constexpr QStringView rightToLeft = u"ابجدهوزحطیکلمن", leftToRight = u"ABCDEFGHIJKLMN";
    const QStringView letters = session().BiDiModeText == u"LeftToRight" ? leftToRight : rightToLeft;
    // Positions 1 to 9 use their digit and 10 to 23 the fourteen letters. From left to right, 3
    // gives "&3- Sales", 10 gives "&A- Sales" and 24 gives "24- Sales" without an access key.
    const int letter = position - 10;
    // The digit or letter chooses the entry; positions beyond them keep a plain number.
    const bool hasLetter = letter >= 0 && letter < letters.size();
    const QString sign = hasLetter ? QString(letters[letter]) : QString::number(position);
    return (hasLetter || letter < 0 ? QStringLiteral("&") + sign : sign) + QStringLiteral("- ") + caption;
}

// The first digit and the rest are two separate numbers: 215 gives 2 and 15, 7 gives 7 and 0.
// Negative values count as 0 and give 0 and 0.
RibbonCode ribbonCode(int stored) {
    const QString digits = QString::number(std::max(stored, 0));
    return {digits[0].digitValue(), digits.mid(1).toInt()};
}

std::optional<MenuEvent> menuEvent(const TFormInfo& window, int menuCode) {
    return eventOf(*menusOf(window), menuCode);
}

std::optional<MenuEvent> menuEvent(int menuCode) {
    return eventOf(*allRows(), menuCode);
}

std::optional<MenuEvent> keyEvent(const TFormInfo& window, const QString& shortCut) {
    return eventOfKey(*menusOf(window), window.ObjectId, shortCut);
}

// Gives the caption of the entry behind a key, whether or not the user may run it, so it tells of
// a closed entry only after keyEvent() gave nothing. It is empty when no row has the key or an
// option switches the entry off.
QString closedKey(const TFormInfo& window, const QString& shortCut) {
    const auto all = menusOf(window);
    const QList<int> own = all->byObject.values(window.ObjectId);
    for (const int index : own) {
        const MenuRow& row = all->rows[size_t(index)];
        if (hasShortCut(row, shortCut)) return isSwitchedOff(row) ? QString() : row.entry.Caption.trimmed();
    }
    return {};
}

std::optional<MenuEvent> keyOfMainWindow(const QString& shortCut) {
    const auto all = allRows();
    // Only allRows() knows the main window, so the rows of another window wouldn't do here.
    return eventOfKey(*all, all->mainWindow, shortCut);
}

void runMenuCode(int menuCode) {
    // A code without a row does nothing.
    if (const auto event = menuEvent(menuCode)) runMainWindowEvent(*event);
}

void forgetMenus() {
    // The list of closed definitions goes with the rows, so changed rights are read again as well.
    DmLocal().menuRows.reset();
}
