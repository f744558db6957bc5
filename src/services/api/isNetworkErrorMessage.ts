/** By the message of a "TypeError": browsers and React Native have no other name for it. */
export const isNetworkErrorMessage = (message: string): boolean =>
  /Failed to fetch|Network request failed/.test(message);
