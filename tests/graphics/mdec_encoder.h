#pragma once
#include "tools/movies/mdec_encoder.h"
