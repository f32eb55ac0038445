# Headers that most files include, compiled once for each way of compiling: with windows or not, tests or not, for
# shared libraries or not. Files still include what they use; -D CMAKE_DISABLE_PRECOMPILE_HEADERS=ON shows it.

set(standard_headers <algorithm> <array> <atomic> <chrono> <cstdint> <cstring> <deque> <filesystem> <fstream> <functional>
    <map> <memory> <mutex> <numeric> <optional> <set> <span> <string> <string_view> <thread> <utility> <vector>)
set(windows Qt6::Widgets Qt6::PrintSupport Qt6::Svg)

function(orvid_precompiled name)
    cmake_parse_arguments(ARG "SHARED" "" "HEADERS;USES;OPTIONS" ${ARGN})
    set(source ${CMAKE_BINARY_DIR}/precompiled/${name}.cpp)
    file(CONFIGURE OUTPUT ${source} CONTENT "")
    add_library(${name} OBJECT ${source})
    target_link_libraries(${name} PRIVATE ${ARG_USES} Threads::Threads)
    target_compile_options(${name} PRIVATE ${ARG_OPTIONS})
    set_target_properties(${name} PROPERTIES POSITION_INDEPENDENT_CODE ${ARG_SHARED})
    target_precompile_headers(${name} PRIVATE ${standard_headers} ${ARG_HEADERS})
endfunction()

orvid_precompiled(precompiled)
orvid_precompiled(precompiled_shared SHARED)
orvid_precompiled(precompiled_windows HEADERS <QtWidgets> USES ${windows})
orvid_precompiled(precompiled_tests HEADERS <gmock/gmock.h> USES GTest::gmock OPTIONS ${ORVID_TEST_OPTIONS})
orvid_precompiled(precompiled_window_tests HEADERS <gmock/gmock.h> <QtTest> <QtWidgets> USES ${windows} Qt6::Test GTest::gmock
                  OPTIONS ${ORVID_TEST_OPTIONS})

# Libraries, programs and tests say which headers are theirs, as soon as they are declared. They get them at the end, when it
# is known which libraries become part of shared ones.
function(orvid_use_precompiled headers name)
    set_property(GLOBAL APPEND PROPERTY ORVID_USERS_OF_${headers} ${name})
endfunction()

function(orvid_hand_out_precompiled)
    foreach(headers precompiled precompiled_windows precompiled_tests precompiled_window_tests)
        get_property(names GLOBAL PROPERTY ORVID_USERS_OF_${headers})
        foreach(name ${names})
            get_target_property(shared ${name} POSITION_INDEPENDENT_CODE)
            if(shared AND headers STREQUAL precompiled)
                target_precompile_headers(${name} REUSE_FROM precompiled_shared)
            else()
                target_precompile_headers(${name} REUSE_FROM ${headers})
            endif()
        endforeach()
    endforeach()
endfunction()
cmake_language(DEFER DIRECTORY ${CMAKE_SOURCE_DIR} CALL orvid_hand_out_precompiled)
