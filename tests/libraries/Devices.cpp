// Stands in for the library of a card terminal's maker, and for a fax plug-in. The environment says how it behaves:
// TERMINAL_RESULT, TERMINAL_ANSWER, where AMOUNT is what was asked for, and in TERMINAL_MODE any of
//   hangs   until it is cancelled
//   late    answers behind the call, by TERMINAL_DELAY milliseconds
//   twice   answers twice
//   mute    takes the money and never answers
// What it takes is added up, and written into the file TERMINAL_LEDGER, before it answers.
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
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

std::atomic<int> takenInAll;

void take(int amount) {
    takenInAll += amount;
    if (const std::string ledger = variable("TERMINAL_LEDGER"); !ledger.empty())
        std::ofstream(ledger, std::ios::app) << amount << std::endl;
}

int play(Callback answer, void* context, int amount = 0) {
    const std::string mode = variable("TERMINAL_MODE"), delay = variable("TERMINAL_DELAY"), approval = "$POSBUY,0,";
    const auto is = [&](const char* word) { return mode.find(word) != std::string::npos; };
    std::string said = variable("TERMINAL_ANSWER");
    if (const size_t place = said.find("AMOUNT"); place != std::string::npos)
        said.replace(place, 6, std::to_string(amount));
    const int result = std::atoi(variable("TERMINAL_RESULT").c_str());
    while (is("hangs") && !cancelled.exchange(false)) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    if (is("mute")) take(amount);
    if (said.empty() || is("mute")) return result;
    const auto speak = [=, times = is("twice") ? 2 : 1] {
        if (said.starts_with(approval)) take(std::atoi(said.c_str() + approval.size()));
        const std::wstring text(said.begin(), said.end());
        for (int time = 0; time < times; ++time) answer(text.c_str(), context);
    };
    if (!is("late")) return speak(), result;
    std::thread([=] {
        std::this_thread::sleep_for(std::chrono::milliseconds(delay.empty() ? 100 : std::stoi(delay)));
        speak();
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
    return play(answer, context, amount);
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
int taken_in_all() {
    return takenInAll;
}
}
#pragma GCC visibility pop
