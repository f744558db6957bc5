import type {
  ImportantNotification,
  ImportantNotificationPart,
} from "../native/stored/ImportantNotification";
import { IS_ANDROID, IS_IOS } from "../platformConstants";

/** This platform's part with the common fields under it, or null when it has none. */
export function parseImportantNotification(
  notification: ImportantNotification,
): ImportantNotificationPart | null {
  const platformPart = IS_IOS ? notification.ios : IS_ANDROID ? notification.android : undefined;
  if (!platformPart) return null;
  const { type, priority } = notification;
  return { type, priority, ...platformPart };
}
