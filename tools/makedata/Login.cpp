#include "Login.h"

#include "catalog/users/PasswordHash.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Scrambler.h"

void setFirstLogin(sqlserver::Server& server, const QString& user, const QString& password) {
    const QString name = ScrambleText(user, setting(Setting::CipherKey));
    server.connect(QStringLiteral("VOK"))
        ->run(QStringLiteral("UPDATE Users SET U1 = %1, U2 = %2 WHERE U11 = (SELECT MIN(U11) FROM Users WHERE U15 = 1)")
                  .arg(sqlserver::unicodeLiteral(name), sqlserver::unicodeLiteral(hashPassword(password))));
}
