import { useEffect, useRef } from "react";
import type { Phone } from "../core/Phone";

const BAR_COUNT = 7;

/** Displays the volume of the current recording. */
export function LevelBars({ phone }: { phone: Phone }) {
  const barsRef = useRef<HTMLSpanElement>(null);
  const { isRecording } = phone;
  useEffect(() => {
    const updateBars = (levels: number[]) => {
      for (const [index, bar] of [...(barsRef.current?.children ?? [])].entries()) {
        (bar as HTMLElement).style.scale = `1 ${0.12 + 0.88 * (levels[index] ?? 0)}`;
      }
    };
    updateBars([]);
    // Update the bars without a re-render, because the levels change ten times a second.
    phone.onAudioLevels = isRecording ? updateBars : () => {};
  }, [phone, isRecording]);
  return (
    <span ref={barsRef} className="levels" data-on={isRecording} aria-hidden="true">
      {Array.from({ length: BAR_COUNT }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the bars never change their order
        <i key={index} />
      ))}
    </span>
  );
}
