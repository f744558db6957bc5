import type { ImportantNotificationPart } from "../../../../foundation/native/stored/ImportantNotification";
import type { KeyboardColors } from "../../keyboardColors";

export const iconProps = (name: string, color: string) => ({ name, color, width: 16, height: 16 });

/** A notification may bring an icon and a colour of its own. */
export function getIconProps(
  colors: KeyboardColors,
  type: string | undefined,
  display: ImportantNotificationPart["display"],
) {
  const name = display?.icon || (type === "error" ? "error" : "info");
  const isNamed = type === "success" || type === "warning" || type === "error";
  const color = name === "confetti" ? colors.textOnDark : colors[isNamed ? type : "info"];
  return iconProps(name, display?.iconColor || color);
}

export function getButtonProps(colors: KeyboardColors, type?: string, icon?: string) {
  const { accent, noticeButton, textOnDark, textOnLight } = colors;
  const kind = type || (icon === "confetti" ? "link" : "default");
  const look = (fill: string, text: string) => ({
    buttonProps: { backgroundColor: fill },
    textProps: { color: text },
  });
  if (kind === "link") return look(textOnDark, textOnLight);
  return look(kind === "primary" ? accent : noticeButton, textOnDark);
}

/** A code of 0 or below says nothing to anybody. */
export const withCode = (code: number | undefined, message = "") =>
  code && code > 0 ? `(${code}) ${message}` : message;
