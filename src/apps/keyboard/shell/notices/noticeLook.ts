import type { ImportantNotificationPart } from "../../../../foundation/text/importantNotification";

export const TEXT_COLOR = "rgba(242, 241, 240, 1)";
export const QUIET_COLOR = "rgba(242, 241, 240, 0.55)";
export const INFO_COLOR = "rgba(79, 123, 255, 1)";
export const ERROR_COLOR = "rgba(255, 82, 92, 1)";
const DARK_TEXT_COLOR = "rgba(17, 17, 17, 1)";

const TYPE_COLORS = new Map([
  ["success", "rgba(0, 149, 124, 1)"],
  ["warning", "rgba(255, 91, 0, 1)"],
  ["error", ERROR_COLOR],
]);

export const iconProps = (name: string, color: string) => ({ name, color, width: 16, height: 16 });

/** A notification may bring an icon and a colour of its own. */
export function getIconProps(
  type: string | undefined,
  display: ImportantNotificationPart["display"],
) {
  const name = display?.icon || (type === "error" ? "error" : "info");
  const color = name === "confetti" ? TEXT_COLOR : TYPE_COLORS.get(type ?? "");
  return iconProps(name, display?.iconColor || color || INFO_COLOR);
}

const BUTTONS = {
  primary: { fill: "rgba(31, 93, 242, 1)", text: TEXT_COLOR },
  link: { fill: TEXT_COLOR, text: DARK_TEXT_COLOR },
  default: { fill: "rgba(119, 119, 119, 0.4)", text: TEXT_COLOR },
};

export function getButtonProps(type?: string, icon?: string) {
  const kind = type || (icon === "confetti" ? "link" : "default");
  const { fill, text } = kind === "primary" || kind === "link" ? BUTTONS[kind] : BUTTONS.default;
  return { buttonProps: { backgroundColor: fill }, textProps: { color: text } };
}

/** A code of 0 or below says nothing to anybody. */
export const withCode = (code: number | undefined, message = "") =>
  code && code > 0 ? `(${code}) ${message}` : message;
