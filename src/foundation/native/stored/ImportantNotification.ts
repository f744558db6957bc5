/** A message from the server that the keyboard shows over its keys. */
export interface ImportantNotification {
  /** "info", "success", "warning" or "error"; anything else looks like "info". */
  type?: string;
  priority?: string;
  ios?: ImportantNotificationPart;
  android?: ImportantNotificationPart;
}

/** What one platform shows. */
export interface ImportantNotificationPart {
  type?: string;
  priority?: string;
  /** A part without it counts as no notification. */
  display?: {
    title: string;
    description?: string;
    /** The name of an icon of the keyboard. */
    icon?: string;
    iconColor?: string;
  };
  behavior?: {
    /** In milliseconds; 0 or none: it stays. */
    duration?: number;
    closable?: boolean;
    closeOnAction?: boolean;
    /** Cancels a dictation that is in progress. */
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
