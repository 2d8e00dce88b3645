// Creating, editing and deleting codes. Beside the user's rights on the definition, each row says what his profile may
// do with it and below it. The list of goods with their stock tests the same rights and changes nothing.
#include "actions/engines/codes/CodeChanges.h"
#include "actions/engines/codes/CodeWrites.h"
#include "actions/engines/codes/FirstChild.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/BulkWrite.h"
#include "catalog/ItemBarcodes.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "forms/accounts/browser/BrowserCall.h"
#include "forms/accounts/editor/CodeForm.h"
#include "forms/accounts/editor/EditRequest.h"
#include "forms/accounts/editor/OldCodes.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

// Creates, edits and deletes codes, and stops at the first right that is lacking. The tests go
// from the outside inwards: the user's right on the definition, then what is allowed in the group
// on show, then the rights on the parent and on the code itself. Creating and editing go through
// CodeEditor, which opens its form again until the write succeeds or the user gives up; deleting
// looks for uses both before and after its question. What was created or deleted is left in the
// call's state. The rules that only test rights end before anything is written.
constexpr Phrase mayNotAdd{u"کاربر محترم، شما مجاز به ایجاد کد جدید نمی باشید",
                           u"Dear User, You are not allowed to create new code", u"غير مسموح لك بإنشاء رمز جديد"},
    mayNotAddHere{
        u"در این گروه فقط کسی حساب می‌سازد که در «حساب‌ها» اجازه افزودن دارد",
        u"Only those who may add in \"Accounts\" add one to this group",
        u"لا يضيف إلى هذه المجموعة إلا من يسمح له بالإضافة في «الحسابات»"},
    mayNotChangeHere{
        u"کدهای این گروه را فقط کسی تغییر می‌دهد که در «حساب‌ها» اجازه آن را دارد",
        u"Only those who may do it in \"Accounts\" change codes of this group",
        u"لا يغير رموز هذه المجموعة إلا من يسمح له بذلك في «الحسابات»"},
    mayNotEdit{u"کاربر محترم، شما مجاز به اصلاح کد نمی باشید", u"Dear User, You are not allowed to edit code",
               u"غير مسموح لك بتعديل الرمز"},
    mayNotDelete{u"کاربر محترم، شما مجاز به حذف کد نمی باشید", u"Dear User, You are not allowed to Delete code",
                 u"غير مسموح لك بحذف الرمز"},
    isProtected{u"کاربر محترم: کد مورد  نظر را نمی تواانید حذف نمائید.",
                u"Dear User, You cannot delete the desired code.", u"لا يمكنك حذف هذا الرمز."},
    hasChildren{u"به علت وجود زیر حساب امکان حذف کد نمی باشد", u"Cannot Delete code because there is a sub-account",
                u"لا يمكن حذف الرمز لوجود حسابات فرعية"},
    deleteQuestion{u"آیا مایل به حذف کد %1 [%2] می باشیید", u"Would you like to delete code %1 [%2] ?",
                   u"هل تريد حذف الرمز %1 [%2]؟"},
    inUse{u"به دلیل وجود عملکرد امکان حذف کد %1 [%2] نمی باشد",
          u"Cannot Delete Code %1 [%2] Because of Operation Existence", u"لا يمكن حذف الرمز %1 [%2] لوجود حركات"},
    isNamed{
        u"امکان حذف کد %1 نمی باشد: تنظیمات، کاربر، بانک یا فرمی از آن استفاده می‌کند",
        u"Cannot delete code %1: the settings, a user, a bank or a form use it",
        u"لا يمكن حذف الرمز %1: تستخدمه الإعدادات أو مستخدم أو بنك أو نموذج"},
    takenMeanwhile{u" کد وارد  شده تکراری می باشد, آماده سازی کد  جدید ... ",
                   u"The entered code is duplicated, preparing new code ...", u"الرمز مكرر، يتم تجهيز رمز جديد ..."},
    badCode{u"کد فقط رقم یا حرف لاتین می‌پذیرد و نباید صفر باشد",
            u"A code takes digits and Latin letters only, and must not be zero",
            u"يقبل الرمز الأرقام والحروف اللاتينية فقط، ولا يكون صفرا"},
    noGroupHere{
        u"در این سطح گروه ساخته نمی‌شود. گروه جدید را در سطح بالاتر بسازید (Ctrl+Up)",
        u"There can be no group at this level. Go up first (Ctrl+Up)",
        u"لا يمكن إنشاء مجموعة في هذا المستوى. اصعد أولا (Ctrl+Up)"},
    openGroup{u"نخست گروه آن را با Enter باز کنید، و آنجا Ins بزنید: %1",
              u"Open its group first with Enter, and press Ins there: %1",
              u"افتح مجموعته أولا بـEnter، واضغط Ins هناك: %1"},
    withoutGroup{u"«%1» بدون گروه اضافه شد.", u"%1 was added without a group.", u"أضيف «%1» بلا مجموعة."},
    lastCode{u"آخرین کد: %1", u"Last Code: %1", u"آخر رمز: %1"},
    isGroup{u"قادر به ویرایش ورودی که دارای زیرمجموعه می باشد نیستید",
            u"A group of accounts can't take a telephone number", u"لا يضاف رقم هاتف إلى رمز له حسابات فرعية"};

