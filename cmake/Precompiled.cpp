// Nothing here: the target only exists to compile the shared header once.
