/*
 * Asks a played scale for its weight through readScale and checks that an answer arriving in
 * pieces is read whole, and that a damaged one raises DeviceError.
 */
#include "comm/serial/CounterDevices.h"

#include "session/Markers.h"
#include "support/SerialPeer.h"

#include <QScopedValueRollback>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

// Whatever the line does to it, what the scale says is the weight, or there is none.
TEST(CounterScale, HalfAWeightIsNone) {
    const QTemporaryDir folder;
    setDataRoot(folder.path());
    // A longer wait for the rest keeps a slow machine from cutting an answer short; the rollback
    // restores it.
    const QScopedValueRollback busyMachine(weightRestWithinMs, 1500);
    SerialPeer scale("COM1");
    scale.sayInPieces(2, 120);
    const auto weighs = [&](const QByteArray& answer) -> std::string {
        scale.expect(weightRequest, answer);
        try {
            return readScale("COM1").text().toStdString();
        } catch (const DeviceError&) {
            return "none";
        }
    };
    EXPECT_EQ(weighs("1250"), "1.25") << "it ends no lines";
    EXPECT_EQ(weighs("\r\n1250\r\n"), "1.25");
    // The literal is split after \xFE because the 0 that follows would otherwise be read as part
    // of the hex escape.
    for (const char* broken : {"12",
                               "12\xFE"
                               "0\r\n",
                               "-1250\r\n"})
        EXPECT_EQ(weighs(broken), "none") << broken;
    EXPECT_EQ(weighs("500\r\n"), "0.5");
}

}  // namespace