// The result is the test itself, so calls can be chained with &&: after a refusal the later tests
// don't run, and the user sees one box instead of several.
bool allowed(bool may, const Phrase& otherwise) {
    if (!may) ShowInfoBox(otherwise);
    return may;
}

// The first page of accounts is full from the start: whoever looks for the payee of a payment and adds him there learns
// where people and expenses belong.
QString noFreeCode(const CodedTable& table, const QString& parent) {
    const QString full = messageText(messages::noFreeCode);
    // The hint about groups is only for the top level of Subject. Elsewhere, or when none of the
    // three groups has a name in this table, the plain message remains.
    if (!isTopCode(parent) || !table.is(u"Subject")) return full;
    QStringList groups;
    for (const QString code : {"103", "301", "8"})
        if (const QString name = table.nameOf(code); !name.isEmpty())
            groups << QStringLiteral("%1 (%2)").arg(name, code);
    return groups.isEmpty() ? full : full + u'\n' + openGroup.text().arg(groups.join(QStringLiteral(", ")));
}

// The top has no row that could hold rights, so it counts as allowing everything.
bool parentAllows(const CodedTable& table, const QString& parent, CodeRight right) {
    return isTopCode(parent) || table.allows(parent, right);
}

void tell(const QStringList& notes) {
    for (const QString& note : notes) ShowInfoBox(note);
}

// Below the banks' parent the cheque accounts follow, whatever the definition names.
BankAccounts bankAccounts(const CodedTable& table, const QString& parent, const QString& named) {
    const BankAccounts usual = BankAccounts::named(QStringLiteral("BanksKol,AsnadD,AsnadP"));
    // For Subject, a parent below the top that the usual options serve takes precedence over the
    // accounts named in the parameters. In the other cases the named ones hold.
    return table.is(u"Subject") && usual.serves(parent) && !isTopCode(parent) ? usual : BankAccounts::named(named);
}

struct EditRule {
    bool alsoInPhoneBook = false;
    bool onlyTestsRights = false;
};

// Serves one create or one edit. Parent, level, request and table are settled when it is built, so
// they stay the same through every reopening of the form, whatever the list shows meanwhile.
class CodeEditor {
public:
    // The level is that of the new code, one below its parent. A table named in the parameters
    // takes the place of the list's stored table.
    CodeEditor(const BrowserCall& call, const EditRule& rule)
        : m_call(call),
          m_rule(rule),
          m_parent(call.list.currentParent()),
          m_level(call.list.table.levelOf(m_parent) + 1),
          m_request(call.p1, call.p2, call.p3, m_level),
          m_table(m_request.table.isEmpty() ? call.list.table.stored()
                                            : CodedTable(m_request.table, call.form.DataType)) {}

