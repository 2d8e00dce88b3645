// The run-time context of one open definition: its identity and kind codes, its grid's table, its header fields, and
// the value names by which scripts, formulas and posting rules reach all of them. Holds table cores, never widgets.
#pragma once

#include "catalog/tokens/SqlTokens.h"
#include "session/Opening.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/ZyColumnList.h"

#include <QHash>
#include <QString>

#include <functional>
#include <map>
#include <memory>
#include <typeindex>

struct Definition;
struct MenuRows;

class TFormInfo {
public:
    TFormInfo() = default;
    TFormInfo(const TFormInfo&) = delete;
    TFormInfo& operator=(const TFormInfo&) = delete;

    // identity, from the row of Objects
    int ObjectId = 0;
    int ModelVar = 0, TypeVar = 0;  // 1 a window, 2 a report; which kind of window
    int SourceType = 0;             // database: 0, 1, 2 and 5 the company's, else the main catalog
    QString Name, Caption;
    QString DataType;              // of the window's kind, such as the levels of a table of codes
    QString TableName, BaseTable;  // of the rows, and of the header
    QString Pelan;                 // picture behind the fields of a plan
    QString OnlineSaveField;       // in data entry: width of the pane with the row's picture
    QString SkinName, Background;  // colour scheme and picture
    int BackgroundKind = 0;        // how the picture fills the window
    int RowHeight = 34, PrintRowHeight = 25, DetailBand = 0;  // the last two are the report's
    QString Alignment;                                        // reading direction, as Session::BiDiModeText
    QString SqlField, SqlFieldGrp;               // the definition's statements: for rows or goods, and for their groups
    QString PrintName, PrintNameM, PrintNameBM;  // reports: the usual one; with and without a tick in TChap
    QString ChapKhas, ChapKhasPF;  // of a print of several documents: header fields to total; "Pish" is a pro forma
    TEvents OnLoadForm, OnExitForm;
    TEvents OnDetail, OnEdit;  // of the columns InsertRow and EditRow, which each kind of window uses in its own way

    // document kinds: kind, group and variant, with their captions; and those of a second document
    int AType = 0, SType = 0, VType = 0, ASType = 0, VSType = 0, VVType = 0;
    QString ATypeText, STypeText, VTypeText;

    FilterAnswer filter;
    OpenedFor openedFor;
    mutable std::shared_ptr<const Definition> design;  // ask designOf() and menusOf()
    mutable std::shared_ptr<const MenuRows> menus;

    // the window's parts
    GridTable* Grid = nullptr;   // of the window, not owned
    TZyColumnList MasterColumn;  // the header's fields: "Master.X"
    QString HelpKeyword;         // "t^s^a^v" of the open page; "" in a window without pages
    std::function<void(const QString&)> setWindowCaption;
    bool GridInsert = false;    // moving past the last row adds one
    bool ActionActive = false;  // while False the window's interpreter ignores every action
    QString ActiveYear;         // what "[ActiveYear]" means to a document that is being posted; "": the user's year

    // ---- Memory of the window, until it closes or another tab takes its place
    // Records behind the codes that were chosen here: ids by table and code. By the time of the save a code may have
    // become another record's. Each load and save forgets the ids, since the window then holds the books' own codes.
    QHash<std::pair<QString, QString>, int> chosenCodes;
    // State that a single family of commands needs, in a struct of that family: form.own<MessageRun>().
    template <class Part>
    Part& own() {
        std::shared_ptr<void>& part = m_ownParts[typeid(Part)];
        if (!part) part = std::make_shared<Part>();
        return *static_cast<Part*>(part.get());
    }
    void forget() {
        chosenCodes.clear();
        m_ownParts.clear();
    }

    static QString GetTabSAV(const QString& text, QChar part);  // "t^s^a^v"
    // Captions of the kind codes in the language of the session; a code without one keeps its text.
    void LoadingType(const QString& sType, const QString& aType, const QString& vType);

    // "Qty" is a column of the current row, or the text itself; "Master.Price", "Variable.X" … name other places.
    QString GetValue(QStringView name);
    QString GetValue(const QString& name) { return GetValue(QStringView(name)); }
    void SetValue(const QString& name, const QString& value);  // an editor of the field shows it at once
    // A "Variable.", "Mem." or "Option." that holds a condition or table name, built with sql(...) or taken from a
    // definition: it goes into statements unquoted until another value is written.
    void SetSqlValue(const QString& name, const QString& sqlText);
    void CopyValue(const QString& target, const QString& source);  // what was SQL, a script's constant too, stays SQL

    QString ExpandSqlText(const QString& text, bool keepBreaks);  // statements and conditions, see SqlTokens.h
    QString ExpandPlainText(const QString& text);                 // the same names in captions and messages

private:
    std::map<std::type_index, std::shared_ptr<void>> m_ownParts;
};

// A grid column that stands on a panel has a value of its own beside its cells: it takes that of the current row.
void showCellOnPanel(GridTable& grid, QStringView field);

// Empty values become "0". What is run as a statement or condition must take the forms "…InSql".
QString ResolveFormTokens(TFormInfo& form, const QString& text);
QString ResolveFormTokensInSql(TFormInfo& form, const QString& statement);
QString ResolveQueryTokens(TZyQuery& query, const QString& text);
QString ResolveQueryTokensInSql(TZyQuery& query, const QString& statement);
QString ResolveKindTokens(const TFormInfo& form, QString text);  // only "[Forminfo.AType]" and its two sisters

// "[ActiveYear]"; a missing option answers its bare name. "[DateFrom]", "[SanadDate]" and "[DateTo]" are of the filter
// of the window whose text it is. `year`: the fiscal year that is meant; "": the user's.
QString ResolvePlaceholder(const QString& key, const FilterAnswer& filter = noFilter, const QString& year = {});
QString placeholderNamed(QStringView name, const FilterAnswer& filter = noFilter,
                         const QString& year = {});  // the same without the brackets
TokenValue placeholderValue(QStringView name, const FilterAnswer& filter = noFilter, const QString& year = {});

TDualList& GlobalVariables();  // values behind "Variable." and "Mem."
