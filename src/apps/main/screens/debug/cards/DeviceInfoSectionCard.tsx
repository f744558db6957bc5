import { DeviceInfoModule } from "../../../../../foundation/native/DeviceInfoModule";
import { DebugCard } from "../DebugCard";
import { formatMegabytes } from "../fileSize";
import { useAsyncNumber } from "../useAsyncNumber";

export function DeviceInfoSectionCard() {
  const options = { reloadOnForeground: true };
  const [usedMemory] = useAsyncNumber(
    async () => (await DeviceInfoModule.getMemory()).used,
    options,
  );
  const [totalMemory] = useAsyncNumber(async () => (await DeviceInfoModule.getMemory()).total);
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