    void create() {
        // With relation "10" below the top, the Add right is read from code 10 instead of the
        // parent. Whether the parent may get children is still tested on the real parent below.
        const QString ruling = m_request.relation == u"10" && !isTopCode(m_parent) ? m_request.relation : m_parent;
        if (!allowed(parentAllows(m_table, ruling, CodeRight::Add), mayNotAdd) || m_rule.onlyTestsRights) return;
        // A group needs a further level beneath it. With levelCount 3 a group at level 1 passes,
        // since 2 is below 3, and one at level 2 is refused.
        if (m_request.makesGroup && m_level + 1 >= m_table.levelCount()) return ShowInfoBox(noGroupHere);
        if (!mayGetChildren(m_table, m_parent)) return;
        // The form is made once, outside the loop, so that what was typed outlives a failed
        // attempt.
        CodeForm form(m_table, fieldChoice());
        while (!createFrom(form)) continue;
    }

    void edit() {
        const QString code = m_call.list.currentCode();
        if (code.isEmpty()) return;
        // Both rows have to agree: a parent that forbids editing also closes the codes below it.
        const bool may = parentAllows(m_table, m_parent, CodeRight::Edit) && m_table.allows(code, CodeRight::Edit);
        if (!allowed(may, mayNotEdit) || m_rule.onlyTestsRights) return;
        CodeForm form(m_table, fieldChoice());
        form.load(code);
        // Read before the change, so that the notes afterwards come only when the barcode is a
        // different one.
        const QString barcode = barcodeOf(code);
        // Empty means that nothing has been written yet. A failed write leaves it empty and the
        // form is asked again; a list without notes counts as success and ends the loop.
        std::optional<QStringList> notes;
        while (!notes) {
            if (!form.ask(heading(), FmEditMode)) return;
            notes = written([&] { return changeCode(changeOf(code, form)); });
        }
        // The list is refreshed before the notes, so the changed row is on show behind the boxes.
        showAgain(code);
        tell(*notes + notesOnNewBarcode(code, barcode));
    }

private:
    // Nothing when it failed, on a full disk for one: then the user knows why, and the window opens again with all that
    // was typed.
    template <typename Write>
    static auto written(const Write& write) -> std::optional<decltype(write())> {
        // Only exceptions derived from std::exception are turned into a message; others pass
        // through to the caller.
        try {
            return write();
        } catch (const std::exception& error) {
            ShowInfoBox(reasonOf(error));
            return {};
        }
    }

    // False: the code is taken, by somebody else perhaps since the window opened, or it can't be written. The window
    // opens again with all that was typed.
    bool createFrom(CodeForm& form) {
        const QString code = askNewCode(form);
        // An empty code means that the user cancelled or no code is free. True ends the loop in
        // create without writing.
        if (code.isEmpty()) return true;
        CodeChange change = changeOf(code, form);
        // Relation is added to the record only when the state asks for it and the grid has such a
        // column. It has to be there before createCode gets the change.
        if (m_call.state.FlagRelation && m_call.grid().LocateField(u"Relation"))
            put(change.record, "Relation", "1", ftBoolean);
        // The result is an optional inside an optional. An empty outer one means that the write
        // failed, an empty inner one that the code is taken, and the notes come only after
        // success.
        const auto answer = written([&] { return createCode(change); });
        // The assignment yields true, so this sets m_keepsCode and returns false in one go.
        // Nothing was wrong with the code itself, so the next round keeps it.
        if (!answer) return !(m_keepsCode = true);
        const std::optional<QStringList>& notes = *answer;
        if (!notes) {
            // On a network somebody else may have taken the code while the form was open, so the
            // message announces a new one. Otherwise it only says that the code exists. In both
            // cases m_keepsCode stays false and the next round proposes a free code.
            const bool isOffice = optionText(u"SoftwareKind").toLower() == u"network";
            ShowInfoBox(isOffice ? takenMeanwhile.text() : messageText(messages::codeExists));
            return false;
        }
        // Set only after a successful write, and before tellOfGroup, which reads the new code and
        // name from here.
        m_call.state.MaterialCodeNew = code;
        m_call.state.MaterialNameNew = change.record.ByName(m_table.nameField());
        m_call.state.ParentCodeNew = m_parent;
        showAgain(code);
        tell(*notes + notesOnNewBarcode(code));
        tellOfGroup();
        return true;
    }

