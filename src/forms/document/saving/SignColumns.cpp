/*
 * Turns the options' lists of document kinds into a list of signed columns, and fills these in a
 * record. The constructor fixes columns, sources and order once for a table; addTo then goes
 * through them for a record and writes plus, minus or zero. The order matters, since several signs
 * may write the same column.
 */
#include "forms/document/saving/SignColumns.h"

#include "catalog/Options.h"
#include "posting/RecordItems.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

SignColumns::SignColumns(const SignRules& rules, const QString& table) : m_goodsOnly(rules.goodsOnly) {
    const QStringList exits = optionCodes(u"ExitType"), entries = optionCodes(u"InputType");
    const auto stock = [](const char* column, const QStringList& out, const QStringList& in) {
        return Sign{.column = column, .source = "FCount", .exits = out, .entries = in, .ofStock = true};
    };
    m_signs.push_back(stock("FCountSign", exits, entries));
    if (rules.secondStock == SecondStock::LikeFirst) m_signs.push_back(stock("FCountSignG", exits, entries));
    // Runs before the other signs are added, so opening stock enters only FCountSign and an
    // FCountSignG that is filled like it.
    for (Sign& sign : m_signs) sign.takesOpeningStock = rules.openingStockEnters;
    if (rules.secondStock == SecondStock::ByOwnLists)
        m_signs.push_back(stock("FCountSignG", optionCodes(u"ExitTypeG"), optionCodes(u"InputTypeG")));

    // With PieceKinds::None, neither table matches, and no signs for pieces are added.
    if (rules.pieces == (sameName(table, u"PazireshRow") ? PieceKinds::InReception : PieceKinds::OutsideReception)) {
        for (const char* column : {"FCountSign", "FCountSignG"}) {
            Sign& sign = m_signs.emplace_back(stock(column, optionCodes(u"ExitTypeP"), optionCodes(u"InputTypeP")));
            // Unlisted kinds keep the quantity written above. A goods row with FCount 5 whose kind
            // stands only in ExitTypeP ends with -1 in FCountSign, but with -5 in FCountSignG.
            sign.startsAtZero = false;
            sign.onePiece = sign.column == u"FCountSign";
        }
    }
    m_signs.push_back(stock("FCountSignRH", optionCodes(u"RHExitType"), optionCodes(u"RHInputType")));

    for (const QString unit : {"FCountK", "FCountJ", "FCountB"}) {
        m_signs.push_back({unit + "Sign", unit, exits, entries, false});
        if (rules.secondStock != SecondStock::None) m_signs.push_back({unit + "SignG", unit, exits, entries, false});
    }
    m_signs.push_back({"DCountSign", "FCount", {"16"}, {"29"}});
    m_signs.push_back({"RHCountSign", "FCount", {"11", "28"}, {"16"}});
    m_signs.push_back({"SHCountSign", "SCount", {}, {"39"}});
    m_signs.push_back({"SHCountSign", "RFCount", {"43"}, {}});
}

void SignColumns::addTo(TDualList& record, Extent extent) const {
    const QString sType = record.ByName(u"SType"), kind = record.ByName(u"AType");
    const bool goods = sType == u"1", opening = sType == u"23" && extent == Extent::AllOfSingleRecord;
    if (m_goodsOnly && !goods) return;
    for (const Sign& sign : m_signs) {
        if (!record.ItemByName(sign.source) || (extent == Extent::Stock && !sign.ofStock)) continue;
        const bool enters = (goods || (opening && sign.takesOpeningStock)) && sign.entries.contains(kind);
        // Opening stock can enter but not leave: a minus needs SType 1.
        const bool leaves = goods && sign.exits.contains(kind);
        if (!enters && !leaves && !sign.startsAtZero) continue;
        const Amount quantity = sign.onePiece ? Amount(1.0) : amountOrZero(record.ByName(sign.source));
        setItem(record, sign.column, (enters ? quantity : leaves ? -quantity : Amount()).text(), ftInteger);
    }
}
