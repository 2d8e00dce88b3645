// Protection against foreign code in backups. A database may hold triggers and procedures that somebody has put there,
// and a trigger runs by itself, with all rights of the program.
#pragma once

#include <QString>

// Makes the unpacked copy of a backup safe. The program's own views, triggers and procedures are made anew; other
// triggers and procedures are removed, and so are risky settings. With `asks`, the user sees what would go, and may
// keep it.
void renewCode(const QString& copy, bool asks);