    // On the first page of goods, which has the groups.
    bool isItemBesideGroups() const { return m_table.holdsGoods() && isTopCode(m_parent) && !m_request.makesGroup; }

    // Told in passing, and only for the first item there, since other shops have all their goods there. Groups have no
    // unit (M1).
    void tellOfGroup() const {
        if (!isItemBesideGroups()) return;
        // Looks for another row at the top that has a unit. The new item is left out by its code,
        // and groups drop out because their M1 is empty. No result means that this item is the
        // first.
        const QString others =
            sql("Select Top 1 MaterialCode From Material Where ParentCode=%s And MaterialCode<>%s "
                "And IsNull(M1,'')<>''",
                m_parent, m_call.state.MaterialCodeNew);
        if (companyQuery().ExecSQL(others, "MaterialCode").isEmpty())
            ShowAlert(withoutGroup.text().arg(m_call.state.MaterialNameNew));
    }

    // Tables without goods give an empty text, and so notesOnNewBarcode has nothing to tell for
    // them.
    QString barcodeOf(const QString& code) const {
        return m_table.holdsGoods() ? m_table.value(code, QStringLiteral("Mokhafaf1")).trimmed() : QString();
    }
    // For a new code the barcode before is empty, so an item without one brings no notes. An edit
    // passes the earlier barcode, and an unchanged one isn't looked up again.
    QStringList notesOnNewBarcode(const QString& code, const QString& before = {}) const {
        const QString barcode = barcodeOf(code);
        return barcode == before ? QStringList() : notesOnSharedBarcodes({barcode});
    }

    // A group named in the parameters decides on the fields; without one the parent does.
    FieldChoice fieldChoice() const {
        return {m_call.form.BaseTable.trimmed(), m_request.group.isEmpty() ? m_parent : m_request.group,
                m_request.fields, m_level, m_request.longCodes};
    }

    // Empty parts are removed before joining, so no stray slash is left: "New", "Banks" and a last
    // code give "New / Banks / Last Code: 105", and the first alone gives "New".
    QString heading(const QString& last = {}) const {
        QStringList parts{m_request.heading, m_table.nameOf(m_parent),
                          last.isEmpty() ? last : lastCode.text().arg(last)};
        parts.removeAll(QString());
        return parts.join(u" / ");
    }

    // After a malformed code the window opens again with the next free one and all that was typed.
    QString askNewCode(CodeForm& form) {
        for (;;) {
            const bool isLong = m_request.longCodes;
            // Worked out anew in each round, so codes added by others since the last attempt are
            // taken into account. A long code comes without a last one, and then the heading
            // doesn't name any.
            const CodeProposal next =
                isLong ? CodeProposal{m_table.nextLongCode(m_parent), {}} : m_table.nextChild(m_parent, m_level);
            // The two ways signal a full range differently: a long code has outgrown 10
            // characters, while an ordinary one comes back empty.
            if (isLong ? next.piece.size() > 10 : next.piece.isEmpty())
                return ShowInfoBox(noFreeCode(m_table, m_parent)), QString();
            // Reading the flag also clears it, so a typed code is kept for one round only. A
            // malformed one is replaced by the proposal in the round after it.
            if (!std::exchange(m_keepsCode, false)) form.propose(next.piece);
            const bool saysLast = !next.afterLast.isEmpty() && !isItemBesideGroups();  // there it is a group's
            // afterLast is one past the last code, so 106 is shown as 105.
            const QString last = saysLast ? QString::number(next.afterLast.toLongLong() - 1) : QString();
            if (!form.ask(heading(last), FmNewMode)) return {};
            // The form holds only the code's own piece: below parent 103 the piece 05 gives 10305.
            // Long codes and those at the top are typed whole.
            const QString code = isLong || isTopCode(m_parent) ? form.piece() : m_parent + form.piece();
            // Only the typed piece is tested, as the parent's part is already a code of the table.
            if (isWellFormedCode(form.piece())) return code;
            ShowInfoBox(badCode);
        }
    }

