import { useEffect } from "react";
import { create } from "zustand";

/** The short notice above the keyboard's pages. */
export interface ErrorInfo {
  /** Of the last change; 0 before the first. */
  timestamp: number;
  /** "info" for a hint, none for an error. */
  type?: string;
  /** Translated already, or `REWRITE_HOLD_HINT_MESSAGE`. */
  message?: string;
  /** Shown before the message when above 0. */
  code?: number;
  button?: ErrorInfoButton;
}

export interface ErrorInfoButton {
  /** Its look: "primary", "link" or none. */
  type?: string;
  text: string;
  action: { type: "url"; value: string };
}

/** Stands for the hint that has an icon in the middle of its text. */
export const REWRITE_HOLD_HINT_MESSAGE = "__rewrite_hold_hint__";

const DURATION = 3000;

export const useErrorInfoState = create<ErrorInfo>()(() => ({ timestamp: 0 }));

export function updateErrorInfo(patch: Partial<ErrorInfo>): void {
  useErrorInfoState.setState({ timestamp: Date.now(), ...patch });
}

/** Drops what the patch does not name; without one it takes the notice away. */
export function resetErrorInfo(patch: Partial<ErrorInfo> = {}): void {
  useErrorInfoState.setState({ timestamp: Date.now(), ...patch }, true);
}

/** Takes a notice away some time after its last change. */
export function useInitErrorInfo(): void {
  const timestamp = useErrorInfoState((state) => state.timestamp);
  useEffect(() => {
    if (timestamp === 0) return;
    const timer = setTimeout(() => useErrorInfoState.setState({ timestamp: 0 }, true), DURATION);
    return () => clearTimeout(timer);
  }, [timestamp]);
}
