// Differences between document windows when they save. The same routine saves for all of them, and reads the window's
// rules here.
#pragma once

#include "forms/document/saving/SignColumns.h"
#include "session/Texts.h"

struct DocumentProfile;

enum class AmountCheck { None, WholeParts, Exact };  // how quantity × price is compared with each row's amount
enum class GoodsCheck { None, OfTradeKinds, Always };
// Which marks make a document final: FactorKind, FactorKind1 or FactorKind2.
enum class FinalMarks { First, FirstAndShown, LastShown };
// Rows that store s2 and s3 of the account, m4 and m17 of the item.
enum class ItemFacts { None, OfKind23, OfSingleRecords };

struct SaveRules {
    // checks before a save
    GoodsCheck goods = GoodsCheck::None;
    bool refusesZeroSale = false;
    bool storesRowPanel = false;
    bool leavesCell = true;      // the exit script of the current cell runs once more
    bool needsFirstRow = true;   // the first row must be complete
    bool needsEveryRow = false;  // every row must be complete or empty
    Phrase incomplete{u"لطفا اطلاعات مربوط به برگه را کامل نمائید", u"Please Complete The Data",
                      u"يرجى إكمال بيانات المستند"};
    AmountCheck amounts = AmountCheck::None;

    // how the header is stored
    bool numbersByUser = true;  // while the option Serial2User is on, each user numbers his own documents
    FinalMarks finalMarks = FinalMarks::First;
    bool finalNeedsOption = true;  // a supervisor needs the option UserAccess to change a final document
    bool finalAnswersBusy = true;
    bool hasSecondEditor = true;  // a header with FactorKind2 stamps UserEdit1 and its sisters
    bool trimsAccountName = false;

    // how rows are stored
    bool keepsIncompleteGoods = true;  // a row that names an item is written whatever it lacks
    bool rowsNameParty = true;         // each row stores the account and the user
    bool rowsFollowDate = false;       // rows always take the header's date, even over their own
    bool keepsForeignRowKey = true;    // rows keep FacCode in tables that don't number their rows themselves
    bool fillsStore = false;
    bool notesOtherStore = true;   // each half of a transfer names the other store in FC18 and FC19
    bool bareConversions = false;  // records of a conversion get only date, store and signed stock quantities
    ItemFacts itemFacts = ItemFacts::None;
    SignRules signs = {};

    bool tellsOfVoucher = true;  // warns if the voucher is missing or doesn't balance
};

const SaveRules& saveRules(const DocumentProfile& profile);
