# How everything in the suite is compiled, and the one way to declare a library, its tests and a program.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_ARCHIVE_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/lib)
set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O2 -g1")

find_program(CCACHE ccache)
if(CCACHE)
    cmake_path(GET CMAKE_SOURCE_DIR PARENT_PATH above)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${above} CCACHE_NOHASHDIR=1
                                    CCACHE_DEPEND=1 CCACHE_SLOPPINESS=include_file_mtime,include_file_ctime ${CCACHE})
endif()

# No fused multiply-add: pictures must come out the same on every machine.
# No warnings about bounds: g++ 12 gives false ones for its own strings.
# Warnings are errors, but not to later compilers: these know more of them, and are to build the suite all the same.
set(ORVID_ERRORS $<$<VERSION_LESS:$<CXX_COMPILER_VERSION>,15>:-Werror>)
add_compile_options(-Wall -Wextra -Wpedantic ${ORVID_ERRORS} -ffp-contract=off -pthread)
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    add_compile_options(-Wno-array-bounds -Wno-restrict -Wno-stringop-overflow -Wno-stringop-overread)
endif()
include_directories(${CMAKE_SOURCE_DIR})

set(ORVID_VECTORS -O3)  # for libraries with loops over whole rows of lamps

set(ORVID_SANITIZE "" CACHE STRING "Sanitizers to build with, separated by commas")
if(ORVID_SANITIZE)
    # Through their checks the compiler sees faults that are none, in <regex> for one: warnings are errors elsewhere.
    add_compile_options(-fsanitize=${ORVID_SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer
                        -Wno-maybe-uninitialized -Wno-error)
    add_link_options(-fsanitize=${ORVID_SANITIZE})
    set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O1 -g1")
    set(ORVID_VECTORS "")
endif()

install(FILES ${CMAKE_SOURCE_DIR}/cmake/orvid.svg DESTINATION share/icons/hicolor/scalable/apps)
install(FILES ${CMAKE_SOURCE_DIR}/cmake/orvid.xml DESTINATION share/mime/packages)

# Programs find the help from where they lie, in the build folder, too.
install(DIRECTORY ${CMAKE_SOURCE_DIR}/help DESTINATION share/orvid)
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/share/orvid)
file(CREATE_LINK ${CMAKE_SOURCE_DIR}/help ${CMAKE_BINARY_DIR}/share/orvid/help SYMBOLIC)

enable_testing()
find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(PkgConfig REQUIRED)
find_package(Qt6 6.4 REQUIRED COMPONENTS Widgets PrintSupport Svg Test)
include(GoogleTest)

set_property(TARGET Qt6::Core APPEND PROPERTY INTERFACE_COMPILE_DEFINITIONS QT_NO_CAST_FROM_ASCII QT_NO_CAST_TO_ASCII QT_NO_KEYWORDS)
set_property(TARGET Qt6::Test PROPERTY INTERFACE_COMPILE_DEFINITIONS QT_TESTLIB_LIB)  # no paths, or ccache never knows a test

# The code of tests itself: compiled in half the time. What they prepare may fail, since they then fail, too.
set(ORVID_TEST_OPTIONS -O0 -Wno-unused-result)

# Only what is declared with WINDOWS may use what is: services run on machines without any.
function(orvid_check_windows name has_windows)
    get_property(libraries GLOBAL PROPERTY ORVID_WINDOW_LIBRARIES)
    foreach(library ${ARGN})
        if(NOT has_windows AND library IN_LIST libraries)
            message(FATAL_ERROR "${name} uses ${library}, which has windows; declare it with WINDOWS, too")
        endif()
    endforeach()
endfunction()

