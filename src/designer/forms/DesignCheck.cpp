/*
 * Collects, as lines of text, what would go wrong when a definition is used: unknown commands,
 * names of forms that don't exist, columns that are missing or written twice. designProblems goes
 * over the object, its fields and its menu entries and hands their events to a Vocabulary, which
 * looks the names up in the command tables and descends into scripts that stand in parameters.
 * Nothing is changed or refused here; the caller decides what the lines mean. Names of forms are
 * looked up in the database, so a check needs its connection.
 */
#include "designer/forms/DesignCheck.h"

#include "admin/definitions/NameCheck.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Scripts.h"
#include "designer/forms/Property.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

constexpr Phrase unknownName{u"فرمان «%1» در این نوع پنجره شناخته نیست", u"this kind of window has no command \"%1\"",
                             u"الأمر «%1» غير معروف في هذا النوع من النوافذ"},
    unknownForm{u"فرم یا گزارشی با نام «%1» وجود ندارد", u"no form or report is named \"%1\"",
                u"لا يوجد نموذج أو تقرير باسم «%1»"},
    opensNothing{u"نام فرمی که باز می‌کند خالی است",
                 u"the name of the form that it opens is missing", u"اسم النموذج الذي يفتحه ناقص"},
    missingMark{u"نزدیک «%1» یک # کم است", u"a # is missing near \"%1\"", u"تنقص # قرب «%1»"},
    secondField{u"فیلد دیگری هم در این ستون می‌نویسد",
                u"another field writes this column too", u"حقل آخر يكتب في هذا العمود أيضا"},
    unknownColumn{u"جدول فرم چنین ستونی ندارد", u"the form's table has no such column",
                  u"لا يوجد هذا العمود في جدول النموذج"};

// The runners read these themselves.
const QStringList runnerWords{"", "reference", "ShowWait", "CloseWait", "Where", "Path", "Selected"};

// Names that are computed at work, "[Option]" and "Variable.X", are nobody's yet.
bool namesNobody(const QString& text) {
    // Brackets and dots don't fit this pattern, and neither does an empty text, so an empty column
    // isn't reported as an unknown form.
    static const QRegularExpression plain(QStringLiteral("^[A-Za-z][\\w-]*$"));
    return plain.match(text).hasMatch() &&
           mainQuery().ExecSQL(sql("Select ObjectID From Objects Where Name=%u", text)) == 0;
}

// Line breaks and runs of blanks become one blank, so a piece of a long script stays on one line
// of the report.
QString excerpt(const QString& text) {
    return text.simplified().left(40);
}

void checkEvents(const TDualList& record, const QString& place, const QStringList& events, const Vocabulary& vocabulary,
                 QStringList& found) {
    for (const QString& event : events) {
        for (const QString& problem : vocabulary.problems(eventOf(record, event)))
            found += QStringLiteral("%1 (%2): %3").arg(place, event, problem);
    }
}

// "… As Name" in the statement that the load event runs.
bool isWorkedOutByLoading(const Design& design, const QString& field) {
    // The name is escaped because it goes into a pattern, and the word boundary keeps the field
    // "Total" from being found in "As TotalSum".
    const QRegularExpression alias(R"(\bAs\s+)" + QRegularExpression::escape(field) + R"(\b)",
                                   QRegularExpression::CaseInsensitiveOption);
    return design.object.ByName(u"LoadEventP1").contains(alias);
}

// Other lists have the columns of a statement or of sums.
bool readsItsTable(const Design& design) {
    // Matches FillGrid and FillSGrid as whole words. The test below also wants SqlField blank and
    // no "Select " in the parameter; the blank after it keeps the word "Selected" from counting as
    // a statement.
    static const QRegularExpression ofTable(R"(\bFillS?Grid\b)");
    const QString loading = design.object.ByName(u"LoadEventP1");
    return design.object.ByName(u"SqlField").trimmed().isEmpty() && loading.contains(ofTable) &&
           !loading.contains(u"FillTaraz") && !loading.contains(u"Select ", Qt::CaseInsensitive);
}

// A heading needs no form: it shows the entries below it.
bool lacksItsForm(const TDualList& entry, const std::vector<TDualList>& menus) {
    // All conditions must hold: the entry calls ShowObject, names no form, isn't captioned "-" and
    // has no entry whose ParentCode is its MenuCode.
    return sameName(entry.ByName(u"MenuEvent").trimmed(), u"ShowObject") &&
           entry.ByName(u"MenuEventP1").trimmed().isEmpty() && entry.ByName(u"MenuCaption").trimmed() != u"-" &&
           std::ranges::none_of(menus, [code = entry.ByName(u"MenuCode")](const TDualList& other) {
               return other.ByName(u"ParentCode") == code;
           });
}

}  // namespace

