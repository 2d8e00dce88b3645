/*
 * A Services object with nothing installed throws std::logic_error from the two members tried
 * here, and the message names what was asked for.
 */
#include "session/Services.h"

#include <gmock/gmock.h>

TEST(Services, ThatNobodyInstalledFailWithTheirName) {
    using testing::HasSubstr, testing::ThrowsMessage;
    const Services none = missingServices();
    EXPECT_THAT([&] { none.definitions->open("Invoice", {}, {}, noFilter); },
                ThrowsMessage<std::logic_error>(HasSubstr("Invoice")));
    EXPECT_THAT([&] { none.sendToMirror({}); }, ThrowsMessage<std::logic_error>(HasSubstr("sendToMirror")));
}
