#include "posting/StatementMirror.h"

#include "posting/PostingOptions.h"
#include "session/Session.h"

#include <QStringList>

#include <utility>

namespace {

struct Mirror {
    std::function<void(const QString&)> send;
    QStringList waiting;
    int openBatches = 0;
};

Mirror& mirror() {
    static Mirror instance;
    return instance;
}

}  // namespace

void installStatementMirror(std::function<void(const QString&)> send) {
    mirror().send = std::move(send);
}

void mirrorStatement(const std::function<QString()>& statement) {
    if (!mirror().send || !isOn(PostingOption::CopyStatements)) return;
    const QString text = session().WebServiceCompanyCode + statement();
    if (mirror().openBatches > 0)
        mirror().waiting << text;
    else
        mirror().send(text);
}

MirrorBatch::MirrorBatch() {
    ++mirror().openBatches;
}

MirrorBatch::~MirrorBatch() {
    if (--mirror().openBatches == 0) mirror().waiting.clear();
}

void MirrorBatch::send() {
    if (mirror().openBatches > 1) return;
    for (const QString& text : std::exchange(mirror().waiting, {})) mirror().send(text);
}
