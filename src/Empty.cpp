// Keeps the library linkable while folders are added.
