export const DEEP_LINK_SCHEME = "talvoran://";

export interface ParsedDeepLink {
  /** Name of the screen to open, such as "KeyboardSettings". */
  mainPath: string;
  /** Names of the nested screens, outermost first. For "talvoran://main/home", this is ["Home"]. */
  subPaths: string[];
  params: Record<string, string>;
}

/**
 * Parses a deep link: "talvoran://keyboard-settings?a=1" opens the screen "KeyboardSettings" with
 * the parameter `a`. Never throws, unlike React Native's `URLSearchParams`, because any web page
 * can send invalid links.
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

/**
 * Parses a form-encoded query string. If a parameter occurs more than once, the last value wins.
 */
function parseQuery(query: string): Record<string, string> {
  const fields = query.split("&").filter(Boolean);
  return Object.fromEntries(fields.map((field) => splitOnce(field, "=").map(decodeQueryComponent)));
}

function splitOnce(text: string, separator: string): [string, string] {
  const index = text.indexOf(separator);
  return index < 0 ? [text, ""] : [text.slice(0, index), text.slice(index + separator.length)];
}

/** Decodes a name or value from a query string. Leaves invalid escape sequences unchanged. */
function decodeQueryComponent(text: string): string {
  return text.replaceAll("+", " ").replace(/(?:%[0-9a-f]{2})+/gi, (escapes) => {
    try {
      return decodeURIComponent(escapes);
    } catch {
      return escapes;
    }
  });
}
