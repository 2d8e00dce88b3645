// Links between the codes of two tables, such as detail accounts and the accounts under which they may be booked: one
// row of Link for each pair and type. While they are edited, the column Relation of a coded table says which of its
// codes are linked, and Relation1 which were at the start. SubjectF repeats the detail accounts under their accounts.
#include "actions/engines/codes/CodeWrites.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "forms/accounts/commands/RelationTicks.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

// One row of a coded table; code and parent are trimmed so that they can be compared, the name is
// kept as stored.
struct Coded {
    QString code, name, parent;
};

// The column names are made from the table's name: Subject gives SubjectCode and SubjectName. A
// table passed here must follow that pattern and have a ParentCode. The condition goes into the
// statement as it is.
std::vector<Coded> rowsOf(const QString& table, const QString& condition) {
    TZyQuery rows = companyRecords(
        sql("Select %cCode,%cName,ParentCode From %c Where %c Order By %cCode", table, table, table, condition, table));
    std::vector<Coded> all;
    for (; !rows.atEnd(); rows.next()) all.push_back({rows.text(0).trimmed(), rows.text(1), rows.text(2).trimmed()});
    return all;
}

std::vector<Coded> childrenOf(const QString& table, const QString& code) {
    return rowsOf(table, sql("ParentCode=%s", code));
}

// Makes the inside of an In (...). An empty list would give "In ()", which SQL Server rejects, so
// callers pass at least one code.
QString listOf(const QStringList& codes) {
    QStringList quoted;
    for (const QString& code : codes) quoted << sql("%s", code);
    return quoted.join(u',');
}

// linkedCodes is the inside of an In (...), either a list or a select. Both columns start equal;
// later only Relation follows the user's choice, so Relation1=1 with Relation=0 marks a code that
// was dropped. The flags live in the table itself, so each call wipes the earlier ones.
void flagLinked(const QString& table, const QString& linkedCodes) {
    companyQuery().RunSQL(sql("Update %c Set Relation=0,Relation1=0", table));
    companyQuery().RunSQL(sql("Update %c Set Relation=1,Relation1=1 Where %cCode In (%c)", table, table, linkedCodes));
}

// The parameters "picking definition; parent table-code field[-anything]; link table-type".
struct Relation {
    // With p2 "Subject-SubjectFreeCode" and p3 "Link-3", parents is Subject, names[1] is
    // SubjectFreeCode, links is Link and type is 3. The type has no default here, so p3 needs both
    // items.
    explicit Relation(const Call& call)
        : names(itemsOf(call.p2, u"-")),
          parents(names[0]),
          links(itemsOf(call.p3, u"-")[0]),
          type(itemsOf(call.p3, u"-")[1]) {}

    bool isOfAccounts() const { return sameName(parents, u"Subject"); }
    bool hasKinds() const { return isOfAccounts() || sameName(parents, u"Material"); }

    // The Relation flags are the channel to the picker: present parents are flagged before it
    // opens, and what is flagged afterwards is the choice. For several codes the flags start as
    // the union of their parents, and the single list that comes back is meant for all of them.
    std::vector<Coded> pickParents(const Call& call, const QStringList& codes) const {
        flagLinked(parents, sql("Select Parent From %c Where Type=%s And Code In (%c)", links, type, listOf(codes)));
        call.run("ShowObject", call.p1);
        return rowsOf(parents, "Relation=1");
    }

    // A pair that was linked in another way before doesn't stand twice.
    void link(CodeWrites& writes, const QString& code, const Coded& parent, const QString& through) const {
        writes.run(sql("Delete From %c Where Type=%s And Code=%s And Parent=%s", links, type, code, parent.code),
                   noCopies);
        writes.run(
            sql("Insert Into %c (Code,Parent,ParentName,Type,Kind,ParentCodeCol) Values (%s,%s,%u,%s,%n,%s)", links,
                code, parent.code, parent.name, type, int(hasKinds() && isTopCode(parent.parent)), through),
            noCopies);
    }

    // Members are initialised in the order of declaration, and parents reads names[0], so names
    // must stay first.
    const Items names;
    const QString parents, links, type;
};

