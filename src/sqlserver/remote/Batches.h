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

// A transaction that the text begins itself takes the writers' lock too, waiting so long for it.
QList<RemoteBatch> remoteBatches(const QString& source, qint64 lockMilliseconds);

// One writer at a time, in all catalogs: whoever takes "the highest number + 1" in a transaction relies on that.
// The statements leave a number below 0 in the variable when another writer didn't end in time.
QString lockStatements(const QString& variable, qint64 milliseconds);

// "[catalog].dbo.[table]" when the batch is one select of the rows of one table, else empty.
QString tableRead(const QString& batch, const QString& catalog);

}  // namespace sqlserver
