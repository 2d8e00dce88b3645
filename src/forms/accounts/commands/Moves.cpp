// Moves the current account or item to another code. A script may move in steps, by a mark behind the third parameter's
// filter: "-" asks and moves the bookings alone, "*" moves further columns with the same codes, "+" also moves the code
// itself.
#include "actions/engines/codes/FirstChild.h"
#include "actions/engines/messages/Refusals.h"
#include "admin/definitions/CodeExchange.h"
#include "forms/accounts/browser/BrowserCall.h"
#include "forms/accounts/editor/CodeMove.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/values/Texts.h"

namespace {

// Moves a code by filling a CodeMove and handing it to checkAndMove, which tests rights and
// obstacles, asks before two codes are merged, and then calls moveCode. Items take a short way
// there, while accounts go through moveInSteps, which also reads columns, filter and mark from the
// parameters. The values named here carry the old and new code from one step of a script to the
// next, so the step that asks has to run first. A move that was turned down leaves Err in place of
// the old code, and the steps after it then stop.
const QString oldCode = QStringLiteral("Variable.StrV3"), newCode = QStringLiteral("Variable.StrV2"),
              refused = QStringLiteral("Err");

// The answer is brought to Latin digits and keys before it is looked up. A code found in the table
// comes back in its stored spelling; a new one gets capitals, so "ab1" becomes "AB1". An empty
// result tells the callers to move nothing.
QString askNewCode(const CodedTable& table, const QString& from) {
    static constexpr Phrase title{u"انتقال عملیات کد  [  %1  ]  به کد جدید",
                                  u"Transfer operations of code  [  %1  ]  to a new code",
                                  u"نقل حركات الرمز [ %1 ] إلى رمز جديد"};
    const QString answer = askValue(title.text().arg(from), Phrase{u"کد جدید", u"New Code", u"الرمز الجديد"}),
                  typed = latinKeys(latinDigits(answer)).trimmed(), known = table.value(typed, table.codeField());
    return known.isEmpty() ? typed.toUpper() : known;  // small letters name the code, too
}

// wasTyped says that the new code was asked for in this same step. A later step leaves out the
// merge question and the test of the parents, since the answer was given before.
bool checkAndMove(const BrowserCall& call, const CodeMove& move, bool wasTyped) {
    static constexpr Phrase exists{
        u"کد حساب تکراری می باشد. انتقال در صورت تشابه کدها (رجوع شود به راهنما) امکانپذیر می باشد آیا ادامه می دهید؟",
        u"This code exists already. The entries of both codes will be merged and can't be separated again. Continue?",
        u"الرمز موجود. ستدمج حركات الرمزين ولا يمكن فصلها بعد ذلك. هل تريد المتابعة؟"};
    // The right on the row is tested only when the table has that row and a column for the right.
    if (move.table.contains(move.from) && move.table.has(rightColumn(CodeRight::Edit)) &&
        !move.table.allows(move.from, CodeRight::Edit))
        return ShowInfoBox(messageText(messages::noRight)), false;
    if (const QString obstacle = obstacleTo(move); !obstacle.isEmpty()) return ShowInfoBox(obstacle), false;
    if (wasTyped && move.table.contains(move.to) && !confirm(exists, messageText(messages::attention))) return false;
    for (const QString& parent : parentsAfter(move))
        if (wasTyped && !mayGetChildren(move.table, parent)) return false;
    // Taken before the move, so that the level on show beforehand is the one listed again.
    const QString parent = call.list.currentParent();
    moveCode(move);
    // No row of the code table was moved or copied, so the list needs no refresh.
    if (move.rows == CodeMove::Rows::Stay) return true;
    call.listAgain(parent);
    call.list.goTo(move.to);
    return true;
}

struct MoveRule {
    bool copies = false;        // the old codes stay, and only bookings under a filter follow
    bool changesForms = false;  // the caller exchanges the code in the forms, too
};

bool moveInSteps(const BrowserCall& call, const MoveRule& rule) {
    static constexpr Phrase unequal{u"پارامترهاي وارد شده صحيح نمي باشد", u"Entered Parameters are incorrect",
                                    u"المعاملات المدخلة غير صحيحة"};
    const QStringList columns = call.p1.trimmed().isEmpty() ? QStringList() : SplitText(call.p1, u"-");
    // An empty p2 stands for one empty name when there is exactly one column. With two columns it
    // gives no names, and the unequal counts below refuse the call.
    const QStringList names =
        call.p2.trimmed().isEmpty() ? QStringList(columns.size() == 1 ? 1 : 0) : SplitText(call.p2, u"-");
    if (columns.size() != names.size()) return ShowInfoBox(unequal), false;
    const QString third = call.p3.trimmed();
    // Only the last character counts as the mark: "[x]*" gives "*" and the filter "[x]". Without a
    // mark the step asks as with "-", but the code itself moves, too.
    const QChar mark = !third.isEmpty() && QStringView(u"*-+").contains(third.back()) ? third.back() : QChar();
    const bool asks = mark != u'*' && mark != u'+';
    if (!mayChange(call, Right::Edit)) return false;
    const CodedTable table = call.list.table.stored();
    if (asks) {
        if (call.hasOldRow()) return false;
        const QString current = call.list.currentCode();
        // Both values get the current code before the question, and whatever an earlier script
        // left in them is overwritten, an old Err included.
        for (const QString& name : {oldCode, QStringLiteral("Variable.StrV1")}) call.setValue(name, current);
        call.setValue(newCode, current.isEmpty() ? QString() : askNewCode(table, current));
    }
    CodeMove move{table, call.value(oldCode).trimmed(), call.value(newCode).trimmed()};
    // A cancelled question needs no Err: the new code stays empty, and that alone stops the steps
    // after it.
    if (move.from == refused || move.to.isEmpty()) return false;
    // With "-" or "*" the code rows stay, even for a command that copies. With "+" or no mark they
    // are copied or moved, as the rule says.
    move.rows = mark == u'-' || mark == u'*' ? CodeMove::Rows::Stay
                : rule.copies                ? CodeMove::Rows::Copy
                                             : CodeMove::Rows::Move;
    move.filter = call.form.ExpandSqlText(mark.isNull() ? third : third.chopped(1), true).trimmed();
    // A copy without a filter adds the new codes and leaves all bookings with the old ones.
    move.movesBookings = !rule.copies || !move.filter.isEmpty();
    move.changesForms = rule.changesForms;
    // Pairing by position is possible because the two counts were compared above.
    for (qsizetype at = 0; at < columns.size(); ++at) move.columns.emplace_back(columns[at], names[at]);
    const bool moved = checkAndMove(call, move, asks);
    if (!moved) call.setValue(oldCode, refused);
    return moved;
}

void moveAccount(BrowserCall& call, const MoveRule& rule) {
    moveInSteps(call, rule);
}

// Where the first parameter names a table of definitions, the other two are what it exchanges; at first the two codes.
void moveAndExchange(BrowserCall& call) {
    // In SQL Server sysobjects lists the user's own tables under xtype 'U'. When p1 names none of
    // them, the parameters are read as those of MoveCode.
    const bool namesTable =
        mainQuery().ExecSQL(sql("Select name From sysobjects Where xtype='U' And name=%s", call.p1.trimmed())) > 0;
    if (!namesTable) return moveAccount(call, {});
    // The parameters are emptied as they are taken over, since moveInSteps reads the same three as
    // columns, names and filter. Finding them empty, it asks for the new code and moves
    // everything.
    const QString table = std::exchange(call.p1, {}), from = std::exchange(call.p2, {}).trimmed(),
                  to = std::exchange(call.p3, {}).trimmed();
    // The exchange runs only after a successful move. An empty old or new value falls back on the
    // codes that moveInSteps left in the named values.
    if (moveInSteps(call, {.changesForms = true}))
        CodeExchange(table, from.isEmpty() ? call.value(oldCode) : from, to.isEmpty() ? call.value(newCode) : to);
}

void moveItem(BrowserCall& call) {
    if (call.list.currentCode().isEmpty() || !mayChange(call, Right::Edit) || call.hasOldRow()) return;
    // The table is Material whatever the list shows; only the kind is taken from the list.
    const CodedTable items("Material", call.list.table.kind());
    const CodeMove move{items, call.list.currentCode(), askNewCode(items, call.list.currentCode())};
    // The code was typed just now, so passing true brings the merge question and the test of the
    // parents.
    if (!move.to.isEmpty() && checkAndMove(call, move, true))
        ShowInfoBox(Phrase{u"انتقال کد به کد انجام گردید", u"Code-to-code transfer done", u"تم نقل الرمز"});
}

constexpr auto parameters = "further code columns of Documents, or table.column; their name columns; filter and mark";

}  // namespace

extern const Commands codeMoveCommands = {
    {"MoveCode", BrowserAndPicker, parameters, "Asks for a new code; the code, its children and their bookings take it",
     with(moveAccount, {})},
    {"MoveOnlyCode", In::Browser, parameters,
     "Adds the new codes beside the old ones; the bookings of the filter follow", with(moveAccount, {.copies = true})},
    {"CodeExchange", BrowserAndPicker, "table of definitions; [old value]; [new value]",
     "Asks for a new code; the code, its children, their bookings and the table of definitions take it",
     moveAndExchange},
    {"MoveCodeKala", BrowserAndPicker, "", "Asks for a new code; the item, its children and their invoice rows take it",
     moveItem},
};
