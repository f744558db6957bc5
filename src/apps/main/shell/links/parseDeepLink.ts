export const DEEP_LINK_SCHEME = "talvoran://";

export interface ParsedDeepLink {
  /** The name of the page to open. */
  mainPath: string;
  /** The names of pages within `mainPath`, outermost first. */
  subPaths: string[];
  params: Record<string, string>;
}

/**
 * Parses a link: "talvoran://keyboard-settings?a=1" leads to the page "KeyboardSettings". Anyone
 * can send the app a link, so invalid input never throws, unlike in React Native's
 * `URLSearchParams`.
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

/** Parses a query in the format of web forms. If a field occurs twice, the last one counts. */
function parseQuery(query: string): Record<string, string> {
  const fields = query.split("&").filter(Boolean);
  return Object.fromEntries(fields.map((field) => splitOnce(field, "=").map(decodeQueryComponent)));
}

function splitOnce(text: string, separator: string): [string, string] {
  const index = text.indexOf(separator);
  return index < 0 ? [text, ""] : [text.slice(0, index), text.slice(index + separator.length)];
}

/** Decodes part of a query. Invalid escape sequences stay as they are. */
function decodeQueryComponent(text: string): string {
  return text.replaceAll("+", " ").replace(/(?:%[0-9a-f]{2})+/gi, (escapes) => {
    try {
      return decodeURIComponent(escapes);
    } catch {
      return escapes;
    }
  });
}
