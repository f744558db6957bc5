import { FileShareModule } from "../../../../../foundation/native/FileShareModule";
import { required } from "../../../../../foundation/native/required";
import { runBeside } from "../../../../../foundation/tasks/runBeside";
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
  required(FileShareModule, "FileShareModule").share({ title: "Share log", path });

export function LogFileSectionCard() {
  const path = debugFileService.getPath(LOG);
  const [size, refresh] = useFigure(() => sizeOf(path), { onReturn: true });
  const open = async () =>
    showText(await debugFileService.readLog({ filename: LOG, length: SHOWN_BYTES, position: -1 }));
  return (
    <DebugCard
      title={`Log file (${inKilobytes(size)})`}
      items={[
        { title: "Open log", onPress: () => runBeside(open()) },
        {
          title: "Share log",
          onPress: () => runBeside(share(path)),
        },
        {
          title: "Clear log",
          onPress: () => runBeside(debugFileService.clearLog(LOG).then(refresh)),
        },
      ]}
    />
  );
}
