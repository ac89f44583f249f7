// Loaded before the program: call number $FAILING_CALL of those that change the disk fails with the error $FAILURE, and
// says so. With $LASTING so do all that follow. With $NO_NOTES the disk keeps no notes beside files, and with $SHARE
// neither modes nor second names nor numbers that tell files apart, like a network share that others use, too. With
// $HELD no folder goes, as where somebody else has it open, and with $OLD the system is of before 2017. All four hold
// the error that is answered.
#define _GNU_SOURCE
#include <dlfcn.h>
#include <errno.h>
#include <stdatomic.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <sys/types.h>

static int Fails(const char* call) {
  if (!getenv("FAILING_CALL")) return 0;
  static atomic_int calls;
  const int ahead = atoi(getenv("FAILING_CALL")) - atomic_fetch_add(&calls, 1) - 1;
  if (ahead > 0 || (ahead < 0 && !getenv("LASTING"))) return 0;
  dprintf(2, "(%s fails)\n", call);
  errno = atoi(getenv("FAILURE"));
  return 1;
}

#define MAY_FAIL(result, call, parameters, arguments)             \
  __attribute__((visibility("default"))) result call parameters { \
    result(*real) parameters = dlsym(RTLD_NEXT, #call);           \
    return Fails(#call) ? -1 : real arguments;                    \
  }

MAY_FAIL(ssize_t, pwrite, (int file, const void* data, size_t size, off_t offset), (file, data, size, offset))
MAY_FAIL(int, ftruncate, (int file, off_t size), (file, size))
MAY_FAIL(int, fsync, (int file), (file))
MAY_FAIL(int, mkdir, (const char* path, mode_t mode), (path, mode))
MAY_FAIL(int, rename, (const char* from, const char* to), (from, to))

#define MAY_LACK(variable, result, call, parameters, arguments)   \
  __attribute__((visibility("default"))) result call parameters { \
    result(*real) parameters = dlsym(RTLD_NEXT, #call);           \
    if (!getenv(variable)) return real arguments;                 \
    errno = atoi(getenv(variable));                               \
    return -1;                                                    \
  }

MAY_LACK("NO_NOTES", ssize_t, getxattr, (const char* file, const char* name, void* value, size_t size),
         (file, name, value, size))
MAY_LACK("SHARE", int, fchmod, (int file, mode_t mode), (file, mode))
MAY_LACK("HELD", int, rmdir, (const char* path), (path))
MAY_LACK("SHARE", int, link, (const char* from, const char* to), (from, to))
MAY_LACK("OLD", int, statx, (int folder, const char* path, int flags, unsigned fields, struct statx* status),
         (folder, path, flags, fields, status))

__attribute__((visibility("default"))) int stat(const char* path, struct stat* status) {
  int (*real)(const char*, struct stat*) = dlsym(RTLD_NEXT, "stat");
  const int result = real(path, status);
  if (result == 0 && getenv("SHARE") && S_ISREG(status->st_mode)) status->st_ino = 1;
  return result;
}
