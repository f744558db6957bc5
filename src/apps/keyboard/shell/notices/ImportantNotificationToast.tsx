import { useEffect, useMemo } from "react";
import { TALVORAN_WWW_HOST } from "../../../../foundation/configConstants";
import { reportFailure } from "../../../../foundation/errorReporting";
import type { ImportantNotificationPart } from "../../../../foundation/native/stored/ImportantNotification";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { parseImportantNotification } from "../../../../foundation/text/parseImportantNotification";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { isDictationActive, useIsDictationActive } from "../../../../services/voice/dictation";
import {
  importantNotificationActions,
  useImportantNotificationState,
} from "../../../../services/voice/importantNotificationStore";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { keyboardTouchEvent } from "../keyboardTouchEvent";
import { defineNotice } from "./KeyboardNotice";
import { KeyboardToast } from "./KeyboardToast";
import { getIconProps } from "./noticeAppearance";
import { ToastButton } from "./ToastButton";
import { useAutoClose } from "./useAutoClose";
import { useOnPageChange } from "./useOnPageChange";

/** Returns the current notification from the server, or null if there is none to display. */
export function useImportantNotification(): ImportantNotificationPart | null {
  const record = useImportantNotificationState();
  return useMemo(() => {
    const notification = record && parseImportantNotification(record);
    return notification?.display ? notification : null;
  }, [record]);
}

export const dismissImportantNotification = () =>
  fireAndForget(importantNotificationActions.replaceImportantNotification(null));

/**
 * Whether the user can't close the notification. On a narrow device, it may cover the page switcher
 * and the button that cancels a dictation. Therefore, it allows page swipes, and is hidden during a
 * dictation.
 */
const isNotClosable = ({ behavior }: ImportantNotificationPart) => behavior?.closable === false;

/** Notice with a notification from the server. Closing it deletes the notification in both apps. */
export const importantNotificationNotice = defineNotice({
  useContent() {
    const notification = useImportantNotification();
    const isDictating = useIsDictationActive();
    return notification && isDictating && isNotClosable(notification) ? null : notification;
  },
  Component: ImportantNotificationToast,
  dismiss: dismissImportantNotification,
  allowsPaging: isNotClosable,
});

/**
 * Opens a link from a notification. Only `https` and `talvoran` links are allowed, because other
 * links can trigger an action immediately, such as a call with "tel:". The second condition is for
 * the development server, which doesn't use HTTPS.
 */
async function openLink(url: string): Promise<void> {
  const isAllowed = /^(https|talvoran):/i.test(url) || url.startsWith(`${TALVORAN_WWW_HOST}/`);
  if (!isAllowed)
    throw new Error("A notification may only open web pages and pages of the main app.");
  await keyboardInputService.openURL(url);
}

function ImportantNotificationToast({ content }: { content: ImportantNotificationPart }) {
  const { type, display, behavior, actions } = content;
  const { closable = true, closeOnAction } = behavior ?? {};
  const colors = useKeyboardColors();
  useOnPageChange(dismissImportantNotification);
  useAutoClose(behavior, dismissImportantNotification);

  useEffect(() => {
    if (closeOnAction !== true) return;
    const subscription = keyboardTouchEvent.addListener("buttonPress", () => {
      // Keep the notification open during a dictation, because the user has probably not read it
      // yet.
      if (!isDictationActive()) dismissImportantNotification();
    });
    return () => subscription.remove();
  }, [closeOnAction]);

  const primaryButton = actions?.primary;
  const handleButtonPress = async () => {
    const { type, value } = primaryButton?.action ?? {};
    if (type === "url" && value) {
      await openLink(value).catch((error) => reportFailure("Failed to open URL:", error));
    }
    if (type === "dismiss" || closeOnAction !== false) dismissImportantNotification();
  };

  return (
    <KeyboardToast
      icon={<KeyboardIcon {...getIconProps(colors, type, display)} />}
      message={display?.title ?? ""}
      extra={
        primaryButton?.text ? (
          <ToastButton
            text={primaryButton.text}
            type={primaryButton.type}
            icon={display?.icon}
            onPress={() => fireAndForget(handleButtonPress())}
          />
        ) : undefined
      }
      closable={closable}
      onClose={dismissImportantNotification}
    />
  );
}
