import type {
  ImportantNotification,
  ImportantNotificationPart,
} from "../native/stored/ImportantNotification";
import { IS_ANDROID, IS_IOS } from "../platformConstants";

/**
 * Returns the content of a notification for this platform, or null if there is none. If its `type`
 * or `priority` is missing, that of the whole notification is used.
 */
export function parseImportantNotification(
  notification: ImportantNotification,
): ImportantNotificationPart | null {
  const platformPart = IS_IOS ? notification.ios : IS_ANDROID ? notification.android : undefined;
  if (!platformPart) return null;
  const { type, priority } = notification;
  return { type, priority, ...platformPart };
}
