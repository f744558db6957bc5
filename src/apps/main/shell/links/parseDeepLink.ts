export const DEEP_LINK_SCHEME = "talvoran://";

export interface ParsedDeepLink {
  /** The name of a page. */
  mainPath: string;
  /** Names of pages within it, the outermost first. */
  subPaths: string[];
  params: Record<string, string>;
}

/**
 * "talvoran://keyboard-settings?a=1" asks for "KeyboardSettings". Anybody can
 * send a link, so whatever stands in it is read and nothing throws, as React
 * Native's own `URLSearchParams` would.
 */
export function parseDeepLink(link: string): ParsedDeepLink {
  const [pathAndQuery = ""] = link.slice(DEEP_LINK_SCHEME.length).split("#", 1);
  const [path = "", query = ""] = splitOnce(pathAndQuery, "?");
  const [mainPath = "Main", ...subPaths] = path.split("/").filter(Boolean).map(toRouteName);
  return { mainPath, subPaths, params: parseQuery(query) };
}

const toRouteName = (segment: string): string =>
  segment
    .split("-")
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join("");

/** As web forms write it. The last of two equal fields holds. */
function parseQuery(query: string): Record<string, string> {
  const fields = query.split("&").filter(Boolean);
  return Object.fromEntries(fields.map((field) => splitOnce(field, "=").map(decodeQueryComponent)));
}

function splitOnce(text: string, separator: string): [string, string] {
  const index = text.indexOf(separator);
  return index < 0 ? [text, ""] : [text.slice(0, index), text.slice(index + separator.length)];
}

/** What is no escape, or none of a character, stays as it stands. */
function decodeQueryComponent(text: string): string {
  return text.replaceAll("+", " ").replace(/(?:%[0-9a-f]{2})+/gi, (escapes) => {
    try {
      return decodeURIComponent(escapes);
    } catch {
      return escapes;
    }
  });
}
