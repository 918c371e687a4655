#pragma once
#include "main/gpu_environments.h"
