import type { ImportantNotificationPart } from "../../../../foundation/native/stored/ImportantNotification";
import type { KeyboardColors } from "../../keyboardColors";

export const createIconProps = (name: string, color: string) => ({
  name,
  color,
  width: 16,
  height: 16,
});

/** Returns the icon of a notification. The server can choose the icon and its colour. */
export function getIconProps(
  colors: KeyboardColors,
  type: string | undefined,
  display: ImportantNotificationPart["display"],
) {
  const name = display?.icon || (type === "error" ? "error" : "info");
  const isColorName = type === "success" || type === "warning" || type === "error";
  const color = name === "confetti" ? colors.textOnDark : colors[isColorName ? type : "info"];
  return createIconProps(name, display?.iconColor || color);
}

export function getButtonProps(colors: KeyboardColors, type?: string, icon?: string) {
  const { accent, noticeButton, textOnDark, textOnLight } = colors;
  const buttonType = type || (icon === "confetti" ? "link" : "default");
  const createButtonProps = (fillColor: string, textColor: string) => ({
    buttonProps: { backgroundColor: fillColor },
    textProps: { color: textColor },
  });
  if (buttonType === "link") return createButtonProps(textOnDark, textOnLight);
  return createButtonProps(buttonType === "primary" ? accent : noticeButton, textOnDark);
}

/**
 * Adds the error code to the message. Codes of 0 or below are omitted, because they mean nothing to
 * the user.
 */
export const formatErrorMessage = (code: number | undefined, message = "") =>
  code && code > 0 ? `(${code}) ${message}` : message;
