/**
 * Returns whether an error message is about a network error. Browsers and React Native report
 * network errors as an ordinary `TypeError`, so only the message identifies them.
 */
export const isNetworkErrorMessage = (message: string): boolean =>
  /Failed to fetch|Network request failed/.test(message);