// Replaces the row for this pair, so repeating it leaves one row. Only rows with an empty or null
// SubjectCode are touched; those that carry a SubjectCode are left alone.
void listUnderAccount(CodeWrites& writes, const Coded& detail, const QString& account) {
    writes.run(sql("Delete From SubjectF Where IsNull(SubjectCode,'')='' And SubjectRelation=%s And SubjectFreeCode=%s",
                   account, detail.code),
               noCopies);
    writes.run(
        sql("Insert Into SubjectF (SubjectCode,SubjectRelation,SubjectFreeCode,SubjectFreeName) Values ('',%s,%s,%u)",
            account, detail.code, detail.name),
        noCopies);
}

struct GroupRule {
    const char* details = "SubjectFree";
};

// Rebuilds the links of each chosen group from nothing: old links out, then one for the group and
// one for each detail under it, per picked parent. A group with details 101 and 102 and two picked
// accounts gives six link rows and four in SubjectF, as the group itself isn't listed there. If no
// parent is flagged after picking, the old links are removed and none are added.
void linkGroups(BrowserCall& call, const GroupRule& rule) {
    if (!mayChange(call, Right::Edit)) return;
    const Relation relation(call);
    const Column tick = Column::byField(call.grid(), u"Relation"),
                 code = Column::byField(call.grid(), relation.names[1]);
    QStringList codes;
    for (const int row : call.grid().dataRows())
        if (!tick.text(row).isEmpty()) codes << code.text(row);
    if (codes.isEmpty()) codes << code.text(call.grid().currentRow());
    // QString() equals any empty text, so a single chosen row without a code stops the command
    // before flags or links change.
    if (codes.contains(QString())) return;
    const std::vector<Coded> parents = relation.pickParents(call, codes);

    CodeWrites writes;
    for (const QString& group : std::as_const(codes)) {
        const std::vector<Coded> details = childrenOf(rule.details, group);
        const std::vector<Coded> itself =  // where a detail account was ticked, and no group
            rowsOf(rule.details, sql("%cCode=%s And ParentCode<>%s", rule.details, group, topCode));
        // Covers the group's own links and those that its details got through it. A detail's links
        // with another ParentCodeCol stay.
        const QString its = sql("Type=%s And (Code=%s Or ParentCodeCol=%s)", relation.type, group, group);
        // Has to run before the links are deleted, because the Exists looks up in them which
        // SubjectF rows belong to this group.
        if (relation.isOfAccounts())
            writes.run(
                sql("Delete From SubjectF Where IsNull(SubjectCode,'')='' And Exists (Select Code From %c Where %c And Code=SubjectF.SubjectFreeCode And Parent=SubjectF.SubjectRelation)",
                    relation.links, its),
                noCopies);
        writes.run(sql("Delete From %c Where %c", relation.links, its), noCopies);
        for (const Coded& parent : parents) {
            relation.link(writes, group, parent, topCode);
            for (const Coded& detail : details) relation.link(writes, detail.code, parent, group);
            if (!relation.isOfAccounts()) continue;
            for (const Coded& detail : details.empty() ? itself : details)
                listUnderAccount(writes, detail, parent.code);
        }
    }
    // Reads the flags that the picker left in Subject, so they mustn't be cleared before this
    // statement has run.
    if (relation.isOfAccounts())
        writes.run(
            "Update SubjectF Set SubjectRelation=SubjectCode Where SubjectCode In (Select SubjectCode From Subject Where Relation=1)",
            noCopies);
    writes.commit();
    // Empties the ticks in the grid, so that the next call doesn't take the same groups again.
    for (const int row : call.grid().dataRows()) tick.set(row, {});
}

