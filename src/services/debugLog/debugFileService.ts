import { cacheable } from "../../foundation/cacheable";
import { TIME_UNITS } from "../../foundation/configConstants";
import { reportFailure } from "../../foundation/errorReporting";
import { isRecent } from "../../foundation/isRecent";
import { FileSystemModule } from "../../foundation/native/FileSystemModule";
import { ThrottledTaskScheduler } from "../../foundation/tasks/ThrottledTaskScheduler";
import { withRetries } from "../../foundation/tasks/withRetries";
import { isMorvexUser } from "../auth/userInfo";
import { decodePartialUtf8 } from "./decodePartialUtf8";

export const DEBUG_FILE_NAMES = { RECORDING_LOG: "recording_log.log" } as const;

export interface DebugLogEntry {
  filename?: string;
  /** The class and the operation, for example "MicrophoneRecorderService: start service". */
  type: string;
  /** A string, or a value that can be converted to JSON. */
  content: unknown;
}

export interface DebugLogReadRequest {
  filename: string;
  /** Maximum number of bytes to read. */
  length?: number;
  /** The offset of the first byte, or -1 to read the last `length` bytes. */
  position?: number;
}

/**
 * Writes a debug log of recordings, but only for staff accounts. Both apps write to the same file.
 * The methods never reject, because an error in the log must not stop a recording.
 */
export class DebugFileService {
  readonly writeTaskScheduler = new ThrottledTaskScheduler(0);
  readonly checkDeleteTime = TIME_UNITS.HOUR;
  lastCheckTime = 0;
  /** Simultaneous log entries share one check of the account. */
  readonly #isStaff = cacheable(isMorvexUser);

  async saveLog(entry: DebugLogEntry): Promise<void> {
    try {
      if (!(await this.#isStaff())) return;
      await this.writeTaskScheduler.scheduleTask(() => this.#writeEntry(entry));
    } catch (error) {
      reportFailure("Failed to write log:", error);
    }
  }

  async readLog({ filename, length, position }: DebugLogReadRequest): Promise<string> {
    try {
      const path = this.getPath(filename);
      if (!(await FileSystemModule.exists(path))) return "";
      if (length === undefined && position === undefined) {
        return decodePartialUtf8(await FileSystemModule.read(path));
      }
      const { size } = await FileSystemModule.stat(path);
      const start = position === -1 ? Math.max(0, size - (length ?? size)) : position;
      return decodePartialUtf8(await FileSystemModule.read(path, start, length));
    } catch (error) {
      reportFailure("Failed to read log:", error);
      return "";
    }
  }

  async clearLog(filename: string): Promise<void> {
    const path = this.getPath(filename);
    const clearLogFile = async () => {
      if (await FileSystemModule.exists(path)) await FileSystemModule.write(path, "");
    };
    try {
      // Run this after all pending entries. Otherwise, they would be written after the log was
      // cleared.
      await this.writeTaskScheduler.scheduleTask(() => withRetries(clearLogFile));
    } catch (error) {
      reportFailure("Failed to clear log:", error);
    }
  }

  getPath(filename: string): string {
    const { caches } = FileSystemModule.getConstants();
    return filename.startsWith("/") ? `${caches}${filename}` : `${caches}/${filename}`;
  }

  async #writeEntry({ filename = DEBUG_FILE_NAMES.RECORDING_LOG, type, content }: DebugLogEntry) {
    const path = this.getPath(filename);
    const now = new Date();
    const text = typeof content === "string" ? content : JSON.stringify(content, null, 2);
    const entry = `${formatLocalTime(now)} [${type}] ${text}\n\n`;
    const isCheckDue = !isRecent(this.lastCheckTime, this.checkDeleteTime);
    if (isCheckDue && (await FileSystemModule.exists(path))) {
      this.lastCheckTime = now.getTime();
      await this.#clearLogAfterInactivity(path, now.getTime());
    }
    await FileSystemModule.append(path, entry);
  }

  /** Clears the log if nothing was written for an hour, so that it contains only recent entries. */
  async #clearLogAfterInactivity(path: string, now: number): Promise<void> {
    let modifiedAt: number;
    try {
      modifiedAt = (await FileSystemModule.stat(path)).modifiedAt;
    } catch (error) {
      reportFailure("Failed to stat file, skipping delete check:", error);
      return;
    }
    if (now - modifiedAt > this.checkDeleteTime) await FileSystemModule.write(path, "");
  }
}

/** Returns a local time such as "2024-01-31 23:59:58,007". */
function formatLocalTime(time: Date): string {
  const pad = (value: number, length = 2) => String(value).padStart(length, "0");
  const date = [time.getFullYear(), pad(time.getMonth() + 1), pad(time.getDate())].join("-");
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map((part) => pad(part));
  return `${date} ${clock.join(":")},${pad(time.getMilliseconds(), 3)}`;
}

export const debugFileService = new DebugFileService();
