/** Whether a host, with or without its port, names this computer. */
export const isLoopbackHost = (host: string): boolean =>
  /^(?:localhost|127(?:\.\d{1,3}){3}|\[::1\])(?::\d+)?$/i.test(host);

/** Other pages could otherwise work the server from a person's browser. */
export function isLocalRequest(headers: { host?: string; origin?: string }): boolean {
  const { host = "", origin } = headers;
  return (
    isLoopbackHost(host) &&
    (origin === undefined || isLoopbackHost(origin.replace(/^https?:\/\//, "")))
  );
}

/** Other projects' pages come from this computer too, but from another port. Apps and tests have no origin. */
export const isSameOrigin = ({ host, origin }: { host?: string; origin?: string }): boolean =>
  origin === undefined || origin === `http://${host}`;
