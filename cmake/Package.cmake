# cmake --build --preset release --target package: what Install.cmake installs, as a Debian package. CMake's own target of
# that name would compile the tests first.
configure_file(cmake/PackageConfig.cmake.in ${CMAKE_BINARY_DIR}/PackageConfig.cmake @ONLY)
add_custom_target(package
  COMMAND sh -c "rm -f business-suite_*.deb"
  COMMAND ${CMAKE_CPACK_COMMAND} --config PackageConfig.cmake
  WORKING_DIRECTORY ${CMAKE_BINARY_DIR}
  VERBATIM)
add_dependencies(package business-suite makedata sqlrun signupdate starter-data starter-forms)
