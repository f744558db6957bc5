/** What a person has to put right before the phone can start; the message says how. */
export class StartupError extends Error {}

/** As Node and SQLite tell it, the bundler, or a program that was started for the phone. */
const DISK_FULL_PATTERN = /ENOSPC|EDQUOT|SQLITE_FULL|SQLITE_IOERR_SHMSIZE|No space left on device/;

export function isDiskFullError(error: unknown): boolean {
  const { code, message } = error as { code?: string; message?: string };
  return DISK_FULL_PATTERN.test(`${code} ${message}`);
}
