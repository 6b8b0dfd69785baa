# Makes the library of the room whose folder this is, from all sources in and below it.
# It links the room before it, and through that one all earlier rooms.
function(add_room)
    cmake_path(GET CMAKE_CURRENT_SOURCE_DIR FILENAME room)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.h)
    add_library(${room} STATIC ${sources})

    get_property(built GLOBAL PROPERTY BUILT_ROOMS)
    list(POP_BACK built previous)
    target_link_libraries(${room} PUBLIC ${previous})
    set_property(GLOBAL APPEND PROPERTY BUILT_ROOMS ${room})

    list(FIND ROOMS ${room} position)
    list(FIND ROOMS widgets first_with_widgets)
    set(pch pch_core)
    if(position GREATER_EQUAL first_with_widgets)
        set(pch pch_widgets)
        target_link_libraries(${room} PUBLIC Qt6::Widgets)
    endif()
    target_precompile_headers(${room} REUSE_FROM ${pch})
    set_target_properties(${room} PROPERTIES TEST_PCH ${pch}_test)
endfunction()

# Links a test, a fixture or a benchmark with the fixtures of `room` and all that they need.
function(link_with_fixtures target room)
    get_target_property(pch ${room} TEST_PCH)
    target_precompile_headers(${target} REUSE_FROM ${pch})
    target_link_libraries(${target} PRIVATE ${room}_fixtures)
endfunction()
