// Who adds a customer or an item gets a code, however many there are.
#include "actions/engines/codes/CodedTable.h"
#include "support/OpenCompany.h"

#include <gtest/gtest.h>

namespace {

const CodedTable accounts("Subject", "Subject"), items("Material", "Material");

// Takes every code that is offered until an empty piece says that none is left. Taking the piece
// in small letters checks that its case doesn't matter.
QStringList allBelow(const CodedTable& table, const QString& parent, int level) {
    QStringList codes;
    FreeCodes free = table.freeCodes(parent, level);
    for (QString piece = free.next().piece; !piece.isEmpty(); piece = free.next().piece) {
        EXPECT_TRUE(free.take(piece.toLower()));
        codes << parent + piece;
    }
    return codes;
}

}  // namespace

TEST(FreeCodes, LettersFollowTheLastNumberAndNoneIsReadAsANumberOrTakenTwice) {
    OpenCompany company;
    companyQuery().RunSQL(
        "Insert Into Subject (SubjectCode,ParentCode) Values ('103998','103'),('103a02','103'),('103VIP','103')");
    const QStringList codes = allBelow(accounts, "103", 2);
    // 997 numbers are free, then come a letter with two digits, two letters with one, and three
    // letters, from 23 letters. Only one is subtracted for the two lettered codes above: 103a02 is
    // in this series, 103VIP isn't.
    EXPECT_EQ(codes.size(), 997 + 23 * 100 + 23 * 23 * 10 + 23 * 23 * 23 - 1);
    EXPECT_EQ(QSet<QString>(codes.begin(), codes.end()).size(), codes.size());
    // 103A02 is left out because 103a02 is taken.
    EXPECT_EQ(codes.mid(995, 5).join(' ').toStdString(), "103997 103999 103A00 103A01 103A03");
    EXPECT_EQ(codes.last().toStdString(), "103ZZZ");
    for (const QString& code : codes.mid(997)) {
        bool isNumber = false;
        code.toDouble(&isNumber);
        ASSERT_TRUE(!isNumber && code.size() == 6 && isWellFormedCode(code)) << code.toStdString();
    }
}

TEST(FreeCodes, NoneIsTheNumberOfAPieceAndGroupsOnTopHaveNoLetters) {
    OpenCompany company;
    companyQuery().RunSQL("Update Dictionary Set DicValue='2' Where DicName='MaterialLevel1'");
    // These are serials, not item codes, and still block the same codes for items.
    companyQuery().RunSQL("Insert Into Serial (SerialNo,MaterialCode) Values ('1007','100001'),('10a0','100001')");
    company.books.SetOptions();
    const QStringList codes = allBelow(items, "10", 1);
    EXPECT_EQ(codes.first().toStdString(), "1001");
    EXPECT_FALSE(codes.contains("1007"));
    // 01 to 99 without 07 are 98 codes, at 0 to 97. The first with a letter would be 10A0, but the
    // serial 10a0 holds it.
    EXPECT_EQ(codes.value(98).toStdString(), "10A1");
    EXPECT_EQ(allBelow(accounts, topCode, 0).size(), 0);
}
