#include "Office.h"

#include "session/SettingsFile.h"
#include "sqlserver/catalogs/CatalogCopy.h"

#include <QRandomGenerator>

#include <cstdio>

namespace {

using sqlserver::identifier;
using sqlserver::unicodeLiteral;

QString newPassword() {
    static constexpr QStringView letters = u"abcdefghijkmnpqrstuvwxyzABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    QString password = QStringLiteral("a1-");  // of three kinds, as the server's rules want it
    while (password.size() < 24) password += letters[QRandomGenerator::system()->bounded(int(letters.size()))];
    return password;
}

// Temporary tables take the server's collation, so the databases take it too.
void checkCollation(sqlserver::Connection& master) {
    const QString collation =
        master.select(QStringLiteral("SELECT CAST(SERVERPROPERTY('Collation') AS nvarchar(128))")).text(0, 0);
    if (collation.contains(QLatin1String("_CS")) || collation.contains(QLatin1String("_BIN")))
        throw std::runtime_error("This server tells A from a (" + collation.toStdString() +
                                 "). The program needs one that doesn't.");
    if (!collation.startsWith(QLatin1String("Persian")))
        std::fprintf(stderr, "The server sorts by %s, so some Persian letters will stand in another order.\n",
                     qUtf8Printable(collation));
}

// It owns these databases, and new fiscal years need the right to make more.
void makeStationLogin(sqlserver::Connection& master, const QStringList& databases, const QString& name,
                      const QString& password) {
    const QString known = QStringLiteral("SELECT name FROM sys.server_principals WHERE name = ") + unicodeLiteral(name);
    const bool exists = master.select(known).rowCount() > 0;
    master.run((exists ? QStringLiteral("ALTER LOGIN %1 WITH PASSWORD = %2")
                       : QStringLiteral("CREATE LOGIN %1 WITH PASSWORD = %2"))
                   .arg(identifier(name), unicodeLiteral(password)));
    master.run(QStringLiteral("EXEC master.dbo.sp_addsrvrolemember %1, %2")
                   .arg(unicodeLiteral(name), unicodeLiteral(u"dbcreator")));
    for (const QString& database : databases)
        master.run(
            QStringLiteral("ALTER AUTHORIZATION ON DATABASE::%1 TO %2").arg(identifier(database), identifier(name)));
}

}  // namespace

QString fillServer(sqlserver::Server& books, const sqlserver::NetworkAddress& address, const QString& stationPassword) {
    sqlserver::Server target(address);
    const auto master = target.connect();
    checkCollation(*master);
    QStringList names = books.catalogs();
    names.removeAll(QStringLiteral("master"));
    sqlserver::copyCatalogs(books, names, target);

    const QString login = setting(Setting::FixedLoginName),
                  password = stationPassword.isEmpty() ? newPassword() : stationPassword;
    makeStationLogin(*master, names, login, password);
    return QStringLiteral("[server]\nfixedLogin=%1\nfixedPassword=%2\n%3")
        .arg(login, password,
             address.encrypted ? QStringLiteral("certificate=%1\n").arg(address.certificate)
                               : QStringLiteral("encrypted=no\n"));
}
