/*
 * Holds the sets of rules for saving, and picks one by the window's profile. A rule that a set
 * doesn't name keeps its default from SaveRules, so a changed default reaches those sets, too.
 */
#include "forms/document/saving/SaveRules.h"

#include "forms/document/DocumentProfile.h"

namespace {

const SaveRules invoice{
    .goods = GoodsCheck::OfTradeKinds,
    .refusesZeroSale = true,
    .storesRowPanel = true,
    .amounts = AmountCheck::WholeParts,
    .finalMarks = FinalMarks::FirstAndShown,
    .storesRowKey = false,
    .fillsStore = true,
    .itemFacts = ItemFacts::OfKind23,
    .signs = {.secondStock = SecondStock::ByOwnLists, .pieces = PieceKinds::OutsideReception, .goodsOnly = true},
};

const SaveRules secondDocument{
    .needsFirstRow = false,
    .needsEveryRow = true,
    .amounts = AmountCheck::Exact,
    .finalMarks = FinalMarks::LastShown,
    .bareConversions = true,
    .itemFacts = ItemFacts::OfSingleRecords,
    .signs = {.secondStock = SecondStock::LikeFirst, .pieces = PieceKinds::InReception, .openingStockEnters = true},
};

const SaveRules saleByButtons{
    .goods = GoodsCheck::Always,
    .leavesCell = false,
    .numbersByUser = false,
    .finalNeedsOption = false,
    .finalAnswersBusy = false,
    .hasSecondEditor = false,
    .keepsIncompleteGoods = false,
    .rowsNameParty = false,
    .notesOtherStore = false,
    .tellsOfVoucher = false,
};

// Copies saleByButtons and so must stand below it, as constants of a file are initialized in the
// order of their definition. Changes there reach this set, too, except for the fields set here.
const SaveRules saleByGrids = [] {
    SaveRules row = saleByButtons;
    row.goods = GoodsCheck::None;
    row.trimsAccountName = row.rowsFollowDate = true;
    return row;
}();

}  // namespace

const SaveRules& saveRules(const DocumentProfile& profile) {
    // The goods picker decides first; frame.profile counts only for windows without one.
    if (profile.goods != GoodsPicker::None) return profile.goods == GoodsPicker::Grids ? saleByGrids : saleByButtons;
    return profile.frame.profile == In::Document ? invoice : secondDocument;
}
