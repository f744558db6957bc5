/** A message from the server that the keyboard displays on top of the current page. */
export interface ImportantNotification {
  /** "info", "success", "warning" or "error". Unknown types are displayed like "info". */
  type?: string;
  priority?: string;
  ios?: ImportantNotificationPart;
  android?: ImportantNotificationPart;
}

/** The content of a notification for one platform. */
export interface ImportantNotificationPart {
  type?: string;
  priority?: string;
  /** If this member is missing, the notification isn't displayed. */
  display?: {
    title: string;
    description?: string;
    /** Name of one of the keyboard's icons. */
    icon?: string;
    iconColor?: string;
  };
  behavior?: {
    /**
     * How long the notification is displayed, in milliseconds. If 0 or missing, it isn't hidden
     * automatically.
     */
    duration?: number;
    closable?: boolean;
    closeOnAction?: boolean;
    /** Whether the notification cancels the current dictation. */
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
