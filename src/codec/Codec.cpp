#include "codec/Codec.h"
