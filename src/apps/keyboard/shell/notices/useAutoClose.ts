import { useEffect } from "react";
import type { ImportantNotificationPart } from "../../../../foundation/native/stored/ImportantNotification";
import { startAccessibleTimeout } from "../../../../foundation/tasks/startAccessibleTimeout";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

/** A message that takes the place of another one gets its whole time, even if both have the same. */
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
