// The windows of accounts, goods and other trees of codes, as the rest of the program meets them.
#pragma once

class CommandTable;
class FormRegistry;

void registerAccountWindows(FormRegistry& registry);
const CommandTable& accountCommands();
