// A device or service went down between the order and its answer: it may have done the work, and another try could do
// it twice.
#pragma once

#include "comm/DeviceError.h"

class UnknownFate : public DeviceError {
public:
    using DeviceError::DeviceError;
    explicit UnknownFate(const DeviceError& failure) : DeviceError(failure) {}
};
