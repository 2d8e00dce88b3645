// Switches that installations set by the mere presence of a file ("C:\Local.ini"). Code asks for the marker; where the
// file lies here is decided in one place: drives and the program's folder are folders below the data folder, looked up
// without regard to letter case.
#pragma once

#include <QString>
#include <QStringList>

enum class Marker {
    // server and connections
    MsdeServer,
    FixedLogin,
    LocalServer,
    ServerInstance,
    NetworkClient,
    NetworkServer,
    BackupServer,
    ClientLibrary,
    Sql2008,
    SecondPassword,
    DatabasesAttached,
    MissingDatabases,
    WebService,
    // start, language, menus, layout
    LanguageChosen,
    FirstLanguageCaptions,
    NoKeyboardSwitch,
    GregorianDates,
    UserLayouts,
    KeepColumnWidths,
    EmptyDateShown,
    OpenDatabaseNote,
    NoCallerId,
    NoDailyForms,
    DailyFormsDay,
    SearchHistory,
    ActionLog,
    DesignChecks,
    MaintenanceOff,
    MaintenanceOffDrive,
    // documents, stock, posting
    NoStockLookups,
    NoLastPrice,
    GroupsAsGoods,
    NoVoucherWarning,
    NoVerification,
    NoHistoryCopy,
    VoucherChoice,
    PriceCover,
    RenumberRange,
    ListFindPanel,
    FilterDates,
    // backup, exports, messages
    BackupFolder,
    AutomaticBackup,
    LastBackup,
    CompanyTemplate,
    LastTableMove,
    CommonMessage,
    PhoneList,
    CallLog,
    CallerToAdd,
    LabelFont
};

bool isSet(Marker marker);
void setMarker(Marker marker, const QString& content = {});
void clearMarker(Marker marker);
QStringList markerLines(Marker marker);  // empty without the file
QString markerPath(Marker marker);

// "C:\Bin\a.bmp", "z:\x", "CashFiles\y" (relative to the program's folder) to a path of ours: the file found without
// regard to case, or the path where it would be made. The result always lies below the data folder.
QString mappedPath(const QString& storedPath);

void setDataRoot(const QString& folder);  // holds databases, settings and the drives
QString dataRoot();
QString programFilesRoot();  // what "the folder of the executable" means to stored paths
