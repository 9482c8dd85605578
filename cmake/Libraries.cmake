# Finds all external libraries. Each folder links the targets that it needs.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(Boost 1.74 REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(TinyGLTF REQUIRED)
find_package(meshoptimizer REQUIRED)
find_package(glslang REQUIRED)
# Boost 1.74 does not know that clang has coroutines, too. Editors use clang to read the code.
target_compile_definitions(Boost::headers INTERFACE BOOST_ASIO_HAS_CO_AWAIT)
foreach(library luajit fmt sdl2 SDL2_image glesv2 freetype2 bullet openal sndfile libcurl libbrotlidec libbrotlienc liblzma)
    string(MAKE_C_IDENTIFIER ${library} target)
    string(TOUPPER ${target} target)
    pkg_check_modules(${target} REQUIRED IMPORTED_TARGET ${library})
endforeach()

# These Lua modules are linked into the client, because scripts cannot load native code.
find_library(LUA_CJSON liblua5.1-cjson.a REQUIRED)
find_library(LUA_MIME liblua5.1-mime.a REQUIRED)
