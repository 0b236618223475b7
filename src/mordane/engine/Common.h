#pragma once
// The precompiled header: what nearly every file uses.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "mordane/engine/Describe.h"
#include "mordane/engine/Ref.h"
#include "mordane/engine/math/VectorTypes.h"
