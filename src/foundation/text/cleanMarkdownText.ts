/** A Markdown link: the label in brackets, then the URL in parentheses. */
const MARKDOWN_LINK = /\[([^\]]*)\]\(([^)]+)\)/g;

/**
 * URLs and e-mail addresses. They may contain underscores that aren't Markdown, so they are
 * replaced by the placeholder U+E000 while Markdown is removed. The pattern also matches U+E000
 * itself: otherwise, this character would be lost if it was in the original text.
 */
const URL_OR_EMAIL =
  /https?:\/\/[\w.~:/?#@&+,;=%-]*[a-z\d/]|[a-z\d][\w.+-]*@[\w.-]*[a-z\d]|\ue000/gi;

/**
 * Replacements that remove Markdown. The order matters, because each rule is applied to the result
 * of the previous one.
 */
const FORMATTING_RULES: [RegExp, string][] = [
  // Headings.
  [/^#{1,6}\s+/gm, ""],
  // Bold, then italic.
  [/\*\*(.+?)\*\*/g, "$1"],
  [/__(.+?)__/g, "$1"],
  [/(?<!\*)\*(?!\*)(.+?)(?<!\*)\*(?!\*)/g, "$1"],
  [/(?<!_)_(?!_)(.+?)(?<!_)_(?!_)/g, "$1"],
  // Horizontal lines.
  [/^\s*[-*_]{3,}\s*$/gm, "\n"],
  // List items.
  [/^(\s*)[*+]\s+/gm, "$1- "],
];

/** Converts Markdown to plain text, for text fields that can't display formatting. */
export function cleanMarkdownText<Text extends string | null | undefined>(
  text: Text,
): Text | string {
  if (typeof text !== "string" || text === "") return text;
  const withoutLinks = text.replace(MARKDOWN_LINK, (_, label, url) =>
    label === "" ? `(${url})` : `${label} (${url})`,
  );
  const addresses = withoutLinks.match(URL_OR_EMAIL) ?? [];
  const withPlaceholders = withoutLinks.replace(URL_OR_EMAIL, "\ue000");
  return FORMATTING_RULES.reduce(
    (result, [pattern, replacement]) => result.replace(pattern, replacement),
    withPlaceholders,
  ).replace(/\ue000/g, () => addresses.shift() ?? "");
}
