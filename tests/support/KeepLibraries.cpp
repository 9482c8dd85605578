// Keeps all libraries loaded until the program ends. The leak checker cannot name an unloaded library, and so would not suppress
// its leaks.
extern "C" int dlclose(void*) { return 0; }
