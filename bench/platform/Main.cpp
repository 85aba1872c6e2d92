#include "bench/platform/Ratios.h"

int main(int argc, char** argv) {
    AddObjectRatios();
    AddUiRatios();
    AddWidgetRatios();
    return bench::RunRatios(argc, argv);
}
