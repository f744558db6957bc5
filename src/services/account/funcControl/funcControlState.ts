import { useEffect } from "react";
import { create } from "zustand";
import type { FuncControlInfo } from "../../../foundation/native/stored/FuncControlInfo";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { funcControlService } from "./funcControlService";

export const useFuncControlInfoState = create<FuncControlInfo>()(() => ({}));

async function setStateFrom(
  infoPromise: Promise<FuncControlInfo | null>,
): Promise<FuncControlInfo | null> {
  const info = await infoPromise;
  useFuncControlInfoState.setState(info ?? {}, true);
  return info;
}

export const funcControlActions = {
  getFuncControlInfo: () => setStateFrom(funcControlService.getFuncControlInfo()),
  refreshFuncControlInfo: () => setStateFrom(funcControlService.refreshFuncControlInfo()),
};

export function useInitFuncControlInfo(refresh = false): void {
  useEffect(() => {
    fireAndForget(funcControlActions.getFuncControlInfo());
    if (refresh) fireAndForget(funcControlActions.refreshFuncControlInfo());
  }, [refresh]);
}
