import { useEffect } from "react";
import type { ImportantNotificationPart } from "../../../../foundation/native/stored/ImportantNotification";
import { startControlTimeout } from "../../../../foundation/tasks/startControlTimeout";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

/** A message that takes the place of another one gets its whole time, even if both have the same. */
export function useAutoClose(
  behavior: ImportantNotificationPart["behavior"],
  close: () => void,
): void {
  const latestClose = useLatestRef(close);
  useEffect(() => {
    if (!behavior?.duration) return;
    return startControlTimeout(() => latestClose.current(), behavior.duration);
  }, [behavior, latestClose]);
}
