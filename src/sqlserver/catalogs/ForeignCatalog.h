// A catalog from outside, such as the books in a backup, may be a file that somebody prepared: SQLite obeys whatever
// triggers, views, checks, defaults and indexes it brings, also those that it neither lists nor drops. So such a file
// is never opened as a catalog, but written anew.
#pragma once

#include <QStringList>

namespace sqlserver {

// Makes `file` with the tables, keys, plain defaults, indexes, rows and counters of `foreign`, all by this server's own
// statements. Views come along if their text is one CREATE VIEW. Of triggers and procedures only the texts do: whoever
// wants a trigger to run must create it. Large indexes are copied as they are, which is quick and may hide rows; in the
// tables of `compared` they are made of the rows, and texts are texts. Throws Error, also for a damaged file.
void writeAnew(const QString& foreign, const QString& file, const QStringList& compared);

}  // namespace sqlserver