// Only pointers to the tables are kept, so the tables must outlive this object. The profile is
// worked out once; after a change of the design's type or name a new Vocabulary is needed.
Vocabulary::Vocabulary(const std::vector<const CommandTable*>& tables, const Design& design)
    : m_tables(tables), m_profile(profileOf(design.object.ByName(u"Type").toInt(), design.name())) {}

// The first table that knows the name wins, so the order of the tables matters. Tables without a
// common profile aren't asked.
const Command* Vocabulary::find(In profile, const QString& name) const {
    for (const CommandTable* table : m_tables) {
        const Command* command = overlap(table->profiles(), profile) ? table->find(profile, name) : nullptr;
        if (command) return command;
    }
    return nullptr;
}

std::vector<const Command*> Vocabulary::commands() const {
    // The key is the name in small letters, then as written ("fillgrid FillGrid"). That sorts
    // without regard to case and still keeps apart two names that differ only in it.
    QMap<QString, const Command*> byName;
    for (const In profile : {In::Library, m_profile}) {  // a command of the window's own wins over the library's
        for (const CommandTable* table : m_tables) {
            for (const CommandFamily& family : table->families()) {
                for (const Command& command : family.commands)
                    if (overlap(table->profiles(), profile) && overlap(command.profiles, profile))
                        byName[QString(command.name).toLower() + u' ' + command.name] = &command;
            }
        }
    }
    return {byName.begin(), byName.end()};
}

QStringList Vocabulary::problems(const TEvents& event) const {
    QStringList found;
    check(m_profile, event.EventName.trimmed(), event.Param1, found);
    return found;
}

// Calls itself for commands inside parameters, directly or through checkScript, and adds to the
// one list, so a nested problem is reported under the outer event. An event without a command
// passes, because runnerWords contains the empty name.
void Vocabulary::check(In profile, const QString& name, const QString& parameter, QStringList& found) const {
    if (runnerWords.contains(name, Qt::CaseInsensitive) || name.contains(u'[')) return;
    const bool isOwn = find(profile, name);
    const Command* command = find(isOwn ? profile : In::Library, name);
    if (!command) return found.append(unknownName.text().arg(excerpt(name)));
    const QString opened = parameter.section(u',', 0, 0).trimmed();
    // Only the part before the first comma names the form: "kala,[Option]" is looked up as "kala".
    if ((sameName(name, u"ShowObject") || sameName(name, u"ShowReport")) && namesNobody(opened))
        found += unknownForm.text().arg(opened);
    const In inner = isOwn ? profile : In::Library;  // the library's runner passes the window's commands by
    if (takesScript(name)) checkScript(inner, parameter, found);
    // The parameter of such a command is a row of assignments, and the name of each is checked as
    // a command of its own. In the main profile they aren't looked into.
    if (!name.startsWith(u"Execute") || profile == In::Main) return;
    for (const ScriptStep& step : SplitAssignments(parameter)) check(inner, step.name.trimmed(), step.params, found);
}

// Behind a missing mark names and parameters change places, so only the first is worth telling.
void Vocabulary::checkScript(In profile, const QString& script, QStringList& found) const {
    // A name with a blank, comma or semicolon inside it is really a parameter that slipped into
    // the place of a name. The name is trimmed before the test, so line breaks between steps do no
    // harm.
    static const QRegularExpression noName(QStringLiteral(R"([;,\s])"));
    const QList<ScriptStep> steps = ParseActionScript(script);
    for (const ScriptStep& step : steps) {
        if (step.name.trimmed().contains(noName)) return found.append(missingMark.text().arg(excerpt(step.name)));
        check(profile, step.name.trimmed(), step.params.section(u';', 0, 0), found);
    }
    // A complete script ends with a mark, so nothing may follow the last one: "A#1#B#2" leaves "2"
    // and is reported near it. An odd number of marks with an empty last name is reported too,
    // then with the script's last 30 characters. Testing the count first keeps steps.last() from
    // being reached for a script without marks.
    const QString rest = script.section(u'#', -1).trimmed();
    const bool endsAstray = script.count(u'#') % 2 == 1 && steps.last().name.trimmed().isEmpty();
    if (!rest.isEmpty() || endsAstray)
        found += missingMark.text().arg(excerpt(rest.isEmpty() ? script.right(30) : rest));
}

