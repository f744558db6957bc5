import { useEffect } from "react";
import { create } from "zustand";
import { startAccessibleTimeout } from "../../foundation/tasks/startAccessibleTimeout";

/** A message that the keyboard displays above its pages for a few seconds. */
export type Notice =
  | {
      /** "error" if something has failed, "info" if the user has to do something first. */
      kind: "error" | "info";
      /** The translated text. */
      message: string;
      button?: { text: string; url: string };
    }
  | { kind: "rewriteHold" };

const NOTICE_DURATION_MS = 3000;

export const useNoticeState = create<{ notice: Notice | null }>()(() => ({ notice: null }));

/** Displays a notice instead of the current one, if any. */
export const showNotice = (notice: Notice) => useNoticeState.setState({ notice: { ...notice } });

export const hideNotice = () => useNoticeState.setState({ notice: null });

/** Hides each notice automatically after a few seconds. */
export function useInitNotice(): void {
  const notice = useNoticeState((state) => state.notice);
  useEffect(() => {
    return notice ? startAccessibleTimeout(hideNotice, NOTICE_DURATION_MS) : undefined;
  }, [notice]);
}
