// Sends records to a handheld or a meter reader: "S", and "X" on its first answer; then a record of 204 bytes for each
// further answer, whatever that holds; at last an end record and "E".
#pragma once

#include <QStringList>

inline constexpr int recordTextSize = 200;

struct RecordDevice {
    bool wantsHeader = false;  // a first record that holds the number of the others
    bool showsRoutes = false;
    int answerWithinMs = 0;  // the time for a record's bytes
};
inline constexpr RecordDevice handheldDevice{.wantsHeader = true, .showsRoutes = true, .answerWithinMs = 204 * 67 + 67};
inline constexpr RecordDevice meterReaderDevice{.answerWithinMs = 204 * 1100 + 250};

// Shows the progress, then times and count, or why it failed. True: all records and the end record went out.
bool sendRecords(const RecordDevice& device, const QString& portName, const QStringList& records, int routes = 1);