    // Collects what both createCode and changeCode need, so a new setting of the editor has to be
    // added here to reach either of them.
    CodeChange changeOf(const QString& code, const CodeForm& form) const {
        // With RelationBnk on, an empty BankAccounts goes along, whatever the parameters or the
        // parent say.
        const bool keepsBanks = !optionIs(u"RelationBnk", u"on");
        return {.table = m_table,
                .code = code,
                .parent = m_parent,
                .level = m_level,
                .record = form.record(),
                .bank = keepsBanks ? bankAccounts(m_table, m_parent, m_request.relation) : BankAccounts(),
                .longCodes = m_request.longCodes,
                .buildsFullName = m_request.buildsFullName,
                .alsoInPhoneBook = m_rule.alsoInPhoneBook};
    }

    // The cursor ends on the code, also when the search that was on show doesn't find it.
    void showAgain(const QString& code) const {
        CodeList& list = m_call.list;
        m_call.listAgain(m_parent);
        // Opening the level is the second resort, because it gives up the search on show. The code
        // is looked for once more in the fresh list.
        if (!list.goTo(code)) m_call.openLevel(m_parent), list.goTo(code);
        m_call.view.focusRows();
    }

    // Members are initialised in the order declared here, and each builds on earlier ones: the
    // level on the parent, the request on the level, the table on the request. Changing the order
    // would read members that aren't set yet.
    const BrowserCall& m_call;
    // Held by reference like the call, so both have to outlive the editor. The handlers build it
    // as a temporary inside one statement, which keeps this true.
    const EditRule& m_rule;
    const QString m_parent;
    const int m_level;
    const EditRequest m_request;
    const CodedTable m_table;
    bool m_keepsCode = false;  // the typed code was accepted, and stays in the form
};

// The member pointer chooses which right the group test looks at. Adding a caller's number passes
// through here as well, since it changes an account.
bool mayEdit(const BrowserCall& call) {
    return mayChange(call, Right::Edit) &&
           allowed(mayChangeHere(call.list, call.state, &TUserAccess::CanEdit), mayNotChangeHere);
}

void insertCode(BrowserCall& call, const EditRule& rule) {
    // Runs before the rights are tested, and so also for an insert that is refused.
    call.state.forgetChange();
    if (mayChange(call, Right::Insert) && allowed(mayChangeHere(call.list, call.state), mayNotAddHere))
        CodeEditor(call, rule).create();
}

void editCode(BrowserCall& call, const EditRule& rule) {
    call.state.forgetChange();
    if (mayEdit(call)) CodeEditor(call, rule).edit();
}

// Deleting needs the Edit right on the definition as well as the Delete right. Both the single
// deletion and those of many rows pass through here.
bool mayDelete(const BrowserCall& call) {
    return mayChange(call, Right::Edit) && mayChange(call, Right::Delete) &&
           allowed(mayChangeHere(call.list, call.state, &TUserAccess::CanDelete), mayNotChangeHere);
}

