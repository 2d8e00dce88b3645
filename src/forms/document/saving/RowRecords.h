// The records in which the rows of a document are stored. Usually a row is one record. The definition's insert-row
// event may name two or three of other kinds: a transfer leaves one store and enters another.
#pragma once

#include "forms/document/DocumentCall.h"
#include "forms/document/saving/SaveRules.h"

struct DocumentKinds {
    int sType = 0, aType = 0, vType = 0;
    QString sText = {}, aText = {}, vText = {};

    static DocumentKinds of(TFormInfo& form);
    // A copy with another SType or AType, as in "stype=1,atype=9"; the VType stays.
    DocumentKinds replacedBy(const QString& pairs) const;
    QString condition() const { return kindCondition(sType, aType, vType); }
    void addTo(TDualList& record) const;
};

// Kinds of the records that the definition's insert-row event names: those into which a row is split, or those of a
// row's second item. Empty: the event names none.
std::vector<DocumentKinds> kindsOfLines(const DocumentCall& call, const DocumentKinds& kinds);

QString goodsColumn(const DocumentCall& call);
bool isStoredRow(const DocumentCall& call, int row);  // a save writes the row; false: at most its second item
bool hasSpecialRecords(const DocumentCall& call, int row);
void stampEditor(const DocumentCall& call, TDualList& record, bool withTime);

class RowRecords {
public:
    // `underOtherKinds`: the save replaces the form's kinds. A transfer's rows then become single records, but each row
    // of Layout::Conversion still becomes two.
    RowRecords(const DocumentCall& call, const DocumentKinds& kinds, bool underOtherKinds);

    std::vector<TDualList> records();  // records to store, complete but for the document's id and number
    const std::vector<DocumentKinds>& lineKinds() const { return m_lines; }

private:
    TDualList singleRecord(int row);
    void addLines(int row, std::vector<TDualList>& records);
    void addSpecialLines(int row, std::vector<TDualList>& records);
    TDualList cellsOf(int row) const;
    void takeLineCells(int row, int line, TDualList& record);
    void addDate(TDualList& record) const;
    void addParty(TDualList& record, bool overRowsOwn) const;
    void addStore(TDualList& record);
    void setStore(TDualList& record, const QString& code);
    void addItemFacts(TDualList& record);
    QString lookUp(const char* table, const char* field, const QString& code);

    enum class Layout { Single, Lines, Conversion, Special };

    const DocumentCall& m_call;
    const SaveRules& m_rules;
    const DocumentKinds m_kinds;
    const SignColumns m_signs;
    const bool m_isCopy;
    Layout m_layout = Layout::Single;
    std::vector<DocumentKinds> m_lines;
    QHash<QString, QString> m_found;  // looked-up values, such as names of stores; the key is the SQL statement
};
