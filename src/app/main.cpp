// Builds the program's objects, connects the interfaces between folders, and runs the message loop.
#include <QApplication>

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    return 0;
}
