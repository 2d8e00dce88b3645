// Who may work here: finds the user behind a name and password, and makes him the current user. Names are stored
// scrambled, passwords as hashes; nothing deciphered is ever written.
#pragma once

#include <QString>

#include <optional>

std::optional<int> findUser(const QString& name, const QString& password, bool supervisorOnly = false);
std::optional<int> findUser(const QString& name);  // for starts that a setting names the user of

bool logIn(int userId);     // loads the user's values into the session and marks him as logged on; false: no such user
void logOff();              // takes the mark back
void markLoggedOn();        // again, when the user goes on in another company
bool anyUserHasPassword();  // false on a new installation
