#include "bench/platform/Ratios.h"

int main(int argc, char** argv) {
    AddObjectRatios();
    AddUiRatios();
    return bench::RunRatios(argc, argv);
}
