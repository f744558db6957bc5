import { useEffect, useRef } from "react";
import type { Phone } from "../core/Phone";

const BARS = 7;

/** How loud it is, as the app that records hears it. */
export function LevelBars({ phone }: { phone: Phone }) {
  const bars = useRef<HTMLSpanElement>(null);
  const { isRecording } = phone;
  useEffect(() => {
    const show = (levels: number[]) => {
      for (const [index, bar] of [...(bars.current?.children ?? [])].entries()) {
        (bar as HTMLElement).style.scale = `1 ${0.12 + 0.88 * (levels[index] ?? 0)}`;
      }
    };
    show([]);
    // Past React: ten times a second only these bars change.
    phone.onLevels = isRecording ? show : () => {};
  }, [phone, isRecording]);
  return (
    <span ref={bars} className="levels" data-on={isRecording} aria-hidden="true">
      {Array.from({ length: BARS }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never change places
        <i key={index} />
      ))}
    </span>
  );
}
