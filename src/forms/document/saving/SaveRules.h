// Differences between document windows when they save. The same routine saves for all of them, and reads the window's
// rules here.
#pragma once

#include "forms/document/saving/SignColumns.h"

struct DocumentProfile;

// How a row's amount is compared with quantity × price. WholeParts: decimals don't count. Exact: the amount must be the
// full product, or the product rounded as in invoices.
enum class AmountCheck { None, WholeParts, Exact };
enum class GoodsCheck { None, OfTradeKinds, Always };
// Which of the header's marks FactorKind, FactorKind1 and FactorKind2 make a document final. First: only FactorKind.
// FirstAndShown: FactorKind, and those of the others that the form shows. LastShown: only the last mark that the form
// has, and that only if the form shows it.
enum class FinalMarks { First, FirstAndShown, LastShown };
// Rows that also store shops' own fields of the header's account (s2, s3) and of their item (m4, m17). Kind 23 is an
// AType of shops' own forms; a single record is a row that isn't stored as two halves, as a transfer is.
enum class ItemFacts { None, OfKind23, OfSingleRecords };

struct SaveRules {
    // Rules for the steps before a save. `goods`: which documents need an item in row 1 or 2.
    GoodsCheck goods = GoodsCheck::None;
    bool refusesZeroSale = false;
    bool storesRowPanel = false;
    bool leavesCell = true;      // a save may run the exit script of the current cell once more
    bool needsFirstRow = true;   // the first row must be complete
    bool needsEveryRow = false;  // while amounts are checked, every row must be complete or empty
    AmountCheck amounts = AmountCheck::None;

    // Rules for storing the header:
    bool numbersByUser = true;  // while the option Serial2User is on, each user numbers his own documents
    FinalMarks finalMarks = FinalMarks::First;
    bool finalNeedsOption = true;  // a supervisor needs the option UserAccess to change a final document
    bool finalAnswersBusy = true;
    bool hasSecondEditor = true;  // if the header has FactorKind2, the editor is noted in UserEdit1, not UserEdit
    bool trimsAccountName = false;

    // Rules for storing the rows:
    bool keepsIncompleteGoods = true;  // an incomplete row that names an item may be stored; false: it stops the save
    bool rowsNameParty = true;         // rows that name no account store the header's; all store the user
    bool rowsFollowDate = false;       // rows always take the header's date, even over their own
    bool storesRowKey = true;          // rows store their key, FacCode, unless the table numbers its rows itself
    bool fillsStore = false;
    bool notesOtherStore = true;  // each half of a transfer names the other store in FC18 and FC19
    // If the insert-row event is "دوسطری تبدیل", records get no party, and only the signed columns of Extent::Stock.
    bool bareConversions = false;
    ItemFacts itemFacts = ItemFacts::None;
    SignRules signs = {};

    bool tellsOfVoucher = true;  // after a posting: warns if the voucher is missing or doesn't balance
};

const SaveRules& saveRules(const DocumentProfile& profile);
