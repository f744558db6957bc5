import { useEffect } from "react";
import { create } from "zustand";
import { startAccessibleTimeout } from "../../foundation/tasks/startAccessibleTimeout";

/** What the keyboard says of itself, for a short time, above its pages. */
export type Notice =
  | {
      /** Something went wrong, or something is to be done first. */
      kind: "error" | "info";
      /** Translated already. */
      message: string;
      button?: { text: string; url: string };
    }
  | { kind: "rewriteHold" };

const NOTICE_DURATION_MS = 3000;

export const useNoticeState = create<{ notice: Notice | null }>()(() => ({ notice: null }));

/** Takes the place of the one before. */
export const showNotice = (notice: Notice) => useNoticeState.setState({ notice: { ...notice } });

export const hideNotice = () => useNoticeState.setState({ notice: null });

/** Takes each notice away after its time. */
export function useInitNotice(): void {
  const notice = useNoticeState((state) => state.notice);
  useEffect(() => {
    if (!notice) return;
    if ("button" in notice && notice.button)
      return startAccessibleTimeout(hideNotice, NOTICE_DURATION_MS);
    const timer = setTimeout(hideNotice, NOTICE_DURATION_MS);
    return () => clearTimeout(timer);
  }, [notice]);
}
