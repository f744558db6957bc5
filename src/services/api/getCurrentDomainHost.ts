/** Returns the host of a URL without "www." and port, or the whole URL of a file. */
export function getCurrentDomainHost(url: string): string {
  const [fileUrl] = /^file:\/\/\/[^?#]*/.exec(url) ?? [];
  const [, host] = /^[a-z][a-z\d+.-]*:\/\/(?:[^/?#@]*@)?(?:www\.)?([^/?#:]+)/i.exec(url) ?? [];
  return fileUrl ?? host ?? "";
}
