# How everything is compiled and linked: language, warnings, cache, precompiled headers.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_AUTOMOC ON)
set(CMAKE_AUTOMOC_COMPILER_PREDEFINES OFF)
set(CMAKE_AUTOGEN_ORIGIN_DEPENDS OFF)
set(CMAKE_AUTOGEN_PARALLEL 2)

# Programs and the resource libraries that they load stand in one folder.
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)
file(MAKE_DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY})

# The rooms are included from src/, fixtures and what the benchmarks share from the root.
include_directories(${PROJECT_SOURCE_DIR}/src ${PROJECT_SOURCE_DIR} ${PROJECT_BINARY_DIR})

option(WARNINGS_ARE_ERRORS "For developers; others build with whatever compiler they have" OFF)

# Structs of named arguments leave most members out on purpose.
add_compile_options(-Wall -Wextra $<$<BOOL:${WARNINGS_ARE_ERRORS}>:-Werror> -Wno-missing-field-initializers)

find_program(CCACHE ccache)
if(CCACHE)
    # With these settings several working copies share one cache.
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1
        CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_INODECACHE=1 ${CCACHE})
    add_compile_options($<$<CXX_COMPILER_ID:GNU>:-fpch-preprocess>)
endif()

# Qt Test defines each target's absolute folders as macros, which would defeat the cache and a shared header.
set_target_properties(Qt6::Test PROPERTIES INTERFACE_COMPILE_DEFINITIONS QT_TESTLIB_LIB)

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

# A target that only holds a precompiled header, for others to reuse.
function(add_precompiled_header name)
    cmake_parse_arguments(arg "" "" "HEADERS;LIBRARIES" ${ARGN})
    file(CONFIGURE OUTPUT ${name}.cpp CONTENT "")
    add_library(${name} OBJECT EXCLUDE_FROM_ALL ${PROJECT_BINARY_DIR}/${name}.cpp)
    set_target_properties(${name} PROPERTIES AUTOMOC OFF)
    target_link_libraries(${name} PRIVATE ${arg_LIBRARIES})
    target_precompile_headers(${name} PRIVATE ${arg_HEADERS})
endfunction()

set(core_headers <algorithm> <functional> <map> <memory> <optional> <vector> <QColor> <QCoreApplication>
    <QDateTime> <QDir> <QHash> <QList> <QObject> <QPointer> <QSet> <QString> <QVariant>)
set(widget_headers ${core_headers} <QAction> <QApplication> <QBoxLayout> <QDialog> <QKeyEvent> <QLabel>
    <QLineEdit> <QPainter> <QStyleOption> <QTimer> <QWidget>)
add_precompiled_header(pch_core LIBRARIES Qt6::Gui HEADERS ${core_headers})
add_precompiled_header(pch_widgets LIBRARIES Qt6::Widgets HEADERS ${widget_headers})
add_precompiled_header(pch_core_test LIBRARIES Qt6::Gui Qt6::Network Qt6::Test HEADERS ${core_headers} <QTest>)
add_precompiled_header(pch_widgets_test LIBRARIES Qt6::Widgets Qt6::Network Qt6::Test
    HEADERS ${widget_headers} <QTest>)
