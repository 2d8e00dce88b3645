/*
 * Carries the ticks of the grid on show into a flag column of the coded table: for one row, for a
 * whole level, or for the level on show when links are saved. call.state.linkedCodes tells what
 * was linked before, so an empty cell can be recognised as a link taken away. Such a removal is
 * checked against Documents first, and a hit puts the tick back as "-". Flags builds the SQL
 * conditions and runs the updates that the storing functions share.
 */
#include "forms/accounts/commands/RelationTicks.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DmHesab.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase unlinkAll{u"آیا مایل به حذف کلیه زیر ارتباطها هستید؟", u"Do you want to remove all sub-connections?",
                           u"هل تريد حذف كل الارتباطات الفرعية؟"},
    linkInUse{u"به دلیل وجود عملکرد امکان حذف ارتباط کد %1 نمی باشد",
              u"Because of operation existence, cannot delete connection of the Code %1",
              u"لا يمكن حذف ارتباط الرمز %1 لوجود حركات"};

struct Flags {
    const BrowserCall& call;
    QString column;
    // Its default reads call, so call has to stay declared above it. storeTicksForSaving passes a
    // table of its own instead.
    CodedTable table = call.list.table.stored();

    QString ofCode(const QString& code) const { return sql("%i=%s", table.codeField(), code); }
    QString ofChildren(const QString& code) const { return sql("ParentCode=%s", code); }
    void set(const QString& where, bool on) const {
        companyQuery().RunSQL(sql("Update %c Set %i=%n Where %c", table.name(), column, int(on), where));
    }
    // The first of these codes that a voucher line of this year has, under the account whose links are edited.
    QString firstInUse(const QString& where) const {
        // The code column has the same name in Documents as in the coded table, so one name serves
        // both selects. An empty answer means that no voucher stands in the way.
        const QString code = table.codeField();
        return companyQuery().ExecSQLScaler(
            sql("Select Top 1 %i From Documents Where SanadYear=%n And SubjectCode=%s And %i In (Select %i From %c "
                "Where %c)",
                code, session().ActiveYear, call.value("Variable.SCR"), code, code, table.name(), where),
            code);
    }
};

// Walking through the levels goes on for a user who may only look.
bool mayStore(const BrowserCall& call) {
    if (!call.window.UserAccess.CanEdit) call.window.showProblem(messageText(messages::noRight));
    return call.window.UserAccess.CanEdit;
}

void sayInUse(const QString& code) {
    ShowDialogBox(messageText(messages::attention), linkInUse.text().arg(code), BoxIcon::Warning, BoxButtons::One);
}

}  // namespace

QStringList linkedCodesOf(GridTable& grid, const CodeList& list) {
    const Column tick = Column::byField(grid, u"Relation");
    QStringList codes;
    // Row 0 holds no code, so rows count from 1. A grid without the column Relation gives an empty
    // list.
    for (int row = 1; tick.exists() && row < grid.rowCount(); ++row)
        if (!tick.text(row).isEmpty()) codes << list.codeAt(row);
    return codes;
}

void storeTickOfRow(const BrowserCall& call, const QString& column) {
    const QString code = call.list.currentCode();
    if (code.isEmpty() || !mayStore(call)) return;
    const Flags flags{call, column};
    const Column tick = Column::byName(call.grid(), column);
    const bool ticked = !tick.text(call.grid().currentRow()).isEmpty();
    // Only a code that was linked before takes its children along when it loses its tick. Any
    // other unticked code just gets its own flag set to 0.
    bool withChildren = !ticked && call.state.linkedCodes.contains(code);
    if (withChildren) {
        if (!confirm(unlinkAll, messageText(messages::attention))) return;
        if (const QString used = flags.firstInUse(flags.ofChildren(code)); !used.isEmpty()) {
            // Nothing has been written yet, so putting the tick back is enough to keep grid and
            // table in step.
            tick.set(call.grid().currentRow(), QStringLiteral("-"));
            return sayInUse(used);
        }
    } else if (ticked) {  // the children follow, unless some of them were ticked one by one
        withChildren = companyQuery().ExecSQL(sql("Select Top 1 ParentCode From %c Where %c And %i=1",
                                                  flags.table.name(), flags.ofChildren(code), column)) == 0;
    }
    flags.set(withChildren ? sql("%c Or %c", flags.ofCode(code), flags.ofChildren(code)) : flags.ofCode(code), ticked);
}

