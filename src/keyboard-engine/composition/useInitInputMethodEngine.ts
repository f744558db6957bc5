import { useEffect } from "react";
import { inputMethodEngineService } from "./inputMethodEngineService";

/** While the keyboard is displayed, adapts the composition to what the host app reports. */
export function useInitInputMethodEngine(): void {
  useEffect(() => inputMethodEngineService.subscribeToHost(), []);
}
