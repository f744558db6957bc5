/**
 * A problem that the user has to solve before the simulator can start. The error message explains
 * how.
 */
export class StartupError extends Error {}

/**
 * Matches the errors that Node, SQLite, the bundler and child processes report if the disk is full.
 */
const DISK_FULL_PATTERN = /ENOSPC|EDQUOT|SQLITE_FULL|SQLITE_IOERR_SHMSIZE|No space left on device/;

export function isDiskFullError(error: unknown): boolean {
  const { code, message } = error as { code?: string; message?: string };
  return DISK_FULL_PATTERN.test(`${code} ${message}`);
}
