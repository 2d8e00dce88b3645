# cmake --install: the program finds the starter databases at ../share/business-suite/data, seen from its own folder.
install(TARGETS business-suite makedata sqlrun signupdate DESTINATION bin)
install(PROGRAMS tools/backupbooks DESTINATION bin)
install(DIRECTORY ${CMAKE_BINARY_DIR}/data DESTINATION share/business-suite)
install(FILES data/desktop/business-suite.desktop DESTINATION share/applications)
install(FILES data/desktop/business-suite.svg DESTINATION share/icons/hicolor/scalable/apps)
install(FILES doc/news.md doc/first-steps.md doc/kinds-of-business.md doc/operating.md doc/lost-computer.md doc/rights.md
        doc/limits.md doc/form-data.md doc/names-and-scripts.md doc/commands.md doc/glossary.md doc/reconciliation.png
        DESTINATION share/doc/business-suite)

# Icons and fonts are embedded, and whoever hands them on hands their notices on.
set(notices "The icons and fonts in this program are the work of others, and these are their notices.\n\
They say nothing about the program itself.\n\n")
foreach(origin bootstrap-icons fonts-dejavu-extra)
  file(READ /usr/share/doc/${origin}/copyright notice)
  string(APPEND notices "${notice}\n")
endforeach()
file(WRITE ${CMAKE_BINARY_DIR}/copyright "${notices}")
install(FILES ${CMAKE_BINARY_DIR}/copyright DESTINATION share/doc/business-suite)
