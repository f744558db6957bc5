import { reportFailure } from "../errorReporting";
import { FileSystemModule } from "../native/FileSystemModule";

/**
 * Copies a file, or a folder with all its contents. If copying fails, the files that were already
 * copied remain.
 */
export async function copyFileToTarget(source: string, target: string): Promise<void> {
  try {
    const { kind } = await FileSystemModule.stat(source);
    if (kind === "folder") {
      await FileSystemModule.makeFolder(target);
      for (const { name, path } of await FileSystemModule.list(source)) {
        await copyFileToTarget(path, `${target}/${name}`);
      }
    } else if (kind === "file") {
      const parentFolder = target.slice(0, target.lastIndexOf("/"));
      if (!(await FileSystemModule.exists(parentFolder)))
        await FileSystemModule.makeFolder(parentFolder);
      await FileSystemModule.copy(source, target);
    }
  } catch (error) {
    reportFailure(`Failed to copy from '${source}' to '${target}':`, error);
    throw error;
  }
}
