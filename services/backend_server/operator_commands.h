// What whoever runs the backend does to accounts from the command line, also while the server is running.
#pragma once
#include <string>
#include <vector>

std::string OperatorHelp();
// Says on the terminal what came of it, and whether it was done.
bool RunOperatorCommand(const std::string& dataFolder, const std::vector<std::string>& words);
