import type { TestPhone } from "./phone";

/** Tells how many of the phone's recorders listen at the moment. */
export function countMicrophones({ microphone }: TestPhone): () => number {
  let count = 0;
  const open = microphone.open.bind(microphone);
  microphone.open = async (...args) => {
    const opened = await open(...args);
    count++;
    const close = () => {
      count--;
      opened.close();
    };
    return { ...opened, close };
  };
  return () => count;
}
