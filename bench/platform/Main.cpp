#include "bench/platform/Ratios.h"

int main(int argc, char** argv) {
    AddObjectRatios();
    AddPictureRatios();
    AddUiRatios();
    AddWidgetRatios();
    return bench::RunRatios(argc, argv);
}
