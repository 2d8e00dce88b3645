// What a posting is asked for, read from the texts that scripts pass: which tables receive the lines, and how the
// document's earlier lines are found.
#pragma once

#include "catalog/FormInfo.h"

#include <QString>

// The first posting of a saved document and the posting of an edited one are the same but for this.
struct PostingProfile {
    bool repost;
    bool ledgerOnly;     // lines and headers of stores are none of its business
    bool asksAboutDate;  // … whether a document of another date wants a voucher of its own
    bool movesOn;        // to a new voucher when the chosen one may not be changed, else it gives up
    bool keepsStamps;    // who first posted the document
    bool mergesLines;    // equal neighbours, option SanadNotTekrari
};
inline constexpr PostingProfile firstPosting{false, true, true, false, true, true};
inline constexpr PostingProfile repeatedPosting{true, false, false, true, false, false};

struct PostingRequest {
    QString lineTable = QStringLiteral("Documents"), headerTable = QStringLiteral("Sanads");
    QString field;  // column that identifies the document's lines; "" = by its document id
    QString value;
    QString secondField;  // searched when the id finds nothing
    bool checksForStrays = true;
    bool evenWithoutAmounts = false;
    bool intoSecondDatabase = false;  // opening entries of the next year, under a given voucher number
    int presetNumber = 0;
    bool opening = false;  // the lines keep their place and year

    PostingRequest(const QString& tables, const QString& recognizeField, const QString& recognizeValue, bool avalDore);
};

// Puts everything back that a posting switches for its duration, on every way out: fiscal year, network option, tables,
// date, the grid's current row, and the kind codes of the form unless the posting was completed.
class PostingScope {
public:
    PostingScope(TFormInfo& form, const PostingRequest& request);
    ~PostingScope();
    PostingScope(const PostingScope&) = delete;
    PostingScope& operator=(const PostingScope&) = delete;

    void completed() { m_completed = true; }

private:
    void switchToNextYear();

    TFormInfo& m_form;
    QString m_activeYear;
    QString m_softwareKind;
    bool m_withoutNetwork = false, m_completed = false;
    int m_currentRow = 0;
    struct Kinds {
        int aType, sType, vType;
        QString aText, sText, vText;
    } m_kinds;
};
