// A phone has the code of all screens from the start.