void storeTicksOfLevel(const BrowserCall& call, const QString& column) {
    if (call.list.codeAt(1).isEmpty() || !mayStore(call)) return;
    const Flags flags{call, column};
    const Column tick = Column::byName(call.grid(), column);
    const int rows = call.grid().rowCount() - 1;
    int ticked = 0;
    QStringList kept;
    sqlserver::Transaction transaction(DmHesab().connection());
    for (int row = 1; row <= rows; ++row) {
        const QString code = call.list.codeAt(row);
        // Has to be worked out before the cell may be refilled below, because the flag is then
        // written from the cell: a kept link is stored as 1 and counts as ticked.
        const bool wasTakenAway = tick.text(row).isEmpty() && call.state.linkedCodes.contains(code);
        if (wasTakenAway && !flags.firstInUse(flags.ofCode(code)).isEmpty()) {
            tick.set(row, QStringLiteral("-"));
            kept << code;
        }
        ticked += !tick.text(row).isEmpty();
        flags.set(flags.ofCode(code), !tick.text(row).isEmpty());
    }
    // With 5 rows, 5 ticks set the parent to 1 and 0 ticks set it to 0, while 3 leave it as it
    // was. The first row can name the parent for the whole level.
    if (ticked == 0 || ticked == rows) flags.set(flags.ofCode(call.grid().GetByField(u"ParentCode", 1)), ticked > 0);
    transaction.commit();
    // The messages wait for the commit, so that no open dialog holds up the transaction.
    for (const QString& code : kept) sayInUse(code);
}

// At the top a tick stands for the children too.
void storeTicksForSaving(const BrowserCall& call, const QString& table, const QString& column) {
    static constexpr Phrase takeAll{
        u"زیر حساب های کد [%1] دارای ارتباط به صورت انتخابی می باشند آیا مایل به انتخاب کلیه حساب ها هستید؟",
        u"The sub-accounts of the code [%1] have selective connections, would you like to select all accounts?",
        u"بعض فروع الرمز [%1] فقط مرتبط. هل تريد اختيارها كلها؟"};
    GridTable& grid = call.grid();
    const Flags flags{call, column, {table, call.list.table.kind()}};
    const Column tick = Column::byName(grid, column), atLoading = Column::byName(grid, u"Relation1");
    const QString parent = grid.GetByField(u"ParentCode", 1).trimmed();
    // A null flag counts as not ticked.
    const auto anyChild = [&](const QString& code, bool on) {
        return companyQuery().ExecSQL(sql("Select Top 1 ParentCode From %c Where %c And IsNull(%i,0)=%n", table,
                                          flags.ofChildren(code), column, int(on))) > 0;
    };
    bool anyTicked = false;
    for (int row = 1; row < grid.rowCount() && !call.list.codeAt(row).isEmpty(); ++row) {
        const QString code = call.list.codeAt(row),
                      withChildren = sql("%c Or %c", flags.ofCode(code), flags.ofChildren(code));
        bool ticked = !tick.text(row).isEmpty();
        const bool wasTakenAway = !ticked && (!atLoading.text(row).isEmpty() || call.state.linkedCodes.contains(code));
        // Below the top each row stands for itself alone.
        bool reachesChildren = isTopCode(parent) && (ticked || wasTakenAway);
        if (wasTakenAway && !flags.firstInUse(withChildren).isEmpty()) {
            tick.set(row, QStringLiteral("-"));
            sayInUse(code);
            ticked = true;
            reachesChildren = false;
        } else if (ticked && reachesChildren && anyChild(code, true)) {
            // Children flagged 0,0 all follow without a question. With 1,0 the user decides, and a
            // no stores just the code itself. With 1,1 there is nothing left to set, so nothing is
            // asked.
            reachesChildren =
                anyChild(code, false) && confirm(takeAll.text().arg(code), messageText(messages::attention));
        }
        flags.set(reachesChildren ? withChildren : flags.ofCode(code), ticked);
        anyTicked |= ticked;
    }
    // When no tick is left on a lower level, its parent can't stay flagged. Remaining ticks leave
    // the parent's flag alone.
    if (!anyTicked && !isTopCode(parent)) flags.set(flags.ofCode(parent), false);
}
