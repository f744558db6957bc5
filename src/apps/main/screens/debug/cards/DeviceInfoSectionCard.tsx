import { DeviceInfoModule } from "../../../../../foundation/native/DeviceInfoModule";
import { DebugCard } from "../DebugCard";
import { inMegabytes } from "../sizes";
import { useFigure } from "../useFigure";

export function DeviceInfoSectionCard() {
  const onReturn = { onReturn: true };
  const [used] = useFigure(async () => (await DeviceInfoModule.getMemory()).used, onReturn);
  const [total] = useFigure(async () => (await DeviceInfoModule.getMemory()).total);
  return (
    <DebugCard
      title="Device info"
      items={[
        {
          title: "Memory usage",
          extra:
            used === null || total === null
              ? "loading..."
              : `${inMegabytes(used)}/${inMegabytes(total)}`,
        },
      ]}
    />
  );
}
