// Stands in for CUPS, with the one printer "Till": the PPD file PRINTER_PPD describes it, PRINTER_CUTS says that it
// takes paper of any length, PRINTER_REFUSES that it refuses the next job. The others land in the folder PRINTER_JOBS,
// as 1001.pdf …, so that names sort them: two may come within one tick of the files' clock.
#include <dlfcn.h>

#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

struct Option {
    const char *name, *value;
};
struct Destination {
    const char *name, *instance;
    int isDefault, optionCount;
    Option* options;
};

int jobs = 1000;

const char* variable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

Destination& till() {
    static Option options[] = {{"printer-state", "3"}, {"printer-type", "0"}};
    static Destination printer{"Till", nullptr, 1, 2, options};
    constexpr const char* anySize = "32768";
    options[1].value = *variable("PRINTER_CUTS") ? anySize : "0";
    return printer;
}

// The program asks the real library for the status of its last call.
void answer(int status) {
    static void* const cups = dlopen("libcups.so.2", RTLD_NOW);
    static const auto setStatus =
        reinterpret_cast<void (*)(int, const char*, int)>(cups ? dlsym(cups, "_cupsSetError") : nullptr);
    if (setStatus) setStatus(status, nullptr, 0);
}

}  // namespace

#pragma GCC visibility push(default)
extern "C" {

int cupsGetDests(Destination** all) {
    *all = &till();
    return *variable("PRINTER_PPD") ? 1 : 0;
}

Destination* cupsGetNamedDest(void*, const char* name, const char*) {
    return *variable("PRINTER_PPD") && (!name || std::string(name) == "Till") ? &till() : nullptr;
}

void cupsFreeDests(int, Destination*) {}

const char* cupsGetPPD(const char*) {  // the caller deletes the file
    static std::string copy;
    copy = std::string(variable("PRINTER_JOBS")) + "/copy.ppd";
    std::filesystem::copy_file(variable("PRINTER_PPD"), copy, std::filesystem::copy_options::overwrite_existing);
    return copy.c_str();
}

int cupsPrintFile(const char*, const char* file, const char*, int, Option*) {
    constexpr int accepted = 0, notAccepting = 0x506;
    const bool refuses = *variable("PRINTER_REFUSES");
    answer(refuses ? notAccepting : accepted);
    if (refuses) return unsetenv("PRINTER_REFUSES");
    std::filesystem::copy_file(file, std::string(variable("PRINTER_JOBS")) + "/" + std::to_string(++jobs) + ".pdf");
    return jobs;
}
}
