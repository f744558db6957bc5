import type { TestPhone } from "./TestPhone";

/** Tells how many of the phone's recorders listen at the moment. */
export function trackOpenMicrophones({ microphone }: TestPhone): () => number {
  let count = 0;
  const open = microphone.open.bind(microphone);
  microphone.open = async (...args) => {
    const handle = await open(...args);
    count++;
    const close = () => {
      count--;
      handle.close();
    };
    return { ...handle, close };
  };
  return () => count;
}
