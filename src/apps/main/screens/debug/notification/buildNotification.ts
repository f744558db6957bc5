import { TALVORAN_STORE_PAGE_URL } from "../../../../../foundation/configConstants";
import type {
  ImportantNotification,
  ImportantNotificationPart,
} from "../../../../../foundation/native/stored/ImportantNotification";

export interface NotificationDraft {
  type: string;
  title: string;
  icon: string;
  closable: boolean;
  closeOnAction: boolean;
  duration?: number;
  hasButton: boolean;
  buttonText: string;
  buttonUrl: string;
}

export const INITIAL_DRAFT: NotificationDraft = {
  type: "info",
  title: "New version available!",
  icon: "confetti",
  closable: false,
  closeOnAction: false,
  hasButton: true,
  buttonText: "Update now",
  buttonUrl: TALVORAN_STORE_PAGE_URL,
};

/** Builds a notification in the server's format, with the same content for Android and iOS. */
export function buildNotification(
  draft: NotificationDraft,
  conditions?: ImportantNotificationPart["conditions"],
): ImportantNotification {
  const { type, title, icon, closable, closeOnAction, duration } = draft;
  const action = { type: "url", value: draft.buttonUrl };
  const platformPart: ImportantNotificationPart = {
    display: { title, icon },
    behavior: { ...(duration && { duration }), closable, closeOnAction },
    ...(draft.hasButton && { actions: { primary: { text: draft.buttonText, action } } }),
    ...(conditions && { conditions }),
  };
  return { type, priority: "critical", ios: platformPart, android: platformPart };
}