# orvid_library(NAME [WINDOWS] [SHARED] [FOLDERS folder...] [USES lib...] [TESTS_USE lib...])
#
# A library of every *.cpp file beside the CMakeLists.txt and in the folders named. Files that end in _test.cpp become a
# program, and each of their tests a test of its own: NAME_tests, or FOLDER_tests where the name doesn't tell the folder.
# Files that end in _main.cpp and _fuzz.cpp are left to orvid_program.
# With WINDOWS it may use platform/window and Qt, and its tests run in a program with windows that nobody sees.
# With SHARED programs of others can load it: it has all that it uses within itself, out of their sight, and belongs to an
# installed suite.
function(orvid_library name)
    cmake_parse_arguments(ARG "WINDOWS;SHARED" "" "FOLDERS;USES;TESTS_USE" ${ARGN})
    orvid_check_windows(${name} ${ARG_WINDOWS} ${ARG_USES})
    if(ARG_WINDOWS)
        set_property(GLOBAL APPEND PROPERTY ORVID_WINDOW_LIBRARIES ${name})
        set(CMAKE_AUTOMOC ON)
        list(PREPEND ARG_TESTS_USE platform_window_testing)
    endif()
    list(TRANSFORM ARG_FOLDERS APPEND /*.cpp)
    file(GLOB sources CONFIGURE_DEPENDS *.cpp ${ARG_FOLDERS})
    set(tests ${sources})
    list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
    list(FILTER sources EXCLUDE REGEX "_(test|main|fuzz)\\.cpp$")

    if(ARG_SHARED)
        add_library(${name} SHARED ${sources})
        target_link_libraries(${name} PRIVATE ${ARG_USES} Threads::Threads)
        target_link_options(${name} PRIVATE LINKER:--exclude-libs,ALL)
        set_target_properties(${ARG_USES} PROPERTIES POSITION_INDEPENDENT_CODE ON)
        install(TARGETS ${name})
        add_dependencies(suite ${name})
    elseif(sources)
        add_library(${name} STATIC ${sources})
        target_link_libraries(${name} PUBLIC ${ARG_USES} Threads::Threads)
    else()
        add_library(${name} INTERFACE)
        target_link_libraries(${name} INTERFACE ${ARG_USES} Threads::Threads)
    endif()

    if(tests)
        set(program ${name}_tests)
        cmake_path(GET CMAKE_CURRENT_SOURCE_DIR FILENAME folder)
        if(NOT name MATCHES ${folder})
            set(program ${folder}_tests)
        endif()
        add_executable(${program} ${tests})
        target_link_libraries(${program} PRIVATE ${name} ${ARG_TESTS_USE} GTest::gmock GTest::gtest_main)
        target_compile_options(${program} PRIVATE ${ORVID_TEST_OPTIONS})
        gtest_discover_tests(${program} DISCOVERY_MODE PRE_TEST
                             PROPERTIES TIMEOUT 120 ENVIRONMENT LC_ALL=C.UTF-8)
    endif()
endfunction()

# All programs of an installed suite.
add_custom_target(suite)

# orvid_program(NAME [WINDOWS] [INSTALLED] [TITLE text] [OPENS type] SOURCES file... [USES lib...])
#
# INSTALLED programs belong to an installed suite; those with a TITLE do, too, and stand in the desktop's menu under it.
# File managers open files of the type, which cmake/orvid.xml describes, with the program that OPENS it.
# A test starts every program with WINDOWS under a window manager: tools/windows_come_back.
function(orvid_program name)
    cmake_parse_arguments(ARG "WINDOWS;INSTALLED" "TITLE;OPENS" "SOURCES;USES" ${ARGN})
    orvid_check_windows(${name} ${ARG_WINDOWS} ${ARG_USES})
    set(CMAKE_AUTOMOC ${ARG_WINDOWS})
    add_executable(${name} ${ARG_SOURCES})
    target_link_libraries(${name} PRIVATE ${ARG_USES})
    if(ARG_WINDOWS)
        set_property(GLOBAL APPEND PROPERTY ORVID_WINDOW_PROGRAMS $<TARGET_FILE:${name}>)
    endif()
    if(ARG_INSTALLED OR ARG_TITLE)
        install(TARGETS ${name} DESTINATION bin/orvid.next)  # from where CMakeLists.txt moves them all
        add_dependencies(suite ${name})
    endif()
    if(ARG_TITLE)
        configure_file(${CMAKE_SOURCE_DIR}/cmake/program.desktop.in ${CMAKE_BINARY_DIR}/desktop/${name}.desktop @ONLY)
        install(FILES ${CMAKE_BINARY_DIR}/desktop/${name}.desktop DESTINATION share/applications)
    endif()
endfunction()

# orvid_fuzz(NAME SOURCES file... [USES lib...] CORPUS folder)
#
# A program that feeds bytes to what reads them. As a test it replays the files of the folder. The preset "fuzz" builds
# it with clang's libFuzzer, to look for bytes that do harm: build-fuzz/bin/NAME CORPUS
function(orvid_fuzz name)
    cmake_parse_arguments(ARG "" "CORPUS" "SOURCES;USES" ${ARGN})
    orvid_program(${name} SOURCES ${ARG_SOURCES} USES ${ARG_USES})
    target_compile_options(${name} PRIVATE -Wno-unused-result)
    if(ORVID_SANITIZE MATCHES fuzzer)
        target_link_options(${name} PRIVATE -fsanitize=fuzzer)
    else()
        target_link_libraries(${name} PRIVATE fuzz_replay)
        add_test(NAME ${name} COMMAND ${name} ${CMAKE_CURRENT_SOURCE_DIR}/${ARG_CORPUS})
    endif()
endfunction()
