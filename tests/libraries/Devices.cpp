// Stands in for the library of a card terminal's maker, and for a fax plug-in. The environment says how it behaves:
// TERMINAL_RESULT, TERMINAL_ANSWER, and TERMINAL_MODE "late" (answers after the call) or "hangs" (until cancelled).
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <thread>

namespace {

using Callback = void (*)(const wchar_t*, void*);

std::atomic<bool> cancelled;
std::string lastRequest;

std::string variable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

int play(Callback answer, void* context) {
    const std::string mode = variable("TERMINAL_MODE"), said = variable("TERMINAL_ANSWER");
    const int result = std::atoi(variable("TERMINAL_RESULT").c_str());
    const std::wstring text(said.begin(), said.end());
    while (mode == "hangs" && !cancelled.exchange(false)) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    if (text.empty()) return result;
    if (mode != "late") return answer(text.c_str(), context), result;
    std::thread([=] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        answer(text.c_str(), context);
    }).detach();
    return result;
}

}  // namespace

#pragma GCC visibility push(default)
extern "C" {

int Pos_Payment(int id, int amount, const char* split, const char* invoice, const char* moment, const char* address,
                int port, int timeout, int*, Callback answer, void* context) {
    lastRequest = std::to_string(id) + '|' + std::to_string(amount) + '|' + split + '|' + invoice + '|' + moment + '|' +
                  address + '|' + std::to_string(port) + '|' + std::to_string(timeout);
    return play(answer, context);
}

int Pos_BillPayment(int id, const wchar_t* payments, const wchar_t* bills, const wchar_t*, const wchar_t* address, int,
                    int, int*, Callback answer, void* context) {
    const std::wstring request = std::to_wstring(id) + L'|' + payments + L'|' + bills + L'|' + address;
    lastRequest.assign(request.begin(), request.end());
    return play(answer, context);
}

int Pos_IsExecuted() {
    return 1;
}
int Pos_PercentElapsedTime() {
    return 40;
}
void Pos_CancelExecution() {
    cancelled = true;
}
void open_sendfax() {
    lastRequest = "fax in " + std::filesystem::current_path().string();
}
const char* last_request() {
    return lastRequest.c_str();
}
}
#pragma GCC visibility pop