struct DeleteRule {
    bool fromAccounts = false;  // an account goes, whatever table the window shows
    bool asksProfile = true;    // false: only the parents of banks and cheques are safe
    bool onlyTestsRights = false;
};

// Each option holds one code, and any match protects it. The caller has already turned away an
// empty code, so an option that is empty can't match.
bool isParentOfCheques(const CodedTable& table, const QString& code) {
    return table.is(u"Subject") &&
           std::ranges::any_of(std::array{u"BanksKol", u"AsnadD", u"AsnadDNS", u"AsnadP"},
                               [&](const char16_t* option) { return optionText(option) == code; });
}

void deleteCurrent(BrowserCall& call, const DeleteRule& rule) {
    call.state.forgetChange();
    if (!mayDelete(call)) return;
    // DeleteOwnSubject works on the accounts even when the window shows another table; all later
    // tests then use that table, too.
    const CodedTable table = rule.fromAccounts ? CodedTable("Subject", "Subject") : call.list.table.stored();
    const Items fields = itemsOf(call.p1, u",");
    // With p1 "SubjectCode,SubjectName" the code comes from the first column, if the grid has it,
    // and the name from the second. Without that column the list's current code is taken.
    const QString code = call.grid().LocateField(fields[0]) ? call.cell(fields[0]) : call.list.currentCode();
    // A row may show a code that the chosen table doesn't have, above all when accounts are
    // deleted from another window. Nothing happens then, and no box is shown.
    if (code.isEmpty() || !table.contains(code) || call.hasOldRow()) return;
    const QString parent = table.parentOf(code), name = fields.size() > 1 ? call.cell(fields[1]) : QString();
    // Either the profile has to allow it on both the parent and the code, or, where the profile
    // isn't asked, the code mustn't be one of the parents that the options name.
    const bool may = rule.asksProfile ? allowed(parentAllows(table, parent, CodeRight::Delete) &&
                                                    table.allows(code, CodeRight::Delete),
                                                mayNotDelete)
                                      : allowed(!isParentOfCheques(table, code), isProtected);
    // The variant for pickers ends here, so it tests neither children nor operations and asks no
    // question.
    if (!may || rule.onlyTestsRights) return;
    if (table.hasChildren(code))
        return void(ShowDialogBox(messageText(messages::attention), hasChildren, BoxIcon::Warning, BoxButtons::One));

    const CodePlaces places(table.name());
    const CodeDeletion deletion{table,
                                places,
                                code,
                                parent,
                                call.p2.trimmed(),
                                call.form.SourceType,
                                bankAccounts(table, parent, call.p3),
                                !rule.fromAccounts};
    // Says why the code has to stay and returns true when it is in use. Without a table of
    // operations in p2 the use isn't looked up and the code counts as free.
    const auto isKept = [&] {
        const CodeUse use = deletion.operations.isEmpty() ? CodeUse::None : deletion.useOf(code);
        if (use == CodeUse::Program)
            ShowInfoBox(isNamed.text().arg(code));
        else if (use == CodeUse::Entries)
            ShowInfoBox(name.isEmpty() ? messageText(messages::inUse) : inUse.text().arg(code, name));
        return use != CodeUse::None;
    };
    // The question names the code and its name only when p1 gave a name column; otherwise the
    // general text is used.
    const QString question =
        name.isEmpty() ? messageText(messages::deleteQuestion) : deleteQuestion.text().arg(code, name);
    if (isKept() || !confirm(question, messageText(messages::attention)) || isKept())
        return;  // asked again behind the question, since others go on booking meanwhile
    // Remembered before the deletion, so that the cursor can return to the same place.
    const int row = call.grid().currentRow();
    const QStringList notes = deleteCode(deletion);
    // The state now holds the deleted code in the field that otherwise holds a new one.
    call.state.MaterialCodeNew = code;
    // A bank's cheque accounts were deleted with the bank.
    if (dataRowCount(call.grid()) > 1 && !deletion.bank.serves(parent)) {
        // Other rows remain and only this one has gone, so it is enough to take it out of the list
        // without reading the level again.
        call.list.drop(row);
    } else {
        call.openLevel(parent);
        // The cursor stays on the same row number, or goes to the last row when that is gone: with
        // row 8 and a rowCount of 8 it lands on 7.
        call.grid().placeCursor(1, std::min(row, call.grid().rowCount() - 1));
    }
    tell(notes);
}

