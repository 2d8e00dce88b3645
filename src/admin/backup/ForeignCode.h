// A backup is a database, and may hold triggers and procedures that somebody put there: a trigger runs by itself, with
// all that the program may do.
#pragma once

#include <QString>

// On the unpacked copy, before anything reads it beside the books: what the program knows gets the program's text, own
// views stay. With `asks`, own triggers and procedures stay if the user agrees after he saw them, and so do settings
// that run a program, name the folder of attachments or switch rights off; else they go.
void renewCode(const QString& copy, bool asks);
