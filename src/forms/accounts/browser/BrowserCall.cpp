#include "forms/accounts/browser/BrowserCall.h"

#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/Definition.h"
#include "catalog/DmLocal.h"
#include "catalog/Options.h"
#include "forms/accounts/codes/BalanceColumns.h"
#include "session/Services.h"

void BrowserCall::listAgain(const QString& parent) const {
    const QString text = view.searchText();
    if (text.trimmed().isEmpty()) return list.repeat(parent);
    if (!list.searchLine(text)) return openLevel(parent);
    showBalanceSides(grid());
}

bool BrowserCall::hasOldRow() const {
    const QString code = list.currentCode(), before = cell(list.table.nameField()),
                  name = list.table.stored().nameOf(code);
    if (before.isEmpty() || name.isEmpty() || before == name) return false;
    listAgain(list.currentParent());
    if (list.goTo(code) && cell(list.table.nameField()) == before)
        return false;  // this form shows other names than the table stores
    ShowInfoBox(phrases::isAnothers.text().arg(code, name));
    return true;
}

// A cashier adds customers from his documents, and who buys adds suppliers. Banks, staff, costs and groups are added,
// edited and deleted by those who may do it in the list of accounts itself.
bool mayChangeHere(const CodeList& list, const BrowserState& state, bool TUserAccess::* right) {
    const auto accounts = definition(QStringLiteral("SubjectView1"));
    const CodedTable& table = list.table;
    if (!table.is(u"Subject") || !accounts || DmLocal().GetUserAccess(accounts->ObjectId).*right) return true;
    const QString customers = table.parentOf(optionText(u"CashCustomer")), parent = list.currentParent();
    const auto holdsRow = [&](const QString& group) {
        return !isTopCode(group) && table.levelOf(group) >= table.levelOf(customers) && parent.startsWith(group);
    };
    return (!isTopCode(customers) && parent.startsWith(customers)) ||
           std::ranges::any_of(state.documentsGroups, holdsRow);
}
