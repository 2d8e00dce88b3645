#include "posting/StatementMirror.h"

#include "posting/PostingOptions.h"
#include "session/Services.h"
#include "session/Session.h"

#include <QStringList>

#include <utility>

namespace {

struct Mirror {
    QStringList waiting;
    int openBatches = 0;
};

Mirror& mirror() {
    static Mirror instance;
    return instance;
}

}  // namespace

void mirrorStatement(const std::function<QString()>& statement) {
    if (!isOn(PostingOption::CopyStatements)) return;
    const QString text = session().WebServiceCompanyCode + statement();
    if (mirror().openBatches > 0)
        mirror().waiting << text;
    else
        services().sendToMirror(text);
}

MirrorBatch::MirrorBatch() {
    ++mirror().openBatches;
}

MirrorBatch::~MirrorBatch() {
    if (--mirror().openBatches == 0) mirror().waiting.clear();
}

void MirrorBatch::send() {
    if (mirror().openBatches > 1) return;
    for (const QString& text : std::exchange(mirror().waiting, {})) services().sendToMirror(text);
}