void deleteUnusedRows(const BrowserCall& call) {
    const CodedTable table = call.list.table.stored();
    const CodePlaces places(table.name());
    // Read once for all rows; the bookings and the children are asked for each code separately.
    const QSet<QString> used = places.used();
    // Opened before the first deletion and committed after the last, so it spans the whole loop.
    // An exception on the way leaves before the commit.
    CodeWrites writes;
    for (const int row : call.grid().dataRows()) {
        const QString code = call.grid().GetByField(call.p1.trimmed(), row).trimmed();
        const CodeDeletion deletion{table, places, code, table.parentOf(code), call.p2.trimmed(), call.form.SourceType};
        // The order puts the cheap tests first: an empty cell or a code in the set is passed over
        // without asking the database for bookings or children.
        if (!code.isEmpty() && !used.contains(code) && !deletion.isBooked(code) && !table.hasChildren(code))
            deleteCode(deletion);
    }
    writes.commit();
}

void deleteUnused(BrowserCall& call, const DeleteRule& rule) {
    // The question comes first and the rights after it, so the user may agree and still be
    // refused. In a picker the rule stops the deletion even when the rights are there.
    if (confirm(call.p3, messageText(messages::attention)) && mayDelete(call) && !rule.onlyTestsRights)
        deleteUnusedRows(call);
    // Runs in every case, also after a refusal or a "no", and lists the children of the same
    // parent again.
    call.list.ShowChildSubject(call.list.ParentCode);
}

void deleteAll(BrowserCall& call) {
    if (!mayDelete(call)) return;
    // Without a Where this empties the whole table, not just the level on show, and tests neither
    // children nor bookings.
    companyQuery().RunSQL(sql("Delete From %c", call.list.table.stored().name()));
    ShowInfoBox(messageText(messages::deleted));
}

struct CopyRule {
    bool saysWhyNot = true;
};

void copyOldCodes(BrowserCall& call, const CopyRule& rule) {
    // Both rights are needed, since existing rows go and others are added.
    if (!mayChange(call, Right::Edit) || !mayChange(call, Right::Insert)) return;
    // Only the exact spelling "Whole" starts the replacement. Any other value ends in a message,
    // or in silence where the rule says so.
    if (call.p1 != u"Whole") {
        const Phrase notFound{u"کد مورد نظر پیدا نشد", u"The code was not found", u"لم يتم العثور على الرمز"};
        if (rule.saysWhyNot)
            ShowInfoBox(isTopCode(call.cell(u"ParentCode")) ? notFound.text() : messageText(messages::notValid));
        return;
    }
    replaceByOldCodes(call.list.table.stored(), call.p2.trimmed());
    // The parent that was on show may be gone after the replacement, so the list starts again from
    // the top.
    call.openLevel(topCode);
}

// The main window leaves the last caller in a file: "M" for a mobile or "T", then the number.
void addCallersNumber(BrowserCall& call) {
    // Only the first line of the marker is read; without one the text is empty and the prefix test
    // below ends the call.
    const QString code = call.cell(u"SubjectCode"), line = markerLines(Marker::CallerToAdd).value(0).trimmed();
    const CodedTable accounts("Subject", "Subject");
    if (code.isEmpty() || !mayEdit(call) || !allowed(!accounts.hasChildren(code), isGroup)) return;
    if (!line.startsWith(u'M') && !line.startsWith(u'T')) return;
    // The letter chooses the column: "M123" adds 123 to Mobile, "T123" adds it to Tel.
    const QString field = line.startsWith(u'M') ? "Mobile" : "Tel", before = accounts.value(code, field);
    // An existing number is kept and the new one follows it: 55 and "M123" give "55 و 123". A
    // number already there isn't looked for.
    const QString numbers = before.isEmpty() ? line.mid(1) : before + QStringLiteral(" و ") + line.mid(1);
    companyQuery().RunSQL(sql("Update Subject Set %i=%u Where SubjectCode=%s", field, numbers, code));
    // The cell is set by hand, so the new number shows without listing again.
    call.grid().SetByField(field, call.grid().currentRow(), numbers);
}

