import { useEffect } from "react";
import { create } from "zustand";
import type { FuncControlInfo } from "../../../foundation/native/stored/FuncControlInfo";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { funcControlService } from "./funcControlService";

export const useFuncControlInfoState = create<FuncControlInfo>()(() => ({}));

async function show(reading: Promise<FuncControlInfo | null>): Promise<FuncControlInfo | null> {
  const info = await reading;
  useFuncControlInfoState.setState(info ?? {}, true);
  return info;
}

export const funcControlActions = {
  getFuncControlInfo: () => show(funcControlService.getFuncControlInfo()),
  refreshFuncControlInfo: () => show(funcControlService.refreshFuncControlInfo()),
};

export function useInitFuncControlInfo(refresh = false): void {
  useEffect(() => {
    fireAndForget(funcControlActions.getFuncControlInfo());
    if (refresh) fireAndForget(funcControlActions.refreshFuncControlInfo());
  }, [refresh]);
}
