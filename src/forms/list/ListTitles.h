// The title of a list, with a value of its filter behind it.
#pragma once

#include "forms/frame/FormTitles.h"
#include "forms/list/ListState.h"

inline QString listTitle(const ListState& state, const TFormInfo& form) {
    return composedTitle(state.FirstCaption, form, state.titleValues);
}
