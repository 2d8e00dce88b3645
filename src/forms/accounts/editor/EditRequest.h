// The parameters of the commands that create and edit a code, with their marks taken apart.
//
//   first   "Code[-field,field[Option],…[-table]]"; "$" behind Code builds the full name; "^00…^01…" has one such text
//           for each level. A field with an option counts while that says "yes" or "on".
//   second  "heading[-group of fields[-table]]"
//   third   "BanksKol,AsnadD,AsnadP", or "10": the rights are those of the code 10; "-parent" behind it: long codes;
//           "group": there must be room for codes below the new one
#pragma once

#include <QStringList>

struct EditRequest {
    QStringList fields;  // empty: all of the group
    QString heading, group, table, relation;
    bool buildsFullName = false, longCodes = false, makesGroup = false;

    EditRequest(const QString& first, const QString& second, const QString& third, int level);
};
