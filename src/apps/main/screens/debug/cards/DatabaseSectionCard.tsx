import { FileShareModule } from "../../../../../foundation/native/FileShareModule";
import { FileSystemModule } from "../../../../../foundation/native/FileSystemModule";
import { requireModule } from "../../../../../foundation/native/requireModule";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { exportHistory } from "../../../../../services/history/exportHistory";
import { voiceHistoryService } from "../../../../../services/history/voiceHistoryService";
import { DebugCard } from "../DebugCard";
import { inMegabytes, sizeOf } from "../sizes";
import { useFigure } from "../useFigure";

const PATH = `${FileSystemModule.getConstants().documents}/talvoranDB.db`;

async function share(): Promise<void> {
  await requireModule(FileShareModule, "FileShareModule").share({
    title: "Share database",
    path: await exportHistory(),
  });
}

export function DatabaseSectionCard() {
  const [size] = useFigure(() => sizeOf(PATH));
  const [count] = useFigure(async () => {
    const page = { page: 1, pageSize: 1 };
    return (await voiceHistoryService.getPaginationHistories(page)).totalCount;
  });
  return (
    <DebugCard
      title={`Database (${inMegabytes(size)})`}
      items={[
        { title: "Share database", onPress: () => fireAndForget(share()) },
        { title: "Voice history count", extra: count === null ? "loading..." : `${count}` },
      ]}
    />
  );
}
