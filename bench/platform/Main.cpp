/*
 * Registers the platform's measurements group by group, then runs and judges them.
 */
#include "bench/platform/Ratios.h"
#include "look/RegisterLook.h"

int main(int argc, char** argv) {
    look::RegisterLook();
    AddObjectRatios();
    AddPictureRatios();
    AddUiRatios();
    AddWidgetRatios();
    return bench::RunRatios(argc, argv);
}
