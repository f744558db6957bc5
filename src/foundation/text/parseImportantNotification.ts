import type {
  ImportantNotification,
  ImportantNotificationPart,
} from "../native/stored/ImportantNotification";
import { IS_ANDROID, IS_IOS } from "../platformConstants";

/**
 * Returns the content of a notification for this platform, or null if there is none. Missing
 * members are taken from the notification itself.
 */
export function parseImportantNotification(
  notification: ImportantNotification,
): ImportantNotificationPart | null {
  const platformPart = IS_IOS ? notification.ios : IS_ANDROID ? notification.android : undefined;
  if (!platformPart) return null;
  const { type, priority } = notification;
  return { type, priority, ...platformPart };
}
