// Puts tests/libraries/Devices.cpp in the place of the card terminal's library and tells it how to behave.
#pragma once

#include "comm/PlugIn.h"
#include "session/SettingsFile.h"

inline constexpr char testLibrary[] = SUITE_BUILD_DIR "/test-libraries/Devices.so";

inline void useTestTerminal(const char* answer, int result = 0, const char* mode = "") {
    setSetting("libraries", "PcPos.dll", testLibrary);
    setSetting("cardTerminal", "address", "10.0.0.9");
    setSetting("cardTerminal", "port", "17000");
    qputenv("TERMINAL_ANSWER", answer);
    qputenv("TERMINAL_RESULT", QByteArray::number(result));
    qputenv("TERMINAL_MODE", mode);
}

inline std::string lastLibraryRequest() {
    return reinterpret_cast<const char* (*)()>(libraryExport("PcPos.dll", "last_request"))();
}

inline int takenAtTerminal() {  // since the program began
    return reinterpret_cast<int (*)()>(libraryExport("PcPos.dll", "taken_in_all"))();
}
