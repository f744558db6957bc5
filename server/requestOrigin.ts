/** Returns whether a host name, with or without a port, refers to this computer. */
export const isLoopbackHost = (host: string): boolean =>
  /^(?:localhost|127(?:\.\d{1,3}){3}|\[::1\])(?::\d+)?$/i.test(host);

/**
 * Returns whether the Host header, and the Origin header if there is one, refer to this computer.
 * Otherwise, any website could send requests to the server through the user's browser.
 */
export function isLocalRequest(headers: { host?: string; origin?: string }): boolean {
  const { host = "", origin } = headers;
  return (
    isLoopbackHost(host) &&
    (origin === undefined || isLoopbackHost(origin.replace(/^https?:\/\//, "")))
  );
}

/**
 * Returns whether a request comes from the server's own pages. Other websites on this computer have
 * a different port. Requests without an Origin header are accepted, because tests and command-line
 * tools send none.
 */
export const isSameOrigin = ({ host, origin }: { host?: string; origin?: string }): boolean =>
  origin === undefined || origin === `http://${host}`;
