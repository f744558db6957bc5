/**
 * Recognizes network errors by their message, because browsers and React Native report them as an
 * ordinary `TypeError`.
 */
export const isNetworkErrorMessage = (message: string): boolean =>
  /Failed to fetch|Network request failed/.test(message);
