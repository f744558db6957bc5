import { useEffect } from "react";
import { inputMethodEngineService } from "./inputMethodEngineService";

/** While the keyboard shows, the composition follows the field that it stands in. */
export function useInitInputMethodEngine(): void {
  useEffect(() => inputMethodEngineService.subscribeToHost(), []);
}
