// Program-wide values, one struct a group, read through one accessor each. Everything here lives on the
// user-interface thread. Names are those that definitions, scripts and other folders know.
#pragma once

#include <QString>
#include <QStringList>

#include <array>

// Start-up, server, language, company and user.
struct Session {
    // start-up and language
    QString ExeFolder, SkinFolder, NetworkServerName;
    QString ServerName = QStringLiteral("(local)\\Norel");
    int CurrentLanguageId = 1;  // 1 Persian, 2 English, 3 Arabic, 4 second Persian, 5 further left-to-right
    QString BiDiModeText = QStringLiteral("RightToLeft");
    QString CharsetText;
    QString ProgramFontName = QStringLiteral("Tahoma");
    std::array<QString, 121> MessageTexts;  // text N of the table Translate, from 1
    std::array<QString, 12> MonthNames;
    QString WorkingDate, StartWorkingDate, TodayPersianDate, SelectDate;
    bool GregorianDateMode = false;
    QString CalendarKind;
    int DateCursorState = 1;
    QString MasterDateFrom, MasterDateTo;
    std::array<int, 6> StyleColors{};

    // user
    int CurrentUserId = -1;
    QString CurrentUserFullName, CurrentUserName, CurrentUserPicture, LayoutCacheUserSuffix;
    int CurrentUserGroup = 0, CurrentUserProfile = 1, CurrentUserSupervisor = 0, CurrentUserVoucherLevel = 0;
    int DefaultAccountFlag = 0, FailedLoginCount = 0;
    bool UserControlOff = false;

    // company, period, start menu
    QString ActiveYear, ActiveMonth, ActiveMonthL, ActiveDay, ActiveDorehCode, ActiveMarkaz, ReadingPeriod;
    QString NewYearValue, FirstInvoiceYear, ActiveMenuNum, ActiveAppPath, CurrentDatabaseName, ActiveCompanyTitle;
    QString ProgramName, StartFormName, WebServiceCompanyCode, SellFormMode;
    bool DefaultCompanyFlag = false, CompanyHasAllTables = false, RibbonMenuStyle = false, AddCallIDOn = false;
    std::array<QString, 8> CurrencyNames;
    bool MultiCurrency = false;
    int SelectMenuObjectId = 0;
    QString MenuVoucherFormName, ActiveParentCode, PortraitName, LandscapeName, PictureFolder;
    bool ChkWarningFlag = false, HelpButtonFlag = true;
    QString FFrosh, FKharid, FCD, FCP, FND, FNP, FKala, FHesab;  // definitions behind the hot buttons
};

// What running scripts share.
struct ScriptState {
    bool ScriptContinue = true;
    bool ListActionsEnabled = true;
    bool SetFlagState = false;
    bool EventScriptsEnabled = true;
    QString JumpCellText;
    std::array<QString, 201> ReferenceCache;
    std::array<bool, 201> ReferenceFound{};
    QString LastReferenceName;
    QString FactorFNormalFlag = QStringLiteral("0");
    QString ShowObjectMode, NewSqlText, LoadDataKey, ChartKeyList, PendingOrderBy;
    int LoadDataSwitch = 0;
    bool SubjectSearchActive = false, SearchTextGiven = false;
    QString SearchCondition, PickedCode, LastMaterialCode, CurrentMaterialCode, CurrentSubjectCode, LastEditFieldName;
    int SearchNewCondition = 0, ItemChangedFlag = 0, LastKey = 0;
    bool GoToLastRowOnShow = false, SortReopenFlag = false, PageSettingsSaved = false, NoteAcceptedFlag = false;
    int SavedObjectId = 0;
    QString SavedOptionValue;
    // What an opened window leaves for the script that opened it
    int ListTableEmptyFlag = 0;  // its last load found no record
    QString SelectedCondition;   // of the rows that were ticked in a picker; "NoShow" for none
};

// What scripts and windows leave for the next posting of a script, which alone reads it (posting/ScriptPosting.h), and
// what that leaves for them.
struct PostingState {
    QString PostingDate, PostingYearMode;
    int DocumentDetailSanadNum = 0, MasterSaveSanadNum = 0;
    int LastEditRasidNum = 0;
};

struct PrintState {
    int PrintCounter = 0, ReportRowHeight = 0;
    bool ShowDateOnReports = false;
    QString PrintLineSpacing = QStringLiteral("-1"), PrintHeightObjectId, PrintModeText;
};

Session& session();
ScriptState& scriptState();
PostingState& postingState();
PrintState& printState();
void resetProgramState();  // every group back to its start values: tests begin with it
