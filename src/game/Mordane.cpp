#include "Mordane.h"
