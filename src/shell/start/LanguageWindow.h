#pragma once

// Asks for the interface language, unless the installation takes the one chosen last. False: the user left.
bool chooseLanguageAtStart();