// Sets the links of a single code that has no children. The picked parents replace all its links
// of this type, whichever way they came about, so an empty choice leaves it with none.
void linkCode(BrowserCall& call) {
    static constexpr Phrase notLowest{u"لطفا در سطح آخر قرار بگیرید", u"Please go to the last level",
                                      u"يرجى الانتقال إلى المستوى الأخير"};
    const Relation relation(call);
    const QString code = call.cell(relation.names[1]), its = sql("Type=%s And Code=%s", relation.type, code);
    if (code.isEmpty() || !mayChange(call, Right::Edit)) return;
    if (call.list.table.stored().hasChildren(call.list.currentCode())) return ShowInfoBox(notLowest);
    std::vector<Coded> parents = relation.pickParents(call, {code});

    // A top code that isn't chosen any more takes its children along.
    for (const Coded& dropped : rowsOf(relation.parents, "Relation1=1 And Relation=0"))
        if (isTopCode(dropped.parent))
            std::erase_if(parents, [&](const Coded& parent) { return parent.parent == dropped.code; });
    // Until here only the flags have changed; the removals and inserts for the code go through
    // this one object.
    CodeWrites writes;
    writes.run(sql("Delete From %c Where %c", relation.links, its), noCopies);
    for (const Coded& parent : parents) {
        // A parent below the top is recorded as reached through its own parent, where the table
        // has kinds. Otherwise the link counts as direct.
        relation.link(writes, code, parent, relation.hasKinds() && !isTopCode(parent.parent) ? parent.parent : topCode);
        // A third item in p2, whatever its text, asks for the children too. A child that was also
        // picked itself isn't doubled, since link() deletes the pair before it inserts it.
        if (relation.names.size() != 3) continue;
        for (const Coded& child : childrenOf(relation.parents, parent.code))
            relation.link(writes, code, child, parent.code);
    }
    // The flags have served the picker and are no longer needed. Relation1 keeps its values until
    // flagLinked runs again.
    writes.run(sql("Update %c Set Relation=0", relation.parents), noCopies);
    writes.commit();
}

// The value named by p2 is one side of the link, and the codes on the other side get flagged. With
// p3 "3" the value is taken as Parent and the matching Code rows are flagged; with "3-1" it is
// taken as Code and the Parent rows are flagged.
void loadLinks(Call& call) {
    const Items type = itemsOf(call.p3, u"-");
    const bool ofParent = type.value(1, "0") == u"0";
    flagLinked(call.p1.trimmed(), sql("Select %c From Link Where Type=%s And %c=%s", ofParent ? "Code" : "Parent",
                                      type[0], ofParent ? "Parent" : "Code", call.value(call.p2).trimmed()));
}

void saveLinks(BrowserCall& call) {
    const Items flag = itemsOf(call.p2, u"-"), named = itemsOf(call.p3, u"-");
    const QString table = call.p1.trimmed(), type = flag[1], accounts = named.value(1, "Subject"),
                  account = call.value(named[0]).trimmed();
    // The same switch as in loadLinks: without a third item, or with 0, the account stands in the
    // column Parent.
    const bool isParent = flag.value(2, "0") == u"0";
    const char *own = isParent ? "Parent" : "Code", *other = isParent ? "Code" : "Parent";
    if (account.isEmpty() || !mayChange(call, Right::Edit)) return;
    // Must come first: the inserts below choose their rows by the flag column, not by the grid. It
    // may also put back ticks whose links are in use.
    storeTicksForSaving(call, table, flag[0]);
    CodeWrites writes;
    // Takes the account and its direct children, so both levels end up with the same links. With 3
    // children and 5 flagged codes that makes 4 x 5 = 20 rows. If nothing is flagged, the old
    // links go and none replace them.
    for (const Coded& linked : rowsOf(accounts, sql("ParentCode=%s Or %cCode=%s", account, accounts, account))) {
        writes.run(sql("Delete From Link Where %c=%s And Type=%s", own, linked.code, type), noCopies);
        // One insert copies all flagged rows. ParentCodeCol takes the flagged row's own parent,
        // and SType is 1 when the account being linked has children.
        writes.run(
            sql("Insert Into Link (%c,%c,CodeName,ParentName,SType,ParentCodeCol,Type) Select %s,%cCode,%cName,%u,%s,ParentCode,%s From %c Where %i=1",
                own, other, linked.code, table, table, linked.name, int(!childrenOf(accounts, linked.code).empty()),
                type, table, flag[0]),
            noCopies);
    }
    writes.commit();
}

