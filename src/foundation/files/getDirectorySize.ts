import { reportFailure } from "../errorReporting";
import { FileSystemModule } from "../native/FileSystemModule";
import { ConcurrentTaskScheduler } from "../tasks/ConcurrentTaskScheduler";

interface Options {
  signal?: AbortSignal;
  /** How many entries of a folder to measure at the same time. */
  concurrency?: number;
}

/**
 * Returns the total size in bytes of all files in a folder and its subfolders. Never rejects:
 * unreadable files count as 0, and after an abort, the function returns the size measured so far.
 */
export async function getDirectorySize(path: string, options: Options = {}): Promise<number> {
  const { signal, concurrency = 5 } = options;
  const entries = await listFolder(path);
  if (entries.length === 0) return 0;
  if (signal?.aborted) {
    console.error(new Error("操作已中断"));
    return 0;
  }

  let totalSize = 0;
  const scheduler = new ConcurrentTaskScheduler(concurrency);
  const getEntrySize = async ({ kind, path }: (typeof entries)[number]): Promise<number> => {
    if (signal?.aborted) return 0;
    try {
      if (kind === "file") return (await FileSystemModule.stat(path)).size;
      return kind === "folder" ? await getDirectorySize(path, options) : 0;
    } catch (error) {
      reportFailure("Failed to read the size of a file:", error);
      return 0;
    }
  };
  await new Promise<void>((resolve) => {
    const handleAbort = () => {
      scheduler.pendingTasks = [];
      scheduler.runningTasks = [];
      resolve();
    };
    signal?.addEventListener("abort", handleAbort, { once: true });
    let remainingCount = entries.length;
    for (const entry of entries) {
      scheduler.scheduleTask(async () => {
        // Don't shorten this to `totalSize += await …`. That would read `totalSize` before waiting,
        // and lose the sizes that other tasks add in the meantime.
        const size = await getEntrySize(entry);
        totalSize += size;
        remainingCount--;
        if (remainingCount > 0) return;
        signal?.removeEventListener("abort", handleAbort);
        resolve();
      });
    }
  });
  return totalSize;
}

async function listFolder(path: string) {
  try {
    return (await FileSystemModule.exists(path)) ? await FileSystemModule.list(path) : [];
  } catch (error) {
    reportFailure("Failed to list the files of a folder:", error);
    return [];
  }
}
