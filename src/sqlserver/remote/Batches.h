// Makes a text ready for a server in the network, which knows no "go" and would lose the letters of a plain literal.
#pragma once

#include <QList>
#include <QString>

namespace sqlserver {

struct RemoteBatch {
    QString text;          // every text literal as N'…', with Persian Yeh and Kaf; its lines are those of the source
    int start = 0;         // in the source
    bool alone = false;    // defines a view, procedure or trigger: nothing may stand before or behind it
    bool inserts = false;  // may draw an identity
    bool onlyReads = true;
    bool touchesCatalogs = false;
};

QList<RemoteBatch> remoteBatches(const QString& source);

// "[catalog].dbo.[table]" when the batch is one select of the rows of one table, else empty.
QString tableRead(const QString& batch, const QString& catalog);

}  // namespace sqlserver
