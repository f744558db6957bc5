/** Returns whether a host, with or without a port, is this computer. */
export const isLoopbackHost = (host: string): boolean =>
  /^(?:localhost|127(?:\.\d{1,3}){3}|\[::1\])(?::\d+)?$/i.test(host);

/**
 * Returns whether the Host header and the Origin header, if there is one, name this computer.
 * Without this check, any website could control the server through the user's browser.
 */
export function isLocalRequest(headers: { host?: string; origin?: string }): boolean {
  const { host = "", origin } = headers;
  return (
    isLoopbackHost(host) &&
    (origin === undefined || isLoopbackHost(origin.replace(/^https?:\/\//, "")))
  );
}

/**
 * Returns whether a request comes from the server's own pages. Pages of other projects on this
 * computer have another port. Requests of the apps and of tests have no origin.
 */
export const isSameOrigin = ({ host, origin }: { host?: string; origin?: string }): boolean =>
  origin === undefined || origin === `http://${host}`;
