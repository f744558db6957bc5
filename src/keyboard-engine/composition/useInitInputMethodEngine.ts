import { useEffect } from "react";
import { inputMethodEngineService } from "./inputMethodEngineService";

/** Keeps the composition in sync with the host app's text field while the keyboard is displayed. */
export function useInitInputMethodEngine(): void {
  useEffect(() => inputMethodEngineService.subscribeToHostEvents(), []);
}
