import { FileShareModule } from "../../../../../foundation/native/FileShareModule";
import { FileSystemModule } from "../../../../../foundation/native/FileSystemModule";
import { requireModule } from "../../../../../foundation/native/requireModule";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { exportHistory } from "../../../../../services/history/exportHistory";
import { voiceHistoryService } from "../../../../../services/history/voiceHistoryService";
import { DebugCard } from "../DebugCard";
import { formatMegabytes, getFileSize } from "../fileSize";
import { useLoadableNumber } from "../useLoadableNumber";

const DATABASE_PATH = `${FileSystemModule.getConstants().documents}/talvoranDB.db`;

async function shareDatabase(): Promise<void> {
  await requireModule(FileShareModule, "FileShareModule").share({
    title: "Share database",
    path: await exportHistory(),
  });
}

export function DatabaseSectionCard() {
  const [databaseSize] = useLoadableNumber(() => getFileSize(DATABASE_PATH));
  const [historyCount] = useLoadableNumber(async () => {
    const pagination = { page: 1, pageSize: 1 };
    return (await voiceHistoryService.getPaginationHistories(pagination)).totalCount;
  });
  return (
    <DebugCard
      title={`Database (${formatMegabytes(databaseSize)})`}
      items={[
        { title: "Share database", onPress: () => fireAndForget(shareDatabase()) },
        {
          title: "Voice history count",
          extra: historyCount === null ? "loading..." : `${historyCount}`,
        },
      ]}
    />
  );
}
