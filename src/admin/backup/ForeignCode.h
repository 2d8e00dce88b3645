// Foreign code in a backup: as a database, a backup may hold triggers and procedures that somebody has put there. A
// trigger runs by itself, with all rights of the program.
#pragma once

#include <QString>

// Makes the unpacked copy of a backup safe, before it is read beside the books. Views, triggers and procedures that the
// program knows get the program's text, and a shop's own views stay. A shop's own triggers and procedures are removed,
// and settings that run a program, name the folder of attachments or switch rights off take this computer's values.
// With `asks`, the user sees both and may keep them.
void renewCode(const QString& copy, bool asks);
