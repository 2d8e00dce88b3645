// Small tools of the desk, each a modal window.
#pragma once

void showDictionary();      // English words of the table Words, with their Persian
void showDateConverter();   // between the solar and the Gregorian calendar
void showCameraSettings();  // which camera takes attachments
