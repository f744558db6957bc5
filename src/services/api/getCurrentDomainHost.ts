/**
 * Returns the host of a URL without "www." and the port. Returns a `file:` URL unchanged, except
 * for its query and fragment.
 */
export function getCurrentDomainHost(url: string): string {
  const [fileUrl] = /^file:\/\/\/[^?#]*/.exec(url) ?? [];
  const [, host] = /^[a-z][a-z\d+.-]*:\/\/(?:[^/?#@]*@)?(?:www\.)?([^/?#:]+)/i.exec(url) ?? [];
  return fileUrl ?? host ?? "";
}
