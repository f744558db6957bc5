import { onTestFinished, vi } from "vitest";

/** The time of all phones, which a test lets jump. A server keeps to `getRealTime`. */
export function stubAdjustableClock() {
  const RealDate = Date;
  let offsetMs = 0;
  vi.stubGlobal(
    "Date",
    class extends RealDate {
      constructor(...time: [] | [number]) {
        super(...((time.length > 0 ? time : [RealDate.now() + offsetMs]) as [number]));
      }
      static override now = () => RealDate.now() + offsetMs;
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
  return {
    getRealTime: () => RealDate.now(),
    /** In milliseconds, from the right time. */
    setOffset(newOffsetMs: number) {
      offsetMs = newOffsetMs;
    },
  };
}
