/*
 * Repeats statements on a remote copy of the books, but not before the books themselves have them.
 * Outside a transaction a statement is sent at once; inside one it waits in a shared list until
 * the outermost MirroredTransaction commits. If that one ends without a commit, the list is
 * dropped.
 */
#include "posting/StatementMirror.h"

#include "posting/BookChanges.h"
#include "posting/PostingOptions.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"

#include <QStringList>

#include <stdexcept>
#include <utility>

namespace {

struct Mirror {
    QStringList waiting;
    int openTransactions = 0;
};

Mirror& mirror() {
    static Mirror instance;
    return instance;
}

constexpr Phrase notCopied{u"این تغییر در دفاتر ذخیره شد، اما به نسخه راه دور نرسید. آن نسخه را دوباره بفرستید.",
                           u"The books have this change, but the remote copy didn't get it. Send that copy again.",
                           u"حُفظ هذا التغيير في الدفاتر لكنه لم يصل إلى النسخة البعيدة. أرسل تلك النسخة مجددا."};

void sendAll(const QStringList& statements) {
    sendCopies(statements, services().sendToMirror);
}

}  // namespace

// The first failure is reported in a message box. Until all statements of a later call get through, further failures
// are only reported in passing, so that work goes on.
void sendCopies(const QStringList& statements, const std::function<void(const QString&)>& send) {
    static bool isKnownAsBroken = false;
    if (statements.isEmpty()) return;
    try {
        // The first statement that throws ends the loop, so the rest of this call isn't sent.
        for (const QString& statement : statements) send(statement);
        isKnownAsBroken = false;
    } catch (const std::runtime_error& error) {
        const QString text = notCopied.text() + u'\n' + QString::fromUtf8(error.what());
        std::exchange(isKnownAsBroken, true) ? ShowAlertErr(text) : ShowInfoBox(text);
    }
}

// `statement` is a function so that its text is built only when copying is switched on.
void mirrorStatement(const std::function<QString()>& statement) {
    if (!isOn(PostingOption::CopyStatements)) return;
    const QString text = session().WebServiceCompanyCode + statement();
    if (mirror().openTransactions > 0)
        mirror().waiting << text;
    else
        sendAll({text});
}

// The counter is raised after the real transaction has begun. If beginning it throws, no
// destructor runs, and the count would otherwise stay too high.
MirroredTransaction::MirroredTransaction(sqlserver::Connection& books) : m_transaction(books) {
    ++mirror().openTransactions;
}

MirroredTransaction::~MirroredTransaction() {
    if (--mirror().openTransactions == 0) mirror().waiting.clear();
}

void MirroredTransaction::commit() {
    // Comes first: if the commit throws, nothing is sent and bookChanges stays as it was.
    m_transaction.commit();
    ++bookChanges;
    // With two nested transactions the inner commit sees 2 and leaves its statements waiting; the
    // outer one sees 1 and sends them all in order.
    if (mirror().openTransactions > 1) return;
    sendAll(std::exchange(mirror().waiting, {}));
}
