// A library that is gone when the leaks are counted can't be told from our own code: none is unloaded.
extern "C" int dlclose(void*) { return 0; }
