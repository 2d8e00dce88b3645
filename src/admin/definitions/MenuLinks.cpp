/*
 * Translates the codes of a package's menu entries into those of this installation, in two steps
 * around the storing of the definitions. Before it, useLocalMenuCodes takes over the codes of
 * matching stored entries, numbers new entries -1, -2 and so on, and turns parents and links to
 * these codes. After it, settleMenuLinks needs the same designs: it learns from the table which
 * codes the new entries got, and writes them into the links.
 */
#include "admin/definitions/MenuLinks.h"

#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

namespace {

using Codes = QHash<int, int>;

int codeOf(const TDualList& entry) {
    return entry.ByName(u"MenuCode").toInt();
}

QString linkTo(int code) {
    return QStringLiteral("[%1]").arg(code);
}

// For each of the `entries` the code of the stored entry that it replaces; 0: none. An equal code alone may be chance,
// so it is compared last.
QList<int> storedCodes(const std::vector<TDualList>& entries, std::vector<TDualList> stored) {
    // Each pass asks less than the first and sees only entries still without a code. So an entry
    // that kept type, caption and command is found before a chance code can claim its stored
    // entry.
    static const QStringList marks[] = {
        {"MenuCode", "MenuType", "MenuCaption"}, {"MenuType", "MenuCaption", "MenuEvent", "MenuEventP1"}, {"MenuCode"}};
    QList<int> codes(std::ssize(entries), 0);
    for (const QStringList& columns : marks) {
        for (qsizetype index = 0; index < codes.size(); ++index) {
            if (codes[index] != 0) continue;
            const auto same = std::ranges::find_if(stored, [&](const TDualList& old) {
                return std::ranges::all_of(columns, [&](const QString& column) {
                    return old.ByName(column) == entries[size_t(index)].ByName(column);
                });
            });
            if (same == stored.end()) continue;
            codes[index] = codeOf(*same);
            // A stored entry serves once, or two entries would get the same code.
            stored.erase(same);
        }
    }
    return codes;
}

// Returns the new codes by the package's codes. All definitions count on with the same lastNew, so
// no provisional code occurs twice.
Codes renumberEntries(Design& design, int& lastNew) {
    const QList<int> stored = storedCodes(design.menus, loadDesign(design.name()).value_or(Design()).menus);
    Codes codes;
    for (qsizetype index = 0; index < stored.size(); ++index) {
        TDualList& entry = design.menus[size_t(index)];
        const int code = stored[index] != 0 ? stored[index] : --lastNew;
        if (codeOf(entry) != 0) codes[codeOf(entry)] = code;
        setValue(entry, "MenuCode", QString::number(code));
    }
    // A loop of its own, since a parent may stand below its child. Parents without a translation
    // stay as they are.
    for (TDualList& entry : design.menus) {
        if (const int parent = codes.value(entry.ByName(u"ParentCode").toInt()))
            entry.SetByName(u"ParentCode", QString::number(parent));
    }
    return codes;
}

// Codes that new menu entries got from the table, by their provisional codes. The entries were inserted in their order,
// so they have the highest codes.
Codes givenCodes(const Design& design) {
    QStringList stored =
        mainQuery().ExecSQL(sql("Select MenuCode From MenuDesign Where ObjectID In (Select ObjectID From "
                                "Objects Where Name=%u) Order By MenuCode",
                                design.name()),
                            "MenuCode");
    Codes codes;
    // From the back: with the codes 10, 50 and 51 in the table, the new entries -1 and -2 get 50
    // and 51.
    for (auto entry = design.menus.rbegin(); entry != design.menus.rend() && !stored.isEmpty(); ++entry) {
        if (codeOf(*entry) < 0) codes[codeOf(*entry)] = stored.takeLast().toInt();
    }
    return codes;
}

}  // namespace

int linkedCode(const TDualList& entry) {
    const QString caption = entry.ByName(u"MenuCaption").trimmed();
    return caption.startsWith(u'[') && caption.endsWith(u']') ? caption.mid(1).chopped(1).toInt() : 0;
}

void useLocalMenuCodes(std::vector<Design>& designs) {
    int lastNew = 0;
    std::vector<Codes> own;
    Codes all;
    for (Design& design : designs) all.insert(own.emplace_back(renumberEntries(design, lastNew)));
    for (size_t index = 0; index < designs.size(); ++index) {
        for (TDualList& entry : designs[index].menus) {
            // The definition's own codes go first, since two definitions of a package may use the
            // same code.
            if (const int target = own[index].value(linkedCode(entry), all.value(linkedCode(entry))))
                entry.SetByName(u"MenuCaption", linkTo(target));
        }
    }
}

void settleMenuLinks(const std::vector<Design>& designs) {
    Codes given;
    for (const Design& design : designs) given.insert(givenCodes(design));
    for (const Design& design : designs) {
        for (const TDualList& entry : design.menus) {
            const int link = linkedCode(entry), code = given.value(codeOf(entry), codeOf(entry));
            // Only provisional codes are in `given`, so links to entries that were stored before
            // are left alone.
            if (const int target = given.value(link))
                DmLocal().connection().run(
                    sql("Update MenuDesign Set MenuCaption=%s Where MenuCode=%n", linkTo(target), code));
            else if (link < 0)  // to a new entry of a definition that the user declined
                DmLocal().connection().run(sql("Delete From MenuDesign Where MenuCode=%n", code));
        }
    }
}
