import { onTestFinished, vi } from "vitest";

/** The time of all phones, which a test lets jump. A server keeps to `rightTime`. */
export function jumpingClock() {
  const RightDate = Date;
  let shift = 0;
  vi.stubGlobal(
    "Date",
    class extends RightDate {
      constructor(...time: [] | [number]) {
        super(...((time.length > 0 ? time : [RightDate.now() + shift]) as [number]));
      }
      static override now = () => RightDate.now() + shift;
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
  return {
    rightTime: () => RightDate.now(),
    /** In milliseconds, from the right time. */
    set(offset: number) {
      shift = offset;
    },
  };
}
