/** The label, then the address in parentheses. */
const MARKDOWN_LINK = /\[([^\]]*)\]\(([^)]+)\)/g;

/** Underscores in them are no marks: U+E000 stands for each while those are taken out. */
const URL_OR_EMAIL =
  /https?:\/\/[\w.~:/?#@&+,;=%-]*[a-z\d/]|[a-z\d][\w.+-]*@[\w.-]*[a-z\d]|\ue000/gi;

/** In this order: a rule works on what the ones before it have left. */
const FORMATTING_RULES: [RegExp, string][] = [
  // Headings.
  [/^#{1,6}\s+/gm, ""],
  // Bold, then italic.
  [/\*\*(.+?)\*\*/g, "$1"],
  [/__(.+?)__/g, "$1"],
  [/(?<!\*)\*(?!\*)(.+?)(?<!\*)\*(?!\*)/g, "$1"],
  [/(?<!_)_(?!_)(.+?)(?<!_)_(?!_)/g, "$1"],
  // Rules between paragraphs.
  [/^\s*[-*_]{3,}\s*$/gm, "\n"],
  // Bullets.
  [/^(\s*)[*+]\s+/gm, "$1- "],
];

/** Markdown as plain text, for a field that would show its marks. */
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