enum class Change { NewParent, NewDetail, DeletedParent, DeletedDetail };

// The editor has left the code in the window's state; it is used once.
void followChange(BrowserCall& call, const Change& change) {
    // All three values are taken out before the check for an empty code, so a call that does
    // nothing still leaves no remains for the next one.
    const QString code = std::exchange(call.state.MaterialCodeNew, {}).trimmed(),
                  name = std::exchange(call.state.MaterialNameNew, {});
    const QString parent = std::exchange(call.state.ParentCodeNew, {}), type = call.p1.trimmed();
    if (code.isEmpty()) return;
    CodeWrites writes;
    const auto run = [&](const QString& statement) { writes.run(statement, noCopies); };
    const bool isDetail = change == Change::NewDetail || change == Change::DeletedDetail;
    // Runs for new codes too: links left under the same code would otherwise stand beside the
    // inherited ones.
    run(sql("Delete From Link Where %c=%s And Type=%s", isDetail ? "Code" : "Parent", code, type));
    if (change == Change::DeletedDetail) run(sql("Delete From SubjectF Where SubjectFreeCode=%s", code));
    // Everything linked to the old parent is linked to the new code as well, under the new code's
    // name.
    if (change == Change::NewParent)
        run(sql(
            "Insert Into Link (Code,Parent,ParentName,Type) Select Code,%s,%u,Type From Link Where Parent=%s And Type=%s",
            code, name, parent, type));
    // Each link of the group gives one SubjectF row and one link row. A group linked to two
    // accounts therefore gives the new detail account two of each, with the group's code in
    // ParentCodeCol, just as linkGroups would write them. A group without links passes on nothing.
    if (change == Change::NewDetail) {
        const QString ofGroup = sql("From Link Where Code=%s And Type=%s", parent, type);
        run(sql(
            "Insert Into SubjectF (SubjectCode,SubjectRelation,SubjectFreeCode,SubjectFreeName) Select '',Parent,%s,%u %c",
            code, name, ofGroup));
        run(sql("Insert Into Link (Code,Parent,ParentName,Type,ParentCodeCol) Select %s,Parent,ParentName,Type,Code %c",
                code, ofGroup));
    }
    writes.commit();
}

constexpr auto picking = "picking definition; parent table-code field; link table-type";

}  // namespace

// A const object at namespace scope is visible only in its own source file unless it is declared
// extern. The {} of RelationFree keeps the default table of GroupRule, and four commands share
// followChange, told apart by their Change value.
extern const Commands codeRelationCommands = {
    {"RelationFree", In::Browser, picking,
     "Links the ticked groups of detail accounts, else the current one, to the parents that the user picks",
     with(linkGroups, {})},
    {"RelationFree2", In::Browser, picking,
     "Links the ticked groups of SubjectFree2, else the current one, to the parents that the user picks",
     with(linkGroups, {"SubjectFree2"})},
    {"Relation", BrowserAndPicker, picking, "Links the current code; with a third item also to the parents' children",
     linkCode},
    {"LoadRelation", BrowserAndPicker, "table; value name of a code; type[-1 when the code hangs on them]",
     "Flags the table's codes that are linked to that code", loadLinks},
    {"SaveRelation", In::Browser, "table; flag column-type[-1]; value name of the account[-its table]",
     "Stores the ticks, and links the account and its children to all flagged codes", saveLinks},
    {"RelationNew", BrowserAndPicker, "type", "The code that was just created takes the links of its parent",
     with(followChange, Change::NewParent)},
    {"RelationFreeNew", BrowserAndPicker, "type",
     "The detail account that was just created takes the links of its group", with(followChange, Change::NewDetail)},
    {"RelationDel", BrowserAndPicker, "type", "The code that was just deleted loses its links",
     with(followChange, Change::DeletedParent)},
    {"RelationFreeDel", BrowserAndPicker, "type", "The detail account that was just deleted loses its links",
     with(followChange, Change::DeletedDetail)},
};
