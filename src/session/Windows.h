// How the kinds of window reach each other, and commands and postings reach them. forms/FormKinds.cpp installs them.
#pragma once

#include <QString>

class GridTable;

struct VoucherToShow {
    QString FormName, SanadNum;  // no number: a new voucher
    QString DocCode = {};        // the line to select; with a blank in it, its note
    bool CanEdit = true;
    QString Sal = {};  // the voucher's fiscal year; empty: the active year
};

struct VoucherLine {  // a row of a voucher or list, whose cells name the document that it came from
    GridTable* Grid;
    int Row;
    bool SanadFound = false;  // the grid is an open voucher, which the document's window keeps up to date
    QString Sal = {};
};

class Vouchers {
public:
    virtual ~Vouchers() = default;
    virtual void ShowForm(const VoucherToShow& voucher) = 0;  // returns when the window closes
    virtual void DocumentDetail(const VoucherLine& line) = 0;
    virtual bool Visible() const = 0;
    // Takes that number (0: the next) and answers it, 0 when refused. In a network the caller releases its lock.
    virtual int NewSanad(int /*number*/) { return 0; }
    // Shows the voucher with the lines it had after that save and answers their number. Nothing is stored yet.
    virtual int RecoverSanad(int /*number*/, const QString& /*saveDate*/, const QString& /*saveTime*/) { return 0; }
};

struct DocumentToShow {
    int ObjectId = 0, SanadNum = 0, RasidNum = 0;
    GridTable* Grid = nullptr;  // the list from which the user opens the document
    int AType = 0, VType = 0, SType = 0;
    QString MadrakNo = {};  // the document's number
    bool SanadFound = false;
};

class Documents {
public:
    virtual ~Documents() = default;
    virtual void ShowFromSanad(const DocumentToShow& document) = 0;  // returns when the window closes
    virtual GridTable* onShow() const = 0;  // the rows of the topmost document window; null without one
    virtual QString SaveToMaster() = 0;     // of that window: "OK", "Busy" or "mrCancel"
    virtual void RefreshTop() = 0;
};

// Until the windows are installed none is on show, and asking for one is an error.
Vouchers& noVouchers();
Documents& noDocuments();