constexpr const char *
    editParameters =
       "code field[$][-fields]; heading[|English|Arabic][-group of fields[-table]]; bank options, 10[-parent] or group",
   *deleteParameters = "code field[,name field]; table of operations; bank options",
   *onlyTests = "Tests the rights and changes nothing";

}  // namespace

// The same name may stand twice, once for each kind of window. In a browser Insert, Edit and
// Delete do their work; in a picker the same handlers run with onlyTestsRights, and a new picker
// entry needs that flag to change nothing. Edit and EditTel share handler and rule, while
// InsertTel differs from Insert by the telephone book.
extern const Commands codeRecordCommands = {
    {"Insert", In::Browser, editParameters, "Creates a code beside the current one, with the next free number",
     with(insertCode, {})},
    {"InsertTel", In::Browser, editParameters,
     "Creates a code beside the current one, with the next free number; an account also goes into the telephone "
     "book",
     with(insertCode, {.alsoInPhoneBook = true})},
    {"Edit", In::Browser, editParameters, "Edits the current code", with(editCode, {})},
    {"EditTel", In::Browser, editParameters, "Edits the current code", with(editCode, {})},
    {"Delete", In::Browser, deleteParameters,
     "Asks, then deletes the current code unless it has children or operations", with(deleteCurrent, {})},
    {"DeleteOwnSubject", In::Browser, deleteParameters,
     "Asks, then deletes the current code from the accounts, whatever table is on show, unless it has children or "
     "operations",
     with(deleteCurrent, {.fromAccounts = true})},
    {"DeleteKhas", In::Browser, deleteParameters,
     "Asks, then deletes the current code whatever the profile may; one with children or operations stays, and so "
     "do the parents of banks and cheques",
     with(deleteCurrent, {.asksProfile = false})},
    {"DeleteAllCode", In::Browser, "code field; table of operations; question",
     "Asks, then deletes the codes on show that have neither operations nor children", with(deleteUnused, {})},
    {"DeleteAll", BrowserAndPicker, "", "Empties the table, without a question", deleteAll},
    {"Update", In::Browser, "Whole; table of the old catalog",
     "Replaces all rows by the codes of an earlier bookkeeping", with(copyOldCodes, {})},
    {"Update", In::Picker, "Whole; table of the old catalog",
     "Replaces all rows by the codes of an earlier bookkeeping; any other first parameter does nothing",
     with(copyOldCodes, {.saysWhyNot = false})},
    {"AddCallIDTel", In::Browser, "", "Adds the number of the last caller to the current account", addCallersNumber},
    {"Insert", In::Picker, editParameters, onlyTests, with(insertCode, {.onlyTestsRights = true})},
    {"Edit", In::Picker, editParameters, onlyTests, with(editCode, {.onlyTestsRights = true})},
    {"Delete", In::Picker, deleteParameters, onlyTests, with(deleteCurrent, {.onlyTestsRights = true})},
    {"DeleteKhas", In::Picker, deleteParameters, onlyTests,
     with(deleteCurrent, {.asksProfile = false, .onlyTestsRights = true})},
    {"DeleteAllCode", In::Picker, "code field; table of operations; question",
     "Asks, tests the rights and lists the level again", with(deleteUnused, {.onlyTestsRights = true})},
};
