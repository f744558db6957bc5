import { create } from "zustand";
import { PIPControlStatusEnum } from "../../../foundation/native/stored/microphoneEnums";
import { type PIPControlState, pipControlService } from "./pipControlService";

export const usePIPControlState = create<PIPControlState>()(() => pipControlService.state);

export const isPIPActive = ({ status }: PIPControlState): boolean =>
  status === PIPControlStatusEnum.ACTIVE;
