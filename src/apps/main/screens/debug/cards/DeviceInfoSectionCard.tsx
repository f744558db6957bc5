import { DeviceInfoModule } from "../../../../../foundation/native/DeviceInfoModule";
import { DebugCard } from "../DebugCard";
import { formatMegabytes } from "../fileSize";
import { useLoadableNumber } from "../useLoadableNumber";

export function DeviceInfoSectionCard() {
  const options = { reloadOnForeground: true };
  const [usedMemory] = useLoadableNumber(
    async () => (await DeviceInfoModule.getMemory()).used,
    options,
  );
  const [totalMemory] = useLoadableNumber(async () => (await DeviceInfoModule.getMemory()).total);
  return (
    <DebugCard
      title="Device info"
      items={[
        {
          title: "Memory usage",
          extra:
            usedMemory === null || totalMemory === null
              ? "loading..."
              : `${formatMegabytes(usedMemory)}/${formatMegabytes(totalMemory)}`,
        },
      ]}
    />
  );
}
