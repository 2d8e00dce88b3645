// Puts the starter's forms into one package, for installations whose catalog an older program made. The shared scripts
// go along that such a catalog may lack.
#include "admin/definitions/Package.h"
#include "catalog/DmLocal.h"
#include "session/Markers.h"

#include <QCoreApplication>
#include <QTemporaryDir>

#include <cstdio>

int main(int argc, char** argv) {
    const QCoreApplication application(argc, argv);
    if (argc != 3) return std::fputs("packforms DATA FILE\n", stderr), 2;
    const QTemporaryDir work;
    setDataRoot(work.path());  // without the settings of this user, every installation can open the package
    const QString catalogFile = QStringLiteral("/VOK_data.mdf");  // others may be copying it
    QFile::copy(QFile::decodeName(argv[1]) + catalogFile, work.path() + catalogFile);
    try {
        sqlserver::Server server(work.path());
        TDmLocal catalog(server);
        installDmLocal(&catalog);
        exportPackage(QFile::decodeName(argv[2]),
                      TZyQuery(&catalog.connection()).ExecSQL("Select Name From Objects Order By ObjectID", "Name"),
                      SharedScripts::WhereMissing);
    } catch (const std::exception& error) {
        return std::fprintf(stderr, "%s\n", error.what()), 1;
    }
}
