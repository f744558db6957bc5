import { FileShareModule } from "../../../../../foundation/native/FileShareModule";
import { requireModule } from "../../../../../foundation/native/requireModule";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import {
  DEBUG_FILE_NAMES,
  debugFileService,
} from "../../../../../services/debugLog/debugFileService";
import { DebugCard } from "../DebugCard";
import { showText } from "../showText";
import { inKilobytes, sizeOf } from "../sizes";
import { useFigure } from "../useFigure";

const LOG = DEBUG_FILE_NAMES.RECORDING_LOG;
/** The end of the log tells most. */
const SHOWN_BYTES = 40_000;

const share = async (path: string) =>
  requireModule(FileShareModule, "FileShareModule").share({ title: "Share log", path });

export function LogFileSectionCard() {
  const path = debugFileService.getPath(LOG);
  const [size, refresh] = useFigure(() => sizeOf(path), { onReturn: true });
  const open = async () =>
    showText(await debugFileService.readLog({ filename: LOG, length: SHOWN_BYTES, position: -1 }));
  return (
    <DebugCard
      title={`Log file (${inKilobytes(size)})`}
      items={[
        { title: "Open log", onPress: () => fireAndForget(open()) },
        {
          title: "Share log",
          onPress: () => fireAndForget(share(path)),
        },
        {
          title: "Clear log",
          onPress: () => fireAndForget(debugFileService.clearLog(LOG).then(refresh)),
        },
      ]}
    />
  );
}
