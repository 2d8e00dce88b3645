// A caller becomes an account below the group of persons, made like any other: with levels, rights and its twin.
#include "actions/engines/codes/CodeChanges.h"
#include "catalog/Definition.h"
#include "catalog/DmLocal.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "shell/phone/Caller.h"
#include "toolkit/table/ZyColumnList.h"
#include "toolkit/values/Texts.h"

#include <array>

namespace {

constexpr Phrase contactTitle{u"افزودن مخاطب", u"New contact", u"إضافة جهة اتصال"},
    failed{u"خطا در افزودن مخاطب!", u"The contact could not be added!", u"خطأ في إضافة جهة الاتصال!"},
    wrongCode{u"کد حساب باید کدی آزاد از %1 رقم یا حرف لاتین باشد که با %2 آغاز شود.",
              u"The code must be a free one of %1 digits or Latin letters that begins with %2.",
              u"يجب أن يكون الرمز غير مستخدم، من %1 أرقام أو حروف لاتينية، ويبدأ بـ %2."},
    description{u"توضيحات (%1)", u"Note (%1)", u"ملاحظات (%1)"};

constexpr std::pair<const char*, Phrase> contactFields[] = {
    {"SubjectCode", {u"کد حساب", u"Account code", u"رمز الحساب"}},
    {"SubjectName", {u"نام شخص", u"Name", u"الاسم"}},
    {"Mokhafaf", {u"کد مخفف", u"Short code", u"رمز مختصر"}},
    {"Tel", {u"تلفن", u"Telephone", u"الهاتف"}},
    {"Fax", {u"فکس", u"Fax", u"الفاكس"}},
    {"Mobile", {u"همراه", u"Mobile", u"الجوال"}},
    {"Address", {u"آدرس", u"Address", u"العنوان"}},
    {"S12", {u"شهرستان", u"City", u"المدينة"}},
};

// The group of customers, by the names that the starter books give it (data/main/7-names.rows). Where a shop has
// renamed the group, it is the walk-in customer's.
QString groupOfPersons(const CodedTable& accounts) {
    // The shortest code comes first, so a group wins over a longer code of the same name.
    const QString named = companyQuery().ExecSQLScaler(
        sql("Select SubjectCode From Subject Where SubjectName In (%u,%u,%u) Order By Len(SubjectCode)", "اشخاص",
            "Customers", "العملاء"),
        "SubjectCode");
    return named.isEmpty() ? accounts.parentOf(optionText(u"CashCustomer")) : named.trimmed();
}

// The members are initialised in the order of their declaration: group is looked up through
// accounts, and level needs both, so they can't change places.
struct Persons {
    CodedTable accounts{"Subject", "Subject"};
    QString group = groupOfPersons(accounts);
    int level = accounts.levelOf(group) + 1;

    QString nextCode() const {  // code behind the last one; a gap is only filled if no code is left behind
        // With a width of 3, an afterLast of "12" gives the group's code and "012". "1000" no
        // longer fits, so piece is taken instead.
        const CodeProposal next = accounts.nextChild(group, level);
        const bool fits = !next.afterLast.isEmpty() && next.afterLast.size() <= accounts.width(level);
        return group + (fits ? next.afterLast.rightJustified(accounts.width(level), u'0') : next.piece);
    }

    // The code comes back from a form in which it may have been changed, so its characters, length
    // and beginning are checked before createCode. With the group "103" and a width of 3, "103012"
    // passes and "10312" doesn't. A refusal by createCode throws the same message.
    void add(const QString& code, const TZyColumnList& fields) const {
        const qsizetype length = group.size() + accounts.width(level);
        const bool isRight = isWellFormedCode(code) && code.size() == length && code.startsWith(group);
        if (!isRight || !createCode({accounts, code, group, level, fields.ToDualList(false)}))
            throw std::runtime_error(wrongCode.text().arg(QString::number(length), group).toStdString());
    }
};

// From the list of accounts, or from his documents.
bool mayAddCustomers() {
    // The right to insert in one of the two windows is enough. A window without a definition
    // counts as allowed.
    return std::ranges::any_of(std::array{"SubjectView1", "subject"}, [](const char* window) {
        const auto accounts = definition(QString(window));
        return !accounts || DmLocal().GetUserAccess(accounts->ObjectId).CanInsert;
    });
}

void fillFields(TZyColumnList& fields, const Caller& caller, const QString& code) {
    for (const auto& [name, caption] : contactFields) {
        TZyColumn& column = fields.AddItem(caption, name, {}, EtText);
        // IsNull is false just for SubjectCode and SubjectName, the two that begin with Subject.
        column.IsNull = !column.FieldName.startsWith(u"Subject");
        column.IsSetFocus = column.FieldName == u"SubjectName";
    }
    // Notes 1 to 8 go to S4 to S11; S12 already holds the city.
    for (int number = 1; number <= 8; ++number)
        fields.AddItem(description.text().arg(number), u'S' + QString::number(number + 3), {}, EtText);
    fields.setItemByField(u"SubjectCode", code);
    fields.setItemByField(caller.isMobile() ? u"Mobile" : u"Tel", caller.number);
}

}  // namespace

// Answers an empty code without a message where the group is a top code or the number was
// withheld, and with a message where the right is missing. Otherwise the form comes back after
// each failure, with the same fields object, until an account is stored or the form is given up.
QString registerContact(const Caller& caller) {
    const Persons persons;
    if (isTopCode(persons.group) || !caller.hasNumber()) return {};
    if (!mayAddCustomers() || !persons.accounts.allows(persons.group, CodeRight::Add)) {
        ShowInfoBox(messageText(messages::noRight));
        return {};
    }
    TZyColumnList fields;
    fillFields(fields, caller, persons.nextCode());
    while (services().editRecord(contactTitle, fields, FmNewMode)) {
        const QString code = fields.ItemByField(u"SubjectCode").trimmed();
        // Asked before add, for an exception can come after the account was stored. A code that
        // was absent before and is there now counts as made by this attempt, and is returned once
        // the reason has been shown.
        const bool existed = persons.accounts.contains(code);
        try {
            persons.add(code, fields);
        } catch (const std::exception& error) {
            const bool stored = !existed && persons.accounts.contains(code);  // only a copy of the books failed
            ShowInfoBox(stored ? reasonOf(error) : failed.text() + u'\n' + reasonOf(error));
            if (!stored) continue;
        }
        return code;
    }
    return {};
}
