import type { TestPhone } from "./TestPhone";

/**
 * Returns a function that counts how many recorders of this phone currently have the microphone
 * open.
 */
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
