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

/** One that has nothing to show is none. */
export function useImportantNotification(): ImportantNotificationPart | null {
  const record = useImportantNotificationState();
  return useMemo(() => {
    const notification = record && parseImportantNotification(record);
    return notification?.display ? notification : null;
  }, [record]);
}

export const dismissNotification = () =>
  fireAndForget(importantNotificationActions.replaceImportantNotification(null));

/**
 * On a narrow phone a message covers the page switcher, and the button that gives a
 * dictation up. One without a cross must leave people another way to either.
 */
const isNotClosable = ({ behavior }: ImportantNotificationPart) => behavior?.closable === false;

/** A message from the server. Closing it takes it away for good, in both apps. */
export const importantNotificationNotice = defineNotice({
  useContent() {
    const notification = useImportantNotification();
    const isDictating = useIsDictationActive();
    return notification && isDictating && isNotClosable(notification) ? null : notification;
  },
  Component: ImportantNotificationToast,
  dismiss: dismissNotification,
  allowsPaging: isNotClosable,
});

/**
 * Opens web pages and pages of the main app only: other schemes can act at once, as "tel:" does.
 * The development server's own pages have no `https`.
 */
async function openLink(url: string): Promise<void> {
  const isAllowed = /^(https|talvoran):/i.test(url) || url.startsWith(`${TALVORAN_WWW_HOST}/`);
  if (!isAllowed) throw new Error("A notice may not open this kind of link.");
  await keyboardInputService.openURL(url);
}

function ImportantNotificationToast({ content }: { content: ImportantNotificationPart }) {
  const { type, display, behavior, actions } = content;
  const { closable = true, closeOnAction } = behavior ?? {};
  const colors = useKeyboardColors();
  useOnPageChange(dismissNotification);
  useAutoClose(behavior, dismissNotification);

  useEffect(() => {
    if (closeOnAction !== true) return;
    const subscription = keyboardTouchEvent.addListener("buttonPress", () => {
      // A press that ends a dictation is no sign that the message was read.
      if (!isDictationActive()) dismissNotification();
    });
    return () => subscription.remove();
  }, [closeOnAction]);

  const primaryButton = actions?.primary;
  const handleButtonPress = async () => {
    const { type, value } = primaryButton?.action ?? {};
    if (type === "url" && value) {
      await openLink(value).catch((error) => reportFailure("Failed to open URL:", error));
    }
    if (type === "dismiss" || closeOnAction !== false) dismissNotification();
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
      onClose={dismissNotification}
    />
  );
}
