/*
 * Rethrows the exception being handled to read its text; call it only inside a catch block, since
 * a bare throw elsewhere terminates.
 */
#include "framework/util/DelegateX.h"

#include <exception>

namespace VelmorGames::detail {

std::string CurrentExceptionMessage() {
    try {
        throw;
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "unknown error";
    }
}

}  // namespace VelmorGames::detail
