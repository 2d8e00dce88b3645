// The ledger's vouchers of the active year, as the voucher window reads and writes them. Only lines typed by hand are
// its own: those of documents get their place and date here, and everything else from their document.
#pragma once

#include "toolkit/query/ZyQuery.h"

#include <vector>

enum VoucherState { Temporary, Note, Checked, Final };  // SanadKind
inline const QString voucherHeaders = QStringLiteral("Sanads");

// Each answers an open query; the header's has no row where there is no such voucher.
TZyQuery readVoucherHeader(int number);
TZyQuery readVoucherLines(int number);
TZyQuery readPostedLines(int number);  // lines that documents have posted
QByteArray stateOfLines(TZyQuery lines);

// Changes whenever somebody saves what the window would write, and stays when a document is posted into the voucher.
QByteArray voucherVersion(int number);

enum class Neighbour { First, Previous, Next, Last };
int neighbourOf(int number, Neighbour which);   // 0: there is none
int nextVoucherNumber();                        // as things stand: the number is taken when the voucher is saved
QString lastDescription(const QString& today);  // of the last voucher, if typed by hand; "" once today has one

struct VoucherDraft {
    int number = 0;                      // 0: a new one
    QByteArray version = {}, seen = {};  // what the user knows: voucherVersion(), stateOfLines()
    TDualList header = {};
    struct Line {
        int DocCode = 0;        // 0: a new one
        TDualList record = {};  // empty: a document's line
    };
    std::vector<Line> lines = {};
};

struct VoucherRefused {  // thrown; nothing was written
    QString reason;
    QString field = {};           // of the header
    bool hasUnseenLines = false;  // of documents: nobody checks or closes them before he has seen them
};

// Each is one transaction. Saving answers the voucher's number, 0 when its turn didn't come, which the user was told.
int writeVoucher(VoucherDraft draft);
void deleteVoucher(int number, const QByteArray& version);

// The lines typed by hand, as earlier saves left them.
struct EarlierState {
    QString date, time, user = {}, lines = {}, debit = {};
};
std::vector<EarlierState> earlierStates(int number);  // the latest first
TZyQuery readEarlierLines(int number, const EarlierState& state);

QString heldByAnother(int number);  // a reason for which a voucher can only be looked at; another is closedToUser()
