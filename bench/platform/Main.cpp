#include "bench/platform/Ratios.h"

int main(int argc, char** argv) {
    AddUiRatios();
    return bench::RunRatios(argc, argv);
}
