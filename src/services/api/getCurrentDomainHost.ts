/** The host of a page's address, without "www." and port; for a file its whole address. */
export function getCurrentDomainHost(url: string): string {
  const [fileUrl] = /^file:\/\/\/[^?#]*/.exec(url) ?? [];
  const [, host] = /^[a-z][a-z\d+.-]*:\/\/(?:[^/?#@]*@)?(?:www\.)?([^/?#:]+)/i.exec(url) ?? [];
  return fileUrl ?? host ?? "";
}