// Type 5 is decided by the name alone: "SanadX" gives Voucher, other names Tree. For the rest the
// first match in profileNames() goes before furtherTypes, and a type that neither knows counts as
// Library, which leaves it the library's commands only.
In profileOf(int type, const QString& name) {
    constexpr int namedType = 5;
    static const QHash<int, In> furtherTypes{{1, In::Main},   {2, In::Main},    {7, In::Companies}, {12, In::Browser},
                                             {14, In::Tree},  {16, In::List2},  {17, In::List2},    {18, In::List2},
                                             {20, In::Entry}, {21, In::Search}, {25, In::QuickSale}};
    if (type == namedType) return name.startsWith(u"Sanad", Qt::CaseInsensitive) ? In::Voucher : In::Tree;
    const auto first = std::ranges::find(profileNames(), type, &ProfileName::type);
    return first != profileNames().end() ? first->profile : furtherTypes.value(type, In::Library);
}

// An event takes four columns, for example OnClick, OnClickP1, OnClickP2 and OnClickP3. They are
// filled in by position, so their order must be that of the members of TEvents.
TEvents eventOf(const TDualList& record, const QString& column) {
    const auto part = [&](const char* ending) { return record.ByName(QString(column + ending)); };
    return {part(""), part("P1"), part("P2"), part("P3")};
}

bool takesScript(const QString& command) {
    return command.trimmed().startsWith(u"Functions");
}

// A step reaches to its second mark; breaks around it are dropped and one is put behind it.
// "A#1#B#2#" becomes "A#1#" and "B#2#" on lines of their own, and a second run changes nothing.
QString stepByLine(const QString& script) {
    static const QRegularExpression step(QStringLiteral(R"([\r\n]*([^#]*#[^#]*#)[\r\n]*)"));
    return QString(script).replace(step, QStringLiteral("\\1\n"));
}

QStringList designProblems(const Design& design, const Vocabulary& vocabulary) {
    QStringList found;
    const In profile = profileOf(design.object.ByName(u"Type").toInt(), design.name());
    if (profile != In::Main)  // a start menu has switches there
        checkEvents(design.object, design.name(), {"LoadEvent", "CloseEvent"}, vocabulary, found);
    for (const char* column : {"PrintName", "PrintM", "PrintBM", "PortraitName", "LandscapeName", "SanadName", "FFrosh",
                               "FKharid", "FND", "FNP", "FCD", "FCP", "FKala", "FHesab"}) {
        const QString name = design.object.ByName(QString(column)).section(u',', 0, 0).trimmed();  // "kala,[Option]"
        if (namesNobody(name)) found += design.name() + ": " + unknownForm.text().arg(name);
    }
    // Documents and entries write their rows, so both a missing column and a column used twice
    // matter there. A plain list only reads, so just its missing columns are reported, and only if
    // it is filled from its table.
    const bool writesRows = overlap(profile, In::Documents | In::Entries),
               readsTable = overlap(profile, In::PlainLists) && readsItsTable(design);
    // Columns are fetched once for each class, with the first field of that class that gets this
    // far. An empty result is kept as well and switches the column test off for the class.
    QHash<QString, QStringList> columnsOfClass;
    QSet<QString> written;
    for (const TDualList& field : design.rows) {
        const QString name = field.ByName(u"FieldName").trimmed(), className = field.ByName(u"ClassName");
        // Events are checked before the fields that aren't stored are passed over, since those can
        // run commands too.
        checkEvents(field, name, {"OnButton", "OnEnter", "OnExit", "OnClick"}, vocabulary, found);
        const QString frame = field.ByName(u"Frame").trimmed();
        const bool isStored = (frame.isEmpty() || frame == u"fkData") && field.ByName(u"Mahiat") != u"maTChap";
        const bool isChecked = className == u"Row" ? writesRows || readsTable : writesRows && className == u"MainRow";
        if (!isStored || !isChecked) continue;
        if (!columnsOfClass.contains(className)) columnsOfClass[className] = tableColumns(design, field);
        const QStringList& columns = columnsOfClass[className];
        if (!columns.isEmpty() && !columns.contains(name, Qt::CaseInsensitive) && !isWorkedOutByLoading(design, name))
            found += name + ": " + unknownColumn.text();
        // The tab is part of the key, so the same name on two tabs is no repetition. Case is
        // ignored, and the report falls on the later field.
        const QString place = QString(className + u'.' + field.ByName(u"TabName") + u'.' + name).toLower();
        if (writesRows && written.contains(place)) found += name + ": " + secondField.text();
        written += place;
    }
    for (const TDualList& entry : design.menus) {
        const QString caption = shownCaption(entry, "MenuCaption");
        checkEvents(entry, caption, {"MenuEvent"}, vocabulary, found);
        if (lacksItsForm(entry, design.menus)) found += caption + ": " + opensNothing.text();
    }
    return found + nameProblems(design);
}
