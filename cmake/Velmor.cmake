# What every target of the project has in common.

find_program(CCACHE ccache)
if(CCACHE AND NOT CMAKE_CXX_COMPILER_LAUNCHER)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/compile ${CMAKE_SOURCE_DIR})
endif()

# Sources that are compiled at once, where units are on (see CMakePresets.json).
set(CMAKE_UNITY_BUILD_BATCH_SIZE 16)

find_program(MOLD mold)
add_library(velmor_options INTERFACE)
target_include_directories(velmor_options INTERFACE ${CMAKE_SOURCE_DIR}/src)
# For all targets alike, since some libraries ask for it: they share one set of precompiled headers.
target_compile_definitions(velmor_options INTERFACE _REENTRANT)
# Battles must come out the same on every machine: no fused or reordered arithmetic.
target_compile_options(velmor_options INTERFACE -Wall -Wextra -ffp-contract=off -fno-fast-math)
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU AND CMAKE_CXX_COMPILER_VERSION VERSION_GREATER_EQUAL 13)
    # These guess more from optimised code, and take two calls of one name for a mistake.
    target_compile_options(velmor_options INTERFACE
        -Wno-array-bounds -Wno-dangling-reference -Wno-maybe-uninitialized -Wno-overloaded-virtual
        -Wno-stringop-overread)
endif()
if(MOLD)
    target_link_options(velmor_options INTERFACE -fuse-ld=mold)
endif()
if(CMAKE_UNITY_BUILD)
    # GCC takes a coroutine of an included source for one of a header. It also sees deeper into counted pointers there, but
    # not that others still count.
    target_compile_options(velmor_options INTERFACE
        "$<$<CXX_COMPILER_ID:GNU>:-Wno-subobject-linkage;-Wno-use-after-free>")
endif()
if(VELMOR_SANITIZE)
    # With the checks built in, GCC 12 warns of values that are never used before they are set.
    target_compile_options(velmor_options INTERFACE -fsanitize=${VELMOR_SANITIZE} -fno-omit-frame-pointer
        -fno-sanitize-recover=undefined $<$<CXX_COMPILER_ID:GNU>:-Wno-maybe-uninitialized>
        $<$<CXX_COMPILER_ID:Clang>:-fno-sanitize=function>)  # clang 14 can't build it into coroutines
    target_link_options(velmor_options INTERFACE -fsanitize=${VELMOR_SANITIZE})
endif()

if(VELMOR_PCH)
    file(CONFIGURE OUTPUT precompiled.cpp CONTENT "")
    add_library(velmor_precompiled OBJECT ${CMAKE_CURRENT_BINARY_DIR}/precompiled.cpp)
    target_link_libraries(velmor_precompiled PRIVATE velmor_options)
    target_precompile_headers(velmor_precompiled PRIVATE
        <algorithm> <cstdint> <functional> <memory> <optional> <string> <string_view> <unordered_map> <vector>)
endif()

# More arguments are as for target_precompile_headers: where nearly all sources need the same headers of the game, they are
# precompiled, too, and not every source includes them.
function(velmor_common target)
    target_link_libraries(${target} PUBLIC velmor_options)
    if(ARGN)
        target_precompile_headers(${target} ${ARGN})
    elseif(VELMOR_PCH)
        target_precompile_headers(${target} REUSE_FROM velmor_precompiled)
    endif()
endfunction()

# The folder of everything that the game loads; content/CMakeLists.txt says what goes in.
set(VELMOR_SHIPPED ${CMAKE_BINARY_DIR}/shipped)
# These sources alone know its folder: all others compile alike in every checkout, and the cache serves them.
function(velmor_read_shipped)
    set_source_files_properties(${ARGN} PROPERTIES COMPILE_DEFINITIONS VELMOR_SHIPPED="${VELMOR_SHIPPED}")
endfunction()

# Folders that don't exist yet are passed over.
function(velmor_add_folders)
    foreach(folder ${ARGN})
        if(EXISTS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/CMakeLists.txt)
            add_subdirectory(${folder})
        endif()
    endforeach()
endfunction()

# Where units are on (see CMakePresets.json), several sources are compiled at once, which halves the time of a
# fresh build. Those that match `pattern` stay by themselves: others in their folder use the same local names.
function(velmor_alone pattern)
    if(pattern)
        set(sources ${ARGN})
        list(FILTER sources INCLUDE REGEX "${pattern}")
        set_source_files_properties(${sources} PROPERTIES SKIP_UNITY_BUILD_INCLUSION ON)
    endif()
endfunction()

# velmor_library(net LINK codec): static library of all sources in and below this folder.
function(velmor_library name)
    cmake_parse_arguments(ARG "" "" "LINK;EXCLUDE;ALONE;PRECOMPILE" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
    if(ARG_EXCLUDE)
        list(FILTER sources EXCLUDE REGEX "${ARG_EXCLUDE}")
    endif()
    velmor_alone("${ARG_ALONE}" ${sources})
    add_library(${name} STATIC ${sources})
    velmor_common(${name} ${ARG_PRECOMPILE})
    target_link_libraries(${name} PUBLIC ${ARG_LINK})
endfunction()

# velmor_tests(net LINK net server): one test program, test_net, of all sources in and below this folder. With
# PARTS 4 it runs as app-1 to app-4, side by side, each with a quarter of its tests: for programs that others wait for.
function(velmor_tests name)
    cmake_parse_arguments(ARG "" "PARTS" "LINK;ALONE;PRECOMPILE" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
    velmor_alone("${ARG_ALONE}" ${sources})
    add_executable(test_${name} ${sources})
    velmor_common(test_${name} ${ARG_PRECOMPILE})
    set_target_properties(test_${name} PROPERTIES UNITY_BUILD_BATCH_SIZE 4)  # more take too much memory
    target_include_directories(test_${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    # A test outlives what it listens to.
    target_compile_options(test_${name} PRIVATE -Wno-unused-result)
    target_link_libraries(test_${name} PRIVATE ${ARG_LINK} GTest::gmock GTest::gtest GTest::gtest_main)
    add_dependencies(tests test_${name})
    if(NOT ARG_PARTS)
        set(ARG_PARTS 1)
    endif()
    foreach(part RANGE 1 ${ARG_PARTS})
        set(test ${name})
        if(ARG_PARTS GREATER 1)
            set(test ${name}-${part})
        endif()
        math(EXPR index "${part} - 1")
        add_test(NAME ${test} COMMAND test_${name} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
        # On a fresh folder those in parts begin first.
        set_tests_properties(${test} PROPERTIES TIMEOUT 600 COST ${ARG_PARTS}
            ENVIRONMENT "TZ=UTC;GTEST_TOTAL_SHARDS=${ARG_PARTS};GTEST_SHARD_INDEX=${index}")
    endforeach()
endfunction()

# velmor_bench(net LINK net): one program, bench_net, whose ratios `./check bench` compares with their limits.
function(velmor_bench name)
    cmake_parse_arguments(ARG "" "" "LINK" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
    add_executable(bench_${name} ${sources})
    velmor_common(bench_${name})
    target_include_directories(bench_${name} PRIVATE ${CMAKE_SOURCE_DIR})
    target_link_libraries(bench_${name} PRIVATE ${ARG_LINK} bench_support)
endfunction()
