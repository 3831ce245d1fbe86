#pragma once

#include "engine/log.h"
#include "engine/object.h"
#include "engine/space.h"
#include "engine/task.h"
#include "engine/text.h"
