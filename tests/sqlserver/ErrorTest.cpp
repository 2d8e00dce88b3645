#include "sqlserver/Error.h"

#include <gtest/gtest.h>

using namespace sqlserver;

TEST(Error, NamesTheLineOfItsPosition) {
    const QString batch = QStringLiteral("select 1\nselect 2\nselct 3");
    Error error(ErrorKind::Syntax, QStringLiteral("unknown statement"), int(batch.indexOf(QStringLiteral("selct"))));
    error.locate(batch);
    EXPECT_EQ(error.line(), 3);
}
