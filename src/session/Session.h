// Program-wide values: one struct for each group, with one accessor. Everything here lives on the
// user-interface thread. Names are those that definitions, scripts and other folders know.
#pragma once

#include <QString>
#include <QStringList>

#include <array>

// Start-up, server, language, company and user.
struct Session {
    // start-up and language
    QString ExeFolder, SkinFolder;                          // the program's, and that of the colour schemes
    QString ServerName = QStringLiteral("(local)\\Norel");  // of the database
    int CurrentLanguageId = 1;  // 1 Persian, 2 English, 3 Arabic, 4 second Persian, 5 further left-to-right
    QString BiDiModeText = QStringLiteral("RightToLeft");  // or "LeftToRight"
    QString CharsetText;                                   // of the language, for rows that are written
    QString ProgramFontName = QStringLiteral("Tahoma");    // where a definition names no font
    std::array<QString, 121> MessageTexts;                 // text N of the table Translate, from 1
    std::array<QString, 12> MonthNames;                    // empty ones are the program's own
    QString WorkingDate, StartWorkingDate;  // the date of new documents, and the one that was chosen at the start
    QString TodayPersianDate;               // today, whatever date the user works on
    QString SelectDate;                     // "[SelectDate]"; empty: WorkingDate
    bool GregorianDateMode = false;         // dates are stored as Gregorian ones
    QString CalendarKind;                   // of the working date's window: 0 solar, 1 Gregorian, 2 lunar
    int DateCursorState = 1;                // typing a date begins in its year (0), month (1) or day (2)
    QString MasterDateFrom, MasterDateTo;   // between which a document's date must lie
    std::array<int, 6> StyleColors{};       // the colour scheme of the option FormStyle

    // user
    int CurrentUserId = -1;
    QString CurrentUserFullName, CurrentUserName, CurrentUserPicture;
    QString LayoutCacheUserSuffix;  // behind the names of stored layouts, where each user has his own
    int CurrentUserGroup = 0;
    int CurrentUserProfile = 1;       // N: which of the columns O1S, O2S … of the codes say what he may see
    int CurrentUserSupervisor = 0;    // 1: he is one
    int CurrentUserVoucherLevel = 0;  // the higher, the fewer vouchers are open to him; see mayChange()
    int DefaultAccountFlag = 0;       // 1: the login of the settings "login/default…", which sees the companies' prices
    int FailedLoginCount = 0;
    bool UserControlOff = false;  // everybody may do everything

    // company, period, start menu
    QString ActiveYear;                    // fiscal year
    QString ActiveMonth, ActiveMonthL;     // month of the payroll; month that a payroll is copied into
    QString ActiveDay, ActiveDorehCode;    // the day that a list has chosen; the production period
    QString ActiveMarkaz;                  // condition for the cost centres that a list has chosen
    QString ReadingPeriod;                 // month of the meter readings
    QString NewYearValue;                  // the year that is being opened, while its opening runs
    QString FirstInvoiceYear;              // the only one whose opening stock counts when goods are costed
    QString ActiveMenuNum, ActiveAppPath;  // the company's row in MenuProgram, and its folder
    QString CurrentDatabaseName, ActiveCompanyTitle;
    QString ProgramName, StartFormName;  // the company's software kind, and the definition of its start menu
    QString WebServiceCompanyCode;       // its name in the remote copy
    QString SellFormMode;                // the sale that the call window opens
    bool CompanyHasAllTables = false;    // also those of the archives
    bool RibbonMenuStyle = false, AddCallIDOn = false;  // the options MenuStyle and AddCallID
    std::array<QString, 8> CurrencyNames;               // by the number of their columns, such as ArzMab3
    bool MultiCurrency = false;                         // voucher lines fill those columns
    int SelectMenuObjectId = 0;                         // the start menu's definition
    QString MenuVoucherFormName;                        // the voucher window that the start menu names
    QString ActiveParentCode;                           // "[ParentCode]", while a list opens another definition
    QString PortraitName, LandscapeName;                // the reports that frame a printed list
    QString PictureFolder;                              // from which a picture was chosen last
    bool ChkWarningFlag = false;                        // the start menu shows reminders
    bool HelpButtonFlag = true;
    // Definitions behind the hot buttons: sale, purchase, cheque received and issued, cash received and paid, goods,
    // accounts.
    QString FFrosh, FKharid, FCD, FCP, FND, FNP, FKala, FHesab;
};

// What running scripts share.
struct ScriptState {
    bool ScriptContinue = true;               // false: the script ends behind this step
    bool ListActionsEnabled = true;           // the same for the scripts of lists
    bool SetFlagState = false;                // raised by SetFlag, tested by ControlFlag
    bool EventScriptsEnabled = true;          // false while GoToCol moves the cursor
    QString JumpCellText;                     // text of the cell that GoToCol left
    std::array<QString, 201> ReferenceCache;  // stored scripts by number, as far as they were read
    QString LastReferenceName;                // the stored script that ran last
    QString NewSqlText;                       // the condition that "[NewSql]" stands for
    QString LoadDataKey;                      // the record that the next data-entry window loads
    int LoadDataSwitch = 0;                   // 1: also within a production period
    QString PendingOrderBy;                   // the order of the next load
    QString PickedCode;                       // the store that a list has chosen
    QString LastMaterialCode;                 // the item that a row was filled from last
    QString LastEditFieldName;                // the field that has the caret, or had it last
    int ItemChangedFlag = 0;                  // 1: the row got another item
    int LastKey = 0;                          // 27: Esc
    bool GoToLastRowOnShow = false;           // the next window opens on its last row
    bool PageSettingsSaved = false;           // the definition of SavedObjectId has new print settings
    int SavedObjectId = 0;                    // the definition whose columns are edited next
    QString SavedOptionValue;                 // the cell that SaveOpt kept
    // Answers of an opened window to the script that opened it
    int ListTableEmptyFlag = 0;  // the list's last load found no record
    QString SelectedCondition;   // of the rows that were ticked in a picker; "NoShow" for none
};

// What scripts and windows leave for the next posting of a script (posting/ScriptPosting.h), and what that leaves for
// them.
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
