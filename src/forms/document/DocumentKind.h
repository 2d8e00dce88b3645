// The document windows as the rest of the program meets them.
#pragma once

#include "forms/document/DocumentProfile.h"

class FormRegistry;

void registerDocumentWindows(FormRegistry& registry);  // and installs services().documents
