/** A message from the server that the keyboard displays over its keys. */
export interface ImportantNotification {
  /** "info", "success", "warning" or "error". All other values are displayed like "info". */
  type?: string;
  priority?: string;
  ios?: ImportantNotificationPart;
  android?: ImportantNotificationPart;
}

/** The part of a notification that is meant for one platform. */
export interface ImportantNotificationPart {
  type?: string;
  priority?: string;
  /** Without this member, the notification isn't displayed. */
  display?: {
    title: string;
    description?: string;
    /** Name of one of the keyboard's icons. */
    icon?: string;
    iconColor?: string;
  };
  behavior?: {
    /** In milliseconds. If 0 or missing, the notification doesn't disappear by itself. */
    duration?: number;
    closable?: boolean;
    closeOnAction?: boolean;
    /** Whether the notification cancels a dictation that is in progress. */
    interruptSession?: boolean;
  };
  actions?: {
    primary?: {
      text: string;
      type?: string;
      action: { type: string; value?: string };
    };
  };
  conditions?: { minAppVersion?: string; maxAppVersion?: string };
}
