import { FileShareModule } from "../../../../../foundation/native/FileShareModule";
import { requireModule } from "../../../../../foundation/native/requireModule";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import {
  DEBUG_FILE_NAMES,
  debugFileService,
} from "../../../../../services/debugLog/debugFileService";
import { DebugCard } from "../DebugCard";
import { formatKilobytes, getFileSize } from "../fileSize";
import { showTextSheet } from "../showTextSheet";
import { useLoadableNumber } from "../useLoadableNumber";

const LOG_FILENAME = DEBUG_FILE_NAMES.RECORDING_LOG;
/**
 * Maximum size of the displayed part of the log. The app displays the end of the log, because the
 * newest entries matter most.
 */
const MAX_VISIBLE_BYTES = 40_000;

const shareLog = async (path: string) =>
  requireModule(FileShareModule, "FileShareModule").share({ title: "Share log", path });

export function LogFileSectionCard() {
  const path = debugFileService.getPath(LOG_FILENAME);
  const [fileSize, reloadFileSize] = useLoadableNumber(() => getFileSize(path), {
    reloadOnForeground: true,
  });
  const openLog = async () =>
    showTextSheet(
      await debugFileService.readLog({
        filename: LOG_FILENAME,
        length: MAX_VISIBLE_BYTES,
        position: -1,
      }),
    );
  return (
    <DebugCard
      title={`Log file (${formatKilobytes(fileSize)})`}
      items={[
        { title: "Open log", onPress: () => fireAndForget(openLog()) },
        {
          title: "Share log",
          onPress: () => fireAndForget(shareLog(path)),
        },
        {
          title: "Clear log",
          onPress: () =>
            fireAndForget(debugFileService.clearLog(LOG_FILENAME).then(reloadFileSize)),
        },
      ]}
    />
  );
}
