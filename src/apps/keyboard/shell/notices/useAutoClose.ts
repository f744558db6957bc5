import { useEffect } from "react";
import type { ImportantNotificationPart } from "../../../../foundation/native/stored/ImportantNotification";
import { startAccessibleTimeout } from "../../../../foundation/tasks/startAccessibleTimeout";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

/**
 * Closes a message after its duration. `behavior` is compared by identity, so a message that
 * replaces another one gets its full duration, even if both durations are equal.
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
