// Differences between document windows when they save. All use the same routine, which reads the window's row here.
#pragma once

#include "forms/document/saving/SignColumns.h"
#include "session/Texts.h"

struct DocumentProfile;

enum class AmountCheck { None, WholeParts, Exact };  // quantity × price against the amount of each row
enum class GoodsCheck { None, OfTradeKinds, Always };
enum class FinalMarks { First, FirstAndShown, LastShown };  // of FactorKind, FactorKind1 and FactorKind2
enum class ItemFacts { None, OfKind23, OfSingleRecords };   // s2 and s3 of the account, m4 and m17 of the item

struct SaveRules {
    // before
    GoodsCheck goods = GoodsCheck::None;
    bool refusesZeroSale = false;
    bool storesRowPanel = false;
    bool leavesCell = true;      // the exit script of the current cell runs once more
    bool needsFirstRow = true;   // complete
    bool needsEveryRow = false;  // complete, unless it is empty
    Phrase incomplete{u"لطفا اطلاعات مربوط به برگه را کامل نمائید", u"Please Complete The Data",
                      u"يرجى إكمال بيانات المستند"};
    AmountCheck amounts = AmountCheck::None;

    // the header
    bool numbersByUser = true;  // while the option Serial2User is on
    FinalMarks finalMarks = FinalMarks::First;
    bool finalNeedsOption = true;  // UserAccess, before a supervisor may change a final document
    bool finalAnswersBusy = true;
    bool hasSecondEditor = true;  // a header with FactorKind2 stamps UserEdit1 and its sisters
    bool trimsAccountName = false;

    // the rows
    bool keepsIncompleteGoods = true;  // a row that names an item is written whatever it lacks
    bool rowsNameParty = true;         // account and user
    bool rowsFollowDate = false;       // rows always take the header's date, even over their own
    bool keepsForeignRowKey = true;    // FacCode, in tables that don't number their rows themselves
    bool fillsStore = false;
    bool notesOtherStore = true;   // of a transfer, in FC18 and FC19
    bool bareConversions = false;  // their records get no more than date and stock signs
    ItemFacts itemFacts = ItemFacts::None;
    SignRules signs = {};

    bool tellsOfVoucher = true;  // warns if the voucher is missing or doesn't balance
};

const SaveRules& saveRules(const DocumentProfile& profile);
