// The plug-in is made of the folders' libraries; a shared library needs one source of its own.
