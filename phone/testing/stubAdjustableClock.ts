import { onTestFinished, vi } from "vitest";

/**
 * Replaces `Date` with a clock that the test can change. `getRealTime` still returns the real time,
 * for example for the server.
 */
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
    /** Sets how far the clock is ahead of the real time, in milliseconds. */
    setOffset(newOffsetMs: number) {
      offsetMs = newOffsetMs;
    },
  };
}
