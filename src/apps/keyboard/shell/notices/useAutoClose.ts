import { useEffect } from "react";
import type { ImportantNotificationPart } from "../../../../foundation/native/stored/ImportantNotification";
import { startAccessibleTimeout } from "../../../../foundation/tasks/startAccessibleTimeout";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

/**
 * Closes a message after the duration in `behavior`. A new `behavior` object restarts the timer, so
 * a message that replaces another one is also displayed for its full duration.
 */
export function useAutoClose(
  behavior: ImportantNotificationPart["behavior"],
  onClose: () => void,
): void {
  const latestOnClose = useLatestRef(onClose);
  useEffect(() => {
    if (!behavior?.duration) return;
    return startAccessibleTimeout(() => latestOnClose.current(), behavior.duration);
  }, [behavior, latestOnClose]);
}
